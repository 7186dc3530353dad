// The panel of tasks: the list of all tasks, and beside it the details of the selected task.
#pragma once

#include "scene/base/baseui.h"

class taskInfo;
class taskList;

class taskMainUI : public baseUI {
public:
    explicit taskMainUI(Node& scene);

    void showTaskInfo(int clueType, std::int64_t taskId);
    void hideTaskInfo();
    void newDaliyTaskBack(const Value& reply);

private:
    void refresh();
    Vec2 positionOf(std::string_view anchor) const { return getChildByName(anchor, &getChildByName("PanelBase")).position(); }
    void slideTo(Node& panel, std::string_view to);

    taskList* list_ = nullptr;
    taskInfo* info_ = nullptr;
    bool isMoving_ = false, isShowTaskInfo_ = false;
};
