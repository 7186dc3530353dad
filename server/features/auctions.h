// Auctions of a guild. Its members bid for items that the guild has won in raids and wars. They pay with DKP, the
// points that members earn in the guild.
#pragma once

#include "server/features/guild.h"

namespace server {

// Puts items up for auction for a day, starting at `time`. `items` is a list of {id, count} or [id, count].
void putUpForAuction(const Guild& guild, const Value& items, double time);
void closeAuctions(const Guild& guild, double time); // sells the items whose auctions have ended at `time`
// Makes a simulated member bid in a random auction, unless the price is already too high for this member.
void simulateBid(const Guild& guild, std::int64_t userId, double time, base::Random& random);

} // namespace server
