// Letters to a player, which can have gifts in them. Use them for everything that a player must not miss, even if the
// player is offline:
//
//   if (Player* winner = player.realm.find(userId))
//       sendEventLetter(*winner, "bossRank", Value::record({{"boss", 1}, {"rank", 3}}), player.tables("propsSet", row["reward"])["props"]);
#pragma once

#include "server/player.h"

namespace server {

// Sends a letter with gifts, [[id, count], ...] or [{id, count}, ...]. There is room for five gifts in a letter. If
// there are more, further letters are sent.
void sendMail(Player& player, std::string_view title, std::string_view content, const Value& gifts = {},
    std::string_view sender = "守夜人");

// Sends the letter for an event. Its text is in the table `letters`. The fields of `details` fill the {placeholders} of
// the text; {name} is always the player's name. If the table has several letters for the event, the first one whose
// conditions `details` fulfils is sent. The letter contains `gifts`, and those of the table.
void sendEventLetter(Player& player, std::string_view event, const Value& details = {}, const Value& gifts = {});

} // namespace server
