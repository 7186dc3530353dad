/*
 * Combines the server's configuration, the server time and the role's record to tell which
 * activities are open, when they end and which goals can be claimed. Goals are looked up by a
 * GoalList: with a `round` they come from the tables of recurring activities, otherwise from the
 * list's key. state() judges a single goal, goals() sorts by that judgement, and hasClaimable()
 * and canClaim() build on both. Results are computed anew on each call; the number of insured
 * players is the value stored here between calls.
 */
#include "scene/activity/activemodule.h"

#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>

ActivityState activeModule;

namespace {

using Type = ACTIVE_TYPE;

Value activityTimes() { return gLocal.getActivvityConfigData()[ACTIVITY_DATA_KEY::ACTIVITY]; }
bool hasTimes(int key)
{
    return activityTimes()[key]["starttimeUTC"].number() > 0 && activityTimes()[key]["endtimeUTC"].number() > 0;
}
// The start itself does not count as running, but the end does. An entry that lacks either time is
// never running, even if its other time would fit.
bool isRunning(int key)
{
    const double now = gTime.getServerTime();
    return hasTimes(key) && activityTimes()[key]["starttimeUTC"].number() < now
        && now <= activityTimes()[key]["endtimeUTC"].number();
}

// The server's configuration lists the times of all activities under numbers. Returns this number for the activity of a
// page. For many pages, it differs from `type`, the page's own number.
int configKeyOf(int type)
{
    // The shift depends on the range. INSURANCE is page 4 and has key 3, LEIJI_DENG1 is page 20
    // and has key 17, and the pages between them use their own number.
    if (type <= Type::INSURANCE)
        return type - 1;
    if (type >= Type::LEIJI_DENG1 && type <= Type::MREIR_CHONGZHI_ZHEKOU3)
        return type - 3;
    return type;
}

Value rowsOf(const GoalList& list)
{
    if (list.round.isRecord()) {
        // Keeps the index into LoopActivityKey between 0 and 2, whatever type the round has.
        const auto type = std::clamp<std::int64_t>(list.round["type"].integer(), 1, 3);
        return gLocal.getActivvityConfigData()[LoopActivityKey[type - 1]];
    }
    // The daily plan has a table for each plan number. A LastId of 0 gives `plan1`.
    return list.key == activities::planKey
        ? cfg(format("plan%d", std::max<std::int64_t>(1, gROLEDATA["DataBuff"]["MeiRiJiHua"]["LastId"].integer())))
        : gLocal.getActivvityConfigData()[list.key];
}

} // namespace

void ActivityState::load()
{
    // Until setBuyInsuranceNum() delivers the new number, goals that depend on it are judged with
    // 0 players.
    insuredPlayers_ = 0;
    gNet.SendPack(Value::record({{"cmd", CLI_QUAN_MING_KUANG_HUAN}}), GameConnection::withoutLock);
}

void ActivityState::setBuyInsuranceNum(const Value& number)
{
    insuredPlayers_ = number.number();
    gTime.registerEvent("refreshInsurance", "mainScene");
}

// Returns whether a page of the activity screen is open. Most pages are open while their activity runs. The pages from
// ALL_ATHLETICS to INSURANCE depend on two keys of the server's configuration: the activity with the key `type - 1`
// must be running, and the key `type` must have a start and an end, too.
bool ActivityState::isOpenActivityByType(int type) const
{
    if (type >= Type::ALL_ATHLETICS && type <= Type::INSURANCE)
        return hasTimes(type) && isRunning(type - 1);
    if ((type >= Type::WELFARE && type <= Type::ZUIQIANG_GONGHUI)
        || (type >= Type::LEIJI_DENG1 && type <= Type::MREIR_CHONGZHI_ZHEKOU3) || type >= activities::firstNewPage)
        return isRunning(configKeyOf(type));
    if (type == Type::MEIR_JIHUA)
        return gTime.getServerTime() >= gTime.getOpenServerTimeFromZeroClock() + TimeUtil::day;
    // The other pages have no time condition here. Whether they get a tab also depends on the
    // checks in openActivityTabs().
    return true;
}

