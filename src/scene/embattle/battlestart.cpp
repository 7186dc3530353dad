// Starts battles from the line-up: sends the request to the server, and turns the reply into the set-up of the battle.
#include "scene/embattle/embattleui.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/common/shops/buytimes.h"
#include "scene/scenefun.h"

namespace {

// A reply may come without a list of drops. The set-up then gets an empty list, so its dropList
// can be read as a list either way.
Value orEmpty(const Value& list) { return list.isList() ? list : Value::list(); }

// Returns whether the line-up is for a dream that other dreams have replaced at midnight.
bool isDreamOver(const Value& dreamId)
{
    // A null id means that the fight is not a dream, so it never counts as over. Otherwise, the id
    // must still be in the role data's current list.
    return !dreamId.isNull() && gROLEDATA["DataBuff"]["HuanJing"]["id"].indexOf(dreamId) < 0;
}

} // namespace

// Builds the request from the purpose and the present line-up. The optional fields are added only
// when they apply, so a plain stage sends just the command, the stage and the heroes.
Value embattleUI::startRequest() const
{
    const Value request = Value::record({{"cmd", CLI_MISSION_START}, {"missionId", purpose_.missionId},
        {"mercenaryList", lineUp_.heroesInOrder()}});
    if (!purpose_.shiLianId.isNull())
        request.set("shiLian", purpose_.shiLianId);
    if (!purpose_.huanjingId.isNull())
        request.set("huanJing", purpose_.huanjingId);
    if (taskType_) {
        request.set("taskId", taskId_);
        request.set("taskType", taskType_);
    }
    return request;
}

void embattleUI::sendMissionStart()
{
    // Only fights with a positive shiLianId use up these attempts. When none is left, nothing is
    // sent and the line-up is not stored either.
    if (purpose_.shiLianId.number() > 0 && gROLEDATA["DataBuff"]["ShiLian"]["TiaoZhanCount"].number() <= 0)
        return sceneFun.toast("远征挑战次数不足，无法挑战");
    const Value request = startRequest();
    // Takes the list out of the request, so that the stored heroes and the sent ones are the same.
    // This happens before the reply, and therefore also for a battle that the server then refuses.
    gPLAYER.setPVEEmbattle(request["mercenaryList"]);
    gNet.SendPack(request);
}

void embattleUI::sendQiYuStart()
{
    // Tests the local count, which beginEncounter() lowers after each successful start.
    if (gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number() <= 0)
        return promptBoxBuyTimeUI();
    gNet.SendPack(Value::record({{"cmd", CLI_QIYU_ZHANDOU_START}, {"key", purpose_.eventUid}}));
}

void embattleUI::sendWorldBossStart()
{
    // The request carries no heroes. beginWorldBoss() adds them to the set-up once the server has
    // agreed.
    gNet.SendPack(Value::record({{"cmd", CLI_WORLDBOSS_START}, {"id", purpose_.data["idx"]}}));
}

void embattleUI::sendUnionBattleStart()
{
    gNet.SendPack(Value::record({{"cmd", CLI_GONGHUI_MISSION_START}, {"missionId", purpose_.missionId},
        {"mapId", purpose_.data["mapId"]}}));
}

// Returns whether the packet was meant for this screen. A refused start also returns true, because
// its message has been shown here.
bool embattleUI::receive(const Value& packet)
{
    const std::int64_t result = resultOf(packet);
    switch (packet["cmd"].integer()) {
    case CLI_MISSION_START:
        // A dream can expire while the screen is open. Its refusal gets a message of its own,
        // because trying again would not help.
        result == 0 ? begin(packet)
                    : sceneFun.toast(isDreamOver(purpose_.huanjingId) ? "昨天的梦已经散了，看看今天的吧。"
                                                                     : "战斗没能开始，请再试一次");
        return true;
    case CLI_QIYU_ZHANDOU_START:
        result == 0 ? beginEncounter() : sceneFun.toast("奇遇战斗开始失败!");
        return true;
    case CLI_WORLDBOSS_START:
        result == 0 ? beginWorldBoss(packet) : sceneFun.toast("世界BOSS战斗开始失败!");
        return true;
    case CLI_GONGHUI_MISSION_START:
        // Results 5 and 6 have known causes, which the player can act on: buying attempts, or
        // beating the earlier boss again. Other failures share the general message.
        if (result == 0)
            beginRaid(packet);
        else if (result == 5)
            buy_raid_times_box();
        else if (result == 6)
            sceneFun.toast("前置关卡BOSS已经复活，打败它才能挑战我哦!");
        else
            sceneFun.toast("战斗没能开始，请再试一次");
        return true;
    default: return false;
    }
}

