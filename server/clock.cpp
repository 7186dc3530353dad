#include "server/clock.h"

#include "base/clock.h"

#include <cmath>

namespace server {

constexpr double zone = 8 * 3600, dayLength = 86400;

double Clock::now() const { return base::clock::wall() + shift_; }
int Clock::dayOf(double time) { return static_cast<int>(std::floor((time + zone) / dayLength)); }
double Clock::midnight(int day) { return day * dayLength - zone; }

} // namespace server
