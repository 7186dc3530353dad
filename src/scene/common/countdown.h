// Shows how long it is until a moment of the server's time, and tells when it has come:
//
//   countDown(text, shop["next"].number(), [this] { askForGoods(); });
//
// The text changes only when another second is to be read, a pause or a sleep of the device costs nothing, and `done`
// is called once, in the first step after the moment, also when that lay in the past from the start. A second call for
// the same text replaces the first.
#pragma once

#include "engine/label.h"

#include "house.h"

#include <functional>

using CountdownText = std::function<std::string(double secondsLeft)>; // "01:59:03" where none is said
void countDown(Label& text, double moment, std::function<void()> done = {}, CountdownText written = {});
void stopCountdown(Label& text); // it keeps what it shows
