// Old gods: ten runes light a star, ten stars are all, and three gems of a level become one of the next. The client shows
// by these functions what the server allows by them; both bring their tables.
#pragma once

#include "base/format.h"
#include "base/value.h"

#include <functional>
#include <vector>

namespace oldgods {

using base::Value;
using Tables = std::function<Value(std::string_view name)>;

constexpr int most = 10; // runes of a star, stars, levels of a gem
constexpr int gems = 6, count = 6;

struct Price {
    Value item;
    double amount;
};

Value starRow(const Tables& tables, const Value& god, std::int64_t star);                      // of `godstarevery`
Value runeRow(const Tables& tables, const Value& god, std::int64_t star, std::int64_t rune);   // of `godruneadd`, from 1
Value gemRow(const Tables& tables, const Value& god, int slot, std::int64_t level);            // of `godgem`; missing beyond the last
std::vector<Price> priceOf(const Value& row);                                                  // of a star or a rune
bool mayWake(const Value& god, double level, double loginDays);                                // a row of `godmain`, without its price
// What the next gem takes: three of the level below, and where there are too few, three times as many of the one below
// that. Empty when there are not enough.
std::vector<Price> gemsFor(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value& item)>& held);
bool mayCut(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value& item)>& held); // and pay the cutter

} // namespace oldgods
