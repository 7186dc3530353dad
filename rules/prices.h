// What can be bought several times a day costs more each time. All tables of such prices have a row for each
// purchase, counted from 1; beyond the last row its price stays.
#pragma once

#include "base/value.h"

#include <cmath>

namespace prices {

constexpr int mostAtOnce = 999; // of one thing

inline base::Value rowOfNext(const base::Value& table, double bought)
{
    auto at = static_cast<std::int64_t>(bought) + 1;
    if (at > static_cast<std::int64_t>(table.size()))
        at = static_cast<std::int64_t>(table.size());
    while (at > 1 && !table[at].isRecord())
        --at;
    return table[at];
}
inline double ofNext(const base::Value& table, double bought, const char* column = "cost") { return rowOfNext(table, bought)[column].number(); }

// Other dreams get no dearer after the seventh time.
inline double ofNextDream(const base::Value& table, double bought) { return ofNext(table, bought < 6 ? bought : 6); }

// Waiting is bought by the minute, also the one that has begun; less than a second is free.
inline double ofMinutes(double seconds, double each) { return seconds <= 0 ? 0 : std::floor((seconds + 59) / 60) * each; }

} // namespace prices
