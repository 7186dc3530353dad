// Rules of the old gods for client and server, which both pass their own tables. A god has ten stars. To light a star,
// the player must first light its ten runes. A god also has six slots for gems. Three gems of the same level can be
// made into one gem of the next level.
#pragma once

#include "base/format.h"
#include "base/value.h"

#include <functional>
#include <vector>

namespace oldgods {

using base::Value;
using Tables = std::function<Value(std::string_view name)>;

constexpr int maxLevel = 10; // number of stars of each god, of runes of each star, and of levels of each gem
constexpr int gemSlots = 6, godCount = 6;

struct Price {
    Value item;
    double amount;
};

// starRow() returns a row of `godstarevery`, runeRow() of `godruneadd`, and gemRow() of `godgem`. Stars, runes, slots
// and levels are counted from 1. If there is no such star, rune or gem, they return a missing value.
Value starRow(const Tables& tables, const Value& god, std::int64_t star);
Value runeRow(const Tables& tables, const Value& god, std::int64_t star, std::int64_t rune);
Value gemRow(const Tables& tables, const Value& god, int slot, std::int64_t level);
// Returns the price of lighting a star or a rune of an old god. `row` is the result of starRow() or runeRow().
std::vector<Price> priceOf(const Value& row);
// Returns whether the player meets the conditions for waking (unlocking) an old god, apart from the price. `god` is the
// god's row of `godmain`.
bool canWakeGod(const Value& god, double level, double loginDays);
// Returns the gems that the player must use up to make a gem of the level above `level`. Usually, these are three gems
// of `level`. If the player has fewer, three gems of the level below replace each missing gem, and so on. Returns an
// empty list if the player has too few gems. `ownedCount` returns how many of an item the player has.
std::vector<Price> gemsUsedUp(const Tables& tables, const Value& god, int slot, std::int64_t level,
    const std::function<double(const Value& item)>& ownedCount);
// Returns whether the player has enough gems to make a gem of the next level, and can also pay the price for it.
bool canMakeGem(const Tables& tables, const Value& god, int slot, std::int64_t level,
    const std::function<double(const Value& item)>& ownedCount);

} // namespace oldgods
