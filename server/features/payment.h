// Products that are bought with money.
#pragma once

#include "server/player.h"

namespace server {

void payFor(Player& player, const Value& product); // a row of `shangpin`: as if it had been paid

} // namespace server
