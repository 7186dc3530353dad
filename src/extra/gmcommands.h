// What game masters type, as requests: "add 1001 5" gives five of item 1001.
#pragma once

#include "house.h"

#include <optional>

namespace gm {

// The first place where a word and two numbers stand; where these run together, the second is the last digit.
// `type` is 1 for "add", 2 for "adds", 3 for "addu", and missing for other words. No place: nothing.
std::optional<Value> itemCommand(std::string_view line);

// The console's line in its envelope, which carries nothing for some words, and for a line of no form.
struct Envelope {
    Value packet;
    bool fits = true;
};
Envelope envelope(std::string_view line, const Value& playerId);

inline constexpr std::string_view prefix = "&&&"; // before an item command, in chat and in the overlay
bool send(std::string_view line); // a line after that; says so where it has no form

} // namespace gm
