// Counters that regenerate, such as stamina. A counter grows by `step` every `stepSeconds` seconds until it reaches
// `maxCount`. `countField` and `sinceField` are the names of two fields in the record. The first one has the counter,
// and the second one the time from which the wait for the next `step` is counted.
#pragma once

#include "base/value.h"

#include <algorithm>
#include <cmath>

// Adds the amount by which the counter has regenerated since the last call. The first lines of this file explain the
// parameters.
inline void refill(const base::Value& record, const char* countField, const char* sinceField, double maxCount,
    double stepSeconds, double now, double step = 1)
{
    const double count = record[countField].number(), since = record[sinceField].number();
    if (count >= maxCount || since <= 0 || since > now || stepSeconds <= 0 || step <= 0) {
        record.set(sinceField, now);
        return;
    }
    const double steps = std::floor((now - since) / stepSeconds), missingSteps = std::ceil((maxCount - count) / step);
    if (steps < 1)
        return;
    record.set(countField, count + std::min(steps, missingSteps) * step);
    record.set(sinceField, steps >= missingSteps ? now : since + steps * stepSeconds);
}

// Returns the number of seconds until the counter reaches `maxCount`, or 0 if it has already reached it.
inline double secondsUntilFull(const base::Value& record, const char* countField, const char* sinceField,
    double maxCount, double stepSeconds, double now, double step = 1)
{
    const double missingSteps = std::ceil((maxCount - record[countField].number()) / std::max(step, 1.0));
    return missingSteps <= 0
        ? 0
        : std::max(0.0, missingSteps * stepSeconds - std::max(0.0, now - record[sinceField].number(now)));
}
