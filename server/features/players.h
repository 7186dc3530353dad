// The data of a player that others can see.
#pragma once

#include "server/player.h"

namespace server {

// Returns the reply to CLI_GET_PLAYER_INFO: the name, level, strength and other data of a player. With `withHeroes`, it
// has the line-ups for the arena and for stages, too. It works for real and simulated players:
// publicRecord(*player.realm.find(id)).
Value publicRecord(Player& other, bool withHeroes = true);
Value briefRecord(Player& other); // a short form without strength and heroes, for lists and chat
Value fighters(const Player& player, const Value& uids); // returns the player's heroes in the form that battles need
// Returns the uids of the heroes for the arena. If the player has not chosen any, these are the heroes for stages.
Value arenaLineUp(const Player& player);
double strengthOfLineUp(const Player& player, const Value& uids); // the sum for these heroes and the main role

bool isOnline(const Player& player);
// Returns when the player was last online. This is the current time if the player is online now.
double lastSeen(const Player& player);

} // namespace server
