// Rules of enchanting gear for client and server: which pieces fit a role and a slot, and which of two pieces is
// better.
//
// The field `FuMo` of a role has the item id for each of its eight slots, or 0 for an empty slot. A piece has a
// different item id for each enchant level.
#pragma once

#include "base/value.h"

#include <cstdint>
#include <utility>

constexpr int ENCHANT_POS_TYPE[] = {1, 2, 2, 3, 4, 5, 5, 6}; // the kind of gear in each slot

namespace enchanting {

using base::Value;

constexpr int slotCount = 8;

// Returns whether a role can wear a piece of gear. `role` is a row of `rolelist`, `piece` a row of `object`, and
// `place` a kind of gear from ENCHANT_POS_TYPE.
inline bool canWear(const Value& role, const Value& piece, int place)
{
    return piece["porp_place"].integer() == place && role["Screening"].indexOf(piece["Screening"]) >= 0;
}
inline bool isBetter(const Value& piece, const Value& than)
{
    const auto rank = [](const Value& one) { return std::pair(one["quality"].integer(), one["Enchantlevel"].integer()); };
    return rank(piece) > rank(than);
}

} // namespace enchanting
