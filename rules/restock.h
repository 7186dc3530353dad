// Shops that lay out other goods at certain times of the day, and when the player asks for them.
#pragma once

#include "base/value.h"

namespace restock {

using base::Value;

// `refreshTime1` and on of a shop's page: minutes after midnight. 0 for one that names none.
double last(const Value& page, double now);
double next(const Value& page, double now);

// The player may ask so many times free of charge. One that he has used comes back after each cooldown.
struct Free {
    double used, since; // the next one comes a cooldown after `since`
};
Free freeOnes(const Value& record, double cooldown, double now); // of the role's record of the shop

} // namespace restock
