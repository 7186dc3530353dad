#include "scene/battle/sdtbattle/sdtbattle.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "scene/scenefun.h"

sdtBattle::sdtBattle(const Value& setUp)
    : waveBattle(setUp, cfg("mission", setUp["missionId"]), "enemyWave", cfg("mission", setUp["missionId"])["mapId"].id(), BATTLE_TYPE::SINGLE_DT)
{
    setName("sdtBattle");
    begin();
}

// What the player chose in the dragon temple stays on his party.
void sdtBattle::beforeMarch()
{
    if (!outInfo["dragonTemple"].boolean())
        return;
    const Value chosen = gROLEDATA["DataBuff"]["LongMianShenDian"]["SkillBuff"];
    for (const auto& role : redTeamList)
        for (const Value& buff : chosen.items())
            role->addBuff(buff.id(), -1, 0, role.get());
}

// An encounter's enemies stay as they were left.
double sdtBattle::lifeLeft(const roleBase& enemy) const
{
    if (outInfo["eventUid"].isNull())
        return 1;
    const Value left = gLocal.getRoleParam({"qiyuhpLeft"})[outInfo["eventUid"].shown()];
    return left.isRecord() ? left[std::to_string(enemy.index)].number(-1) : 1;
}

void sdtBattle::report(bool won) { sendBattleEndMessage(won ? BATTLE_RESULT::VICTORY : BATTLE_RESULT::FAILURE); }

void sdtBattle::sendBattleEndMessage(int result)
{
    battleResult = result;
    const auto indexes = [](const std::vector<int>& from) {
        Value list = Value::list();
        for (const int index : from)
            list.push(index);
        return list;
    };
    Value message = Value::record({{"cmd", CLI_MISSION_END}, {"hash", outInfo["hash"]}, {"zdInfo", outInfo["zdInfo"]}, {"win", result},
        {"diffTime", sceneFun.calcMissionDiffTime()}, {"consumeItems", Value::list()}, {"overKillList", indexes(overKillList)}});
    if (result == BATTLE_RESULT::VICTORY) {
        message.set("deathCount", myManDeadNum);
        message.set("forceValue", gPLAYER.getPveZhandouli());
        message.set("uidList", sPVEEmbattle.clone());
    } else {
        message.set("killEnemyList", indexes(killedEnemyList));
    }
    gNet.SendPack(message);
}
