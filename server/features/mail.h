// Letters with gifts in them, for whoever has to tell a player something that he must not miss, also one who is away:
//
//   if (Player* winner = player.realm.find(userId))
//       sendLetter(*winner, "bossRank", Value::record({{"boss", 1}, {"rank", 3}}), player.tables("propsSet", row["reward"])["props"]);
#pragma once

#include "server/player.h"

namespace server {

// Things as [[id, count], ...] or [{id, count}, ...]. One letter holds five; what is left comes in further ones.
void sendMail(Player& player, std::string_view title, std::string_view content, const Value& things = {}, std::string_view sender = "守夜人");

// The text of the table `letters` for this event; its {words} and conditions are fields of `what`, {name} is the
// player's own. Its gifts are added to the things.
void sendLetter(Player& player, std::string_view event, const Value& what = {}, const Value& things = {});

} // namespace server
