// Chat messages to everybody, to a guild, or to one player.
#pragma once

#include "server/player.h"

namespace server {

enum class Channel { World = 1, Guild, System, Private };

// Returns a line of the chat in the form that clients show. `speaker` is the player's record from briefRecord() or
// publicRecord() (players.h), or missing for messages of the server.
Value chatLine(Channel channel, const Value& speaker, std::string_view text);

// Sends a line to all members of a guild who are online. `guild` is the guild's id.
void sendToGuild(Realm& realm, const Value& guild, const Value& line);

// Sends a private message. If the receiver is offline, they get it at their next sign-in. `text` has the form that is
// described in rules/chattext.h.
void sendPrivate(Realm& realm, std::int64_t receiverId, const Value& sender, std::string_view text);

} // namespace server
