// Creates roles, and repairs damaged ones.
#pragma once

#include "server/player.h"

namespace server {

// Creates the record of a new role, and selects this role.
void makeRole(Player& player, std::int64_t userId, std::int64_t roleType, std::string_view name);

// Restores the fields that an account's roles have lost because of a damaged disk. They get the values of a new role.
void repairRoles(Player& player);

} // namespace server
