// Ranks the fighters of the player's team by the damage that they have done. Result screens that show no stars show
// this ranking instead.
//
//   fillRanking(list, damageRanking(battle));   // `list` has five rows of the layout "ui_STDBattle/damage_row"
#pragma once

#include "house.h"

#include "engine/scroll.h"

#include <vector>

class BattleBase;

struct DamageShare {
    std::string name;
    std::int64_t quality = 1, job = 0;
    // `ofBest` and `ofAll` are percentages of the best fighter's damage and of the whole team's damage.
    double damage = 0, ofBest = 0, ofAll = 0;
};
std::vector<DamageShare> damageRanking(const BattleBase& battle);
double totalDamage(const std::vector<DamageShare>& ranking);

void fillRanking(ListView& list, const std::vector<DamageShare>& ranking); // removes the rows that are not needed
