// The interface between tasks and the rest of the game: the panel of tasks in the main city, the requests and replies,
// and the guides that tasks start.
#pragma once

#include "common/gfun.h"

#include <set>

class quickFinishiUI;
class taskMainUI;

class TaskData : public TaskPanel {
public:
    void showTaskUI(mainScene& scene) override;
    void hideTaskUI(); // closes the panel; called by its button
    // Removes the panel at once, because a stage opens. Unlike hideTaskUI(), it keeps the task of setGuideTaskInfo(),
    // because the stage's screen starts this task's guide.
    void closeTaskUI();

    void sendFinishTaskMessage(int taskType, std::int64_t taskId, const Value& itemId = {});
    void sendFinishDaliyTaskMessage(std::int64_t taskId);
    bool messageUpdata(const Value& reply, mainScene& scene) override;

    // --- guides ---
    void setGuideTaskInfo(int taskType, std::int64_t taskId) { guidedTask_ = {taskType, taskId}; }
    bool areGuidesEnabled() override { return guidesEnabled; }
    bool guideTaskPlot() override;
    // `row` is from a table of tasks. Returns false if the task's guide did not start.
    bool beginGuide(const Value& row);
    bool guidesEnabled = false; // true in the game; the developers' tools run without guides by default
    void guideFrontTaskPlot(); // starts the script that the guided task has for the time before its fight
    void guideBehindTaskPlot(const Value& row) override; // starts the task's script for the time after its fight
    void guideAborted(std::string_view modulePath) override;
    bool showsNewSystemsAtOnce() override { return IsAutoOpenFun; }
    // These functions are called at the start and at the end of a story task's script. The end of the script finishes
    // the task.
    void plotTaskBegin(int taskType, std::int64_t taskId) { storyTask_ = {taskType, taskId}; }
    void plotTaskEndCallBack();

    void showQuickFinishUI();
    void dispose() override;

    // Whether the player has unfolded the list's groups: main tasks, side tasks, daily quest.
    bool TrunkListUnfold = true, BranchListUnfold = true, DaliyListUnfold = true;
    bool IsAutoOpenFun = true; // whether buttons of newly unlocked systems appear at once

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
    std::set<std::int64_t> startedGuides_; // tasks whose guides have been started
};

extern TaskData task_data;
