// Not in use: nothing opens it.
// Tells what a talent does: screens::show("talentskillinfoUI", 4011).
#pragma once

#include "scene/base/baseui.h"

struct talentskillinfoUI : baseUI {
    talentskillinfoUI(Node* scene, const Value& talentId);
};
