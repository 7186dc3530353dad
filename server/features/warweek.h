// The guild war. Eight guilds meet on each war day, which has the periods of the table `gildewarperiod`. The war
// follows the clock, even if nobody is online.
//
// `war` is the record `shared/guildwar`, about the current or last war: `day` and `period`, `signed` (guilds that have
// signed up), `guilds` (in the order of the bracket), `rosters` (members and lines of each guild), `matches` (see
// warmatches.h) and `history` (earlier wars). `held` is the day to which the rosters belong.
//
// `given` and `joined` have an entry for each war day: the players who have received the reward, and those who have
// signed up by hand. If the computer's clock was ahead, a war can be repeated. Because of these lists, nobody gets a
// second reward then, and nobody has to sign up again.
#pragma once

#include "server/features/guild.h"

#include "rules/guildwar.h"

namespace server::warweek {

enum Stage { Resting = 1, SigningUp, Joining, Preparing, LiningUp, Fighting, Settled };
enum Score { Beaten = 0, WonFirst = 4, Third = 5, Finalist = 6, Champion = 7 };
constexpr int lines = 3, places = 6;

Value currentWar(Realm& realm);
int stageOf(Realm& realm, const Value& war);
int roundOf(Realm& realm, const Value& war);
double endOf(Realm& realm, const Value& war); // when the current period ends
double nextWarDay(Realm& realm, double after); // the midnight at which the next war day begins

Value entryOf(const Value& list, std::int64_t id);    // a guild's entry in a list such as `signed` or `guilds`
Value rosterOf(const Value& war, std::int64_t guild); // {members, lines, leader}
Value matchOf(const Value& war, std::int64_t guild, int round);
// Returns the pairs of bracket places that meet in this round.
std::vector<std::pair<int, int>> pairsOf(const Value& guilds, int round);
Value ranking(const Value& war); // the best first
// Returns a guild's place, which determines its reward. All guilds that lost in the first round are fifth.
int placeOf(const Value& war, std::int64_t guild);
// Returns the guild for which the player takes part in this war, even if the player has left it since. 0 for none.
std::int64_t guildInWar(const Value& war, std::int64_t userId);

// Returns the time from which the member can take the reward, which may be in the past. 0 if no reward waits.
double rewardTime(Realm& realm, const Value& war, std::int64_t userId);
guildwar::Reward rewardState(Realm& realm, const Value& war, std::int64_t userId);
// Adds an id to `given` or `joined` for this war. Returns false if the list already had it.
bool addOnce(const Value& war, std::string_view list, const Value& who);

void signUp(const Value& war, const Guild& guild);
// Returns the banners that no guild uses. The banner of the guild `except` is included.
Value freeBanners(Realm& realm, std::int64_t except = 0);

} // namespace server::warweek
