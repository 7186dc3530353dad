// The times at which the restaurant serves meals. The restaurant's day begins early in the morning (at
// `food_refresh_time`), not at midnight.
#pragma once

#include "base/value.h"
#include "rules/cells.h"
#include "rules/timeutil.h"

namespace meals {

constexpr int count = 4;
enum State : int { Served = 1, NotYet, Missed };

// Returns the time at which the restaurant's current day began. `refresh` is the time of day at which its days begin,
// as {hour, minute}.
inline double getStandTime(const Value& refresh, double now)
{
    const double begin = TimeUtil::midnight(now) + cell(refresh, 1).number() * 3600 + cell(refresh, 2).number() * 60;
    return begin <= now ? begin : begin - TimeUtil::day;
}

// Returns the state of a meal today: not served yet, served now, or already over. `start` is the time of day ({hour,
// minute}) at which it begins, and `minutes` its duration. `dayBegan` is the result of getStandTime().
inline State CheckTime(const Value& start, double minutes, double dayBegan, double now)
{
    double begin = TimeUtil::midnight(dayBegan) + cell(start, 1).number() * 3600 + cell(start, 2).number() * 60;
    if (begin < dayBegan)
        begin += TimeUtil::day;
    return now < begin ? NotYet : now <= begin + minutes * 60 ? Served : Missed;
}

// The meals that the player has already had since the restaurant's day began. `extra`: the player has also claimed the
// reward for eating all four meals.
struct EatenMeals {
    bool meal[count] = {}, extra = false;
    bool allEaten() const { return meal[0] && meal[1] && meal[2] && meal[3]; }
};
// Returns which meals the player has already had. `record` is the player's record of the restaurant (`TiLi`).
inline EatenMeals eatenMeals(const Value& record, double dayBegan)
{
    EatenMeals eaten;
    if (record["LastDay"].number() < dayBegan)
        return eaten;
    for (int at = 1; at <= count; ++at)
        eaten.meal[at - 1] = cell(record["LingQu"], at).integer() != 0;
    eaten.extra = record["ExtLingQu"].integer() != 0;
    return eaten;
}

} // namespace meals
