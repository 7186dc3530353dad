// Products that players buy with money.
#pragma once

#include "server/player.h"

namespace server {

void creditAsPaid(Player& player, const Value& product); // credits a row of `shangpin` as if the player had paid for it

} // namespace server
