// Gifts that players get for the time they are online. The amounts in the table are meant for a player's first evening.
#pragma once

#include "base/value.h"
#include "rules/itemid.h"

#include <algorithm>

namespace onlinegifts {

// Returns the amount of an item in a gift. `object` is the item's row of the table `object`. For potions and stones,
// the amount `count` is multiplied by a fifth of the role's level (rounded down, at least 1), so that these gifts stay
// useful.
inline double giftAmount(const base::Value& object, double count, std::int64_t level)
{
    constexpr std::int64_t potion = 11, each = 5;
    const bool grows = object["type"].integer() == potion || object["id"].integer() == ItemId::AdvanceStone;
    return grows ? count * static_cast<double>(std::max<std::int64_t>(1, level / each)) : count;
}

} // namespace onlinegifts
