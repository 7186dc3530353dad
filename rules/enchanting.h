// Rules of enchanting gear for client and server: which pieces fit a role and a slot, and which of two pieces is
// better.
//
// The field `FuMo` of a role has the item id for each of its eight slots, or 0 for an empty slot. A piece of gear has a
// different item id for each enchant level.
#pragma once

#include "base/value.h"

#include <cstdint>
#include <utility>

constexpr int ENCHANT_POS_TYPE[] = {1, 2, 2, 3, 4, 5, 5, 6}; // the kind of gear in each slot

namespace enchanting {

using base::Value;

constexpr int slotCount = 8;

// Returns whether a role can wear a piece of gear in a slot. `role` is a row of `rolelist`, and `piece` a row of
// `object`. `slotKind` is the kind of gear that the slot is for, from ENCHANT_POS_TYPE.
inline bool canWear(const Value& role, const Value& piece, int slotKind)
{
    return piece["porp_place"].integer() == slotKind && role["Screening"].indexOf(piece["Screening"]) >= 0;
}
inline bool isBetter(const Value& piece, const Value& other)
{
    const auto rank = [](const Value& gear) { return std::pair(gear["quality"].integer(), gear["Enchantlevel"].integer()); };
    return rank(piece) > rank(other);
}

} // namespace enchanting
