// The fair's pages with goals. Each set of goals has a key, under which the server sends its rows, and counts
// something in the role's record. Client and server look it up here alike.
#pragma once

#include "base/value.h"
#include "rules/commands.h"

#include <optional>
#include <string>
#include <string_view>

namespace activities {

using base::Value;

struct GoalSet {
    int page;             // ACTIVE_TYPE
    std::string_view key; // ACTIVITY_DATA_KEY; "plan" for the day's list
    Command load, claim;
    int kind = -1;        // of those that share their commands: the `type` of the requests
};
constexpr std::string_view plan = "plan";
constexpr GoalSet sets[] = {{2, "1", CLI_QUAN_MIN_JING_JI_LOAD, CLI_QUAN_MIN_JING_JI_LINGQU}, {3, "2", CLI_CHONG_CHONG_CHONG_LOAD, CLI_CHONG_CHONG_CHONG_LINGQU},
    {4, "3", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FANLI}, {4, "4", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_BAOZHANG}, {5, "5", CLI_QUAN_MING_KUANG_HUAN, CLI_BAOXIAN_FULI},
    {6, "6", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 0}, {7, "7", CLI_LEIJI_CHONGZHI_LOAD, CLI_LEIJI_CHONGZHI_LINGQU, 1},
    {17, plan, CLI_MEIRI_JIHUA_LOAD, CLI_MEIRI_JIHUA_LINGQU}, {20, "17", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 0},
    {21, "18", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 1}, {29, "25", CLI_LEIJI_DENGLU_LOAD, CLI_LEIJI_DENGLU_LINGQU, 2},
    {22, "19", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_TPJH_LINGQU}, {23, "20", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XFFL_LINGQU},
    {24, "21", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_XSLC_LINGQU}, {25, "22", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 0},
    {26, "23", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 1}, {27, "24", CLI_HUODONG_RECODE_LOAD, CLI_HUODONG_MRCZZKLINGQU, 2}};

const GoalSet* setOf(std::string_view key);

// How far somebody is with a goal; `role` is his whole record, `insured` how many have bought the insurance.
double measured(const Value& role, std::string_view key, const Value& goal, double insured);
Value marks(const Value& role, std::string_view key); // {goal: 1} of what was claimed
bool lacksInsurance(const Value& role, std::string_view key); // which alone makes its goals count
// The guarantee pays whoever has fallen below his best tier, and insurance nobody who has none.
bool reached(const Value& role, std::string_view key, const Value& goal, double insured);

// --- activities that come round again and again: rows of `autoactivityoverall` ---

struct Round {
    double first, last; // seconds
    bool runs(double now) const { return first <= now && now < last; }
};
Round roundOf(const Value& activity, double openingMidnight);
double spentIn(const Value& days, Round round); // of [[time, sum], ...]
double measuredInRound(const Value& role, const Value& activity, double openingMidnight);

} // namespace activities
