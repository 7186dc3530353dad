// Shows the time that is left until `endTime` (a server time), and calls `done` at that time:
//
//   countDown(text, shop["next"].number(), [this] { requestGoods(); });
//
// The text changes only once a second. The countdown stays correct when the game is paused or the device sleeps. `done`
// is called once. If `endTime` is already in the past, this happens in the next update. A second call for the same
// label replaces the first countdown.
#pragma once

#include "engine/label.h"

#include "enginenames.h"

#include <functional>

// Returns the text for the time that is left. The default looks like "01:59:03".
using CountdownText = std::function<std::string(double secondsLeft)>;
void countDown(Label& text, double endTime, std::function<void()> done = {}, CountdownText toText = {});
void stopCountdown(Label& text); // the label keeps its text
