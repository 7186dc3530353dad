/*
 * Keeps the client's data about expeditions in step with the server while the panel is open.
 * messageUpdata() sorts the replies by command and changes the stored data before it calls the
 * panel, which reads that data. The reply with the friend list leads to a request for the task
 * list, whose reply storeTasks() uses to rebuild the task records. In DailyTaskDataList, a waiting
 * task has just its id and a started one has a record; state() works out the task's state from
 * this. Teams are kept apart from the records: planned ones exist beside copies of those that have
 * started.
 */
#include "scene/dailytask/dailytask_data.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/expedition.h"
#include "rules/rewards.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/dailytask/dailytaskui.h"
#include "scene/dailytask/selectrolelist.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>
#include <cmath>

DailyTaskData dailytask_data;

namespace {

// The server's entry for a friend has a `playerId`; one for an own hero is identified by `uid`.
bool isFriend(const Value& member) { return !member["playerId"].isNull(); }
void sendCommand(Command command) { gNet.SendPack(Value::record({{"cmd", command}})); }

} // namespace

// Lets the panel be opened by its name, on top of the current screen.
const screens::Registered<dailyTaskUI> registered("dailyTaskUI",
    [](const Value&) { return dailytask_data.showDailyTaskUI(*screens::current()); });
const ClearedAtSignOut clearedAtSignOut([] { dailytask_data.dispose(); });

// --- the panel ---

Ref<Node> DailyTaskData::showDailyTaskUI(Node& scene)
{
    if (DailyTaskUI)
        return Ref<Node>(DailyTaskUI);
    const auto panel = make<dailyTaskUI>(scene);
    // A plain pointer that doesn't keep the panel alive. handlePanelClosed() must reset it when
    // the panel goes away.
    DailyTaskUI = panel.get();
    scene.add(panel, LOCAL_ZORDER_SCENE_UI_TOP - 1).setVisible(true);
    panel->showScaleEffect(&panel->getChildByName("PanelBase"));
    return panel;
}

// Planned teams and friends' data are dropped, but results that the player has not seen yet stay
// for the next time the panel opens.
void DailyTaskData::handlePanelClosed()
{
    DailyTaskUI = nullptr;
    selectrolelist = nullptr;
    CurSelectDailyTaskId = 0;
    FriendPlayerInfo = Value::record();
    DailyPlayerInfo = Value::record();
    requestedFriends.clear();
    clearOperateData();
}

void DailyTaskData::dispose()
{
    dailyTaskUI* const open = DailyTaskUI;
    *this = DailyTaskData();
    DailyTaskUI = open; // the panel is still open; it calls handlePanelClosed() when it is removed
}

// --- requests and replies ---

void DailyTaskData::sendLoadFriendList() { sendCommand(CLI_LOAD_FRIEND_LIST); }
void DailyTaskData::sendGetDailyTaskList() { sendCommand(CLI_GET_RICHANG_LIST); }
void DailyTaskData::sendGetPlayInfo(const Value& playerId)
{
    // While a request for this friend is open, further calls send nothing; receiveFriend() removes
    // the id. `tempData` carries the id too, and receiveFriend() prefers it when it looks for the
    // request that was answered.
    if (requestedFriends.insert(playerId.toText()).second)
        gNet.SendPack(Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", playerId}, {"noHero", 1},
            {"tempData", playerId}}));
}

