// Activities with goals, which give a reward when the player reaches them. Each set of goals belongs to a page of the
// activity screen. Its key is the name under which the server sends the goals. Client and server both use this list.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

#include <optional>
#include <string>
#include <string_view>

namespace activities {

using base::Value;

struct GoalSet {
    int page;             // an ACTIVE_TYPE
    std::string_view key; // an ACTIVITY_DATA_KEY, or "plan" for the goals of the daily plan
    Command load, claim;
    int kind = -1;        // value of the field `type` in requests, for sets that share their commands; otherwise -1
};
constexpr std::string_view planKey = "plan";
constexpr GoalSet goalSets[] = {{2, "1", CLI_QUAN_MIN_JING_JI_LOAD, CLI_QUAN_MIN_JING_JI_LINGQU}, {3, "2", CLI_CHONG_CHONG_CHONG_LOAD, CLI_CHONG_CHONG_CHONG_LINGQU},
    {4, "3", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FANLI}, {4, "4", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_BAOZHANG}, {5, "5", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FULI},
    {6, "6", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 0}, {7, "7", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 1},
    {17, planKey, CLI_MEIRI_JIHUA_LOAD, CLI_MEIRI_JIHUA_LINGQU}, {20, "17", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 0},
    {21, "18", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 1}, {29, "25", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 2},
    {22, "19", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_TPJH_LINGQU}, {23, "20", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XFFL_LINGQU},
    {24, "21", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XSLC_LINGQU}, {25, "22", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 0},
    {26, "23", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 1}, {27, "24", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 2}};

const GoalSet* findGoalSet(std::string_view key);

// Returns the player's progress towards a goal. `role` is the player's whole record. `insured` is the number of players
// on the server who have bought the insurance.
double progressOf(const Value& role, std::string_view key, const Value& goal, double insured);
Value claimedGoals(const Value& role, std::string_view key); // {goal: 1} for each goal whose reward the player has claimed
bool lacksInsurance(const Value& role, std::string_view key); // the goals need an insurance that the player has not bought
// Returns whether the player can claim the reward of a goal. For the goals of the sets "3" and "4", the player needs
// the insurance. For set "4", the player must also have lost arena stages, which means that the current stage is below
// the highest one so far.
bool isGoalReached(const Value& role, std::string_view key, const Value& goal, double insured);

// --- activities that are repeated: the rows of `autoactivityoverall` ---

struct Round {
    double begin, end; // seconds since 1970; `end` is the first moment after the activity
    bool contains(double now) const { return begin <= now && now < end; }
};
Round roundOf(const Value& activity, double openingMidnight);
double amountIn(const Value& days, Round round); // `days` is [[time, amount], ...]
double progressInRound(const Value& role, const Value& activity, double openingMidnight);

} // namespace activities
