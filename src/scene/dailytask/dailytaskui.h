// The panel of expeditions, which opens over the main city. At the left is the list of tasks of one kind, and beside it
// the selected task.
//
//   dailytaskui.cpp     the list, refreshing it, status requests, results and rewards
//   dailytaskinfo.cpp   the selected task: its team, its start, healing, its chest
#pragma once

#include "scene/base/baseui.h"
#include "scene/dailytask/dailytask_data.h"

#include <optional>

class dailyRoleIcon;
class dailyTaskItem;
class goldAndToken;
class propIcon;

class dailyTaskUI : public baseUI {
public:
    explicit dailyTaskUI(Node& scene);
    void onCleanup() override;
    void update(double dt) override;

    // --- called after the server's replies ---
    void beginUI();
    void backRefreshTaskList();
    void backCheckRichang(std::int64_t taskId);
    // `gainedExperience` is true if the player's own heroes took part and got experience.
    void backLingQuReward(std::int64_t taskId, bool gainedExperience);
    void backStarTask();
    void backAddHp();
    void backComputerFonce();
    void updateTaskList(bool animate = false, bool selectFirst = false);
    void updateTaskInfo(bool skipPower = false);
    void sendComputerFonce();

private:
    Node& base() const { return getChildByName("PanelBase"); }
    Node& pane() const { return childNode(base(), "PanelUI"); }
    template <class T = Node> T& infoPart(std::string_view name) const { return child<T>(pane(), name); }

    // --- the list ---
    std::vector<std::int64_t> shownTasks() const;
    bool hasTasksOfType(int type) const;
    // Selects the kind of tasks that the list shows: the current kind if it has tasks, otherwise the first kind that
    // has tasks.
    void chooseType();
    void showType();
    void tabTapped(int type);
    void select(std::int64_t taskId);
    void reopenInfo();
    void showScrollArrows();
    void refreshTapped();
    double refreshCost() const;

    // --- time ---
    void updateEachSecond(double now);
    void requestDueStatus(double now);
    void showMarks();

    // --- results ---
    void playResult();
    void playDeaths(bool monsters);
    void playEffect(std::string_view skeleton, const char* picture, std::string_view first, std::string_view then);

    // --- the selected task ---
    void setUpInfo();
    void updateCurTaskAssemble();
    void showMap();
    void showRewards();
    void showEnemies(double healthLeft);
    void showTeam();
    void showSlot(std::size_t slot, int kind, const Value& uid);
    void openCard(int kind, const Value& uid);
    void showChest();
    void showForces();
    void updateDaoJiShi(double now);
    void slotTapped(std::size_t slot);
    void closeHeroList();
    void fillSlot(std::size_t slot, int kind, const Value& info);
    void AotoSetRole();
    void start();
    void heal();
    void sendGetAward(); // claims the reward in the chest
    double healCost() const;
    static void place(std::array<dailyRoleIcon*, 4>& icons, const std::array<double, 7>& places, std::size_t count,
        bool isPlayerTeam);

    std::int64_t selected() const { return dailytask_data.CurSelectDailyTaskId; }
    Value row() const { return DailyTaskData::row(selected()); }
    Value run() const { return DailyTaskData::record(selected()); }

    int SelectTaskType = 0;
    std::vector<dailyTaskItem*> TaskListItem;
    goldAndToken* money_ = nullptr;
    std::array<dailyRoleIcon*, 4> enemies_{}, team_{};
    std::array<double, 7> enemyIconPosXList{}, selfIconPosXList{};
    std::array<propIcon*, 5> rewards_{};
    std::int64_t CurShowMap = 0;
    // The price, in diamonds, of the last request for new tasks and of the last request to heal heroes.
    double RefreshCostNum = 0, AddHPCostNum = 0;
    // These are server times. `refresh_time`: the last update of the texts. `SendChackTimeLastTime`: the earliest time
    // for the next status request.
    double refresh_time = 0, SendChackTimeLastTime = 0;
    bool moving_ = false, isLoaded_ = false;
    Node* openList_ = nullptr; // the open list of heroes and friends
};
