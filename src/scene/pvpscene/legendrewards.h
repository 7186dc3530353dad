// What somebody's place in the arena earns, as the tables say it.
#pragma once

#include "house.h"

#include "data/cfgloader.h"

namespace arena {

// [[id, count], ...]; by day, or at the season's end. In the legend stage the rank decides, 0 for none.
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
