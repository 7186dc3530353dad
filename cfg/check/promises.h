// Checks whether players get what the tables promise: in the texts of tasks, in shops, and in the names of items and
// places.
#pragma once

#include "cfg/check/check.h"

namespace tables {

bool hasNoUse(const base::Value& declared, const base::Value& item); // an item of a type that nothing can use
void checkPromises(const Tables& tables, std::vector<std::string>& faults);

} // namespace tables
