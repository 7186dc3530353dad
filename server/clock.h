// The server's own time, in seconds since 1970, and its days: they begin at midnight in the zone of
// the game, eight hours east of Greenwich.
#pragma once

#include "base/value.h"

namespace server {

class Clock {
public:
    double now() const;
    int day() const { return dayOf(now()); } // since 1970
    int dayOfYear() const;                   // 1 January is 0
    static int dayOf(double time);
    static double midnight(int day);

    // The computer's clock may have been ahead when a time was written, and have been set back since: nothing that has begun
    // lies after now, and no end is further off than the whole wait for it. Roles are seen to in onSelect().
    void bound(const base::Value& record, std::string_view field, double wait = 0) const;
};

} // namespace server
