// The standings of players in the arena.
#pragma once

#include "server/player.h"

namespace server {

// Returns a player's standing in the arena: {JieWei: stage (the league in which the player is), JieWeiExp: stars,
// JiFen: score} and, if the player is among the first hundred, PaiMing: rank. Simulated players have a standing, too.
Value arenaStanding(Realm& realm, std::int64_t userId);
Value arenaRow(Realm& realm, std::int64_t userId); // the player's row in rankings; missing if there is no such player

} // namespace server
