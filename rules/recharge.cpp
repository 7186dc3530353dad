/*
 * Works out what a purchase costs and on which days a large payment earns a bonus.
 */
#include "rules/recharge.h"

#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace recharge {

double price(const Value& products, const Value& product)
{
    const Value unit = products[product["multi_buy_id"].toText()];
    return (unit.isRecord() ? unit : product)["price"].number() * std::max(1.0, product["product_count"].number());
}

bool isOfferRunning(double lastDay, double now) { return now < TimeUtil::midnight(lastDay) + TimeUtil::day / 2; }

std::optional<Week> bonusWeek(double opened, double now)
{
    constexpr double week = 7;
    const double begin = TimeUtil::midnight(opened), days = std::floor((now - begin) / TimeUtil::day);
    if (days < week)
        return {};
    // Rounds down to whole weeks since the opening day: with `days` = 16, floor(16 / 7) * 7 = 14,
    // so the week runs from day 14 to day 20.
    const double first = begin + std::floor(days / week) * week * TimeUtil::day;
    return Week{first, first + (week - 1) * TimeUtil::day};
}

} // namespace recharge
