#include "base/clock.h"

#include <atomic>
#include <cassert>
#include <chrono>
#include <cmath>
#include <ctime>

namespace base::clock {

namespace {

std::atomic<bool> isManual{false};
std::atomic<double> manualMonotonic{0};
std::atomic<double> manualWall{0};

// Returns the seconds since the device was started. The server's time is calculated from them, so they must also count
// while the device sleeps. The standard library's steady clock does not do this.
double secondsSinceBoot()
{
    std::timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

const double start = secondsSinceBoot();

} // namespace

double monotonic()
{
    if (isManual)
        return manualMonotonic;
    return secondsSinceBoot() - start;
}

double wall()
{
    if (isManual)
        return manualWall;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

ManualClock::ManualClock(double wallSeconds)
{
    assert(!isManual);
    // The time is rounded up to the next 1000 seconds, so that it is the same in each run. Otherwise, the second that a
    // countdown shows could depend on how fast the program has started.
    constexpr double seconds = 1000;
    manualMonotonic = std::ceil(monotonic() / seconds) * seconds;
    manualWall = wallSeconds;
    isManual = true;
}

ManualClock::~ManualClock() { isManual = false; }

void ManualClock::advance(double seconds)
{
    manualMonotonic = manualMonotonic + seconds;
    manualWall = manualWall + seconds;
}

void ManualClock::setWall(double seconds) { manualWall = seconds; }

} // namespace base::clock