void embattleUI::storeLineUp()
{
    // A record in task_ means that a task shaped this line-up. It is then not stored, so the
    // player's usual campaign line-up survives the task.
    if (!task_.isRecord())
        sPVEEmbattle = lineUp_.heroesInOrder();
}

void embattleUI::begin(const Value& reply)
{
    sceneFun.recordertMissionStartTime();
    storeLineUp();
    const Value setUp = Value::record({{"hash", reply["hash"]}, {"zdInfo", reply["zdInfo"]},
        {"missionId", purpose_.missionId}, {"carry", carry_.uids()}, {"mercenaryList", lineUp_.heroesInOrder()},
        {"dropList", orEmpty(reply["dropList"])}});
    if (taskType_) {
        setUp.set("taskId", taskId_);
        setUp.set("taskType", taskType_);
    }
    // The difficulty comes from the reply, while the id comes from the purpose and is also written
    // to the role data.
    if (!purpose_.shiLianId.isNull()) {
        setUp.set("shiLianId", purpose_.shiLianId);
        setUp.set("nanDu", reply["nanDu"]);
        gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShiLian").set("id", purpose_.shiLianId);
    }
    if (purpose_.huanjingId.isNull())
        return gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(purpose_.missionId));
    // A dream is prepared from its drops too, so dropList must already be in the set-up here.
    setUp.set("huanjingId", purpose_.huanjingId);
    gBattleModule.begin(battleMode::dreamland, setUp,
        gBattleModule.prepareDreamLandBattle(purpose_.missionId, setUp["dropList"]));
}

void embattleUI::beginEncounter()
{
    storeLineUp();
    // The reply brings no new count, so the local one is lowered by hand: 3 becomes 2.
    gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShuaBen").add("ShuaXinCount", -1);
    gBattleModule.begin(battleMode::stage,
        Value::record({{"missionId", purpose_.missionId}, {"carry", Value::list()},
            {"mercenaryList", lineUp_.heroesInOrder()}, {"dropList", Value::list()}, {"eventUid", purpose_.eventUid}}),
        gBattleModule.prepareSTDBattle(purpose_.missionId));
}

void embattleUI::beginWorldBoss(const Value& reply)
{
    const Value heroes = lineUp_.heroesInOrder(), ownHeroes = Value::list();
    // Hired heroes are left out of "embattle" but count for "takeyb". With four heroes, one of
    // them hired, the sizes 3 and 4 differ and "takeyb" is true.
    for (const Value& uid : heroes.items())
        if (!isHired(uid))
            ownHeroes.push(uid);
    storeLineUp();
    gLocal.setRoleParam(heroes, {"worldBossPveBattle"});
    const Value setUp = purpose_.data;
    setUp.set("flag", reply["Flag"]);
    setUp.set("Hp", reply["Hp"]);
    setUp.set("takeyb", ownHeroes.size() != heroes.size());
    setUp.set("embattle", ownHeroes);
    host_->worldBossBegins();
    gBattleModule.begin(battleMode::worldBoss, setUp, gBattleModule.prepareWordBoss(setUp), BattleModule::Instead);
}

void embattleUI::beginRaid(const Value& reply)
{
    sceneFun.recordertMissionStartTime();
    guild::attempts(); // adds the attempts that have regenerated meanwhile, as the server has done
    guild::own().add("TiaoZhanCount", -1);
    guild::own().set("LastTiaoZhanTime", reply["LastTiaoZhanTime"]);
    // Unlike storeLineUp(), this stores the line-up whether or not there is a task. The set-up
    // below gets a clone, so that changes to one do not reach the other.
    sPVEEmbattle = lineUp_.heroesInOrder();
    gBattleModule.begin(battleMode::guildRaid,
        Value::record({{"hash", reply["hash"]}, {"zdInfo", reply["zdInfo"]}, {"missionId", purpose_.missionId},
            {"mercenaryList", sPVEEmbattle.clone()}, {"dropList", orEmpty(reply["dropList"])}, {"Hp", reply["Hp"]}}),
        gBattleModule.prepareUnionBattle(purpose_.missionId), BattleModule::Instead);
}
