// Where the rest of the game reaches the tasks: their panel over the main city, their requests and
// replies, and the guides that they begin.
#pragma once

#include "common/gfun.h"

#include <set>

class quickFinishiUI;
class taskMainUI;

class TaskData : public TaskPanel {
public:
    void showTaskUI(mainScene& scene) override;
    void hideTaskUI();  // by its button
    void closeTaskUI(); // at once, for a stage: its guide is still to come

    void sendFinishTaskMessage(int taskType, std::int64_t taskId, const Value& itemId = {});
    void sendFinishDaliyTaskMessage(std::int64_t taskId);
    bool messageUpdata(const Value& reply, mainScene& scene) override;

    // --- guides ---
    void setGuideTaskInfo(int taskType, std::int64_t taskId) { guided_ = {taskType, taskId}; }
    bool guides() override { return beginsGuides; }
    bool guideTaskPlot() override;
    bool beginGuide(const Value& row); // of a task, also once more; false when it has nothing to tell yet
    bool beginsGuides = false; // for players; developers' walks go without
    void guideFrontTaskPlot();
    void guideBehindTaskPlot(const Value& row) override;
    void guideBroke(std::string_view modulePath) override;
    bool opensSystems() override { return IsAutoOpenFun; }
    // A story task counts as done when its script has ended.
    void plotTaskBegin(int taskType, std::int64_t taskId) { story_ = {taskType, taskId}; }
    void plotTaskEndCallBack();

    void showQuickFinishUI();
    void dispose() override;

    bool TrunkListUnfold = true, BranchListUnfold = true, DaliyListUnfold = true; // as the player left them
    bool IsAutoOpenFun = true;

private:
    struct Task {
        int type = 0;
        std::int64_t id = 0;
    };
    void finished(const Value& reply, mainScene& scene);
    void daliyFinished(const Value& reply, mainScene& scene);
    void showTaskFinishUI(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply = {});

    Weak<Node> panel_, quickFinish_;
    Task guided_, story_;
    std::set<std::int64_t> begun_; // tasks whose guides have been started
};

extern TaskData task_data;
