#include "server/clock.h"

#include "base/clock.h"
#include "rules/timeutil.h"

#include <cmath>

namespace server {

constexpr double zone = TimeUtil::zoneHours * 3600, dayLength = TimeUtil::day;

double Clock::now() const { return base::clock::wall() + shift_; }
int Clock::dayOfYear() const { return TimeUtil::dayOfYear(now()); }
int Clock::dayOf(double time) { return static_cast<int>(std::floor((time + zone) / dayLength)); }
double Clock::midnight(int day) { return day * dayLength - zone; }

} // namespace server
