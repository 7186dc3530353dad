/*
 * Derives the times of the goods' changes and the free requests that have come back from the
 * arguments alone, so the caller passes the current time, and nothing is written back to the
 * record.
 */
#include "rules/shoprefresh.h"

#include "base/format.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace shoprefresh {

namespace {

constexpr int maxTimes = 5;

// Returns one of the times at which the shop's goods change, in seconds after midnight. Returns 0 if there are fewer
// than `number` such times.
double timeOf(const Value& page, int number) { return page[base::format("refreshTime%d", number)].number() * 60; }

} // namespace

double lastRefresh(const Value& page, double now)
{
    double last = 0;
    for (int number = 1; number <= maxTimes; ++number)
        if (const double today = TimeUtil::midnight(now) + timeOf(page, number); timeOf(page, number) > 0)
            last = std::max(last, today <= now ? today : today - TimeUtil::day);
    return last;
}

double nextRefresh(const Value& page, double now)
{
    double next = 0;
    for (int number = 1; number <= maxTimes; ++number)
        if (const double time = timeOf(page, number); time > 0) {
            // A time equal to `now` counts as past here and in lastRefresh(), so at that moment
            // the last change is `now`, and this time comes up again tomorrow.
            const double today = TimeUtil::midnight(now) + time;
            const double upcoming = today > now ? today : today + TimeUtil::day;
            next = next > 0 ? std::min(next, upcoming) : upcoming;
        }
    return next;
}

FreeRefreshes freeRefreshes(const Value& record, double cooldown, double now)
{
    const double used = record["FreeShuaXinCount"].number(), cooldownStart = record["FreeShuaXinTime"].number();
    const double regained = cooldown > 0 ? std::max(0.0, std::floor((now - cooldownStart) / cooldown)) : 0;
    // With 3 used, a cooldown of 600 and 1500 seconds gone, 2 requests come back. 1 stays used,
    // and the start moves by 1200, so that the 300 seconds already waited still count.
    return regained >= used ? FreeRefreshes{0, now}
                            : FreeRefreshes{used - regained, cooldownStart + regained * cooldown};
}

} // namespace shoprefresh
