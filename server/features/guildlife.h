// What goes on in a guild by itself: its made-up members come, give and fight, and its days end. Told in the order of
// time, for as long as nobody has asked.
#pragma once

#include "server/features/guild.h"

namespace server {

void live(const Guild& guild);

double strengthOfMember(Realm& realm, std::int64_t userId);

enum class Gift { Gold = 1, Diamonds, ManyDiamonds };
void donate(const Guild& guild, std::int64_t userId, Gift gift, double time); // counts it, takes no price

} // namespace server
