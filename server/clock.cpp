/*
 * Converts between seconds and day numbers by shifting times by the zone's offset, so that the day
 * changes at local midnight.
 */
#include "server/clock.h"

#include "base/clock.h"
#include "rules/timeutil.h"

#include <cmath>

namespace server {

constexpr double zone = TimeUtil::zoneHours * 3600, dayLength = TimeUtil::day;

double Clock::now() const { return base::clock::wall(); }
int Clock::dayOfYear() const { return TimeUtil::dayOfYear(now()); }
// Day 1 begins at 16:00 UTC on 1 January 1970: (57600 + 28800) / 86400 = 1.
int Clock::dayOf(double time) { return static_cast<int>(std::floor((time + zone) / dayLength)); }
void Clock::correctFutureTime(const base::Value& record, std::string_view field, double maxSecondsAhead) const
{
    if (const double latest = now() + maxSecondsAhead; record[field].number() > latest)
        record.set(field, latest);
}
double Clock::midnight(int day) { return day * dayLength - zone; }

} // namespace server
