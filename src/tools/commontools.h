// Timers and other functions that belong to no screen.
#pragma once

#include "enginenames.h"

// Calls the function once, after a delay in seconds of game time, even if another scene is open by then. 0: in the next
// step of the game loop.
Node::Timer performWithDelayGlobal(std::function<void()> function, double delay = 0);
Node::Timer performWithDelayForever(std::function<void()> function, double interval);
void unscheduleGlobal(Node::Timer timer);

void payCallback(const Value& payment);
void disposeGame();
