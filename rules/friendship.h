// Rules about friends that client and server both follow.
#pragma once

#include "base/value.h"

namespace friendship {

// Whether a friend can be taken off the list for nothing: whom one hardly knows, and who has not been there for long.
// `record` has HaoGanDu, Lev and LastTime; `stays` are the rows of friendFreeDelete.
inline bool partsFreely(const base::Value& record, double affinity, const base::Value& stays, double now)
{
    if (record["HaoGanDu"].number() < affinity)
        return true;
    const double level = record["Lev"].number(), away = (now - record["LastTime"].number()) / 86400;
    for (const base::Value& row : stays.items())
        if (level >= row["levelLower"].number() && level < row["levelLimit"].number() && away >= row["leaveDays"].number())
            return true;
    return false;
}

} // namespace friendship
