// What the golden hand takes and gives: each use of a day has a row of the table `goldenHand`, until the last that counts.
#pragma once

#include "rules/prices.h"

#include <algorithm>

namespace goldenHand {

constexpr int lastRow = 39, mostAtOnce = 10;

inline base::Value next(const base::Value& table, double used) { return prices::rowOfNext(table, std::min<double>(used, lastRow - 1)); }
inline double gold(const base::Value& row, double level) { return row["goldAdd"].number() + row["goldTimes"].number() * level; }

} // namespace goldenHand
