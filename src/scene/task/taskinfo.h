// The panel with the details of one task: its description, conditions and reward, and buttons to start and finish it.
#pragma once

#include "scene/base/baseui.h"
#include "scene/task/taskfacts.h"

class propIcon;
class taskReward;

class taskInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskInfo", *_bindRes = "ui_task/n_taskinfo";
    // `changed` is called when the player may have crafted an item that the task needs.
    taskInfo(std::function<void()> closed, std::function<void()> changed)
        : onClose_(std::move(closed)), onChange_(std::move(changed))
    {
    }

    void onAttach() override;
    void setInfo(int taskType, std::int64_t taskId);
    const TaskFacts& task() const { return task_; }

private:
    void showDescription();
    void showConditions(bool finished);
    void showRewards(bool finished);
    void showButtons(bool finished);
    void chooseItem(int place);

    void goToTask();
    void goToStage(std::int64_t stage);
    void goToLineUp();
    void playStory();
    void requestReward();
    void quickFinish();

    struct Icon {
        propIcon* icon;
        Node* mark;
    };
    std::function<void()> onClose_, onChange_;
    std::vector<Icon> icons_;
    std::vector<Ref<Node>> parts_; // the speech bubble, the goal and the reward, from top to bottom
    taskReward* amounts_ = nullptr;
    TaskFacts task_{0, 0};
    Value chosenItem_; // the item that the player has chosen, if the reward is a choice
};
