// Functions about stages that several features use: fights, trials, the dreamland, and sweeps (several victories
// without fights).
#pragma once

#include "server/player.h"

#include "rules/dungeon.h"

namespace server {

// Returns the role's data that the functions of rules/dungeon.h need. Example:
//   const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
dungeon::PlayerProgress dungeonProgress(Player& player);

constexpr int maxStars = 3; // a victory without a fallen hero gives this number of stars

// Fights in trials and in the dreamland. The begin functions refuse if the player can't fight, and the win functions
// apply a victory. `fight` is the data that the server saved at the beginning, and `reply` is the reply to the client's
// report.
void beginTrial(Player& player, const Value& fight);
void winTrial(Player& player, const Value& fight, const Value& reply);
void beginDream(Player& player, const Value& fight);
void winDream(Player& player, const Value& fight, const Value& reply);

// Chooses at random the items that the enemies of a stage will drop. Returns an entry for each enemy: {wave, monsterId,
// dropList, overKill}. `overKill` is the extra gold if the last hit does far more damage than needed.
Value drawStageDrops(Player& player, const Value& mission);
// Chooses at random the contents of the chests that players can open after a victory. The first chest that the player
// taps has the first contents, and so on.
Value drawVictoryChests(Player& player, const Value& mission, std::int64_t stars);

} // namespace server
