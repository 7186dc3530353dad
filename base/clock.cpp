#include "base/clock.h"

#include <atomic>
#include <cassert>
#include <chrono>
#include <ctime>

namespace base::clock {

namespace {

std::atomic<bool> held{false};
std::atomic<double> heldMonotonic{0};
std::atomic<double> heldWall{0};

// Returns the seconds since the device was started. The standard library's steady clock is not used, because it stops
// while the device sleeps, and the server's time is calculated from this clock.
double sinceBoot()
{
    std::timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

const double start = sinceBoot();

} // namespace

double monotonic()
{
    if (held)
        return heldMonotonic;
    return sinceBoot() - start;
}

double wall()
{
    if (held)
        return heldWall;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

Held::Held(double wallSeconds)
{
    assert(!held);
    heldMonotonic = monotonic();
    heldWall = wallSeconds;
    held = true;
}

Held::~Held() { held = false; }

void Held::advance(double seconds)
{
    heldMonotonic = heldMonotonic + seconds;
    heldWall = heldWall + seconds;
}

void Held::setWall(double seconds) { heldWall = seconds; }

} // namespace base::clock
