// A line with one condition of a task: the enemy to defeat or the item to collect, and the progress.
#pragma once

#include "scene/base/baseui.h"

class taskConditionsItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskConditionsItem", *_bindRes = "ui_task/n_taskconditionsitem";

    // `progress` is {have, need}.
    void setInfo(std::int64_t conType, const Value& id, const Value& progress, bool colour = true);
    Size getUISize() const { return getChildByName("PanelBase").size(); }
};

Colour taskCountColour(bool reached);
