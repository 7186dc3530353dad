#include "server/features/activities.h"

#include "base/json.h"
#include "rules/activities.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "server/commands.h"
#include "server/features/growth.h"
#include "server/features/mail.h"

#include <algorithm>
#include <cmath>

namespace server {

using activities::GoalSet;
using base::format;

constexpr std::string_view holiday = "25";

// --- opening times ---

double playersFirstMidnight(const Player& player) { return Clock::midnight(Clock::dayOf(player.account["firstDay"].number(player.clock.now()))); }
int playersDayNumber(const Player& player) { return player.clock.day() - Clock::dayOf(playersFirstMidnight(player)) + 1; }

ActivityTime activityTime(const Player& player, std::string_view key)
{
    const Value row = player.tables("activitytime", key);
    const double now = player.clock.now();
    if (const Value from = row["from"], until = row["until"]; from.isList()) {
        const auto date = [year = TimeUtil::dateOf(now).year](const Value& one) { return TimeUtil::startOfDate(year, static_cast<int>(one[0].integer()), static_cast<int>(one[1].integer())); };
        return {date(from), date(until) + TimeUtil::day};
    }
    const double every = row["every"].number() * TimeUtil::day;
    double start = playersFirstMidnight(player) + (row["first"].number() - 1) * TimeUtil::day;
    if (every > 0 && now > start)
        start += std::floor((now - start) / every) * every;
    return {start, start + (row["last"].number() - row["first"].number() + 1) * TimeUtil::day};
}

namespace {

double lastVisit(const Player& player) { return player.buff().has("day") ? Clock::midnight(static_cast<int>(player.buff()["day"].integer())) : player.clock.now(); }

bool isOpen(const Player& player, std::string_view key)
{
    constexpr int firstPlan = 2; // the daily plan starts on the player's second day
    return key == activities::planKey ? playersDayNumber(player) >= firstPlan : activityTime(player, key).isOpen(player.clock.now());
}

// --- goals and their rewards ---

// Builds goals from the rows of the insurance's own tables, so that they are handled like all other goals. The client's
// red points need ids without gaps: from 1 for the guarantee (key "4"), and from 5001 for the welfare (key "5").
Value insuranceGoals(Player& player, std::string_view key)
{
    enum { Tier = 1, Level = 3, Players = 23 };
    const bool levels = key == "3", tiers = key == "4";
    const Value goals = Value::record(), rows = player.tables(levels ? "insuranceLevel" : tiers ? "insuranceStage" : "insuranceWelfare");
    int number = 0;
    for (const Value& id : rows.keysById()) {
        ++number;
        const Value row = rows[id], goal = Value::record({{"id", levels ? id.id() : tiers ? number : 5000 + number},
            {"condition_type", levels ? Level : tiers ? Tier : Players}, {"condition", row.has("condition") ? row["condition"] : Value(id.id())}, {"name", levels || tiers ? format(levels ? "%d级" : "%d段", levels ? id.id() : 25 - id.id()) : row["name"].text()},
            {"des", tiers ? "到过这一段又掉下来" : levels ? "主角等级达到" : "全服投保人数达到"}, {"itemicon", tiers ? "pvp.png" : "baoxiang2.png"}});
        const Value things = Value::list();
        if (row["RewardKezuan"].number() > 0)
            things.push(Value::list({Diamonds, row["RewardKezuan"]}));
        for (const Value& thing : player.tables("propsSet", row["rewardObj"])["props"].items())
            things.push(thing);
        for (std::size_t at = 0; at < things.size(); ++at) {
            goal.set(format("reid%d", at + 1), things[at][0]);
            goal.set(format("renum%d", at + 1), things[at][1]);
        }
        goals.set(goal["id"].toText(), goal);
    }
    return goals;
}

Value goalsOf(Player& player, std::string_view key)
{
    if (key == activities::planKey)
        return player.tables(format("plan%d", player.buff()["MeiRiJiHua"]["LastId"].integer()));
    return key == "3" || key == "4" || key == "5" ? insuranceGoals(player, key) : player.tables("activity" + std::string(key));
}

// Returns the rewards of a goal. If the goal offers a choice, this is only the reward that the player has picked, or
// nothing if `pick` is not one of them.
Value rewardsOf(const Value& goal, const Value& pick)
{
    const Value things = Value::list();
    const bool one = goal["choice"].integer() != 0;
    for (int at = 1; at <= 4 && !(one && !things.empty()); ++at)
        if (const Value id = goal[format("reid%d", at)]; id.id() != 0 && (!one || id.id() == pick.id()))
            things.push(Value::list({id, goal[format("renum%d", at)]}));
    return things;
}

// --- state that all players share ---

Value sharedState(const Player& player) { return player.realm.sharedRecord("fair"); }

// Returns how many players have bought the insurance. Simulated players buy it, too: few on the first day, and more
// each week.
double insuredCount(const Player& player)
{
    // The number of simulated players who have bought the insurance grows from `first` to `most` in `weeks` days.
    constexpr double first = 10, most = 3000, weeks = 38;
    const double days = std::clamp((player.clock.now() - playersFirstMidnight(player)) / TimeUtil::day, 0.0, weeks);
    return std::floor(first * std::pow(most / first, days / weeks)) + sharedState(player)["insured"].number();
}

// Returns how many pieces of a limited reward have been taken. Simulated players take some, too, and more of them each
// day.
double takenCountOf(const Player& player, std::string_view key, const Value& goal)
{
    const double limit = goal["reward_limit"].number();
    const ActivityTime time = activityTime(player, key);
    const double gone = std::clamp((player.clock.now() - time.start) / (time.end - time.start), 0.0, 1.0);
    return std::min(limit, std::floor(limit * gone * gone) + sharedState(player)["taken"][std::string(key) + "/" + goal["id"].toText()].number());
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

Value claimsOf(Player& player, std::string_view key)
{
    const Value buff = player.buff(), insurance = buff.ensureRecord("BaoXian");
    return key == "3" ? insurance.ensureRecord("FanLi") : key == "4" ? insurance.ensureRecord("BaoZhang") : key == "5" ? insurance.ensureRecord("FuLi")
        : key == activities::planKey ? buff.ensureRecord("MeiRiJiHua").ensureRecord("LingQu") : buff.ensureRecord("Activity").ensureRecord(key);
}

bool isClaimable(Player& player, std::string_view key, const Value& goal)
{
    return claimsOf(player, key)[goal["id"].toText()].integer() != 1 && activities::isGoalReached(player.record, key, goal, insuredCount(player));
}

void claim(Player& player, const GoalSet& set, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value goal = goalsOf(player, set.key)[request["id"].toText()], things = rewardsOf(goal, request["objId"]);
    const double limit = goal["reward_limit"].number();
    if (!goal.isRecord() || !isOpen(player, set.key) || !isClaimable(player, set.key, goal) || things.empty() || (limit > 0 && takenCountOf(player, set.key, goal) >= limit))
        refuse();
    claimsOf(player, set.key).set(goal["id"].toText(), 1);
    if (limit > 0)
        sharedState(player).ensureRecord("taken").add(std::string(set.key) + "/" + goal["id"].toText(), 1);
    player.give(things);
    reply.set("id", request["id"]);
    if (set.kind >= 0)
        reply.set("type", set.kind);
}

// --- counters ---

// Returns the reply to CLI_HUODONG_RECODE_LOAD. The server also pushes the same data when a counter changes.
Value counterPacket(Player& player, std::string_view key) { return Value::record({{"id", Value(std::string(key)).id()}, {"ActivityRecode", player.buff().ensureRecord("ActivityRecode")}, {"data", takenCounts(player, key)}}); }

void addToCounter(Player& player, std::string_view key, double amount)
{
    if (!isOpen(player, key))
        return;
    player.buff().ensureRecord("ActivityRecode").add(key, amount);
    player.pushOnce(CLI_HUODONG_RECODE_LOAD, counterPacket(player, key));
}

void countForPlan(Player& player, int type, double times)
{
    const Value plan = player.buff().ensureRecord("MeiRiJiHua");
    plan.ensureRecord("List").add(std::to_string(type), times);
    player.pushOnce(CLI_MEIRI_JIHUA_LOAD, Value::record({{"MeiRiJiHua", plan}}));
}

// Updates two counters for goals: the quality of the main role, and the number of heroes of violet quality or better.
void measureGrowth(Player& player)
{
    constexpr int violet = 4;
    double heroes = 0;
    for (const Value& hero : player.role()["MercenaryData"].items())
        heroes += hero["QualityLv"].integer() >= violet ? 1 : 0;
    const Value counters = player.buff().ensureRecord("ActivityRecode");
    counters.set("29", gCon.qualityStageOfLevel(player.role()["QualityLv"].integer(), player.role()["Stage"].integer()));
    counters.set("30", heroes);
}

void countDeed(Player& player, Deed deed, double times)
{
    enum { Fights = 1, Digs, Stages };
    switch (deed) {
    case Deed::ChallengeArena: return countForPlan(player, Fights, times);
    case Deed::Dig: return countForPlan(player, Digs, times);
    case Deed::ClearStage: return countForPlan(player, Stages, times);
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
    UnclaimedRewards left;
    for (const Value& goal : goalsOf(player, key).items())
        if (goal["reward_limit"].number() == 0 && isClaimable(player, key, goal)) {
            claimsOf(player, key).set(goal["id"].toText(), 1);
            left.add(rewardsOf(goal, goal["reid1"]));
        }
    left.send(player, letterFor(key), name);
}

// Resets the claims and counters of a set of goals when its activity opens again, or every midnight for daily goals.
// Before that, the player receives unclaimed rewards.
void resetIfReopened(Player& player, const Value& row)
{
    const std::string key = row["id"].toText();
    const ActivityTime time = activityTime(player, key);
    const Value buff = player.buff(), begun = buff.ensureRecord("FairBegan");
    const bool isNew = begun[key].number() != time.start;
    // If the activity has ended since the player's last visit, its rewards are sent now, because later progress must
    // not count.
    const bool ended = time.isOpen(lastVisit(player)) && !time.isOpen(player.clock.now());
    if (begun.has(key) && (isNew || isDaily(key) || ended))
        sendUnclaimed(player, key, row["name"]);
    if (isNew || isDaily(key)) {
        claimsOf(player, key).clear();
        buff.ensureRecord("ActivityRecode").remove(key);
        if (const GoalSet* set = activities::findGoalSet(key); set && set->load == CLI_LEIJI_DENGLU_LOAD)
            buff["LeiJiDengLu"][set->kind].set("Count", 0);
    }
    begun.set(key, time.start);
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
    // `stages` is the id of the plan that only has goals for stages. `systems` has the feature that a goal needs, by
    // the goal's `condition_type`.
    constexpr int stages = 3, systems[] = {0, OPEN_SYSTEM_LEVEL_TYPE::ARENA, OPEN_SYSTEM_LEVEL_TYPE::KAOGU, OPEN_SYSTEM_LEVEL_TYPE::DUNGION};
    const Value plans = player.tables("plan"), choice = plans[std::clamp<std::int64_t>(playersDayNumber(player) - 1, 1, static_cast<std::int64_t>(plans.size()))]["planround"];
    Value plan = choice[playersDayNumber(player) % static_cast<int>(choice.size())];
    for (const Value& goal : player.tables(format("plan%d", plan.integer())).items())
        if (player.level() < player.tables("systemFunction", systems[goal["condition_type"].integer()])["clickLevel"].integer())
            plan = stages;
    player.buff().set("MeiRiJiHua", Value::record({{"LingQu", Value::record()}, {"List", Value::record({{"1", 0}, {"2", 0}, {"3", 0}})}, {"LastId", plan}}));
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

template <class F> void eachRound(const Player& player, F function)
{
    const double opened = playersFirstMidnight(player);
    for (const Value& activity : player.tables("autoactivityoverall").items())
        function(activity, activities::roundOf(activity, opened));
}

Value roundGoals(const Player& player, const Value& activity) { return player.tables(format("autoactivitytype%d", activity["type"].integer())); }
std::string roundKey(const Value& activity) { return activity["ID"].toText(); }

// Sends letters with the unclaimed rewards of rounds that have ended since the player's last visit. Also resets
// `danbiMax`, the player's largest single payment, when a round begins whose goals use it.
void closeEndedRounds(Player& player)
{
    constexpr int atOnce = 3;
    constexpr const char *names[] = {"累计消耗", "累计充值", "单笔充值"}, *kinds[] = {"spend", "recharge", "recharge"};
    const double now = player.clock.now(), last = lastVisit(player);
    const Value all = player.buff().ensureRecord("loopActivity");
    bool begins = false;
    eachRound(player, [&](const Value& activity, activities::Round round) {
        const auto type = activity["type"].integer();
        begins = begins || (type == atOnce && round.begin > last && round.begin <= now);
        if (!round.contains(last) || round.contains(now))
            return;
        const Value marks = all[roundKey(activity)], goals = roundGoals(player, activity);
        UnclaimedRewards left;
        const double measured = activities::progressInRound(player.record, activity, playersFirstMidnight(player));
        for (int at = 1; activity[format("item%d", at)].id() != 0; ++at)
            if (const Value goal = goals[activity[format("item%d", at)].toText()]; measured >= goal["condition"].number() && marks[goal["id"].toText()].integer() != 1)
                left.add(rewardsOf(goal, goal["reid1"]));
        all.remove(roundKey(activity));
        left.send(player, kinds[type - 1], names[type - 1]);
    });
    if (begins)
        player.buff().set("danbiMax", 0);
}

Value roundsToday(const Player& player)
{
    const Value all = Value::record();
    if (!isDateBanned(player, player.clock.now()))
        eachRound(player, [&](const Value& activity, activities::Round round) {
            if (round.contains(player.clock.now()))
                all.set(roundKey(activity), activity);
        });
    return all;
}

void claimRound(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value activity = roundsToday(player)[request["activityId"].toText()];
    if (!activity.isRecord())
        refuse();
    const Value goal = roundGoals(player, activity)[request["itemId"].toText()];
    bool belongs = false;
    for (int at = 1; activity[format("item%d", at)].id() != 0; ++at)
        belongs = belongs || activity[format("item%d", at)] == goal["id"];
    const Value things = rewardsOf(goal, request["objId"]), marks = player.buff().ensureRecord("loopActivity").ensureRecord(request["activityId"].toText());
    if (!belongs || things.empty() || marks[goal["id"].toText()].integer() == 1 ||
        activities::progressInRound(player.record, activity, playersFirstMidnight(player)) < goal["condition"].number())
        refuse();
    marks.set(goal["id"].toText(), 1);
    player.give(things);
    reply.set("activityId", request["activityId"]);
    reply.set("itemId", request["itemId"]);
}

// --- configurations, which clients cache until the server sends another hash ---

std::string hashOf(const Value& value)
{
    std::uint64_t hash = 14695981039346656037U;
    for (const char letter : base::writeJson(value))
        hash = (hash ^ static_cast<unsigned char>(letter)) * 1099511628211U;
    return format("%016x", hash);
}

// Returns the goals of an activity, or the times of all activities for the key "0". Goals of a holiday are missing
// outside the holiday.
Value configuration(Player& player, std::string_view key)
{
    if (key != "0") {
        const Value row = player.tables("activitytime", key);
        return row.isRecord() && (!row["from"].isList() || isOpen(player, key)) ? goalsOf(player, key) : Value();
    }
    const Value times = Value::record();
    for (const auto& [id, row] : player.tables("activitytime").fields()) {
        const ActivityTime time = activityTime(player, id.view());
        times.set(id.view(), Value::record({{"starttimeUTC", time.start}, {"endtimeUTC", time.end}}));
    }
    return times;
}

Value updateOf(Player& player, const Value& id)
{
    const Value value = configuration(player, id.toText());
    return Value::record({{"id", id}, {"hash", value.isRecord() ? hashOf(value) : ""}, {"value", value}});
}

// A packet has room for one configuration, so the first one is the reply and the others are pushed.
void sendConfigurations(Player& player, const Value& request, const Value& reply)
{
    const Value ids = request["id"].isList() ? request["id"] : Value::list({request["id"]});
    for (const auto& [field, value] : updateOf(player, ids[0]).fields())
        reply.set(field, value);
    for (std::size_t at = 1; at < ids.size(); ++at)
        player.push(CLI_ACTIVITY_UPDATE, updateOf(player, ids[at]));
}

// --- the insurance ---

void insure(Player& player, const Value&, const Value& reply)
{
    const Value insurance = player.buff().ensureRecord("BaoXian");
    if (!isOpen(player, "3") || player.buff()["Vip"]["Lev"].number() < player.tables.rule("insuranceVip") || insurance["Buy"].integer() != 0)
        refuse();
    const double price = player.tables.rule("insurancePrice");
    player.pay(Diamonds, price);
    insurance.set("Buy", 1);
    sharedState(player).add("insured", 1);
    reply.set("KeJin", price);
}

} // namespace

void UnclaimedRewards::add(const Value& things)
{
    for (const Value& thing : things.items())
        amounts_.add(thing[0].toText(), thing[1].number());
}

void UnclaimedRewards::send(Player& player, const char* kind, const Value& activity) const
{
    const Value things = Value::list();
    for (const auto& [id, amount] : amounts_.fields())
        things.push(Value::list({id.id(), amount}));
    if (!things.empty())
        sendEventLetter(player, "activityEnded", Value::record({{"kind", kind}, {"activity", activity}}), things);
}

void addHolidayPoints(Player& player, double points)
{
    if (isOpen(player, holiday))
        player.give(FestivalPoints, points);
}

void addActivityHashes(Player& player, const Value& reply)
{
    const Value hashes = Value::record(), loops = Value::list();
    hashes.set("0", hashOf(configuration(player, "0")));
    for (const Value& id : player.tables("activitytime").keysById())
        if (const Value goals = configuration(player, id.view()); goals.isRecord())
            hashes.set(id.view(), hashOf(goals));
    for (int type = 1; type <= 3; ++type)
        loops.push(hashOf(player.tables(format("autoactivitytype%d", type))));
    reply.set("ActivityHash", hashes);
    reply.set("loopHash", loops);
}

const Feature fair([] {
    onNewDay([](Player& player) {
        const Value logins = player.buff().ensureList("LeiJiDengLu");
        while (logins.size() < 3)
            logins.push(Value::record({{"Count", 0}}));
        closeEndedRounds(player);
        for (const Value& row : player.tables("activitytime").items())
            resetIfReopened(player, row);
        player.buff().set("MeiRiChongZhi", Value::record({{"Count", 0}}));
        planDay(player);
    });
    onDailyLogin(countLogins);
    onRoleSelected(measureGrowth);
    onDeed([](Player& player, Deed deed, double times, const Value&) { countDeed(player, deed, times); });

    // Several sets of goals can have the same command. Their common answer finds the right set by the request's `type`.
    for (const GoalSet& set : activities::goalSets)
        onCommand(set.claim, [command = set.claim](Player& player, const Value& request, const Value& reply) {
            for (const GoalSet& one : activities::goalSets)
                if (one.claim == command && (one.kind < 0 || one.kind == request["type"].integer(-1)))
                    return claim(player, one, request, reply);
            refuse();
        });
    onCommand(CLI_QUAN_MIN_JING_JI_LOAD, [](Player& player, const Value&, const Value& reply) { reply.set("data", takenCounts(player, "1")); });
    onCommand(CLI_CHONG_CHONG_CHONG_LOAD, [](Player& player, const Value&, const Value& reply) { reply.set("data", takenCounts(player, "2")); });
    onCommand(CLI_QUAN_MING_KUANG_HUAN, [](Player& player, const Value&, const Value& reply) { reply.set("num", insuredCount(player)); });
    onCommand(CLI_MEIRI_JIHUA_LOAD, [](Player& player, const Value&, const Value& reply) { reply.set("MeiRiJiHua", player.buff()["MeiRiJiHua"]); });
    onCommand(CLI_LEIJI_CHONGZHI_LOAD, [](Player& player, const Value&, const Value& reply) { reply.set("MeiRiChongZhi", player.buff()["MeiRiChongZhi"]); });
    onCommand(CLI_LEIJI_DENGLU_LOAD, [](Player& player, const Value&, const Value& reply) { reply.set("LeiJiDengLu", player.buff()["LeiJiDengLu"]); });
    onCommand(CLI_HUODONG_RECODE_LOAD, [](Player& player, const Value& request, const Value& reply) {
        measureGrowth(player);
        if (!player.tables("activitytime", request["id"]).isRecord())
            refuse();
        for (const auto& [field, value] : counterPacket(player, request["id"].toText()).fields())
            reply.set(field, value);
    });
    onCommand(CLI_BAOXIAN_BUY, insure);

    onCommand(CLI_ACTIVITY_UPDATE, sendConfigurations);
    onCommand(CLI_LOAD_LOOP_ACTIVE_MAIN, [](Player& player, const Value&, const Value& reply) { reply.set("data", roundsToday(player)); });
    onCommand(CLI_LOAD_LOOP_ACTIVE_SCRIPT, [](Player& player, const Value& request, const Value& reply) {
        const auto type = player.count(request["type"], 3);
        reply.set("type", type);
        reply.set("data", player.tables(format("autoactivitytype%d", type)));
    });
    onCommand(CLI_LOOP_ACTIVE_GET, claimRound);
});

} // namespace server
