// A counter that grows by `each` every so many seconds while it is below its most. `time` names the moment
// from which the next one is counted.
#pragma once

#include "base/value.h"

#include <algorithm>
#include <cmath>

inline void refill(const base::Value& record, const char* count, const char* time, double most, double seconds, double now, double each = 1)
{
    const double held = record[count].number(), since = record[time].number();
    if (held >= most || since <= 0 || since > now || seconds <= 0 || each <= 0) {
        record.set(time, now);
        return;
    }
    const double steps = std::floor((now - since) / seconds), missing = std::ceil((most - held) / each);
    if (steps < 1)
        return;
    record.set(count, held + std::min(steps, missing) * each);
    record.set(time, steps >= missing ? now : since + steps * seconds);
}

// Seconds until nothing is missing any more; 0 for now.
inline double untilFull(const base::Value& record, const char* count, const char* time, double most, double seconds, double now, double each = 1)
{
    const double missing = std::ceil((most - record[count].number()) / std::max(each, 1.0));
    return missing <= 0 ? 0 : std::max(0.0, missing * seconds - std::max(0.0, now - record[time].number(now)));
}
