// Effect for rewards that the player gets in the main city. Each reward bursts into view and flies to the money bar or
// the bag. At the end, a box shows all rewards together.
#pragma once

#include "enginenames.h"

class mainScene;

// `rewards` is a list of {id, count}. `starts` has the screen position where each of them appears.
void propAwardEffect(mainScene& city, const std::vector<Vec2>& starts, const Value& rewards);
