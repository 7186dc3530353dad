// Not in use: nothing opens it.
// Asks before skill points are bought. Whoever opens it knows the price, and how often it was paid today.
//
//   screens::show("promptBoxBuySkillPointUI", Value::record({{"cost", 20}, {"bought", 1}}));
#pragma once

#include "scene/base/baseui.h"

struct promptBoxBuySkillPointUI : baseUI {
    promptBoxBuySkillPointUI(Node* scene, const Value& with);
};
