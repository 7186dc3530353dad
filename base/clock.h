// The program's only source of time. Durations are measured with the monotonic clock, dates with the wall clock. Tests
// stop both clocks with `ManualClock` and advance them by function calls, so that no test has to wait.
#pragma once

namespace base::clock {

double monotonic(); // seconds since the program started, also while the device sleeps; never runs backwards
double wall();      // seconds since 1970

// While an object of this class exists, both clocks are stopped for all threads, and change only through the functions
// below. Only one such object may exist at a time.
class ManualClock {
public:
    explicit ManualClock(double wallSeconds = 1'700'000'000);
    ~ManualClock();
    ManualClock(const ManualClock&) = delete;
    ManualClock& operator=(const ManualClock&) = delete;

    void advance(double seconds);
    void setWall(double seconds); // changes only the wall clock, as if a user had set the device's time
};

} // namespace base::clock
