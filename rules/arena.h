// What client and server both know of the arena: how stars tell a stage, from rows of `arenarank` and `arenaqualify`,
// and when a season ends.
#pragma once

#include "base/value.h"

#include <algorithm>

namespace arena {

using base::Value;

constexpr std::int64_t legend = 25; // the highest stage, in which scores and ranks count instead of stars

// Whoever has just lost his first star of a stage keeps the stage once: then `stars` is one more than he has.
inline std::int64_t stageOf(const Value& arenarank, double stars)
{
    std::int64_t stage = 0;
    for (const Value& row : arenarank.items())
        if (row["exp"].number() < stars)
            stage = std::max(stage, row["level"].integer());
    return stage;
}

// Of the stars of one's stage, a row of `arenaqualify`.
inline int litStars(const Value& row, double stars) { return std::max(0, static_cast<int>(stars - row["existExp"].number()) + (row["ID"].integer() == 0 ? 0 : 1)); }

// A new season takes back no stage that somebody has reached for a goal; `role` is his whole record.
inline std::int64_t highestStage(const Value& role) { return std::max(role["RoleData"]["JieWei"].integer(), role["DataBuff"]["MaxJieWei"].integer()); }

// What a fight changes; `streak` counts the victory.
inline int starsFor(const Value& row, bool won, std::int64_t streak)
{
    constexpr int longStreak = 2;
    if (won)
        return row["straight"].integer() == 1 && streak > longStreak ? 2 : 1;
    return row["loseDeduct"].integer() == 1 ? -1 : 0;
}

// On a Sunday at 21:00, each or every second one, counted from the season's opening. Its last half hour has no fights.
constexpr double endingHour = 21 * 3600, closedBefore = 1800;
double seasonsEnd(double opened, double now, bool weekly);

} // namespace arena
