// Simulates everything in a guild that needs no real players: simulated players join, donate, fight and bid, and days
// end. All events since the last simulation are carried out in the order of their times.
#pragma once

#include "server/features/guild.h"

namespace server {

void simulateUntilNow(const Guild& guild);
Guild savedGuild(Realm& realm, const Value& id); // the guild as it was saved, without a simulation

double strengthOfMember(Realm& realm, std::int64_t userId);

// --- new members ---
// Returns whether a player can join a guild. Real players can if they are in none. Simulated players can also leave
// their guild for it, if that guild has no real players and they don't lead it.
bool canJoin(Realm& realm, std::int64_t userId);
void addJoinRequest(const Guild& guild, std::int64_t userId); // adds a request to join, which the guild's leader answers
void answerJoinRequest(const Guild& guild, std::int64_t userId, bool accepts);
void admitMember(const Guild& guild, Player& player);

// --- what members do every day ---
// Adds to the guild's activity because a member is online. This counts once a day for each member.
void countLogin(Player& player);
enum class Donation { Gold = 1, Diamonds, ManyDiamonds };
// Records a donation and its effects, but doesn't charge for it.
void recordDonation(const Guild& guild, std::int64_t userId, Donation gift, double time);
// Returns the DKP that each member can take once a day.
double dailyDkp(const Guild& guild);
// Records the result of a dice game, in which `who` has challenged `other`. `win` is 1 if `who` has won, 0 for a draw,
// and -1 if `other` has won.
void recordDiceGame(const Guild& guild, std::int64_t who, std::int64_t other, int win);

} // namespace server
