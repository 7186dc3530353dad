// What a drop list gives. The server on this machine rolls with the same rules.
#pragma once

#include "base/random.h"
#include "base/value.h"

// [{id, count}, ...] from a row of `droplist` and the table `baglist`; an empty list for nothing.
base::Value rolledDrops(const base::Value& row, const base::Value& bags, base::Random& random);
