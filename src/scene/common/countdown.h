// Shows the time that is left until `moment` (in server time), and calls `done` at that moment:
//
//   countDown(text, shop["next"].number(), [this] { askForGoods(); });
//
// The text changes only once a second. The countdown stays correct when the game is paused or the device sleeps. `done`
// is called once. If `moment` is already in the past, this happens in the next update. A second call for the same label
// replaces the first countdown.
#pragma once

#include "engine/label.h"

#include "enginenames.h"

#include <functional>

// Writes the time that is left; the default looks like "01:59:03".
using CountdownText = std::function<std::string(double secondsLeft)>;
void countDown(Label& text, double moment, std::function<void()> done = {}, CountdownText written = {});
void stopCountdown(Label& text); // the label keeps its text
