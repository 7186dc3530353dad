// The server's clock. Times are in seconds since 1970. Days begin at midnight in the game's time zone, UTC+8.
#pragma once

#include "base/value.h"

namespace server {

class Clock {
public:
    double now() const;
    int day() const { return dayOf(now()); } // the number of days since 1970
    int dayOfYear() const;                   // 1 January is 0
    static int dayOf(double time);
    static double midnight(int day);

    // Corrects a time in a record. If the computer's clock was ahead when the time was saved, the time is now too far
    // in the future. This function reduces it to at most `maxSecondsAhead` seconds from now. For the time of a past
    // event, pass 0. For the time at which a wait ends, pass the length of the whole wait. Features call this for the
    // fields of a role in onRoleSelected().
    void correctFutureTime(const base::Value& record, std::string_view field, double maxSecondsAhead = 0) const;
};

} // namespace server
