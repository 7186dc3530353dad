// Activities with goals. The player gets a reward for each reached goal. Each set of goals belongs to a page of the
// activity screen, and has a key under which the server sends the player's progress. Used by client and server.
// ARCHITECTURE.md explains how to add an activity.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace activities {

using base::Value;

struct GoalSet {
    int page;             // the page of the activity screen that shows the goals, a row of the table `activities`
    std::string_view key; // an ACTIVITY_DATA_KEY, "plan" for the goals of the daily plan, or the number of a new page
    Command load, claim;  // the requests that load the progress and claim a reward
    int kind = -1;        // field `type` of the requests, if several sets share the same commands; otherwise -1
    const char* name = nullptr; // the activity's name in letters, if it differs from the name of the page
};
constexpr std::string_view planKey = "plan";
constexpr int firstNewPage = 34; // lower numbers are for ACTIVE_TYPE and for recurring activities
constexpr GoalSet goalSets[] = {
    {2, "1", CLI_QUAN_MIN_JING_JI_LOAD, CLI_QUAN_MIN_JING_JI_LINGQU},
    {3, "2", CLI_CHONG_CHONG_CHONG_LOAD, CLI_CHONG_CHONG_CHONG_LINGQU},
    {4, "3", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FANLI, -1, "保险返利"},
    {4, "4", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_BAOZHANG, -1, "阶位保障"},
    {5, "5", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FULI},
    {6, "6", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 0},
    {7, "7", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 1},
    {17, planKey, CLI_MEIRI_JIHUA_LOAD, CLI_MEIRI_JIHUA_LINGQU},
    {20, "17", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 0},
    {21, "18", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 1},
    {22, "19", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_TPJH_LINGQU},
    {23, "20", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XFFL_LINGQU},
    {24, "21", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XSLC_LINGQU},
    {25, "22", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 0},
    {26, "23", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 1},
    {27, "24", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 2},
    {29, "25", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 2, "节日"},
};

const GoalSet* findGoalSet(std::string_view key); // null if there is no such set
std::set<Command> claimCommands(); // the commands that claim rewards of goal sets; several sets can share one

// Returns the player's progress towards a goal of the set `key`. `role` is the player's whole record. Players can buy
// an arena insurance, which compensates them if their arena tier drops. `insuredPlayers` is the number of players on
// the server who have bought it.
double progressOf(const Value& role, std::string_view key, const Value& goal, double insuredPlayers);
// Returns {goal id: 1} for each goal whose reward the player has claimed. ensureClaimedGoals() creates this record if
// the role has none yet.
Value claimedGoals(const Value& role, std::string_view key);
Value ensureClaimedGoals(const Value& role, std::string_view key);
// Returns true if the rewards of the set `key` are only for players who have bought the arena insurance (it compensates
// them if their arena tier drops), and this player has not bought it.
bool lacksInsurance(const Value& role, std::string_view key);
// Returns whether the player can claim the reward of a goal. For the goals of the sets "3" and "4", the player must
// have bought the arena insurance. Set "4" compensates players for a lower arena tier, so the player's tier must also
// have dropped.
bool isGoalReached(const Value& role, std::string_view key, const Value& goal, double insuredPlayers);

// --- activities that are held again and again; each row of `autoactivityoverall` is one round ---

struct Round {
    double begin, end; // when the activity begins and ends, in seconds since 1970; at `end`, it is already over
    bool contains(double now) const { return begin <= now && now < end; }
};
// Returns when an activity is held. `activity` is a row of `autoactivityoverall`. `openingMidnight` is the start of the
// day on which the server was opened, because most activities begin a certain number of days later.
Round roundOf(const Value& activity, double openingMidnight);
double amountIn(const Value& days, Round round); // adds up the amounts within a round; `days` is [[time, amount], ...]
// Returns the player's progress since the activity began. Depending on its type, this is the sum of all spent diamonds,
// the sum of all payments, or the largest single payment.
double progressInRound(const Value& role, const Value& activity, double openingMidnight);

} // namespace activities
