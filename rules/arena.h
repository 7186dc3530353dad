// Rules of the arena for client and server. Players win stars in arena fights, and the number of their stars determines
// their stage, i.e. their rank. The stages are in the tables `arenarank` and `arenaqualify`.
#pragma once

#include "base/value.h"

#include <algorithm>

namespace arena {

using base::Value;

constexpr std::int64_t legendStage = 25; // the highest stage (rank); its players are ordered by score, not by stars

// Returns the arena stage (rank) that a player has with this number of stars. A player who loses the first star of a
// stage still keeps the stage, and only falls back with the next lost star. So after a lost star, pass the number of
// stars from before the loss.
inline std::int64_t stageOf(const Value& arenarank, double stars)
{
    std::int64_t stage = 0;
    for (const Value& row : arenarank.items())
        if (row["exp"].number() < stars)
            stage = std::max(stage, row["level"].integer());
    return stage;
}

// Returns how many of the player's stars belong to the current arena stage (rank). `row` is the row of this stage in
// `arenaqualify`, and `stars` the number of all stars.
inline int starsInStage(const Value& row, double stars) { return std::max(0, static_cast<int>(stars - row["existExp"].number()) + (row["ID"].integer() == 0 ? 0 : 1)); }

// Returns the highest arena stage (rank) that the player has ever reached. Goals use it, because a new season lowers
// the current stage. `role` is the player's whole record.
inline std::int64_t highestStage(const Value& role) { return std::max(role["RoleData"]["JieWei"].integer(), role["DataBuff"]["MaxJieWei"].integer()); }

// Returns how many stars the player gets for an arena fight: 2, 1, 0, or -1 if the player loses a star. `row` is the
// row of the player's stage in `arenaqualify`. `streak` is the number of victories in a row, including this fight.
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
