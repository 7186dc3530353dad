// Gifts that players get for being online. The amounts in their table are meant for new players. giftAmount() increases
// some of them for higher levels.
#pragma once

#include "base/value.h"
#include "rules/itemid.h"

#include <algorithm>

namespace onlinegifts {

// Returns the amount of an item in a gift. `object` is the item's row of the table `object`, and `count` the amount in
// the table of gifts. Potions and advance stones are multiplied by a fifth of the role's level (rounded down, at least
// 1), because higher levels need more of them.
inline double giftAmount(const base::Value& object, double count, std::int64_t level)
{
    constexpr std::int64_t potion = 11, levelsPerStep = 5;
    const bool grows = object["type"].integer() == potion || object["id"].integer() == ItemId::AdvanceStone;
    return grows ? count * static_cast<double>(std::max<std::int64_t>(1, level / levelsPerStep)) : count;
}

} // namespace onlinegifts
