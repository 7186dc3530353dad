// Asks before skill points are bought. Whoever opens it knows the price, and how often it was paid today.
//
//   screens::show("promptBoxBuyTimeUI", Value::record({{"cost", 20}, {"bought", 1}}));
#pragma once

#include "scene/base/baseui.h"

struct promptBoxBuyTimeUI : baseUI {
    promptBoxBuyTimeUI(Node* scene, const Value& with);
};
