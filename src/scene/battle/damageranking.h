// Who did how much to a boss: the player's side in the order of the damage that counted. Results
// without stars show it.
//
//   fillRanking(list, damageRanking(battle));   a list of five "ui_STDBattle/damage_row"
#pragma once

#include "house.h"

#include "engine/scroll.h"

#include <vector>

class BattleBase;

struct DamageShare {
    std::string name;
    std::int64_t quality = 1, job = 0;
    double damage = 0, ofBest = 0, ofAll = 0; // the last two in percent
};
std::vector<DamageShare> damageRanking(const BattleBase& battle);
double totalDamage(const std::vector<DamageShare>& ranking);

void fillRanking(ListView& list, const std::vector<DamageShare>& ranking); // rows without a fighter go
