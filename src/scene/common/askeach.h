// Asks the server again and again while a page is seen: at once, then so many seconds after each answer. Nobody waits
// for these answers, so they take no touches away; a hidden or covered page asks nothing, and asks at once when it is
// back.
//
//   askEach(page, 5, [this] { return Value::record({{"cmd", CLI_LOAD_AUCTION}}); }, [this](const Value& reply) { fill(reply); });
#pragma once

#include "house.h"

#include <functional>

// A request that is missing is not sent this time. `answered` also hears of refusals.
void askEach(Node& page, double seconds, std::function<Value()> request, std::function<void(const Value& reply)> answered);
