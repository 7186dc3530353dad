// The lists of the rebirth page: heroes that can be reset, and items that can be taken apart.
#pragma once

#include "enginenames.h"

namespace rebirth {

// Uids of the heroes that a rebirth can reset, because they have been improved.
std::vector<Value> getAllCanRebirthData();
bool hasGrown(const Value& hero);

std::vector<Value> shardsInBag(); // shards of heroes in the bag, the best first
std::vector<Value> gearInBag();   // enchanted gear in the bag, the best first
double dismantlePrice(const Value& itemId);

} // namespace rebirth
