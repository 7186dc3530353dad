// Timers and other functions that belong to no screen.
#pragma once

#include "enginenames.h"

// Calls the function once, after a delay in seconds of game time, even if another scene is open by then. 0: in the next
// step of the game loop.
Node::Timer performWithDelayGlobal(std::function<void()> function, double delay = 0);
Node::Timer performWithDelayForever(std::function<void()> function, double interval);
void unscheduleGlobal(Node::Timer timer);
// Calls the function in the step of the game loop after the node has been removed. If an effect removes itself at its
// end, the function is called then, or already when the player leaves the screen while the effect plays. The function
// is not called if the player has signed out.
void afterRemoval(Node& node, std::function<void()> function);

void payCallback(const Value& payment);
void disposeGame();
