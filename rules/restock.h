// Shops whose goods change at certain times of the day, and also when the player requests it.
#pragma once

#include "base/value.h"

namespace restock {

using base::Value;

// last() and next() return the times of the last and the next change of goods, or 0 if the goods never change by
// themselves. `page` is the row of the shop's page. Its columns `refreshTime1`, `refreshTime2` and so on have the
// times, in minutes after midnight.
double last(const Value& page, double now);
double next(const Value& page, double now);

// The player can request a limited number of changes for free. One of the used free changes becomes available again
// after each cooldown.
struct Free {
    double used, since; // `used`: number of used free changes; `since`: the time at which the current cooldown began
};
Free freeOnes(const Value& record, double cooldown, double now); // `record` is the shop's record in the role's data

} // namespace restock
