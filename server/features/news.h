// What runs over everybody's screen: who has done something, in fixed words, and now and then a line of the table
// `news` about it.
//
//   tellNews(player, "vip", Value::record({{"level", 3}}));
#pragma once

#include "server/player.h"

namespace server {

base::Random& dice(); // for all that the town says: another evening, other news and talk

// An event of the table; its lines fill the words, and {name} by themselves.
void tellNews(Player& about, std::string_view event, const Value& words = Value::record());
void tellNews(Realm& realm, const Value& name, std::int64_t quality, std::string_view event, const Value& words);

void newsLine(Realm& realm, std::string_view event, const Value& words); // without the fixed words, after what runs already

std::string_view placeEvent(std::int64_t map); // of one that was cleared: by day, by night or in its depths

} // namespace server
