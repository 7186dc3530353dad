// The war of the guilds: eight of them meet on each war day, and the table `gildewarperiod` tells its periods. It goes on
// by the clock for all, whether anybody looks or not.
//
// `war` is the record `shared/guildwar` of the last one: its day and period, `signed`, who has signed up, `guilds` in the
// places of the bracket, `rosters` with their members and lines, `matches` (warmatches.h), and the `history` of others. `held`
// is the day of those rosters. By the day, `given` knows who has his reward and `joined` who has signed up by himself: when the
// computer's clock was ahead and the war comes again, it gives each reward once, and nobody has to sign up again.
#pragma once

#include "server/features/guild.h"

#include "rules/guildwar.h"

namespace server::warweek {

enum Stage { Resting = 1, SigningUp, Joining, Preparing, LiningUp, Fighting, Settled };
enum Score { Beaten = 0, WonFirst = 4, Third = 5, Finalist = 6, Champion = 7 };
constexpr int lines = 3, places = 6;

Value warNow(Realm& realm);
int stageOf(Realm& realm, const Value& war);
int roundOf(Realm& realm, const Value& war);
double endOf(Realm& realm, const Value& war); // of its stage
double nextWarDay(Realm& realm, double after); // its midnight

Value entryOf(const Value& list, std::int64_t id);      // of a list of guilds
Value rosterOf(const Value& war, std::int64_t guild);   // {members, lines, leader}
Value matchOf(const Value& war, std::int64_t guild, int round);
std::vector<std::pair<int, int>> pairsOf(const Value& guilds, int round); // places of the bracket that meet
Value ranking(const Value& war);                        // the best first
int placeOf(const Value& war, std::int64_t guild);      // whose reward it gets: who has lost at once shares the fifth
std::int64_t foughtFor(const Value& war, std::int64_t userId); // somebody's guild, also when he has left it since; 0 for none

// When a member's reward is there for him to take, maybe long ago; 0 when none waits for him.
double rewardFrom(Realm& realm, const Value& war, std::int64_t userId);
guildwar::Reward rewardOf(Realm& realm, const Value& war, std::int64_t userId);
bool note(const Value& war, std::string_view list, const Value& who); // in `given` or `joined`; false when he was there

void signUp(const Value& war, const Guild& guild);
Value freeBanners(Realm& realm, std::int64_t besides = 0); // that no guild has; this one may keep its own

} // namespace server::warweek
