// Whom to fight or what to bring, with how many there are already.
#pragma once

#include "scene/base/baseui.h"

class taskConditionsItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "taskConditionsItem", *_bindRes = "ui_task/n_taskconditionsitem";

    void setInfo(std::int64_t conType, const Value& id, const Value& progress, bool colour = true); // {have, need}
    Size getUISize() const { return getChildByName("PanelBase").size(); }
};

Colour taskCountColour(bool reached);
