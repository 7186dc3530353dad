// The rule that decides when players can delete a friend for free. Used by client and server.
#pragma once

#include "base/value.h"

namespace friendship {

// Returns whether the player can delete a friend for free. This is possible if the friend's affinity is below
// `affinity`, or if the friend has been offline for long enough. `record` is the friend's record, with HaoGanDu (the
// affinity), Lev and LastTime. `offlineDays` is the table `friendFreeDelete`, which has the number of offline days for
// each range of levels.
inline bool canDeleteForFree(const base::Value& record, double affinity, const base::Value& offlineDays, double now)
{
    if (record["HaoGanDu"].number() < affinity)
        return true;
    const double level = record["Lev"].number(), daysOffline = (now - record["LastTime"].number()) / 86400;
    for (const base::Value& row : offlineDays.items())
        if (level >= row["levelLower"].number() && level < row["levelLimit"].number()
            && daysOffline >= row["leaveDays"].number())
            return true;
    return false;
}

} // namespace friendship