bool DailyTaskData::messageUpdata(const Value& packet)
{
    // The code below uses DailyTaskUI without testing it again.
    if (!DailyTaskUI || packet.missing())
        return false;
    const bool succeeded = isSuccess(packet);
    const std::int64_t id = packet["id"].id();
    switch (packet["cmd"].integer()) {
    case CLI_LOAD_FRIEND_LIST: {
        // Keeps just the friends whose `State` is 1, by id. This must be stored before the task
        // list arrives, because storeTasks() leads to setFriendPlayerInfo(), which reads the
        // affinity from it.
        const Value confirmed = Value::record();
        for (const Value& friendRecord : gLogicData["FriendListData"].items())
            if (friendRecord["State"].integer() == 1)
                confirmed.set(friendRecord["UserID"].toText(), friendRecord);
        gLogicData.set("FriendConfirmedListData", confirmed);
        sendGetDailyTaskList();
        return true;
    }
    case CLI_GET_PLAYER_INFO: receiveFriend(packet); return true;
    case CLI_GET_RICHANG_LIST:
        if (succeeded) {
            storeTasks(packet["RiChang"]);
            updateDailyTaskOperateDataList(); // restores the teams of expeditions that started before this login
            DailyTaskUI->beginUI();
        }
        return true;
    case CLI_SHUAXIN_RICHANG:
        if (succeeded) {
            storeTasks(packet["RiChang"]);
            // The planned teams belonged to the old tasks. Teams that have started come back from
            // the records in the next step.
            clearOperateData();
            updateDailyTaskOperateDataList();
            DailyTaskUI->backRefreshTaskList();
        }
        return true;
    case CLI_RICHANG_EXEC:
        if (succeeded) {
            handleStart(packet);
        } else { // a friend can't join any more: the friendship has ended, or the friend is on another expedition
            sceneFun.toast("队伍有变，请重新上阵！");
            clearOperateData();
            updateDailyTaskOperateDataList();
            DailyTaskUI->sendComputerFonce();
            // The reply to this also leads to a new task list, and with it to new times at which
            // friends can join again.
            sendLoadFriendList();
        }
        return true;
    case CLI_RICHANG_LINGQU:
        if (succeeded)
            handleClaim(packet);
        return true;
    case CLI_RICHANG_ADD_HP:
        if (succeeded) {
            DailyTaskDataList.set(packet["id"].toText(), packet["data"]);
            FreeAddHpCount = packet["FreeAddHpCount"].number();
            DailyTaskUI->backAddHp();
        }
        return true;
    case CLI_CHECK_RICHANG:
        if (succeeded) {
            // The chance of success comes beside the record, so it is copied into it before the
            // record is stored.
            packet["data"].set("chengGongLv", packet["chengGongLv"]);
            DailyTaskDataList.set(packet["id"].toText(), packet["data"]);
            // Must follow the storing of the record, because recordResult() reads the state from
            // DailyTaskDataList. If the expedition is still running, it does nothing, and
            // findNextChackTaskStatusTime() plans the next request instead.
            recordResult(id, packet["data"]);
            updateDailyTaskOperateDataList();
            findNextChackTaskStatusTime(id);
            DailyTaskUI->backCheckRichang(id);
        }
        return true;
    case CLI_COMPUTER_RICHANG:
        if (succeeded)
            handlePreview(packet);
        return true;
    default: return false;
    }
}

void DailyTaskData::storeTasks(const Value& board)
{
    DailyTaskDataList = Value::record();
    DailyTaskChackStatusTime.clear();
    // A waiting task is stored as its plain id. Since this is not a record, state() returns
    // ExpeditionWaiting for it.
    for (const Value& id : board["WaitList"].items())
        DailyTaskDataList.set(id.toText(), id);
    for (const auto& [key, run] : board["CurrRun"].fields()) {
        // The run must be stored first: both calls below look it up by its id.
        DailyTaskDataList.set(key, run);
        findNextChackTaskStatusTime(key.id());
        recordResult(key.id(), run);
    }
    RefreshFreeCount = board["FreeCount"].number();
    RefreshFeeCount = board["Count"].number();
    FreeAddHpCount = board["FreeAddHpCount"].number();
    LengQueList = board["LengQuList"].isRecord() ? board["LengQuList"] : Value::record();
    // Must come after LengQueList is replaced, because it copies the times from there.
    setFriendPlayerInfo();
    updateDailyTaskOperateDataList();
}

void DailyTaskData::receiveFriend(const Value& reply)
{
    requestedFriends.erase((reply["tempData"].isNull() ? reply["playerId"] : reply["tempData"]).toText());
    if (isSuccess(reply)) {
        FriendPlayerInfo.set(reply["playerId"].toText(), reply);
        setFriendPlayerInfo();
        sendGetDailyTaskList(); // the reply also tells when the friend can join an expedition again
    }
    // The open list is told after a failure too, since the request is no longer pending.
    if (selectrolelist)
        selectrolelist->backdata();
}

// Joins three sources into one entry for each friend. The entries hold what the sources had at
// this moment, so this must run again after FriendPlayerInfo or LengQueList changes.
void DailyTaskData::setFriendPlayerInfo()
{
    DailyPlayerInfo = Value::record();
    for (const auto& [id, info] : FriendPlayerInfo.fields())
        DailyPlayerInfo.set(id,
            Value::record({{"info", info}, {"lengQueTime", LengQueList[id]},
                {"HaoGanDu", gLogicData["FriendConfirmedListData"][id]["HaoGanDu"]}}));
}

