// Letters to a player, which can have gifts in them. Use them for everything that a player must not miss, even if the
// player is offline:
//
//   if (Player* winner = player.realm.find(userId))
//       sendEventLetter(*winner, "bossRank", Value::record({{"boss", 1}, {"rank", 3}}), player.tables("propsSet", row["reward"])["props"]);
#pragma once

#include "server/player.h"

namespace server {

// Sends a letter with gifts, [[id, count], ...] or [{id, count}, ...]. A letter has room for five gifts. If there are
// more, further letters are sent.
void sendMail(Player& player, std::string_view title, std::string_view content, const Value& things = {}, std::string_view sender = "守夜人");

// Sends the letter that the table `letters` has for an event. The fields of `what` fill the {placeholders} of its text,
// and decide which letter is sent if the table has several. {name} is always the player's name. Gifts in the table are
// added to `things`.
void sendEventLetter(Player& player, std::string_view event, const Value& what = {}, const Value& things = {});

} // namespace server
