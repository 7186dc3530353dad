// Draws the items that a drop list gives. Used by client and server.
#pragma once

#include "base/random.h"
#include "base/value.h"

// Returns the drawn items as [{id, count}, ...]; the list can be empty. `row` is a row of `droplist`, `bags` the table
// `baglist`.
base::Value rollDrops(const base::Value& row, const base::Value& bags, base::Random& random);
