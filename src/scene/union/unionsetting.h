// This panel is not in use: no code creates it.
// It is an empty panel for the settings of a guild. There are no such settings yet.
#pragma once

#include "scene/base/baseui.h"

class unionSetting : public baseUI {
public:
    explicit unionSetting(Node* scene) : baseUI("ui_union/unionSetting", scene)
    {
        closedBy(getChildByName("bg"), {"mask", "Button_close"});
    }
};
