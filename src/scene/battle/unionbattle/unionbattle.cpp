/*
 * Plays a guild raid whose boss starts with the health given in the set-up. adaptBoss() remembers
 * the boss, report() sends the damage and the remaining health to the server, and receive() shows
 * the result when the answer arrives. If the server announces that the boss is already defeated,
 * handleBossDefeated() ends the fight early.
 */
#include "scene/battle/unionbattle/unionbattle.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

const screens::Registered<unionBattle> registered(battleMode::guildRaid);

unionBattle::unionBattle(const Value& setUp)
    : waveBattle(setUp, cfg("guildmission", setUp["missionId"]), "waveconfig",
          cfg("guildmission", setUp["missionId"])["mapId"].id(), BATTLE_TYPE::UNION_BOSS)
{
    setName("unionBattle");
    // Called here and not in a base constructor, where virtual calls would not reach the overrides
    // of this class.
    begin();
}

void unionBattle::adaptBoss(roleBase& boss, std::int64_t attribute)
{
    boss_ = &boss;
    setSharedHealth(boss, attribute, outInfo["Hp"].number());
}

void unionBattle::report(bool won)
{
    // If the boss has not appeared yet, both values are equal and the damage is 0. A boss that
    // started with 5000 and has 3200 left gives 1800.
    const double before = outInfo["Hp"].number(), left = boss_ ? boss_->hp : before;
    const Value message = Value::record({{"cmd", CLI_GONGHUI_MISSION_END}, {"hash", outInfo["hash"]},
        {"zdInfo", outInfo["zdInfo"]}, {"ShangHai", before - left}, {"Hp", left}, {"win", battleResult},
        {"diffTime", sceneFun.calcMissionDiffTime()}, {"forceValue", gPLAYER.getPveZhandouli()},
        {"uidList", sPVEEmbattle.clone()}, {"overKillList", listOf(overKillList)}});
    if (won)
        message.set("deathCount", myManDeadNum);
    else
        message.set("killEnemyList", listOf(killedEnemyList));
    gNet.SendPack(message);
}

void unionBattle::receive(const Value& packet)
{
    switch (packet["cmd"].integer()) {
    case CLI_GONGHUI_MISSION_END:
        if (!isSuccess(packet))
            return showMessageAndLeave("游戏异常,点击退出战斗。");
        gTime.registerEvent("GongHuiMissionEnd", "unionScene", {}, packet["ShouTong"]);
        showResult("worldBossOver", packet["props"]);
        return;
    case CLI_GONGHUI_MISSION_OVER:
        gTime.registerEvent("unionBossDie", "unionScene"); // shows a message when the player is back in the guild
        return handleBossDefeated();
    default: return AnalyPack(packet);
    }
}

// Called when another player has defeated the boss. The damage that has been done so far counts.
void unionBattle::handleBossDefeated()
{
    // The message can arrive after the fight has ended, and the fight must not end twice.
    if (state == GAME_STATE::OVER)
        return;
    stop();
    sceneFun.toast("公会BOSS倒下了，本场伤害计入排名！");
    end(false);
}
