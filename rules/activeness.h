// Daily tasks give activity points. With enough points, the player can open up to five chests.
#pragma once

#include "base/format.h"
#include "base/value.h"

namespace activeness {

using base::Value;

constexpr int chestCount = 5;

inline bool isTaskDone(const Value& cards, const Value& deed) { return cards[deed["id"].toText()]["curr"].number() >= deed["quality_value1"].number(); }

inline double points(const Value& cards, const Value& deeds)
{
    double sum = 0;
    for (const Value& deed : deeds.items())
        if (isTaskDone(cards, deed))
            sum += deed["active_value"].number();
    return sum;
}

inline double pointsForChest(const Value& row, int chest) { return row[base::format("reward%dactive", chest)].number(); }

// Returns the number (1 to 5) of the last chest that can be opened with these points, or 0 if there is none.
inline int lastReachedChest(const Value& row, double points)
{
    int last = 0;
    for (int chest = 1; chest <= chestCount; ++chest)
        if (const double least = pointsForChest(row, chest); least > 0 && least <= points)
            last = chest;
    return last;
}

} // namespace activeness
