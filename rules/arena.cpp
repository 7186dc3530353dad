/*
 * Finds the end of the arena season by stepping from one Sunday evening to the next.
 */
#include "rules/arena.h"

#include "rules/timeutil.h"

#include <cmath>

namespace arena {

double seasonEnd(double opened, double now, bool weekly)
{
    constexpr double week = 7 * TimeUtil::day;
    const auto sundayAfter = [](double time) {
        const double sunday = TimeUtil::midnight(time) + (7 - TimeUtil::dateOf(time).wday) * TimeUtil::day + endSecondOfDay;
        return sunday > time ? sunday : sunday + week;
    };
    const double next = sundayAfter(now);
    // An even number of weeks since the opening week's Sunday, such as 0, means that one more week
    // follows.
    const bool middle = !weekly && std::lround((next - sundayAfter(opened)) / week) % 2 == 0;
    return middle ? next + week : next;
}

} // namespace arena
