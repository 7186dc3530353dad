// Reads the arena's rewards from the tables.
#pragma once

#include "enginenames.h"

#include "data/cfgloader.h"

namespace arena {

// Returns the arena reward as [[id, count], ...]: for the end of the season if `season` is true, otherwise for the day.
// The rank matters only in the highest arena stage (0: no rank).
inline Value rewardOf(std::int64_t stage, std::int64_t rank, bool season)
{
    constexpr std::int64_t legends = 25, ranked = 100;
    Value set;
    if (stage < legends)
        set = cfg("arenaqualify", stage)[season ? "sessionReward" : "dailyReward"];
    else
        set = cfg("legend", rank >= 1 && rank <= ranked ? rank - 1 : ranked)[season ? "reward" : "dailyReward"];
    return cfg("propsSet", set)["props"];
}

} // namespace arena