std::optional<double> ActivityState::endTimeOf(int type) const
{
    // An end 1000 days away or more counts as no end, so that no countdown is shown for it.
    constexpr double noEndAfter = 1000 * TimeUtil::day;
    const double midnight = TimeUtil::midnight(gTime.getServerTime()) + TimeUtil::day;
    switch (type) {
    case Type::MEIR_JIHUA:
    case Type::XIANSHI_DAZHE:
    case Type::MEIR_ZHEKOU:
    case Type::MEIR_LEIJI_CHONGZHI: return midnight;
    default: break;
    }
    // The holiday's shop and its login goals share one entry, so both count down to the same end.
    const int key = type == Type::JIFEN_SHANGCHENG || type == Type::GUOQING_LEIJI_DENGLU ? 25 : configKeyOf(type);
    const double end = activityTimes()[key]["endtimeUTC"].number();
    return end > 0 && end - gTime.getServerTime() < noEndAfter ? std::optional(end) : std::nullopt;
}

GoalProgress ActivityState::state(const GoalList& list, const Value& goal) const
{
    GoalProgress state;
    // Rounds keep `left` at -1, so their rewards are never sold out. Their claims are stored under
    // the round's ID and then the goal's id.
    if (list.round.isRecord()) {
        state.progress = activities::progressInRound(gROLEDATA, list.round, gTime.getOpenServerTimeFromZeroClock());
        state.reached = state.progress >= goal["condition"].number();
        state.claimed = gROLEDATA["DataBuff"]["loopActivity"][list.round["ID"].toText()][goal["id"].toText()].integer() == 1;
        return state;
    }
    state.progress = activities::progressOf(gROLEDATA, list.key, goal, insuredPlayers_);
    state.reached = activities::isGoalReached(gROLEDATA, list.key, goal, insuredPlayers_);
    state.claimed = activities::claimedGoals(gROLEDATA, list.key)[goal["id"].toText()].integer() == 1;
    // The lower bound of 0 matters because -1 means unlimited: with a limit of 50 and a count of
    // 51, the plain difference would make the reward unlimited instead of sold out.
    if (const double limit = goal["reward_limit"].number(); limit > 0)
        state.left = std::max(0.0, limit - gActivityDataList[list.key][goal["id"].toText()].number());
    return state;
}

std::vector<Value> ActivityState::goals(const GoalList& list) const
{
    const Value rows = rowsOf(list);
    std::vector<Value> goals;
    if (list.round.isRecord()) {
        // The columns item1, item2 and so on are read up to the first one without an id, so a gap
        // hides all later goals. An id without a row in the table is skipped.
        for (int at = 1; list.round[format("item%d", at)].id() != 0; ++at)
            if (const Value row = rows[list.round[format("item%d", at)].toText()]; row.isRecord())
                goals.push_back(row);
    } else
        for (const Value& id : rows.keysById())
            goals.push_back(rows[id]);
    // Goals of equal rank keep the order of the round's columns or of the ids. A goal that is
    // reached but sold out ranks last, with 3, because hasClaimable() is false for it.
    std::ranges::stable_sort(goals, {}, [&](const Value& goal) {
        const GoalProgress progress = state(list, goal);
        return progress.hasClaimable() ? 0 : progress.claimed ? 2 : progress.soldOut() ? 3 : 1;
    });
    return goals;
}

bool ActivityState::hasClaimable(const GoalList& list) const
{
    return std::ranges::any_of(goals(list), [&](const Value& goal) { return state(list, goal).hasClaimable(); });
}

bool ActivityState::canClaim(int type)
{
    // A page can have several goal sets, and one claimable goal in one of them is enough. A closed
    // page gives false even if reached goals are left unclaimed.
    return isOpenActivityByType(type) && std::ranges::any_of(activities::goalSets, [&](const activities::GoalSet& set) {
        return set.page == type && hasClaimable({.key = std::string(set.key)});
    });
}

// In the result, `condition` is the player's progress in the round, not the value that a goal
// requires, and `state` is 1 once the reward has been claimed.
Value ActivityState::getLoopActivityState(const Value& key, const Value& rewardId)
{
    const Value round = gLoopActivityMainData[key];
    return Value::record({{"state", gROLEDATA["DataBuff"]["loopActivity"][key.toText()][rewardId.toText()].integer()},
        {"condition", activities::progressInRound(gROLEDATA, round, gTime.getOpenServerTimeFromZeroClock())}, {"count", round["last"]}});
}
