// Checks that tables don't mislead players. For example, a shop must not sell useless items, and two items must not
// have the same name.
#pragma once

#include "cfg/check/check.h"

namespace tables {

// Returns whether nothing in the game can use an item. `declaration` is the declaration of the table `object`.
bool hasNoUse(const base::Value& declaration, const base::Value& item);
void checkPromises(const Tables& tables, std::vector<std::string>& faults);

} // namespace tables
