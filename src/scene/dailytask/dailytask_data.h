// The client's data about expeditions. On an expedition, a team fights without the player for some time. Each enemy has
// a skill that is an obstacle, and a member of the team with a suitable skill overcomes it.
//
// This class stores the tasks, the running expeditions, the planned teams, and the friends who could join. While the
// panel (dailyTaskUI) is open, this class also handles the server's replies for it.
#pragma once

#include "enginenames.h"

#include <array>
#include <map>
#include <set>

class dailyTaskUI;
class selectRoleList;

enum ExpeditionTaskState : int { ExpeditionWaiting = 1, ExpeditionRunning, ExpeditionResolved, ExpeditionClaimed };
enum ExpeditionSlotKind : int { OwnHeroSlot = 1, FriendSlot, MonsterSlot, EmptySlot };

// A slot of an expedition's team. `uid` is a hero's uid or a friend's player id.
struct AssembleSlot {
    int type = EmptySlot;
    Value uid;
    int kezhi = 0; // number of the enemy whose skill this member overcomes, from 1; 0: none
};
using Assembly = std::array<AssembleSlot, 4>;

class DailyTaskData {
public:
    static constexpr int failedStars = 10; // value of `Star` for a failed expedition

    Ref<Node> showDailyTaskUI(Node& scene); // returns the open panel, or opens one
    void handlePanelClosed();
    // Returns true if it has handled the packet; does nothing while the panel is closed.
    bool messageUpdata(const Value& packet);
    void storeTasks(const Value& board);

    void sendLoadFriendList();
    void sendGetPlayInfo(const Value& playerId);
    void sendGetDailyTaskList();

    // --- tasks ---
    static Value row(std::int64_t id); // row of the table `dailytask`
    static Value record(std::int64_t id); // the server's record; missing for a task that has not been started
    static ExpeditionTaskState state(std::int64_t id);
    static std::int64_t stars(const Value& run); // number of reward tiers that the player gets
    // True from the start of an expedition until its reward is claimed.
    static bool isOnExpedition(int kind, const Value& uid);
    void findNextChackTaskStatusTime(std::int64_t id);

    // --- teams ---
    Assembly& assembly(std::int64_t id) { return DailyTaskOperateDataList[id]; }
    // Removes all teams. updateDailyTaskOperateDataList() restores those that have started.
    void clearOperateData();
    void updateDailyTaskOperateDataList(); // takes the teams of started expeditions from the server's records
    struct Members {
        // `list` has the team's members in the form that requests need. `places` has an entry for each slot of the
        // team: the slot's number or, if the slot is empty, null.
        Value list = Value::list(), places = Value::list();
    };
    Members members(std::int64_t id);
    Value friendEntry(const Value& playerId) const { return DailyPlayerInfo[playerId.toText()]; }
    static bool isSkillCanUsed(const Value& enemySet, const Value& heroSkill);
    static Value friendSkill(const Value& info); // skill of the friend's main role

    void dispose();

    std::int64_t CurSelectDailyTaskId = 0; // 0: none is selected
    double RefreshFreeCount = 0, RefreshFeeCount = 0, FreeAddHpCount = 0;
    // The strength of the selected team (CurZhanDouLi), and its chance of success in percent (CurChengGongLv).
    double CurZhanDouLi = 0, CurChengGongLv = 0;
    bool CurFullValue = false; // true if the team overcomes the skills of all enemies
    Value LengQueList = Value::record(); // friend's id -> server time until which the friend can't join again
    // Task id -> server time of the next status request (1: at once).
    std::map<std::int64_t, double> DailyTaskChackStatusTime;
    // Results of finished expeditions that the player has not seen yet: task id -> whether the expedition succeeded.
    std::map<std::int64_t, bool> DailyTaskSettlementDataList;
    // Members of the team whose death the player has already seen: task id -> the members.
    std::map<std::int64_t, std::set<std::string>> DailyTaskHeroDeadedDataList;
    selectRoleList* selectrolelist = nullptr; // the open list of heroes and friends, or null
    std::set<std::string> requestedFriends; // ids of friends for whose data the client is waiting

private:
    void replace(const Value& reply);
    void setFriendPlayerInfo();
    void receiveFriend(const Value& reply);
    void recordResult(std::int64_t id, const Value& run);
    void handleStart(const Value& reply);
    void handleClaim(const Value& reply);
    void handlePreview(const Value& reply);

    std::map<std::int64_t, Assembly> DailyTaskOperateDataList;
    // The data of friends, by player id. FriendPlayerInfo has the data as the server sends it. DailyPlayerInfo has
    // records {info, lengQueTime (time from which the friend can join again), HaoGanDu (affinity)}.
    Value FriendPlayerInfo = Value::record(), DailyPlayerInfo = Value::record();
    std::set<std::int64_t> recordedResults_; // ids of the tasks whose result recordResult() has already stored
    dailyTaskUI* DailyTaskUI = nullptr;
};

extern DailyTaskData dailytask_data;
