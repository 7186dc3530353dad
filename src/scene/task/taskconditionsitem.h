// A line with one condition of a task: the enemy to defeat or the item to collect, and the progress.
#pragma once

#include "scene/base/baseui.h"

class taskConditionsItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskConditionsItem", *_bindRes = "ui_task/n_taskconditionsitem";

    // `conType`: gCon.TaskConditionsType_role for enemies, TaskConditionsType_prop for items. `progress` is {have,
    // need}. `colour`: shows the progress in green or red.
    void setInfo(std::int64_t conType, const Value& id, const Value& progress, bool colour = true);
    Size getUISize() const { return getChildByName("PanelBase").size(); }
};

Colour taskCountColour(bool reached);
