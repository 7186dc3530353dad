// The golden hand: players get gold for diamonds. The table `goldenHand` has a row for the first use on a day, for the
// second use, and so on. From the 39th use on, it is always the same row.
#pragma once

#include "rules/prices.h"

#include <algorithm>

namespace goldenHand {

constexpr int lastRow = 39, maxAtOnce = 10;

inline base::Value rowForNextUse(const base::Value& table, double used) { return prices::nextRow(table, std::min<double>(used, lastRow - 1)); }
inline double goldFor(const base::Value& row, double level) { return row["goldAdd"].number() + row["goldTimes"].number() * level; }

} // namespace goldenHand
