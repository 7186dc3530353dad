// Whether what the tables tell players holds: what tasks ask for, what shops sell, how things and places are called.
#pragma once

#include "cfg/check/check.h"

namespace tables {

bool isIdle(const base::Value& declared, const base::Value& item); // of `object`: a kind that nothing can use
void checkPromises(const Tables& tables, std::vector<std::string>& faults);

} // namespace tables
