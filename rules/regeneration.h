// Updates a counter that regenerates, which means that it grows by `each` every `seconds` seconds until it reaches
// `most`. `count` and `time` are the names of two fields in the record: the counter, and the moment from which the next
// growth is counted.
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

// Returns the number of seconds until the counter is full, or 0 if it is already full.
inline double secondsUntilFull(const base::Value& record, const char* count, const char* time, double most, double seconds, double now, double each = 1)
{
    const double missing = std::ceil((most - record[count].number()) / std::max(each, 1.0));
    return missing <= 0 ? 0 : std::max(0.0, missing * seconds - std::max(0.0, now - record[time].number(now)));
}
