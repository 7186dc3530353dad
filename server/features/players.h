// What players may know of each other.
#pragma once

#include "server/player.h"

namespace server {

// What others see of somebody, as CLI_GET_PLAYER_INFO tells it: who he is, how strong, and those whom he sends into
// the arena and into stages. Real and made-up players alike: publicRecord(*player.realm.find(id)).
Value publicRecord(Player& other, bool heroes = true);
Value briefRecord(Player& other); // only who he is: for lists, and for lines of chat
Value fighters(const Player& player, const Value& uids); // his heroes, as a battle wants them
Value arenaLineUp(const Player& player); // uids; who has never chosen any sends those who fight for him in stages
double strengthOfLineUp(const Player& player, const Value& uids); // with the main role

bool isThere(const Player& player); // he is playing now
double lastSeen(const Player& player);

} // namespace server
