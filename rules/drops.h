// Chooses the items that enemies drop, at random from a drop list. Used by client and server.
#pragma once

#include "base/random.h"
#include "base/value.h"

// Returns the dropped items as [{id, count}, ...]. The list can be empty. `row` is a row of `droplist`, `bags` the
// table `baglist`.
base::Value rollDrops(const base::Value& row, const base::Value& bags, base::Random& random);
