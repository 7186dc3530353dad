/*
 * Reports a finished battle to the server and turns the reply into campaign progress, rewards and
 * a result screen. sendBattleEndMessage() builds the report from the battle's counters. receive()
 * passes an accepted reply to backBattleEndMessage(), which opens the screen and keeps a weak
 * reference to it for the packets that follow. Both steps read battle_.outInfo and battleResult,
 * so these must not change between the report and its reply.
 */
#include "scene/battle/missionend.h"

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/killtasks.h"
#include "rules/rewards.h"
#include "scene/scenefun.h"

namespace {

constexpr std::int64_t arenaMission = 4;

bool isForTask(const Value& setUp)
{
    const auto type = setUp["taskType"].integer();
    return type == gCon.TaskClueType_Trunk || type == gCon.TaskClueType_Branch;
}
// Gives a null value for battles that belong to neither a trunk nor a branch task, so callers can
// read fields from the result without asking isForTask() first.
Value taskOf(const Value& setUp)
{
    return isForTask(setUp)
        ? gTask.getCurrentStaticTaskInfo(static_cast<int>(setUp["taskType"].integer()), setUp["taskId"])
        : Value();
}

// Returns whether a victory in this kind of battle counts for the progress of the campaign.
bool countsForCampaign(const Value& setUp)
{
    // One sign of another mode is enough to exclude the battle, even if it also has an ordinary
    // missionId.
    return setUp["missionId"].id() != arenaMission && setUp["taskType"].integer() != gCon.TaskClueType_Daliy
        && !(setUp["dragonTemple"].boolean() || setUp["shiLianId"].id() || setUp["huanjingId"].id()
            || !setUp["eventUid"].isNull());
}

// Leaves out fields that setUp lacks instead of storing null for them, so has() gives the same
// answer on the record as on setUp.
Value pickFields(const Value& setUp, std::initializer_list<const char*> fields)
{
    const Value record = Value::record();
    for (const char* field : fields)
        if (setUp.has(field))
            record.set(field, setUp[field]);
    return record;
}

} // namespace

Value awardProps(const Value& setUp, const Value& reply, double overKillGold)
{
    const Value dropped = Value::list();
    const auto add = [](const Value& list, const Value& id, double count) {
        list.push(Value::record({{"id", id}, {"num", count}}));
    };
    for (const Value& enemy : setUp["dropList"].items())
        for (const Value& item : enemy["dropList"].items())
            add(dropped, item["id"], item["count"].number());
    // Merging has to come before the reply's items are added. If two enemies drop 2 and 3 pieces
    // of an item and the reply grants 4 more, the list has one entry with 5 and a later one with
    // 4.
    const Value props = mergedById(dropped, "num");
    for (const Value& item : reply["dropPropList"].items())
        add(props, item["id"], item["count"].number());
    // The gold gets its own entry at the end. With an amount of 0, as in dreamland, there is no
    // entry.
    if (overKillGold > 0)
        add(props, OBJID::GOLD, overKillGold);
    return props;
}

void MissionEnd::sendBattleEndMessage()
{
    const Value setUp = battle_.outInfo;
    const bool won = battle_.battleResult == BATTLE_RESULT::VICTORY, dreamland = !setUp["huanjingId"].isNull();
    const Value message = Value::record({{"cmd", CLI_MISSION_END}, {"hash", setUp["hash"]}, {"zdInfo", setUp["zdInfo"]},
        {"win", battle_.battleResult}, {"diffTime", sceneFun.calcMissionDiffTime()}, {"consumeItems", Value::list()}});
    if (taskOf(setUp)["type"].integer(-1) == gCon.TaskType_collect) {
        const Value items = Value::list();
        for (const auto& [id, count] : battle_.pMap->collectResult.fields())
            items.push(Value::record({{"id", id.id()}, {"count", count}}));
        message.set("collectItems", items);
    }
    // A victory reports the player's losses, and any other result reports which enemies were
    // killed. backBattleEndMessage() makes the same distinction when it counts kills for the task.
    if (won)
        message.set("deathCount", battle_.myManDeadNum);
    else
        message.set("killEnemyList", listOf(battle_.killedEnemyList));
    if (!dreamland)
        message.set("overKillList", listOf(battle_.overKillList));
    if (won && !dreamland) {
        message.set("forceValue", gPLAYER.getPveZhandouli());
        message.set("uidList", sPVEEmbattle.clone());
    }
    gNet.SendPack(message);
}