// Stores the result of a finished expedition. The panel shows each result once, also if the expedition ended while the
// panel was closed.
void DailyTaskData::recordResult(std::int64_t id, const Value& run)
{
    // Running expeditions have no result yet, and for claimed ones there is nothing left to show.
    if (state(id) != ExpeditionResolved)
        return;
    DailyTaskChackStatusTime.erase(id);
    // The insertion succeeds once for each id, so later replies about the same run don't bring the
    // result back. handleStart() removes the id again. A `Star` of 10 is stored as false, other
    // values as true.
    if (recordedResults_.insert(id).second)
        DailyTaskSettlementDataList[id] = run["Star"].integer() != failedStars;
}

void DailyTaskData::handleStart(const Value& reply)
{
    const std::int64_t id = reply["id"].id();
    DailyTaskDataList.set(reply["id"].toText(), reply["data"]);
    // The same task id may have been used by an earlier run. Without these two steps, the new
    // result would not be recorded, and deaths from the old run would count as already seen.
    recordedResults_.erase(id);
    DailyTaskHeroDeadedDataList.erase(id);
    updateDailyTaskOperateDataList();
    findNextChackTaskStatusTime(id);
    DailyTaskUI->backStarTask();
}

void DailyTaskData::handleClaim(const Value& reply)
{
    gTime.registerEvent("goldChange", "mainScene");
    const std::int64_t id = reply["id"].id();
    if (const Value run = record(id); run.isRecord())
        run.set("finish", 1);
    // Heroes can't reach a higher level than the main role.
    const double next = getExpByLevel(gPLAYER.getRoleLevel() + 1, true);
    for (const auto& [uid, gain] : reply["MercenaryList"].fields())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord()) {
            // The experience stops one point below the main role's next level. If that level needs
            // 500, a hero with 480 who gains 50 ends at 499, not 530. If `next` is not above 0,
            // there is no such limit.
            const double exp = hero["Exp"].number() + gain.number();
            hero.set("Exp", next > 0 ? std::min(exp, next - 1) : exp);
            hero.set("Lev", std::min(gPLAYER.getRoleLevel(), getLeveByExp(hero["Exp"].number(), true)));
        }
    for (const auto& [friendId, until] : reply["LengQuList"].fields())
        LengQueList.set(friendId, until);
    // Copies the new waiting times into the entries that friendEntry() returns.
    setFriendPlayerInfo();
    DailyTaskUI->updateTaskList();
    DailyTaskUI->updateTaskInfo();
    DailyTaskUI->backLingQuReward(id, !reply["MercenaryList"].empty());
}

void DailyTaskData::handlePreview(const Value& reply)
{
    CurZhanDouLi = reply["zhanDouLi"].number();
    CurChengGongLv = reply["chengGongLv"].number();
    CurFullValue = reply["full"].integer() == 1;
    const std::int64_t id = CurSelectDailyTaskId;
    // Only a planned team takes its `kezhi` values from the preview. A started team has them from
    // the server's record.
    if (state(id) == ExpeditionWaiting && id != 0) {
        // `KeZhi` has values for occupied places only, while `location` has null for empty ones,
        // so each needs its own index. With location {1, null, 3} and KeZhi {2, 0}, the first slot
        // gets 2 and the third gets 0.
        std::size_t next = 0;
        for (std::size_t slot = 0; slot < assembly(id).size() && slot < reply["location"].size(); ++slot)
            if (!reply["location"][slot].isNull())
                assembly(id)[slot].kezhi = static_cast<int>(reply["KeZhi"][next++].integer());
    }
    DailyTaskUI->backComputerFonce();
}

// --- tasks ---

Value DailyTaskData::row(std::int64_t id) { return cfg("dailytask", id); }

// Turns the plain id of a waiting task into a missing value, so that callers need to test for one
// case only.
Value DailyTaskData::record(std::int64_t id)
{
    const Value entry = DailyTaskDataList[id];
    return entry.isRecord() ? entry : Value();
}

