// Prices that rise with each purchase on the same day. Their tables have one row for the first purchase, one for the
// second, and so on. After the last row, the price stays the same.
#pragma once

#include "base/value.h"

#include <cmath>

namespace prices {

constexpr int maxAtOnce = 999; // largest number of an item that can be bought or given away with one request

// nextRow() returns the table row of the next purchase, and nextPrice() its price. `bought` is the number of purchases
// that the player has already made today.
inline base::Value nextRow(const base::Value& table, double bought)
{
    auto number = static_cast<std::int64_t>(bought) + 1;
    if (number > static_cast<std::int64_t>(table.size()))
        number = static_cast<std::int64_t>(table.size());
    while (number > 1 && !table[number].isRecord())
        --number;
    return table[number];
}
inline double nextPrice(const base::Value& table, double bought, const char* column = "cost")
{
    return nextRow(table, bought)[column].number();
}

// Returns the price of replacing the day's battles in the dreamland by others. From the seventh purchase on a day, the
// price stays the same.
inline double dreamRefreshPrice(const base::Value& table, double bought) { return nextPrice(table, bought < 6 ? bought : 6); }

// Returns the price of skipping a waiting time. `pricePerMinute` is the price of one minute. An incomplete minute costs
// as much as a complete one, but less than a second is free.
inline double skipPrice(double seconds, double pricePerMinute)
{
    return seconds <= 0 ? 0 : std::floor((seconds + 59) / 60) * pricePerMinute;
}

} // namespace prices
