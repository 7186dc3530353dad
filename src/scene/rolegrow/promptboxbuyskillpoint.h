// Not in use: no code opens this box.
// Asks the player before skill points are bought. The caller passes the price and how often the player has already
// bought some today.
//
//   screens::show("promptBoxBuySkillPointUI", Value::record({{"cost", 20}, {"bought", 1}}));
#pragma once

#include "scene/base/baseui.h"

struct promptBoxBuySkillPointUI : baseUI {
    promptBoxBuySkillPointUI(Node* scene, const Value& purchase);
};
