// Ranks the fighters of the player's team by the damage that they have done. Result screens that show no stars show
// this ranking instead.
//
//   fillRanking(list, damageRanking(battle));   // `list` has five rows of the layout "ui_STDBattle/damage_row"
#pragma once

#include "enginenames.h"

#include "engine/scroll.h"

#include <vector>

class BattleBase;

struct RankedFighter {
    std::string name;
    std::int64_t quality = 1, job = 0;
    // `percentOfBest` and `percentOfTeam` are percentages of the best fighter's damage and of the whole team's damage.
    double damage = 0, percentOfBest = 0, percentOfTeam = 0;
};
std::vector<RankedFighter> damageRanking(const BattleBase& battle);
double totalDamage(const std::vector<RankedFighter>& ranking);

void fillRanking(ListView& list, const std::vector<RankedFighter>& ranking); // removes the rows that are not needed
