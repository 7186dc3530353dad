// Products that players buy with money.
#pragma once

#include "server/player.h"

namespace server {

// Credits a product (a row of `shangpin`) as if the player had paid for it.
void creditAsPaid(Player& player, const Value& product);

} // namespace server
