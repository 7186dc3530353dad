// A task in the list: its icon and name, and below them the conditions, or the reward if the task is finished.
#pragma once

#include "scene/base/baseui.h"
#include "scene/task/taskfacts.h"

class taskListItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskListItem", *_bindRes = "ui_task/n_tasklistitem";
    explicit taskListItem(TaskFacts task) : task_(std::move(task)) {}

    void onAttach() override;
    void setEnableSelect(bool selected) { getChildByName("select").setVisible(selected); }
    const TaskFacts& task() const { return task_; }

private:
    void showConditions();
    void movetoNext();

    TaskFacts task_;
    int shownCondition_ = 0, conditionCount_ = 0, direction_ = 1;
};
