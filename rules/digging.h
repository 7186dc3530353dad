// Rules of digging (archaeology) for client and server. The player gets a chest after digging a certain number of
// times. While digging, the player can also find bosses, merchants and other chests. Each of these is called an
// encounter.
#pragma once

#include "rules/basenames.h"

namespace digging {

enum EncounterClass { Boss = 1, Chest, ThreeChests, Merchant };
constexpr int chestCount = 3;

// Returns the row of the next chest that the player gets for digging. After the last row, the player always gets the
// chest of the last row. `chests` is the table `archaeologySurprise`, `record` the player's record `KaoGu`.
inline Value nextChest(const Value& chests, const Value& record)
{
    const Value next = chests[record["LastSurpriseId"].integer() + 1];
    return next.isRecord() ? next : chests[static_cast<std::int64_t>(chests.size())];
}
inline bool isChestFull(const Value& chests, const Value& record)
{
    return record["SurpriseCount"].number() >= nextChest(chests, record)["step"].number();
}

// Returns the time at which an encounter ends. `row` is its row of `archaeologyEvent`.
inline double encounterEnd(const Value& encounter, const Value& row)
{
    return encounter["time"].number() + row["time"].number() * 60;
}

inline int openedChests(const Value& encounter)
{
    int count = 0;
    for (const Value& bought : encounter["BuyCount"].items())
        count += bought.integer() != 0 ? 1 : 0;
    return count;
}
// Returns the price of the next chest in an encounter with several chests. It depends only on how many chests the
// player has already opened, not on which one they open next.
inline double chestPrice(const Value& chestRow, const Value& encounter)
{
    return chestRow[base::format("cost%d", openedChests(encounter) + 1)].number();
}
inline double revivePrice(const Value& bossRow, const Value& encounter)
{
    return bossRow[base::format("refreshCost%d", static_cast<int>(encounter["ChongZhiCount"].integer()) + 1)].number();
}

} // namespace digging
