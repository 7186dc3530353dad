// Auctions of a guild. Its members bid with DKP for items that the guild has won in raids and wars.
#pragma once

#include "server/features/guild.h"

namespace server {

// Puts items up for auction for a day, starting at `time`. `things` is a list of {id, count} or [id, count].
void putUpForAuction(const Guild& guild, const Value& things, double time);
void closeAuctions(const Guild& guild, double time); // sells the items whose auctions have ended at `time`
void simulateBid(const Guild& guild, std::int64_t who, double time, base::Random& dice); // lets a simulated member bid

} // namespace server
