// What is won in the main city bursts into sight, flies to where it belongs, and is then shown all together.
#pragma once

#include "house.h"

class mainScene;

// `starts` are places on the screen, one for each of the rewards: [{id, count}].
void propAwardEffect(mainScene& city, const std::vector<Vec2>& starts, const Value& rewards);
