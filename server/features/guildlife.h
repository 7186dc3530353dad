// What goes on in a guild by itself: its made-up members come, give and fight, and its days end. Told in the order of
// time, for as long as nobody has asked.
#pragma once

#include "server/features/guild.h"

namespace server {

void live(const Guild& guild);
Guild asKept(Realm& realm, const Value& id); // without that

double strengthOfMember(Realm& realm, std::int64_t userId);

// --- who comes ---
bool mayCome(Realm& realm, std::int64_t userId); // he is free, or at home nowhere in particular: nobody real is there, and he does not lead it
void knock(const Guild& guild, std::int64_t userId); // the leader has to answer
void answerRequest(const Guild& guild, std::int64_t userId, bool accepts);
void welcome(const Guild& guild, Player& player);

// --- what members do every day ---
void comeIn(Player& player); // a guild lives from those who are there; once a day counts
enum class Gift { Gold = 1, Diamonds, ManyDiamonds };
void donate(const Guild& guild, std::int64_t userId, Gift gift, double time); // counts it, takes no price
double dailyDkp(const Guild& guild);                                                // that each member takes
void playDice(const Guild& guild, std::int64_t who, std::int64_t other, int win);   // 1, 0 or -1 for who has challenged the other

} // namespace server
