// Shops whose goods change at certain times of the day, and also when the player requests new goods.
#pragma once

#include "base/value.h"

namespace shoprefresh {

using base::Value;

// lastRefresh() and nextRefresh() return the times of the last and the next change of goods, or 0 if the goods never
// change by themselves. `page` is the row of the shop's page. Its columns `refreshTime1`, `refreshTime2` and so on have
// the times, in minutes after midnight.
double lastRefresh(const Value& page, double now);
double nextRefresh(const Value& page, double now);

// The player can request new goods for free a limited number of times. After each cooldown, one more free request
// becomes available.
struct FreeRefreshes {
    double used;          // number of free requests that are currently used up
    double cooldownStart; // time at which the current cooldown began
};
// `record` is the shop's record in the role's data. `cooldown` is in seconds.
FreeRefreshes freeRefreshes(const Value& record, double cooldown, double now);

} // namespace shoprefresh
