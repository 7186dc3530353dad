// What client and server know alike about digging: step chests, and what is met in the ground.
#pragma once

#include "rules/house.h"

namespace digging {

enum MeetingClass { Boss = 1, Chest, ThreeChests, Merchant };
constexpr int chests = 3;

// The step chest that fills now; the last one comes again and again.
inline Value nextChest(const Value& surprises, const Value& record)
{
    const Value next = surprises[record["LastSurpriseId"].integer() + 1];
    return next.isRecord() ? next : surprises[static_cast<std::int64_t>(surprises.size())];
}
inline bool isChestFull(const Value& surprises, const Value& record) { return record["SurpriseCount"].number() >= nextChest(surprises, record)["step"].number(); }

// `row` is a meeting's row of archaeologyEvent.
inline double endOf(const Value& meeting, const Value& row) { return meeting["time"].number() + row["time"].number() * 60; }

inline int opened(const Value& meeting)
{
    int count = 0;
    for (const Value& one : meeting["BuyCount"].items())
        count += one.integer() != 0 ? 1 : 0;
    return count;
}
// Of the next one, whichever it is.
inline double chestPrice(const Value& chestRow, const Value& meeting) { return chestRow[base::format("cost%d", opened(meeting) + 1)].number(); }
inline double wakePrice(const Value& bossRow, const Value& meeting) { return bossRow[base::format("refreshCost%d", static_cast<int>(meeting["ChongZhiCount"].integer()) + 1)].number(); }

} // namespace digging
