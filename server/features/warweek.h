// The guild war. Eight guilds fight on each war day, which has the periods of the table `gildewarperiod`. The war takes
// place at fixed times, even if nobody is online.
//
// `war` is the record `shared/guildwar`. It describes the current war, or the last one until the next war begins:
//   day, period    the war's day, and its current period
//   scheduled      the time for which the beginning of the next period is scheduled
//   signed         the guilds that have signed up
//   guilds         the eight guilds that fight, in the order of the bracket
//   rosters        for each guild: the members who take part, and the line in which each of them fights
//   held           the day of the war to which the rosters belong
//   matches        see warmatches.h
//   history        earlier wars
//   given, joined  for each war day: the players and guilds that have received the reward, and those that have
//                  signed up by hand
//
// If the computer's clock was ahead, a war can be repeated. Because of `given` and `joined`, nobody then gets a second
// reward, or has to sign up again.
#pragma once

#include "server/features/guild.h"

#include "rules/guildwar.h"

namespace server::warweek {

// The stages of a war day. First, guilds sign up, and then their members join. Each round begins with a break
// (`Preparing`). After it, the leaders assign their members to lines (`LiningUp`), and then the lines fight.
enum Stage { Resting = 1, SigningUp, Joining, Preparing, LiningUp, Fighting, Settled };
// A guild's result in the war. `LostFirst` and `WonFirst` are about the first round. Guilds with a higher score are
// ranked higher.
enum Score { LostFirst = 0, WonFirst = 4, Third = 5, Finalist = 6, Champion = 7 };
// A guild's team fights in three lines, with up to six members in each of them.
constexpr int lines = 3, placesPerLine = 6;

// Returns the record of the current war, after all changes that are due.
Value currentWar(Realm& realm);
int stageOf(Realm& realm, const Value& war);
int roundOf(Realm& realm, const Value& war);
double periodEnd(Realm& realm, const Value& war); // returns when the current period ends
double nextWarDay(Realm& realm, double time); // returns the midnight at which the next war day after this time begins
double signUpStart(Realm& realm); // returns when guilds can sign up, in seconds after midnight

Value entryOf(const Value& list, std::int64_t id); // returns a guild's entry in a list such as `signed` or `guilds`
Value rosterOf(const Value& war, std::int64_t guild); // returns {members, lines, leader}
// Returns the match of a guild in this round, or a missing value.
Value matchOf(const Value& war, std::int64_t guild, int round);
// Returns which guilds fight against each other in this round, as pairs of indexes in `guilds`.
std::vector<std::pair<int, int>> pairsOf(const Value& guilds, int round);
Value ranking(const Value& war); // returns the guilds, the best first
// Returns a guild's final rank in the war, which determines its reward. All guilds that lost in the first round are
// fifth.
int finalRankOf(const Value& war, std::int64_t guild);
// Returns the guild for which the player takes part in this war, or 0 if the player does not take part. The player may
// have left this guild since.
std::int64_t guildInWar(const Value& war, std::int64_t userId);

// Returns the time from which a player can take the reward for this war. It may be in the past. 0 if the player gets no
// reward or has taken it.
double rewardTime(Realm& realm, const Value& war, std::int64_t userId);
guildwar::Reward rewardState(Realm& realm, const Value& war, std::int64_t userId);
// Adds the id of a player or guild to one of the current war's lists: "given" (has received the reward) or "joined"
// (has signed up by hand). Returns false if it was already in the list.
bool addOnce(const Value& war, std::string_view list, const Value& id);

void signUp(const Value& war, const Guild& guild);
// Returns the banners that no guild uses. If `except` is a guild's id, the banner of this guild is included, too.
Value freeBanners(Realm& realm, std::int64_t except = 0);

} // namespace server::warweek
