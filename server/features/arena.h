// How people stand in the arena.
#pragma once

#include "server/player.h"

namespace server {

// JieWei, JieWeiExp, JiFen and, for whoever is among the first hundred, PaiMing. Made-up players fight, too.
Value arenaStanding(Realm& realm, std::int64_t userId);
Value arenaRow(Realm& realm, std::int64_t userId); // as lists of players show somebody

} // namespace server