ExpeditionTaskState DailyTaskData::state(std::int64_t id)
{
    const Value run = record(id);
    if (run.missing())
        return ExpeditionWaiting;
    // Tested before `Star`, because a claimed run can still have its stars.
    if (run["finish"].integer() == 1)
        return ExpeditionClaimed;
    return run["Star"].integer() == 0 ? ExpeditionRunning : ExpeditionResolved;
}

std::int64_t DailyTaskData::stars(const Value& run)
{
    // A failed expedition still gives one tier, so its 10 must not be taken as a number of tiers.
    return run["Star"].integer() == failedStars ? 1 : run["Star"].integer();
}

bool DailyTaskData::isOnExpedition(int kind, const Value& uid)
{
    for (const Value& run : DailyTaskDataList.items())
        if (run.isRecord() && run["finish"].integer() != 1)
            for (const Value& member : run["MercenaryList"].items())
                if (isFriend(member) ? kind == FriendSlot && member["playerId"].id() == uid.id()
                                     : kind == OwnHeroSlot && member["uid"].toText() == uid.toText())
                    return true;
    return false;
}

// Sets the time of the next status request for a running expedition. Its time is divided into
// steps of `timeSpace`, counted from a start that is found by going back `maxCount` steps from
// `time`.
void DailyTaskData::findNextChackTaskStatusTime(std::int64_t id)
{
    const Value run = record(id);
    const double space = run["timeSpace"].number();
    if (state(id) != ExpeditionRunning || space <= 0)
        return;
    const double start = run["time"].number() - run["maxCount"].number() * space;
    const double passed = (gTime.getServerTime() - start) / space;
    const double due = std::max(0.0, std::floor(passed)), next = std::max(0.0, std::ceil(passed));
    const double steps = (run["timeLast"].number() - start) / space;
    // With time 1000, maxCount 10 and timeSpace 60, the start is 400. At server time 550, two
    // steps have passed. If `timeLast` is 520, the record already covers both, and the next
    // request is due at 580. If it is 460, one step is missing, so the value is 1.
    DailyTaskChackStatusTime[id] = due != std::round(steps) ? 1 : start + next * space;
}

// --- teams ---

void DailyTaskData::clearOperateData() { DailyTaskOperateDataList.clear(); }

// Overwrites the teams of tasks that have a record and leaves planned teams of waiting tasks
// alone, so it can be called at any time without losing a plan.
void DailyTaskData::updateDailyTaskOperateDataList()
{
    for (const auto& [key, run] : DailyTaskDataList.fields()) {
        if (!run.isRecord())
            continue;
        Assembly team;
        for (std::size_t slot = 0; slot < team.size() && slot < run["MercenaryList"].size(); ++slot) {
            const Value member = run["MercenaryList"][slot];
            team[slot] = {isFriend(member) ? FriendSlot : OwnHeroSlot,
                isFriend(member) ? member["playerId"] : member["uid"], static_cast<int>(member["KeZhi"].integer())};
        }
        DailyTaskOperateDataList[key.id()] = team;
    }
}

// For heroes in slots 1 and 3, `places` is {1, null, 3, null} and `list` has two entries in the
// same order. A friend whose data has not arrived is treated like an empty slot.
DailyTaskData::Members DailyTaskData::members(std::int64_t id)
{
    Members all;
    const Assembly& team = assembly(id);
    for (std::size_t slot = 0; slot < team.size(); ++slot) {
        const Value entry = team[slot].type == OwnHeroSlot ? Value::record({{"uid", team[slot].uid}})
            : team[slot].type == FriendSlot                ? FriendPlayerInfo[team[slot].uid.toText()]
                                                           : Value();
        all.places.push(entry.missing() ? Value(nullptr) : Value(slot + 1));
        if (!entry.missing())
            all.list.push(entry);
    }
    return all;
}

bool DailyTaskData::isSkillCanUsed(const Value& enemySet, const Value& heroSkill)
{
    const Value enemies = cfg("enemyset", enemySet), transform = cfg("skilltransform");
    // The columns are numbered from 1 without gaps: the first one that is absent ends the search.
    // One enemy that the skill overcomes is enough.
    for (int at = 1; enemies.has(format("monster%dskill", at)); ++at)
        if (expedition::overcomes(transform, heroSkill, enemies[format("monster%dskill", at)]))
            return true;
    return false;
}

Value DailyTaskData::friendSkill(const Value& info) { return leaderSkill(info["playerId"], info["RoleType"]); }
