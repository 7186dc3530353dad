// Who can be reborn, and what can be broken up: what the rebirth screen lists.
#pragma once

#include "house.h"

namespace rebirth {

std::vector<Value> getAllCanRebirthData(); // uids of heroes who have grown
bool hasGrown(const Value& hero);

std::vector<Value> shards();      // of the bag, the best first
std::vector<Value> gear();        // enchanted, the best first
double gearPrice(const Value& itemId);

// The kind of equipment that completes the largest suit with it: {row of `suit`, worn pieces, all pieces}.
struct Suit {
    Value row;
    int worn = 0, pieces = 0;
};
Suit suitOf(const Value& itemId);

} // namespace rebirth
