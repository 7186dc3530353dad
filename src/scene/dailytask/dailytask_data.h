// What the client knows of expeditions: the board, who is away on one, the teams that are planned, friends who
// could come along. It answers for the panel, and hands it the replies while it is open.
#pragma once

#include "house.h"

#include <array>
#include <map>
#include <set>

class dailyTaskUI;
class selectRoleList;

enum ExpeditionTaskState : int { ExpeditionWaiting = 1, ExpeditionRunning, ExpeditionResolved, ExpeditionClaimed };
enum ExpeditionSlotKind : int { OwnHeroSlot = 1, FriendSlot, MonsterSlot, EmptySlot };

// One place of a team. The uid is a hero's, or a friend's player id.
struct AssembleSlot {
    int type = EmptySlot;
    Value uid;
    int kezhi = 0; // the obstacle that its member overcomes, from 1
};
using Assembly = std::array<AssembleSlot, 4>;

class DailyTaskData {
public:
    static constexpr int failed = 10; // `Star` of an expedition that nobody came through

    Ref<Node> showDailyTaskUI(Node& scene); // the one that there is
    void closed();                          // the panel has gone
    bool messageUpdata(const Value& packet); // takes what is about expeditions, while the panel is open
    void keepBoard(const Value& board);

    void sendLoadFriendList();
    void sendGetPlayInfo(const Value& playerId);
    void sendGetDailyTaskList();

    // --- tasks ---
    static Value row(std::int64_t id); // of `dailytask`
    static Value record(std::int64_t id); // of one that has begun; missing for others
    static ExpeditionTaskState state(std::int64_t id);
    static std::int64_t stars(const Value& run); // tiers of its reward
    static bool isAway(int kind, const Value& uid); // on an expedition whose reward waits, or is still to come
    void findNextChackTaskStatusTime(std::int64_t id);

    // --- teams ---
    Assembly& assembly(std::int64_t id) { return DailyTaskOperateDataList[id]; }
    void clearOperateData();               // those that were only planned
    void updateDailyTaskOperateDataList(); // those that have gone, as the server knows them
    struct Members {
        Value list = Value::list(), places = Value::list(); // as requests name them; places without one are null
    };
    Members members(std::int64_t id);
    Value friendEntry(const Value& playerId) const { return DailyPlayerInfo[playerId.shown()]; }
    static bool isSkillCanUsed(const Value& enemySet, const Value& heroSkill);
    static Value friendSkill(const Value& info); // of his main role

    void dispose();

    std::int64_t CurSelectDailyTaskId = 0; // 0 for none
    double RefreshFreeCount = 0, RefreshFeeCount = 0, FreeAddHpCount = 0;
    double CurZhanDouLi = 0, CurChengGongLv = 0;
    bool CurFullValue = false; // the team has an answer to everything
    Value LengQueList = Value::record(); // friend -> until when he rests
    std::map<std::int64_t, double> DailyTaskChackStatusTime; // when to ask how it goes; 1 is at once
    std::map<std::int64_t, bool> DailyTaskSettlementDataList; // ended, and not yet shown: whether it succeeded
    std::map<std::int64_t, std::set<std::string>> DailyTaskHeroDeadedDataList; // whose fall has been shown
    selectRoleList* selectrolelist = nullptr; // while it is open
    std::set<std::string> awaited; // friends of whom the server has yet to tell

private:
    void replace(const Value& reply);
    void setFriendPlayerInfo();
    void friendTold(const Value& reply);
    void noteResult(std::int64_t id, const Value& run);
    void started(const Value& reply);
    void claimed(const Value& reply);
    void previewed(const Value& reply);

    std::map<std::int64_t, Assembly> DailyTaskOperateDataList;
    Value FriendPlayerInfo = Value::record(), DailyPlayerInfo = Value::record(); // by player id: as received; {info, lengQueTime, HaoGanDu}
    std::set<std::int64_t> told_; // whose end has been noted
    dailyTaskUI* DailyTaskUI = nullptr;
};

extern DailyTaskData dailytask_data;
