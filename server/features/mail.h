// Letters with gifts in them, for whoever has to tell a player something that he must not miss.
#pragma once

#include "server/player.h"

namespace server {

void sendMail(Player& player, std::string_view title, std::string_view content, const Value& things = {}, std::string_view sender = "守夜人");

} // namespace server
