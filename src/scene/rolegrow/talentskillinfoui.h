// Not in use: no code opens this box.
// A box that describes a talent: screens::show("talentskillinfoUI", 4011).
#pragma once

#include "scene/base/baseui.h"

struct talentskillinfoUI : baseUI {
    talentskillinfoUI(Node* scene, const Value& talentId);
};
