// The standings of players in the arena.
#pragma once

#include "server/player.h"

namespace server {

// Returns a player's standing in the arena. Simulated players have a standing, too:
//   JieWei     the player's tier
//   JieWeiExp  stars
//   JiFen      score
//   PaiMing    rank; missing if the player is not among the first hundred
Value arenaStanding(Realm& realm, std::int64_t userId);
Value arenaRow(Realm& realm, std::int64_t userId); // the player's row in rankings, or a missing value

} // namespace server
