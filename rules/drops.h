// Chooses items at random from a drop list, e.g. for a defeated enemy. Used by client and server.
#pragma once

#include "base/random.h"
#include "base/value.h"

// Returns the chosen items as [{id, count}, ...]. The list can be empty. `row` is a row of `droplist`. `bags` is the
// table `baglist`, which has the items for each entry of this row.
base::Value rollDrops(const base::Value& row, const base::Value& bags, base::Random& random);
