// The list of tasks. Main tasks, side tasks and the daily quest each have a group that can be folded.
#pragma once

#include "scene/base/baseui.h"
#include "scene/task/taskfacts.h"

#include <array>

class taskListItem;
class taskMainUI;

class taskGroup : public baseCustomWidget {
public:
    struct Kind {
        int clueType;
        const char* title;
        bool* unfolded; // points to a variable outside the panel, so that the group stays unfolded for the next visit
    };
    taskGroup(const Kind& kind, std::function<void(taskListItem&)> tapped) : kind_(kind), onTap_(std::move(tapped)) {}

    void onAttach() override;
    void updateDataAndUI();
    void updateUI(); // called after the group was folded or unfolded
    void selectItem(const TaskFacts& task); // deselects all other tasks
    bool empty() const { return items_.empty(); }

private:
    Kind kind_;
    std::function<void(taskListItem&)> onTap_;
    void showActivityLink();
    // activityLink_: a link to the daily activities, which is shown while the next main task needs a higher level.
    Weak<Node> title_, activityLink_;
    std::vector<taskListItem*> items_;
};

class taskList : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskList", *_bindRes = "ui_task/n_tasklist";
    explicit taskList(taskMainUI& panel) : panel_(panel) {}

    void onAttach() override;
    void updateDataAndUI();
    void selectItem(const TaskFacts& task);
    void unSelectAllItem() { selectItem({0, 0}); }

private:
    void myUpdate(double dt) override; // shows arrows if there are more tasks above or below
    taskMainUI& panel_;
    std::array<taskGroup*, 3> groups_{};
};
