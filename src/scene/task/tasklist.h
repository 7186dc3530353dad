// Main tasks, side tasks and the quest of the day, each in a group that folds.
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
        bool* unfolded; // kept while the panel is closed
    };
    taskGroup(const Kind& kind, std::function<void(taskListItem&)> tapped) : kind_(kind), tapped_(std::move(tapped)) {}

    void onAttach() override;
    void updateDataAndUI();
    void updateUI(); // after it was folded
    void selectItem(const TaskFacts& task); // and no other
    bool empty() const { return items_.empty(); }

private:
    Kind kind_;
    std::function<void(taskListItem&)> tapped_;
    void showMeanwhile();
    Weak<Node> title_, meanwhile_; // meanwhile_: leads elsewhere while the story waits for a level
    std::vector<taskListItem*> items_;
};

class taskList : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskList", *_bindRes = "ui_task/n_tasklist";
    explicit taskList(taskMainUI& panel) : panel_(panel) {}

    void onAttach() override;
    void onEnter() override;
    void updateDataAndUI();
    void selectItem(const TaskFacts& task);
    void unSelectAllItem() { selectItem({0, 0}); }

private:
    void myUpdate(double dt) override; // arrows for more above and below
    taskMainUI& panel_;
    std::array<taskGroup*, 3> groups_{};
};
