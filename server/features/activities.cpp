#include "server/features/activities.h"

#include "base/json.h"
#include "rules/activities.h"
#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "server/commands.h"
#include "server/features/growth.h"
#include "server/features/mail.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

namespace server {

using activities::GoalSet;
using base::format;

constexpr std::string_view holidayKey = "25";

// --- opening times ---

double playersFirstMidnight(const Player& player)
{
    return Clock::midnight(Clock::dayOf(player.account["firstDay"].number(player.clock.now())));
}
int playersDayNumber(const Player& player)
{
    return player.clock.day() - Clock::dayOf(playersFirstMidnight(player)) + 1;
}

namespace {

// Returns the row in the table `activities` with the activity's name and times.
Value rowOf(const Player& player, std::string_view key)
{
    const GoalSet* const set = activities::findGoalSet(key);
    return set ? player.tables("activities", set->page) : Value();
}

} // namespace

ActivityTime activityTime(const Player& player, std::string_view key)
{
    const Value row = rowOf(player, key);
    const double now = player.clock.now();
    if (const Value first = row["from"], last = row["until"]; first.isList()) {
        const auto date = [year = TimeUtil::dateOf(now).year](const Value& monthAndDay) {
            return TimeUtil::startOfDate(year, static_cast<int>(monthAndDay[0].integer()),
                static_cast<int>(monthAndDay[1].integer()));
        };
        return {date(first), date(last) + TimeUtil::day};
    }
    const double interval = row["every"].number() * TimeUtil::day;
    double start = playersFirstMidnight(player) + (row["first"].number() - 1) * TimeUtil::day;
    if (interval > 0 && now > start)
        start += std::floor((now - start) / interval) * interval;
    return {start, start + (row["last"].number() - row["first"].number() + 1) * TimeUtil::day};
}

namespace {

// Returns all sets of goals except the daily plan, which has no times in the table `activities`.
auto setsWithTimes()
{
    return std::views::filter(activities::goalSets, [](const GoalSet& set) { return set.key != activities::planKey; });
}

// Returns the midnight before the player's last visit, or the current time if this is the first visit.
double lastVisit(const Player& player)
{
    return player.buff().has("day") ? Clock::midnight(static_cast<int>(player.buff()["day"].integer()))
                                    : player.clock.now();
}

bool isOpen(const Player& player, std::string_view key)
{
    constexpr int firstPlanDay = 2; // the daily plan starts on the player's second day
    return key == activities::planKey ? playersDayNumber(player) >= firstPlanDay
                                      : activityTime(player, key).isOpen(player.clock.now());
}

// --- goals and their rewards ---

// Players can buy an arena insurance. It gives three kinds of rewards, each with its own key:
//   "3"  for reaching a level
//   "4"  for falling back to a lower tier of the arena
//   "5"  for the number of players who have bought the insurance
// This function builds goals from the rows of the insurance's tables, so that they are handled like all other goals.
// The client marks rewards that can be claimed with a red dot. For this, it needs ids without gaps: from 1 for the
// key "4", and from 5001 for the key "5".
Value insuranceGoals(Player& player, std::string_view key)
{
    enum ConditionType { Tier = 1, Level = 3, Players = 23 };
    static constexpr struct Insurance {
        std::string_view key;
        const char* table;
        ConditionType type;
        const char *description, *icon;
    } insurances[] = {
        {"3", "insuranceLevel", Level, "主角等级达到", "baoxiang2.png"},
        {"4", "insuranceStage", Tier, "到过这一阶又掉下来", "pvp.png"},
        {"5", "insuranceWelfare", Players, "全服投保人数达到", "baoxiang2.png"},
    };
    const Insurance& insurance = *std::ranges::find(insurances, key, &Insurance::key);
    const Value goals = Value::record(), rows = player.tables(insurance.table);
    int number = 0;
    for (const Value& id : rows.keysById()) {
        ++number;
        const Value row = rows[id];
        const Value goal = Value::record({{"condition_type", insurance.type}, {"des", insurance.description},
            {"itemicon", insurance.icon}});
        goal.set("condition", row.has("condition") ? row["condition"] : Value(id.id()));
        switch (insurance.type) {
        case Level:
            goal.set("id", id.id());
            goal.set("name", format("%d级", id.id()));
            break;
        case Tier:
            goal.set("id", number);
            goal.set("name", format("%d阶", arena::legendTier - id.id())); // players see the tiers counted down
            break;
        case Players:
            goal.set("id", 5000 + number);
            goal.set("name", row["name"].text());
            break;
        }
        const Value rewards = Value::list();
        if (row["RewardKezuan"].number() > 0)
            rewards.push(Value::list({Diamonds, row["RewardKezuan"]}));
        for (const Value& reward : player.tables("propsSet", row["rewardObj"])["props"].items())
            rewards.push(reward);
        for (std::size_t at = 0; at < rewards.size(); ++at) {
            goal.set(format("reid%d", at + 1), rewards[at][0]);
            goal.set(format("renum%d", at + 1), rewards[at][1]);
        }
        goals.set(goal["id"].toText(), goal);
    }
    return goals;
}

Value goalsOf(Player& player, std::string_view key)
{
    if (key == activities::planKey)
        return player.tables(format("plan%d", player.buff()["MeiRiJiHua"]["LastId"].integer()));
    return key == "3" || key == "4" || key == "5" ? insuranceGoals(player, key)
                                                  : player.tables("activity" + std::string(key));
}

// Returns the rewards of a goal. If the goal offers a choice, this is only the reward that the player has chosen, or
// nothing if `choice` is not one of the rewards.
Value rewardsOf(const Value& goal, const Value& choice)
{
    const Value rewards = Value::list();
    const bool isChoice = goal["choice"].integer() != 0;
    for (int at = 1; at <= 4 && !(isChoice && !rewards.empty()); ++at)
        if (const Value id = goal[format("reid%d", at)]; id.id() != 0 && (!isChoice || id.id() == choice.id()))
            rewards.push(Value::list({id, goal[format("renum%d", at)]}));
    return rewards;
}

// --- state that all players share ---

// Returns the shared record of the activities. It only counts real players: `insured` is how many have bought the arena
// insurance, and `taken` is {"activity/goal": how often a limited reward was taken}.
Value sharedState(const Player& player) { return player.realm.sharedRecord("fair"); }

// Returns the number of players who have bought the arena insurance (see insuranceGoals()). Simulated players buy it,
// too: few on the first day, and more each week.
double insuredCount(const Player& player)
{
    // The number of simulated players who have bought the arena insurance grows from `first` to `max` in `growthDays`
    // days.
    constexpr double first = 10, max = 3000, growthDays = 38;
    const double days = std::clamp((player.clock.now() - playersFirstMidnight(player)) / TimeUtil::day, 0.0, growthDays);
    return std::floor(first * std::pow(max / first, days / growthDays)) + sharedState(player)["insured"].number();
}

// Returns how often a limited reward has been taken. Simulated players take it, too, and more of them each day.
double takenCountOf(const Player& player, std::string_view key, const Value& goal)
{
    const double limit = goal["reward_limit"].number();
    const ActivityTime time = activityTime(player, key);
    const double elapsedShare = std::clamp((player.clock.now() - time.start) / (time.end - time.start), 0.0, 1.0);
    return std::min(limit,
        std::floor(limit * elapsedShare * elapsedShare)
            + sharedState(player)["taken"][std::string(key) + "/" + goal["id"].toText()].number());
}

Value takenCounts(Player& player, std::string_view key)
{
    const Value taken = Value::record();
    for (const Value& goal : goalsOf(player, key).items())
        if (goal["reward_limit"].number() > 0)
            taken.set(goal["id"].toText(), takenCountOf(player, key, goal));
    return taken;
}

// --- claims ---

bool isClaimable(Player& player, std::string_view key, const Value& goal)
{
    return activities::claimedGoals(player.record, key)[goal["id"].toText()].integer() != 1
        && activities::isGoalReached(player.record, key, goal, insuredCount(player));
}

void claim(Player& player, const GoalSet& set, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value goal = goalsOf(player, set.key)[request["id"].toText()], rewards = rewardsOf(goal, request["objId"]);
    const double limit = goal["reward_limit"].number();
    if (!goal.isRecord() || !isOpen(player, set.key) || !isClaimable(player, set.key, goal) || rewards.empty()
        || (limit > 0 && takenCountOf(player, set.key, goal) >= limit))
        refuse();
    activities::ensureClaimedGoals(player.record, set.key).set(goal["id"].toText(), 1);
    if (limit > 0)
        sharedState(player).ensureRecord("taken").add(std::string(set.key) + "/" + goal["id"].toText(), 1);
    player.give(rewards);
    reply.set("id", request["id"]);
    if (set.kind >= 0)
        reply.set("type", set.kind);
}

// --- counters ---

// Returns the player's counters for the goals of activities, and how often the limited rewards of the activity `key`
// were taken. This is the reply to CLI_HUODONG_RECODE_LOAD, and is also pushed when a counter changes.
Value counterPacket(Player& player, std::string_view key)
{
    return Value::record({{"id", Value(std::string(key)).id()},
        {"ActivityRecode", player.buff().ensureRecord("ActivityRecode")}, {"data", takenCounts(player, key)}});
}

void addToCounter(Player& player, std::string_view key, double amount)
{
    if (!isOpen(player, key))
        return;
    player.buff().ensureRecord("ActivityRecode").add(key, amount);
    player.pushOnce(CLI_HUODONG_RECODE_LOAD, counterPacket(player, key));
}

// Counts an action for the daily plan. `type` is the `condition_type` of the plan's goals.
void countForPlan(Player& player, int type, double times)
{
    const Value plan = player.buff().ensureRecord("MeiRiJiHua");
    plan.ensureRecord("List").add(std::to_string(type), times);
    player.pushOnce(CLI_MEIRI_JIHUA_LOAD, Value::record({{"MeiRiJiHua", plan}}));
}

// Updates two counters for goals: the quality of the main role, and the number of heroes of violet quality or better.
void measureGrowth(Player& player)
{
    constexpr int violetQuality = 4;
    double heroes = 0;
    for (const Value& hero : player.role()["MercenaryData"].items())
        heroes += hero["QualityLv"].integer() >= violetQuality ? 1 : 0;
    const Value counters = player.buff().ensureRecord("ActivityRecode");
    counters.set("29",
        gCon.qualityStageOfLevel(player.role()["QualityLv"].integer(), player.role()["Stage"].integer()));
    counters.set("30", heroes);
}

void countDeed(Player& player, Deed deed, double times)
{
    enum { ArenaFights = 1, Digs, ClearedStages };
    switch (deed) {
    case Deed::ChallengeArena: return countForPlan(player, ArenaFights, times);
    case Deed::Dig: return countForPlan(player, Digs, times);
    case Deed::ClearStage: return countForPlan(player, ClearedStages, times);
    case Deed::Advance:
    case Deed::GetHero:
        measureGrowth(player);
        return player.pushOnce(CLI_HUODONG_RECODE_LOAD, counterPacket(player, "19"));
    case Deed::Spend:
        addHolidayPoints(player, times);
        return addToCounter(player, "20", times);
    case Deed::Pay:
        player.buff().ensureRecord("MeiRiChongZhi").add("Count", times);
        player.push(CLI_LEIJI_CHONGZHI_LOAD, Value::record({{"MeiRiChongZhi", player.buff()["MeiRiChongZhi"]}}));
        for (const char* key : {"21", "22", "23", "24"})
            addToCounter(player, key, times);
        return;
    default: return;
    }
}

// --- changes at midnight ---

bool isDaily(std::string_view key) { return key == "7" || key == "22" || key == "23" || key == "24"; }

// Returns which letter is used to send the unclaimed rewards of an activity: the `kind` for UnclaimedRewards::send().
// `key` is the activity's key. The keys "3" to "5" belong to the arena insurance.
const char* letterFor(std::string_view key)
{
    if (key == "3" || key == "4" || key == "5")
        return "insurance";
    return key == "20" ? "spend" : key == "6" || key == "7" || key == "21" || isDaily(key) ? "recharge" : "goals";
}

// Sends a letter with the rewards that the player has not claimed in time. If a goal offers a choice, the letter has
// its first reward. Limited rewards are not sent, because they are assumed to have been taken by other players.
void sendUnclaimed(Player& player, std::string_view key, const Value& name)
{
    UnclaimedRewards unclaimed;
    for (const Value& goal : goalsOf(player, key).items())
        if (goal["reward_limit"].number() == 0 && isClaimable(player, key, goal)) {
            activities::ensureClaimedGoals(player.record, key).set(goal["id"].toText(), 1);
            unclaimed.add(rewardsOf(goal, goal["reid1"]));
        }
    unclaimed.send(player, letterFor(key), name);
}

// Resets the claims and counters of an activity when it opens again, or every midnight for daily goals. Before that,
// the player receives unclaimed rewards.
void resetIfReopened(Player& player, const GoalSet& set)
{
    const std::string key(set.key);
    const ActivityTime time = activityTime(player, key);
    const Value buff = player.buff(), startTimes = buff.ensureRecord("FairBegan");
    const bool isNew = startTimes[key].number() != time.start;
    // If the activity has ended since the player's last visit, its rewards are sent now, because later progress must
    // not count.
    const bool hasEnded = time.isOpen(lastVisit(player)) && !time.isOpen(player.clock.now());
    if (startTimes.has(key) && (isNew || isDaily(key) || hasEnded))
        sendUnclaimed(player, key, set.name ? set.name : rowOf(player, key)["name"]);
    if (isNew || isDaily(key)) {
        activities::ensureClaimedGoals(player.record, key).clear();
        buff.ensureRecord("ActivityRecode").remove(key);
        if (set.load == CLI_LEIJI_DENGLU_LOAD)
            buff["LeiJiDengLu"][set.kind].set("Count", 0);
    }
    startTimes.set(key, time.start);
}

void countLogins(Player& player)
{
    for (const GoalSet& set : activities::goalSets)
        if (set.load == CLI_LEIJI_DENGLU_LOAD && isOpen(player, set.key))
            player.buff()["LeiJiDengLu"][set.kind].add("Count", 1);
}

// Chooses the goals of the daily plan. If one of them needs a feature for which the player's level is too low, the
// player gets the plan that only has goals for stages.
void planDay(Player& player)
{
    constexpr int stagesOnlyPlan = 3; // the goals of this plan are in the table `plan3`
    // The feature that a goal needs. The index is the goal's `condition_type`: 1 for fights in the arena, 2 for
    // digging, 3 for fights in stages.
    constexpr int neededFeatures[] = {
        0, OPEN_SYSTEM_LEVEL_TYPE::ARENA, OPEN_SYSTEM_LEVEL_TYPE::KAOGU, OPEN_SYSTEM_LEVEL_TYPE::DUNGION};
    const Value plans = player.tables("plan");
    const auto day = std::clamp<std::int64_t>(playersDayNumber(player) - 1, 1, static_cast<std::int64_t>(plans.size()));
    const Value planIds = plans[day]["planround"];
    Value plan = planIds[playersDayNumber(player) % static_cast<int>(planIds.size())];
    for (const Value& goal : player.tables(format("plan%d", plan.integer())).items()) {
        const int feature = neededFeatures[goal["condition_type"].integer()];
        if (player.level() < player.tables("systemFunction", feature)["clickLevel"].integer())
            plan = stagesOnlyPlan;
    }
    player.buff().set("MeiRiJiHua",
        Value::record({{"LingQu", Value::record()}, {"List", Value::record({{"1", 0}, {"2", 0}, {"3", 0}})},
            {"LastId", plan}}));
}

// --- recurring activities (`autoactivityoverall`) ---

bool isDateBanned(const Player& player, double time)
{
    const TimeUtil::Date date = TimeUtil::dateOf(time);
    const std::string today = format("%d/%d/%d", date.year, date.month, date.day);
    for (const Value& row : player.tables("autoactivitybanneddate").items())
        if (row["banneddate"].view() == today)
            return true;
    return false;
}

// Returns the rows of the recurring activities. Each row has one round, which begins on the player's day `day`. The
// table has rounds for almost two years. After that, all rounds are repeated, and the returned rows have the days of
// the repetition at `time`.
std::vector<Value> roundsAround(const Player& player, double time)
{
    constexpr int onDate = 2; // the `timetype` of activities that are held only once, on a date
    const Value table = player.tables("autoactivityoverall");
    std::vector<Value> rounds;
    std::int64_t firstDay = std::numeric_limits<std::int64_t>::max(), end = 0;
    for (const Value& row : table.items()) {
        rounds.push_back(row);
        if (row["timetype"].integer() != onDate) {
            firstDay = std::min(firstDay, row["day"].integer());
            end = std::max(end, row["day"].integer() + row["last"].integer());
        }
    }
    const std::int64_t today = Clock::dayOf(time) - Clock::dayOf(playersFirstMidnight(player)) + 1;
    if (today >= end)
        for (Value& round : rounds) {
            round = round.clone();
            round.add("day", static_cast<double>((today - firstDay) / (end - firstDay) * (end - firstDay)));
        }
    return rounds;
}

Value roundGoals(const Player& player, const Value& activity)
{
    return player.tables(format("autoactivitytype%d", activity["type"].integer()));
}
std::string roundKey(const Value& activity) { return activity["ID"].toText(); }

// Recurring activities take place in rounds. Sends letters with the unclaimed rewards of rounds that have ended since
// the player's last visit. If a round has begun whose goals depend on the player's largest single payment, this also
// resets that value (`danbiMax`).
void closeEndedRounds(Player& player)
{
    constexpr int singlePayment = 3;
    constexpr const char *names[] = {"累计消耗", "累计充值", "单笔充值"}, *kinds[] = {"spend", "recharge", "recharge"};
    const double now = player.clock.now(), previousVisit = lastVisit(player);
    const Value claims = player.buff().ensureRecord("loopActivity");
    const double firstMidnight = playersFirstMidnight(player);
    for (const Value& activity : roundsAround(player, previousVisit)) {
        const activities::Round round = activities::roundOf(activity, firstMidnight);
        if (!round.contains(previousVisit) || round.contains(now))
            continue;
        const auto type = activity["type"].integer();
        const Value claimed = claims[roundKey(activity)], goals = roundGoals(player, activity);
        UnclaimedRewards unclaimed;
        const double progress = activities::progressInRound(player.record, activity, firstMidnight);
        for (int at = 1; activity[format("item%d", at)].id() != 0; ++at)
            if (const Value goal = goals[activity[format("item%d", at)].toText()];
                progress >= goal["condition"].number() && claimed[goal["id"].toText()].integer() != 1)
                unclaimed.add(rewardsOf(goal, goal["reid1"]));
        claims.remove(roundKey(activity));
        unclaimed.send(player, kinds[type - 1], names[type - 1]);
    }
    const bool hasBegun = std::ranges::any_of(roundsAround(player, now), [&](const Value& activity) {
        const double begin = activities::roundOf(activity, firstMidnight).begin;
        return activity["type"].integer() == singlePayment && begin > previousVisit && begin <= now;
    });
    if (hasBegun)
        player.buff().set("danbiMax", 0);
}

// Returns the recurring activities that are open now, by their keys.
Value roundsToday(const Player& player)
{
    const Value rounds = Value::record();
    const double now = player.clock.now();
    if (!isDateBanned(player, now))
        for (const Value& activity : roundsAround(player, now))
            if (activities::roundOf(activity, playersFirstMidnight(player)).contains(now))
                rounds.set(roundKey(activity), activity);
    return rounds;
}

void claimRound(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value activity = roundsToday(player)[request["activityId"].toText()];
    if (!activity.isRecord())
        refuse();
    const Value goal = roundGoals(player, activity)[request["itemId"].toText()];
    bool isInRound = false;
    for (int at = 1; activity[format("item%d", at)].id() != 0; ++at)
        isInRound = isInRound || activity[format("item%d", at)] == goal["id"];
    const Value rewards = rewardsOf(goal, request["objId"]);
    const Value claimed = player.buff().ensureRecord("loopActivity").ensureRecord(request["activityId"].toText());
    if (!isInRound || rewards.empty() || claimed[goal["id"].toText()].integer() == 1 ||
        activities::progressInRound(player.record, activity, playersFirstMidnight(player)) < goal["condition"].number())
        refuse();
    claimed.set(goal["id"].toText(), 1);
    player.give(rewards);
    reply.set("activityId", request["activityId"]);
    reply.set("itemId", request["itemId"]);
}

// --- configurations: clients cache them until the server sends another hash ---

std::string hashOf(const Value& value)
{
    std::uint64_t hash = 14695981039346656037U;
    for (const char character : base::writeJson(value))
        hash = (hash ^ static_cast<unsigned char>(character)) * 1099511628211U;
    return format("%016x", hash);
}

// Returns the goals of an activity, or the opening times of all activities if the key is "0". The goals of a holiday
// event are only returned during the holiday; otherwise the result is a missing value.
Value configuration(Player& player, std::string_view key)
{
    if (key != "0") {
        const Value row = rowOf(player, key);
        return row.isRecord() && (!row["from"].isList() || isOpen(player, key)) ? goalsOf(player, key) : Value();
    }
    const Value times = Value::record();
    for (const GoalSet& set : setsWithTimes()) {
        const ActivityTime time = activityTime(player, set.key);
        times.set(set.key, Value::record({{"starttimeUTC", time.start}, {"endtimeUTC", time.end}}));
    }
    return times;
}

Value updateOf(Player& player, const Value& id)
{
    const Value value = configuration(player, id.toText());
    return Value::record({{"id", id}, {"hash", value.isRecord() ? hashOf(value) : ""}, {"value", value}});
}

// Sends the configurations of the requested activities. A packet can contain only one configuration, so the first one
// is sent as the reply, and the others as pushes.
void sendConfigurations(Player& player, const Value& request, const Value& reply)
{
    const Value ids = request["id"].isList() ? request["id"] : Value::list({request["id"]});
    for (const auto& [field, value] : updateOf(player, ids[0]).fields())
        reply.set(field, value);
    for (std::size_t at = 1; at < ids.size(); ++at)
        player.push(CLI_ACTIVITY_UPDATE, updateOf(player, ids[at]));
}

// --- the arena insurance ---

void insure(Player& player, const Value&, const Value& reply)
{
    const Value insurance = player.buff().ensureRecord("BaoXian");
    const auto rule = [&player](const char* name) { return player.tables("activecommon", name)["value"].number(); };
    if (!isOpen(player, "3") || static_cast<double>(player.level()) < rule("fldengji")
        || player.buff()["Vip"]["Lev"].number() < rule("flVIP") || insurance["Buy"].integer() != 0)
        refuse();
    const double price = rule("flkezuan");
    player.pay(Diamonds, price);
    insurance.set("Buy", 1);
    sharedState(player).add("insured", 1);
    reply.set("KeJin", price);
}

} // namespace

void UnclaimedRewards::add(const Value& items)
{
    for (const Value& item : items.items())
        amounts_.add(item[0].toText(), item[1].number());
}

void UnclaimedRewards::send(Player& player, const char* kind, const Value& activity) const
{
    const Value items = Value::list();
    for (const auto& [id, amount] : amounts_.fields())
        items.push(Value::list({id.id(), amount}));
    if (!items.empty())
        sendEventLetter(player, "activityEnded", Value::record({{"kind", kind}, {"activity", activity}}), items);
}

void addHolidayPoints(Player& player, double points)
{
    if (isOpen(player, holidayKey))
        player.give(FestivalPoints, points);
}

void addActivityHashes(Player& player, const Value& reply)
{
    const Value hashes = Value::record(), loopHashes = Value::list();
    hashes.set("0", hashOf(configuration(player, "0")));
    for (const GoalSet& set : setsWithTimes())
        if (const Value goals = configuration(player, set.key); goals.isRecord())
            hashes.set(set.key, hashOf(goals));
    for (int type = 1; type <= 3; ++type)
        loopHashes.push(hashOf(player.tables(format("autoactivitytype%d", type))));
    reply.set("ActivityHash", hashes);
    reply.set("loopHash", loopHashes);
}

const Feature fair([] {
    onNewDay([](Player& player) {
        const Value logins = player.buff().ensureList("LeiJiDengLu");
        while (logins.size() < 3)
            logins.push(Value::record({{"Count", 0}}));
        closeEndedRounds(player);
        for (const GoalSet& set : setsWithTimes())
            resetIfReopened(player, set);
        player.buff().set("MeiRiChongZhi", Value::record({{"Count", 0}}));
        planDay(player);
    });
    onDailyLogin(countLogins);
    onRoleSelected(measureGrowth);
    onDeed([](Player& player, Deed deed, double times, const Value&) { countDeed(player, deed, times); });

    // Several sets of goals can have the same command. Their common handler finds the right set by the request's
    // `type`.
    for (const Command command : activities::claimCommands())
        onCommand(command, [command](Player& player, const Value& request, const Value& reply) {
            for (const GoalSet& candidate : activities::goalSets)
                if (candidate.claim == command && (candidate.kind < 0 || candidate.kind == request["type"].integer(-1)))
                    return claim(player, candidate, request, reply);
            refuse();
        });
    onCommand(CLI_QUAN_MIN_JING_JI_LOAD,
        [](Player& player, const Value&, const Value& reply) { reply.set("data", takenCounts(player, "1")); });
    onCommand(CLI_CHONG_CHONG_CHONG_LOAD,
        [](Player& player, const Value&, const Value& reply) { reply.set("data", takenCounts(player, "2")); });
    onCommand(CLI_QUAN_MING_KUANG_HUAN,
        [](Player& player, const Value&, const Value& reply) { reply.set("num", insuredCount(player)); });
    onCommand(CLI_MEIRI_JIHUA_LOAD,
        [](Player& player, const Value&, const Value& reply) { reply.set("MeiRiJiHua", player.buff()["MeiRiJiHua"]); });
    onCommand(CLI_LEIJI_CHONGZHI_LOAD, [](Player& player, const Value&, const Value& reply) {
        reply.set("MeiRiChongZhi", player.buff()["MeiRiChongZhi"]);
    });
    onCommand(CLI_LEIJI_DENGLU_LOAD, [](Player& player, const Value&, const Value& reply) {
        reply.set("LeiJiDengLu", player.buff()["LeiJiDengLu"]);
    });
    onCommand(CLI_HUODONG_RECODE_LOAD, [](Player& player, const Value& request, const Value& reply) {
        measureGrowth(player);
        if (!activities::findGoalSet(request["id"].toText()))
            refuse();
        for (const auto& [field, value] : counterPacket(player, request["id"].toText()).fields())
            reply.set(field, value);
    });
    onCommand(CLI_BAOXIAN_BUY, insure);

    onCommand(CLI_ACTIVITY_UPDATE, sendConfigurations);
    onCommand(CLI_LOAD_LOOP_ACTIVE_MAIN,
        [](Player& player, const Value&, const Value& reply) { reply.set("data", roundsToday(player)); });
    onCommand(CLI_LOAD_LOOP_ACTIVE_SCRIPT, [](Player& player, const Value& request, const Value& reply) {
        const auto type = player.count(request["type"], 3);
        reply.set("type", type);
        reply.set("data", player.tables(format("autoactivitytype%d", type)));
    });
    onCommand(CLI_LOOP_ACTIVE_GET, claimRound);
});

} // namespace server
