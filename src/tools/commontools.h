// What concerns the whole game, whatever screen is shown.
#pragma once

#include "house.h"

// Once, after a delay in game time, whatever scene is shown then. A 0 means the next step.
Node::Timer performWithDelayGlobal(std::function<void()> function, double delay = 0);
Node::Timer performWithDelayForever(std::function<void()> function, double interval);
void unscheduleGlobal(Node::Timer timer);

void payCallback(const Value& payment);
void disposeGame();
