// News that scroll across the screens of all players. They report what players and guilds have achieved, and announce
// events such as a new arena season. Clients have standard texts for most achievements. A standard text is sometimes
// followed by a line of the table `news` about the same event.
#pragma once

#include "server/player.h"

namespace server {

base::Random& talkRandom(); // random numbers for news and chat, which differ after each start of the server

// Sends the news of an event to all players. `words` fills the placeholders of the text. {name} is always the player's
// name.
void sendNews(Player& player, std::string_view event, const Value& words = Value::record());
// Does the same for any name, such as that of a guild or a simulated player. `quality` decides the name's colour.
void sendNews(Realm& realm, const Value& name, std::int64_t quality, std::string_view event, const Value& words);

// Sends a random line of the table `news` about an event, without the clients' standard text. Clients show it after the
// text that is on the screen now.
void sendNewsLine(Realm& realm, std::string_view event, const Value& words);

// Returns whether something happened less than a minute ago. Older events are not in the news: if the server was not
// running, it carries out the missed events after its next start, perhaps days later.
bool isRecent(const Realm& realm, double time);

// Saves that `subject`, such as "outfit 3", is in the news about this player. Returns false if it already was. The
// caller then sends no news, because players could otherwise fill the news by repeating something, such as buying an
// outfit again that has expired.
bool markAsReported(Player& player, const std::string& subject);

// Returns the name of the news event for a cleared map. Maps by day, by night and in the depths have different events.
std::string_view placeEvent(std::int64_t map);

} // namespace server
