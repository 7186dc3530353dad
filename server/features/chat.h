// Chat messages: to everybody, to a guild, or to one player.
#pragma once

#include "server/player.h"

namespace server {

enum class Channel { World = 1, Guild, System, Private };

// Returns a line in the form that clients show. `who` is the speaker's record from briefRecord() or publicRecord()
// (players.h), or missing for messages of the server.
Value chatLine(Channel channel, const Value& who, std::string_view text);

void sendToGuild(Realm& realm, const Value& guild, const Value& line); // sends a line to all members who are online

// Sends a private message. A player who is offline receives it later. `text` has the form that rules/chattext.h
// describes.
void sendPrivate(Realm& realm, std::int64_t to, const Value& from, std::string_view text);

} // namespace server
