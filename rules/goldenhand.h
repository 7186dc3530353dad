// The golden hand, with which players exchange diamonds for gold. The table `goldenHand` has one row for the first use
// on a day, one for the second use, and so on. The 39th row is for all further uses.
#pragma once

#include "rules/prices.h"

#include <algorithm>

namespace goldenHand {

constexpr int lastRow = 39, maxAtOnce = 10;

inline base::Value rowForNextUse(const base::Value& table, double used)
{
    return prices::nextRow(table, std::min<double>(used, lastRow - 1));
}
inline double goldFor(const base::Value& row, double level)
{
    return row["goldAdd"].number() + row["goldTimes"].number() * level;
}

} // namespace goldenHand
