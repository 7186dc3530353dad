// A guild's auction: what its raids have brought is sold for DKP, to members alone.
#pragma once

#include "server/features/guild.h"

namespace server {

// {id, count} or [id, count] each, for a day. Also what a war has brought.
void putUp(const Guild& guild, const Value& things, double time);
void closeAuctions(const Guild& guild, double time); // those whose time has come
void bidsAlone(const Guild& guild, std::int64_t who, double time, base::Random& dice); // a made-up member

} // namespace server
