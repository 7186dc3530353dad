// Reads the arena's rewards from the tables.
#pragma once

#include "enginenames.h"

#include "data/cfgloader.h"
#include "rules/arena.h"

namespace arena {

// Returns the arena reward as [[id, count], ...]: for the end of the season if `season` is true, otherwise for the day.
// The rank matters only in the highest arena tier (0: no rank).
inline Value rewardOf(std::int64_t tier, std::int64_t rank, bool season)
{
    constexpr std::int64_t ranked = 100;
    Value set;
    if (tier < legendTier)
        set = cfg("arenaqualify", tier)[season ? "sessionReward" : "dailyReward"];
    else
        set = cfg("legend", rank >= 1 && rank <= ranked ? rank - 1 : ranked)[season ? "reward" : "dailyReward"];
    return cfg("propsSet", set)["props"];
}

} // namespace arena
