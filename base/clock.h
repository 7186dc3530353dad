// The one source of time. Waiting is measured on the monotonic clock, dates on the wall
// clock. Tests hold both and move them on, so that waiting takes no time.
#pragma once

namespace base::clock {

double monotonic(); // seconds since the program started, sleep of the device included; never goes back
double wall();      // seconds since 1970

// While one lives, time stands still but for advance(). Any thread sees it.
class Held {
public:
    explicit Held(double wallSeconds = 1'700'000'000);
    ~Held();
    Held(const Held&) = delete;
    Held& operator=(const Held&) = delete;

    void advance(double seconds);
    void setWall(double seconds); // as when somebody sets the device's clock
};

} // namespace base::clock