bool MissionEnd::receive(const Value& packet)
{
    // Null before the result screen opens, after it has closed, or if the node is not a
    // ResultScreen. The chest and kejin packets then change nothing but still count as handled.
    const auto screen = dynamic_cast<ResultScreen*>(screen_.get());
    switch (packet["cmd"].integer()) {
    case CLI_MISSION_END:
        if (!isSuccess(packet)) {
            battle_.showMessageAndLeave("游戏异常,点击退出战斗。");
            return true;
        }
        // Stored before backBattleEndMessage() runs, so that the result screen already finds the
        // new trial and dreamland data when it opens.
        for (const auto& [from, to] : {std::pair("ShiLianData", "ShiLian"), std::pair("HuanJingData", "HuanJing")})
            if (!packet[from].isNull())
                gROLEDATA.ensureRecord("DataBuff").set(to, packet[from]);
        backBattleEndMessage(packet);
        return true;
    case CLI_MISSION_BAOXIANG:
        if (isSuccess(packet) && screen)
            screen->backOpenCostBoxMessage();
        return true;
    case CLI_CHANGE_KEJIN:
        if (screen)
            screen->updateKeJin();
        return true;
    default: return false;
    }
}

void MissionEnd::backBattleEndMessage(const Value& reply)
{
    const Value setUp = battle_.outInfo;
    const bool won = battle_.battleResult == BATTLE_RESULT::VICTORY;
    gFun.plotEvent->setBattleResult(battle_.battleResult);
    if (won && countsForCampaign(setUp))
        dungeon::setPveDungeonBattleReturn(setUp["missionId"].id(), static_cast<int>(reply["Star"].integer()));
    // These fields describe the battle and go to both result screens. The rewards are added below
    // for a victory only.
    const Value record = pickFields(setUp,
        {"missionId", "taskId", "taskType", "shiLianId", "nanDu", "huanjingId", "dragonTemple", "eventUid"});
    if (won) {
        const Value heroes = Value::list(), chests = Value::list();
        // The reply maps each hero's uid to the experience gained, while the record holds a list
        // of {uid, addExp}.
        for (const auto& [uid, exp] : reply["heroExp"].fields())
            heroes.push(Value::record({{"uid", uid}, {"addExp", exp}}));
        for (const Value& item : reply["baoXiang"].items())
            chests.push(Value::record({{"id", item["id"]}, {"num", item["count"]}}));
        record.set("StarNum", reply["Star"]);
        record.set("hurried", battle_.cheeringSkipped);
        record.set("mainRoleAddExp", reply["roleExp"]);
        record.set("mercenaryAddExp", heroes);
        record.set("awardProps", awardProps(setUp, reply, setUp["huanjingId"].isNull() ? battle_.overKillGoldNum : 0));
        record.set("boxItems", chests);
        // Marks the task as finished now, because the server sends the task's progress only later.
        gLocal.setRoleParam(setUp["taskId"], {"BATTLE", "taskId"});
    }
    screen_ = battle_.showResult(won ? "settlementVictoryUI" : "settlementFailureUI", record);
    // Kills count towards a trunk or branch task after a defeat, too. Only then is the list of
    // killed enemies passed on; after a victory a null value takes its place.
    if (isForTask(setUp))
        countKills(gROLEDATA.ensureRecord("RoleData"), static_cast<int>(setUp["taskType"].integer()), taskOf(setUp),
            setUp["dropList"], won ? Value() : listOf(battle_.killedEnemyList),
            gPLAYER.isMissionFinished(setUp["missionId"]));
}

void MissionEnd::handleNewRuns()
{
    if (const auto screen = dynamic_cast<ResultScreen*>(screen_.get()))
        screen->retryWithNewRuns();
}
