// Which piece fits whom and where, and which of two is better. The server puts them on by the same rules.
//
// A role's `FuMo` holds the items in its eight slots, 0 for an empty one. Each enchant level of a piece is an item of its own.
#pragma once

#include "base/value.h"

#include <cstdint>
#include <utility>

constexpr int ENCHANT_POS_TYPE[] = {1, 2, 2, 3, 4, 5, 5, 6}; // the kind of gear, by slot

namespace enchanting {

using base::Value;

constexpr int slots = 8;

// Rows of `rolelist` and `object`.
inline bool fits(const Value& role, const Value& piece, int place)
{
    return piece["porp_place"].integer() == place && role["Screening"].indexOf(piece["Screening"]) >= 0;
}
inline bool better(const Value& piece, const Value& than)
{
    const auto rank = [](const Value& one) { return std::pair(one["quality"].integer(), one["Enchantlevel"].integer()); };
    return rank(piece) > rank(than);
}

} // namespace enchanting
