// The interface between tasks and the rest of the game: the panel of tasks in the main city, the requests and replies,
// and the tutorials that tasks start.
#pragma once

#include "common/gfun.h"

#include <set>

struct quickFinishiUI;
class taskMainUI;

class TaskData : public TaskPanel {
public:
    void showTaskUI(mainScene& scene) override;
    void hideTaskUI(); // closes the panel; called by its button
    // Removes the panel at once, because a stage opens. Unlike hideTaskUI(), it keeps the task that was set with
    // setGuideTaskInfo(), because the stage's screen starts the tutorial of this task.
    void closeTaskUI();

    void sendFinishTaskMessage(int taskType, std::int64_t taskId, const Value& itemId = {});
    void sendFinishDaliyTaskMessage(std::int64_t taskId);
    bool messageUpdata(const Value& reply, mainScene& scene) override;

    // --- tutorials: scripts that lead the player through a task ---
    void setGuideTaskInfo(int taskType, std::int64_t taskId) { guidedTask_ = {taskType, taskId}; }
    bool areTutorialsEnabled() override { return tutorialsEnabled; }
    bool guideTaskPlot() override;
    // Starts the tutorial of a task; `row` is the task's row in its table. Returns false if the tutorial did not start.
    bool beginTutorial(const Value& row);
    bool tutorialsEnabled = false; // true in the game; the developers' tools run without tutorials by default
    void guideFrontTaskPlot(); // starts the script that leads the player to the fight of a task
    void guideBehindTaskPlot(const Value& row) override; // starts the script that follows the fight of a task
    void handleTutorialAborted(std::string_view modulePath) override;
    bool showsNewSystemsAtOnce() override { return IsAutoOpenFun; }
    // These functions are called at the start and at the end of a story task's script. The end of the script finishes
    // the task.
    void plotTaskBegin(int taskType, std::int64_t taskId) { storyTask_ = {taskType, taskId}; }
    void plotTaskEndCallBack();

    void showQuickFinishUI();
    void dispose() override;

    // Whether the player has unfolded the list's groups: main tasks, side tasks, daily quest.
    bool TrunkListUnfold = true, BranchListUnfold = true, DaliyListUnfold = true;
    // Whether the buttons of newly unlocked features appear by themselves. If false, a tutorial shows them later.
    bool IsAutoOpenFun = true;

private:
    struct Task {
        int type = 0;
        std::int64_t id = 0;
    };
    void handleTaskFinished(const Value& reply, mainScene& scene);
    void handleDailyQuestsFinished(const Value& reply, mainScene& scene);
    void showTaskFinishUI(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply = {});

    Weak<Node> panel_, quickFinish_;
    Task guidedTask_, storyTask_;
    std::set<std::int64_t> startedTutorials_; // ids of the tasks whose tutorials have been started
};

extern TaskData task_data;
