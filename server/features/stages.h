// What the fights on the campaign's stages and everything else that a stage pays have in common.
#pragma once

#include "server/player.h"

#include "rules/dungeon.h"

namespace server {

dungeon::Traveller traveller(Player& player); // const dungeon::About about(traveller(player));

constexpr int mostStars = 3;

// Fights that are none of the campaign's: what they want before, and what a victory changes. `fight` is what was
// promised, `reply` tells the victory.
void beginTrial(Player& player, const Value& fight);
void winTrial(Player& player, const Value& fight, const Value& reply);
void beginDream(Player& player, const Value& fight);
void winDream(Player& player, const Value& fight, const Value& reply);

// What the enemies of a stage carry this time, one entry for each: {wave, monsterId, dropList, overKill}.
Value dropPlan(Player& player, const Value& mission);
// What a victory's chests hold, in the order in which they will be opened, whichever the player taps.
Value victoryChests(Player& player, const Value& mission, std::int64_t stars);

} // namespace server
