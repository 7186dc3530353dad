// Rules of the arena for client and server. Players win stars in arena fights, and the number of their stars determines
// their tier, from 0 to 25. The tiers are in the tables `arenarank` and `arenaqualify`.
#pragma once

#include "base/value.h"

#include <algorithm>

namespace arena {

using base::Value;

constexpr std::int64_t legendTier = 25; // the highest tier; its players, the legends, are ranked by their score

// Returns the arena tier that a player has with this number of stars. A player who loses the first star of a
// tier still keeps the tier, and only falls back with the next lost star. So after a lost star, pass the number of
// stars from before the loss.
inline std::int64_t tierOf(const Value& arenarank, double stars)
{
    std::int64_t tier = 0;
    for (const Value& row : arenarank.items())
        if (row["exp"].number() < stars)
            tier = std::max(tier, row["level"].integer());
    return tier;
}

// Returns how many of the player's stars belong to the current arena tier. `row` is the row of this tier in
// `arenaqualify`, and `stars` the number of all stars.
inline int starsInTier(const Value& row, double stars)
{
    return std::max(0, static_cast<int>(stars - row["existExp"].number()) + (row["ID"].integer() == 0 ? 0 : 1));
}

// Returns the highest arena tier that the player has ever reached. Goals use it, because a new season lowers the
// current tier. `role` is the player's whole record.
inline std::int64_t highestTier(const Value& role)
{
    return std::max(role["RoleData"]["JieWei"].integer(), role["DataBuff"]["MaxJieWei"].integer());
}

// Returns how many stars the player gets for an arena fight: 2, 1, 0, or -1 if the player loses a star. `row` is the
// row of the player's tier in `arenaqualify`. `streak` is the number of victories in a row, including this fight.
inline int starsForFight(const Value& row, bool won, std::int64_t streak)
{
    constexpr int longStreak = 2;
    if (won)
        return row["straight"].integer() == 1 && streak > longStreak ? 2 : 1;
    return row["loseDeduct"].integer() == 1 ? -1 : 0;
}

// Returns the end of the current season, which is on a Sunday at 21:00. Seasons last one week (`weekly`) or two,
// counted from the time `opened`, when the arena opened for the first time. The arena closes half an hour before the
// end of the season.
constexpr double endSecondOfDay = 21 * 3600, closedSecondsBeforeEnd = 1800;
double seasonEnd(double opened, double now, bool weekly);

} // namespace arena
