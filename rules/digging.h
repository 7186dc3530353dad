// Rules of digging (archaeology) for client and server. The player gets a chest after a certain number of steps, and
// can meet bosses, chests and merchants while digging. In the code, such an event is called a meeting.
#pragma once

#include "rules/basenames.h"

namespace digging {

enum EncounterClass { Boss = 1, Chest, ThreeChests, Merchant };
constexpr int chestCount = 3;

// Returns the row of the next chest that the player gets for digging. After the last row, every further chest is the
// one of the last row.
inline Value nextChest(const Value& surprises, const Value& record)
{
    const Value next = surprises[record["LastSurpriseId"].integer() + 1];
    return next.isRecord() ? next : surprises[static_cast<std::int64_t>(surprises.size())];
}
inline bool isChestFull(const Value& surprises, const Value& record) { return record["SurpriseCount"].number() >= nextChest(surprises, record)["step"].number(); }

// Returns the time at which a meeting ends. `row` is its row of archaeologyEvent.
inline double encounterEnd(const Value& meeting, const Value& row) { return meeting["time"].number() + row["time"].number() * 60; }

inline int openedChests(const Value& meeting)
{
    int count = 0;
    for (const Value& one : meeting["BuyCount"].items())
        count += one.integer() != 0 ? 1 : 0;
    return count;
}
// Returns the price of the next chest. It depends only on how many of the chests are already open, not on which one the
// player chooses.
inline double chestPrice(const Value& chestRow, const Value& meeting) { return chestRow[base::format("cost%d", openedChests(meeting) + 1)].number(); }
inline double revivePrice(const Value& bossRow, const Value& meeting) { return bossRow[base::format("refreshCost%d", static_cast<int>(meeting["ChongZhiCount"].integer()) + 1)].number(); }

} // namespace digging
