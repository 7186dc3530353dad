// What is said, to everybody, to a guild or to one player.
#pragma once

#include "server/player.h"

namespace server {

enum class Channel { World = 1, Guild, System, Private };

// A line as the chat window shows it; `who` is somebody's brief or public record, or missing for the server itself.
Value chatLine(Channel channel, const Value& who, std::string_view text);

void tellGuild(Realm& realm, const Value& guild, const Value& line); // its members who are there

// A private message: at once to who is there, else when he comes back. `text` is in the form of rules/chattext.h.
void sendPrivate(Realm& realm, std::int64_t to, const Value& from, std::string_view text);

} // namespace server
