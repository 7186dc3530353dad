// The panel of expeditions, over the main city: the tasks of one kind at the left, the chosen one beside them.
//
//   dailytaskui.cpp     the list, refreshing it, what falls due, results and rewards
//   dailytaskinfo.cpp   the chosen task: its team, its start, healing, its chest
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
    void onEnter() override;
    void onCleanup() override;
    void update(double dt) override;

    // --- what replies lead to ---
    void beginUI();
    void backRefreshTaskList();
    void backCheckRichang(std::int64_t taskId);
    void backLingQuReward(std::int64_t taskId, bool learnt); // `learnt`: a hero of his own was along
    void backStarTask();
    void backAddHp();
    void backComputerFonce();
    void updateTaskList(bool animate = false, bool selectFirst = false);
    void updateTaskInfo(bool skipPower = false);
    void sendComputerFonce();

private:
    Node& base() const { return getChildByName("PanelBase"); }
    Node& pane() const { return childNode(base(), "PanelUI"); }
    template <class T = Node> T& in(std::string_view name) const { return child<T>(pane(), name); }

    // --- the list ---
    std::vector<std::int64_t> listed() const;
    bool holds(int type) const;
    static std::int64_t comeHome(); // a task whose heroes wait to be fetched; 0 for none
    void chooseType(); // that one's, or the first that has a task, unless the present one has
    void showType();
    void tabTapped(int type);
    void select(std::int64_t taskId);
    void swapInfo();
    void showMore();
    void refreshTapped();
    double refreshCost() const;

    // --- time ---
    void everySecond(double now);
    void askWhatIsDue(double now);
    void showDots();

    // --- results ---
    void playResult();
    void playDeaths(bool monsters);
    void playOver(std::string_view skeleton, const char* picture, std::string_view first, std::string_view then);

    // --- the chosen task ---
    void wireInfo();
    void updateCurTaskAssemble();
    void showMap();
    void showRewards();
    void showEnemies(double standing);
    void showTeam();
    void showSlot(std::size_t slot, int kind, const Value& uid);
    void openCard(int kind, const Value& uid);
    void showChest();
    void showForces();
    void updateDaoJiShi(double now);
    void slotTapped(std::size_t slot);
    void chosen(std::size_t slot, int kind, const Value& info);
    void AotoSetRole();
    void start();
    void heal();
    void openTask(); // its chest
    double healCost() const;
    static void place(std::array<dailyRoleIcon*, 4>& icons, const std::array<double, 7>& places, std::size_t count, bool own);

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
    double RefreshCostNum = 0, AddHPCostNum = 0; // of what has been asked for
    double refresh_time = 0, SendChackTimeLastTime = 0, board_ = 0; // board_: when it was loaded
    bool moving_ = false;
    Node* selecting_ = nullptr; // the list of those who could come
};
