#include "rules/shoprefresh.h"

#include "base/format.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cmath>

namespace shoprefresh {

namespace {

constexpr int maxTimes = 5;

double timeOf(const Value& page, int time) { return page[base::format("refreshTime%d", time)].number() * 60; }

} // namespace

double lastRefresh(const Value& page, double now)
{
    double found = 0;
    for (int time = 1; time <= maxTimes; ++time)
        if (const double today = TimeUtil::midnight(now) + timeOf(page, time); timeOf(page, time) > 0)
            found = std::max(found, today <= now ? today : today - TimeUtil::day);
    return found;
}

double nextRefresh(const Value& page, double now)
{
    double found = 0;
    for (int time = 1; time <= maxTimes; ++time)
        if (const double today = TimeUtil::midnight(now) + timeOf(page, time), coming = today > now ? today : today + TimeUtil::day; timeOf(page, time) > 0)
            found = found > 0 ? std::min(found, coming) : coming;
    return found;
}

FreeRefreshes freeRefreshes(const Value& record, double cooldown, double now)
{
    const double used = record["FreeShuaXinCount"].number(), since = record["FreeShuaXinTime"].number();
    const double back = cooldown > 0 ? std::max(0.0, std::floor((now - since) / cooldown)) : 0;
    return back >= used ? FreeRefreshes{0, now} : FreeRefreshes{used - back, since + back * cooldown};
}

} // namespace shoprefresh
