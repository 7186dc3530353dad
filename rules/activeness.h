// Daily tasks give activity points. With enough points, the player can open up to five chests.
//
// `tasks` is the table `everyday_active`, `task` a row of it. `progress` has the player's progress by task id. `row` is
// the row of `everyday_active_require`, with the points that each chest needs.
#pragma once

#include "base/format.h"
#include "base/value.h"

namespace activeness {

using base::Value;

constexpr int chestCount = 5;

inline bool isTaskDone(const Value& progress, const Value& task)
{
    return progress[task["id"].toText()]["curr"].number() >= task["quality_value1"].number();
}

inline double points(const Value& progress, const Value& tasks)
{
    double sum = 0;
    for (const Value& task : tasks.items())
        if (isTaskDone(progress, task))
            sum += task["active_value"].number();
    return sum;
}

inline double pointsForChest(const Value& row, int chest) { return row[base::format("reward%dactive", chest)].number(); }

// Returns the number (1 to 5) of the last chest that can be opened with this number of points, or 0 if there is none.
inline int lastReachedChest(const Value& row, double points)
{
    int last = 0;
    for (int chest = 1; chest <= chestCount; ++chest)
        if (const double needed = pointsForChest(row, chest); needed > 0 && needed <= points)
            last = chest;
    return last;
}

} // namespace activeness
