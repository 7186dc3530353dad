#include "base/clock.h"

#include <atomic>
#include <cassert>
#include <chrono>

namespace base::clock {

namespace {

std::atomic<bool> held{false};
std::atomic<double> heldMonotonic{0};
std::atomic<double> heldWall{0};

const std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();

} // namespace

double monotonic()
{
    if (held)
        return heldMonotonic;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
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
