// The data of a player that others can see.
#pragma once

#include "server/player.h"

namespace server {

// Returns what CLI_GET_PLAYER_INFO sends about a player: name, level, strength and so on and, with `heroes`, the
// line-ups for the arena and for stages. It works for real and simulated players: publicRecord(*player.realm.find(id)).
Value publicRecord(Player& other, bool heroes = true);
Value briefRecord(Player& other); // a short form without strength and heroes, for lists and chat
Value fighters(const Player& player, const Value& uids); // the player's heroes, in the form that battles need
// Returns the uids of the heroes for the arena. Without a line-up for the arena, these are the heroes for stages.
Value arenaLineUp(const Player& player);
double strengthOfLineUp(const Player& player, const Value& uids); // including the main role

bool isOnline(const Player& player); // whether the player is online
double lastSeen(const Player& player);

} // namespace server
