/*
 * Works out from a player's record how far the player has come towards the goals of activities,
 * and where claimed rewards are noted. For goal sets, progressOf() picks the counter by set key
 * and condition type, and isGoalReached() compares it with the goal's condition. For recurring
 * activities, roundOf() gives the time span and progressInRound() adds up the dated amounts within
 * it.
 */
#include "rules/activities.h"

#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/timeutil.h"

#include <algorithm>
#include <cstdio>

namespace activities {

namespace {

// Values of the column `condition_type`. Tier: arena tier. Fights: number of arena fights. Level: level of the main
// role. Grade: quality stage of the main role. Heroes: number of heroes with violet quality or better.
enum ConditionType : int { Tier = 1, Fights, Level, Grade = 29, Heroes };

Value counterOf(const Value& buff, std::string_view key) { return buff["ActivityRecode"][key]; }

using RecordAndField = std::pair<std::string_view, std::string_view>;

// Claimed goals are in DataBuff, in a field of one of its records. Returns the names of this record and this field.
RecordAndField placeOfClaims(std::string_view key)
{
    // Sets "3", "4" and "5" share one record but have separate fields. A set without its own case
    // uses its key as the field: "17" gives Activity/17. That field is a view of `key`, so `key`
    // must outlive the result.
    return key == "3"    ? RecordAndField("BaoXian", "FanLi")
        : key == "4"     ? RecordAndField("BaoXian", "BaoZhang")
        : key == "5"     ? RecordAndField("BaoXian", "FuLi")
        : key == planKey ? RecordAndField("MeiRiJiHua", "LingQu")
                         : RecordAndField("Activity", key);
}

} // namespace

const GoalSet* findGoalSet(std::string_view key)
{
    const auto found = std::ranges::find(goalSets, key, &GoalSet::key);
    return found == std::end(goalSets) ? nullptr : found;
}

std::set<Command> claimCommands()
{
    std::set<Command> commands;
    for (const GoalSet& set : goalSets)
        commands.insert(set.claim);
    return commands;
}

double progressOf(const Value& role, std::string_view key, const Value& goal, double insuredPlayers)
{
    const Value roleData = role["RoleData"], buff = role["DataBuff"];
    const auto type = goal["condition_type"].integer();
    if (key == "1" || key == "2" || key == "3")
        return type == Tier ? static_cast<double>(arena::highestTier(role))
                            : (type == Fights ? buff["JingJiChang"]["ZhanDouCount"] : roleData["Lev"]).number();
    if (key == "4")
        return buff["BaoXian"]["LastJieWei"].number();
    if (key == "5")
        return insuredPlayers;
    if (key == "6")
        return buff["Vip"]["MoneyExp"].number();
    if (key == "7")
        return buff["MeiRiChongZhi"]["Count"].number();
    if (key == planKey)
        return buff["MeiRiJiHua"]["List"][std::to_string(type)].number();
    // Several sets share this load command and differ by `kind`: "25" has kind 2 and reads the
    // count stored under 2.
    if (const GoalSet* set = findGoalSet(key); set && set->load == CLI_LEIJI_DENGLU_LOAD)
        return buff["LeiJiDengLu"][set->kind]["Count"].number();
    // Goals of type 29 or 30 read a counter named after the type, so they share it across sets;
    // the others read the one named after their set. The converted number lives only until the end
    // of this statement, so a view of it must not be kept.
    return counterOf(buff, type == Grade || type == Heroes ? std::to_string(type) : key).number();
}

Value claimedGoals(const Value& role, std::string_view key)
{
    const auto [record, field] = placeOfClaims(key);
    return role["DataBuff"][record][field];
}

Value ensureClaimedGoals(const Value& role, std::string_view key)
{
    const auto [record, field] = placeOfClaims(key);
    return role.ensureRecord("DataBuff").ensureRecord(record).ensureRecord(field);
}

bool lacksInsurance(const Value& role, std::string_view key)
{
    return (key == "3" || key == "4") && role["DataBuff"]["BaoXian"]["Buy"].integer() == 0;
}

bool isGoalReached(const Value& role, std::string_view key, const Value& goal, double insuredPlayers)
{
    // In set "4", a player with JieWei 3 and LastJieWei 5 passes this check, and then reaches
    // goals with a condition up to 5. With JieWei 5, nothing has dropped and no goal is reached.
    // Claims are not considered here, so the result can stay true after claimedGoals() lists the
    // goal.
    if (lacksInsurance(role, key)
        || (key == "4" && role["RoleData"]["JieWei"].number() >= role["DataBuff"]["BaoXian"]["LastJieWei"].number()))
        return false;
    return progressOf(role, key, goal, insuredPlayers) >= goal["condition"].number();
}

// --- rounds ---

Round roundOf(const Value& activity, double openingMidnight)
{
    const double length = activity["last"].number() * TimeUtil::day;
    if (activity["timetype"].integer() != 2) {
        // Day 1 is the opening day itself. With `day` 3 and `last` 2, the round begins two days
        // after openingMidnight and ends four days after it.
        const double first = openingMidnight + (activity["day"].number() - 1) * TimeUtil::day;
        return {first, first + length};
    }
    int year = 0, month = 0, dayOfMonth = 0;
    // The date is written as year/month/day. If one of the three numbers can't be read, the round
    // is empty: contains() is false for every time.
    if (std::sscanf(activity["date"].text().c_str(), "%d/%d/%d", &year, &month, &dayOfMonth) != 3)
        return {0, 0};
    const double first = TimeUtil::startOfDate(year, month, dayOfMonth);
    return {first, first + length};
}

double amountIn(const Value& days, Round round)
{
    double sum = 0;
    // An amount at the exact end no longer counts: for a round from 100 to 200, [[100, 5], [199,
    // 1], [200, 7]] gives 6.
    for (const Value& day : days.items())
        if (round.contains(day[0].number()))
            sum += day[1].number();
    return sum;
}

double progressInRound(const Value& role, const Value& activity, double openingMidnight)
{
    enum { Spent = 1, Paid, PaidAtOnce };
    const Value buff = role["DataBuff"];
    switch (activity["type"].integer()) {
    case Spent: return amountIn(buff["meirixiaohao"], roundOf(activity, openingMidnight));
    case Paid: return amountIn(buff["dayschongzhi"], roundOf(activity, openingMidnight));
    // This is a single number, not a list of times and amounts, so roundOf() is not applied to it.
    case PaidAtOnce: return buff["danbiMax"].number();
    default: return 0;
    }
}

} // namespace activities
