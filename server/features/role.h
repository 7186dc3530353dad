// What a role begins with.
#pragma once

#include "server/player.h"

namespace server {

void makeRole(Player& player, std::int64_t userId, std::int64_t roleType, std::string_view name); // its whole record

// What a damaged disk has taken of an account's roles begins anew.
void fillWhatWasTorn(Player& player);

} // namespace server
