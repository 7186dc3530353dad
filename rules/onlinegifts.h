// The gifts for staying: their table is written for the first evening.
#pragma once

#include "base/value.h"
#include "rules/itemid.h"

#include <algorithm>

namespace onlinegifts {

// How many there are of a thing, by its row of `object`: potions and stones grow with the role, each five levels once more.
inline double countFor(const base::Value& object, double count, std::int64_t level)
{
    constexpr std::int64_t potion = 11, each = 5;
    const bool grows = object["type"].integer() == potion || object["id"].integer() == ItemId::AdvanceStone;
    return grows ? count * static_cast<double>(std::max<std::int64_t>(1, level / each)) : count;
}

} // namespace onlinegifts
