// Rules of the old gods for client and server. Each of them passes its own tables. A god has ten stars. To light a
// star, the player needs its ten runes. Three gems of a level can be made into one gem of the next level.
#pragma once

#include "base/format.h"
#include "base/value.h"

#include <functional>
#include <vector>

namespace oldgods {

using base::Value;
using Tables = std::function<Value(std::string_view name)>;

constexpr int maxLevel = 10; // the number of runes of a star, of stars of a god, and of levels of a gem
constexpr int gemSlots = 6, godCount = 6;

struct Price {
    Value item;
    double amount;
};

// starRow() returns a row of `godstarevery`, runeRow() of `godruneadd`, and gemRow() of `godgem`. Stars, runes, slots
// and levels are counted from 1. If there is no such star, rune or gem, the row is missing.
Value starRow(const Tables& tables, const Value& god, std::int64_t star);
Value runeRow(const Tables& tables, const Value& god, std::int64_t star, std::int64_t rune);
Value gemRow(const Tables& tables, const Value& god, int slot, std::int64_t level);
// Returns the price in a row from starRow() or runeRow().
std::vector<Price> priceOf(const Value& row);
// Returns whether the player meets the conditions for waking a god, without regard to the price. `god` is the god's row
// of `godmain`.
bool canWakeGod(const Value& god, double level, double loginDays);
// Returns the gems that are used up to make a gem of the next level. These are three gems of the given level. For each
// one that the player doesn't have, three gems of the level below are used instead, and so on. Returns nothing if the
// player has too few gems.
std::vector<Price> gemsUsedUp(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value& item)>& held);
// Returns whether the player has enough gems to make a gem of the next level, and can also pay the price for it.
bool canMakeGem(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value& item)>& held);

} // namespace oldgods
