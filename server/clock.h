// The server's own time, in seconds since 1970, and its days: they begin at midnight in the zone of
// the game, eight hours east of Greenwich.
#pragma once

namespace server {

class Clock {
public:
    double now() const;
    void shift(double seconds) { shift_ += seconds; } // for looking into tomorrow
    int day() const { return dayOf(now()); }          // since 1970
    int dayOfYear() const;                            // 1 January is 0
    static int dayOf(double time);
    static double midnight(int day);

private:
    double shift_ = 0;
};

} // namespace server
