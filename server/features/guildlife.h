// Simulates everything in a guild that needs no real players. Simulated players join, donate, fight in raids and bid in
// auctions. Auctions end, and members get the rewards for each day's raids. All events since the last simulation are
// carried out in the order of their times.
#pragma once

#include "server/features/guild.h"

namespace server {

void simulateUntilNow(const Guild& guild);
Guild savedGuild(Realm& realm, const Value& id); // doesn't simulate what has happened since the guild was saved

double strengthOfMember(Realm& realm, std::int64_t userId);

// --- new members ---
// Chooses one of the guilds in the table `guilds` for a simulated player. Returns its id, or 0 if none fits.
std::int64_t chooseGuild(Realm& realm, std::int64_t userId, base::Random& random);
// Returns whether a player can join a guild. Real players can join if they are in no guild. Simulated players can also
// leave their guild to join another one, if their guild has no real players and they don't lead it.
bool canJoin(Realm& realm, std::int64_t userId);
// Adds a request to join, which the guild's leader answers.
void addJoinRequest(const Guild& guild, std::int64_t userId);
void answerJoinRequest(const Guild& guild, std::int64_t userId, bool accepts);
void admitMember(const Guild& guild, Player& player);

// --- actions that members do every day ---
// Raises the guild's activity, on which its level depends, because a member is online. This counts once a day for each
// member.
void countLogin(Player& player);
enum class Donation { Gold = 1, Diamonds, ManyDiamonds };
// Records a donation and its effects, but doesn't charge for it.
void recordDonation(const Guild& guild, std::int64_t userId, Donation donation, double time);
// Returns the DKP (points for bids in the guild's auctions) that each member can take once a day.
double dailyDkp(const Guild& guild);
// Records the result of a dice game, to which the player `challenger` has challenged the player `opponent`. `result` is
// 1 if the challenger has won, 0 for a draw, and -1 if the opponent has won.
void recordDiceGame(const Guild& guild, std::int64_t challenger, std::int64_t opponent, int result);

} // namespace server
