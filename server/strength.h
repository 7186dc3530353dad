// How strong somebody's fighters are, by the rules that his client shows him.
#pragma once

#include "server/player.h"

namespace server {

double strengthOf(const Player& player, const Value& uid); // of a hero; "" is the main role

} // namespace server
