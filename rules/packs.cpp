/*
 * Maps shop offers to kinds of packs, and calculates prices, the distance to the next guaranteed
 * hero and the contents of the weekly pack. The weekly functions share one count of weeks, so the
 * row and the end time change at the same moment.
 */
#include "rules/packs.h"

#include "rules/itemid.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace packs {

namespace {

constexpr double week = 7 * TimeUtil::day;
constexpr double firstMonday = 1473004800; // 5 September 2016; the weeks of the weekly pack are counted from this day
constexpr int firstRow = 37, rows = 80; // id of the first row of `orangePackWeeklyHotSale`, and number of its rows

double weeksSince(double serverTime) { return std::floor((serverTime - firstMonday) / week); }

} // namespace

Kind kindOfOffer(std::int64_t offer)
{
    // The position in this list is the offer's number, so the order matters. Numbers outside it
    // get the nearest end: 0 gives Green, 9 gives TenGreen.
    constexpr Kind kinds[] = {Green, Violet, Orange, Blue, TenViolet, Gift, TenGreen};
    return kinds[std::clamp<std::int64_t>(offer, 1, std::ssize(kinds)) - 1];
}

Kind singleKindOf(Kind kind)
{
    switch (kind) {
    case TenViolet: return Violet;
    case TenGreen: return Green;
    case TenBlue: return Blue;
    default: return kind;
    }
}

double price(const Value& offer, const Value& vip)
{
    const auto currency = offer["type"].integer();
    double percent = 100;
    if (currency == ItemId::Gold)
        percent = vip["GoldPurchaseExp"].number(100);
    else if (currency == ItemId::Diamonds)
        percent = vip["KezhuanPurchaseExp"].number(100);
    // Fractions are rounded up: 99 at 80 percent is 79.2, so the price is 80.
    return std::ceil(offer["cost"].number() * percent / 100);
}

bool guaranteesHero(Kind kind) { return kind == Violet || kind == Orange; }

// With a cycle of 10, a counter of 0 gives 10, 9 gives 1, and 10 gives 10 again.
int packsUntilHero(std::int64_t counter, int cycle) { return counter < 0 ? 1 : cycle - static_cast<int>(counter % cycle); }

int weeklyPackRow(double serverTime)
{
    const int weeks = static_cast<int>(weeksSince(serverTime)) % rows;
    // Adding `rows` keeps the row valid before the first Monday, when the remainder is negative:
    // week -1 gives row 116, and week 81 gives row 38.
    return firstRow + (weeks + rows) % rows;
}

Value weeklyPackItem(const Value& bag, const Value& summonBook)
{
    constexpr int count = 10;
    // Gear keeps its own id, while a hero found in the summon book is replaced by the item for its
    // shards.
    Value id = bag["iconID"];
    for (const Value& row : summonBook.items())
        if (row["heroid"] == bag["iconID"])
            id = row["herofragment"];
    return Value::record({{"id", id}, {"count", count}});
}

double weeklyPackEnd(double serverTime) { return firstMonday + (weeksSince(serverTime) + 1) * week; }

} // namespace packs
