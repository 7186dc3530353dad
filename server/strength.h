// Computes the strength of heroes by the same rules as the client.
#pragma once

#include "server/player.h"

namespace server {

double strengthOf(const Player& player, const Value& uid); // `uid` is a hero's uid, or "" for the main role

} // namespace server
