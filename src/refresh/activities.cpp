/*
 * Decides for buttons of activities whether something can be claimed or done now.
 * addActivityConditions() attaches a condition to each node; many of them just ask gFun.activity,
 * while sign-in, goals, meals, daily points and the first payment have functions of their own
 * here. These functions read the player's data and the tables anew at each call and keep no state.
 * The loop activities differ, because their nodes are created from data during a refresh.
 */
#include "common/glocal.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/activity_data_process.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/goals.h"
#include "refresh/refreshnode.h"
#include "rules/activeness.h"
#include "rules/activities.h"
#include "rules/cells.h"
#include "rules/meals.h"
#include "rules/signin.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"
#include "tools/dates.h"

#include <algorithm>

// Conditions for the red dots on the buttons of activities and welfare (free gifts). A red dot shows that the
// player can do something there.

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }

bool checkLoopActivity(const Value& key)
{
    // While data is still being loaded, no dot is shown.
    if (activity_data_process::getWaitLoadNum() > 0)
        return false;
    const Value activity = gLoopActivityMainData[key];
    const auto type = activity["type"].integer();
    // The type is used as an index below, so it must be from 1 to 3.
    if (type < 1 || type > 3)
        return false;
    const Value rows = gLocal.getActivvityConfigData()[LoopActivityKey[type - 1]];
    // Rewards are numbered from `item1` on, and the first one with id 0 ends the list.
    for (int at = 1; activity[format("item%d", at)].id() != 0; ++at) {
        const Value reward = activity[format("item%d", at)], state = gFun.activity->getLoopActivityState(key, reward);
        // A reward in state 1 gives no dot. For the others, the progress must reach the value in
        // the table: 5 of 5 is enough, 4 of 5 is not.
        if (state.isRecord() && state["state"].integer() != 1
            && rows[reward.toText()]["condition"].number() <= state["condition"].number())
            return true;
    }
    return false;
}

bool refreshSign()
{
    const Value month = sMonthSign.value();
    if (!isCanClickSystemByType(System::ACTIVITY))
        return false;
    // Weekly rewards are checked first, because they can be open regardless of the state of
    // today's entry.
    for (int week = 1; week <= signIn::weeks; ++week)
        if (signIn::canClaimWeek(month, week))
            return true;
    // Days since the calendar's first day. Checked below, because the date of this first day may be missing or wrong.
    const double days = std::floor((gTime.getServerTime() - month["dayActiveTime"].number()) / TimeUtil::day);
    const bool isInCalendar = days >= 0 && days < signIn::days;
    // cell() counts from 1. If 2.5 days have passed, `days` is 2, and the third entry is read.
    const Value today = isInCalendar ? cell(month["dayActiveData"], static_cast<int>(days) + 1) : Value();
    return !today.missing() && today.integer() == signIn::Open;
}

bool refreshGrowBook()
{
    constexpr int lastDay = 7, purchase = 20;
    // Rounding up makes the opening day number 1: 0.3 days give 1, 6.5 give 7, and 7.2 give 8,
    // which is past the last day.
    const int today = static_cast<int>(std::ceil(getTimeFromOpenServerTimeOclockToNow() / TimeUtil::day));
    if (!isOpenBySystemType(System::GROW_BOOK) || today > lastDay)
        return false;
    const Value goals = cfg("target");
    for (int id = 1; goals[id].isRecord(); ++id) {
        const Value goal = goals[id];
        // Goals of later days do not count yet, and goals of the purchase type never cause a dot.
        if (goal["stageid"].integer() > today || goal["target_type"].integer() == purchase)
            continue;
        if (const GoalState state = checkState(goal); state.reached && !state.claimed)
            return true;
    }
    return false;
}

bool refreshRestaurant()
{
    if (!isCanClickSystemByType(System::RESTAURANT_CHEN))
        return false;
    const double now = gTime.getServerTime();
    // The eaten meals and the serving times are both judged from this same start of the day, so a
    // meal eaten before it does not count for today.
    const double dayBegan = meals::getStandTime(cfg("commondata", "food_refresh_time")["value"], now);
    const meals::EatenMeals taken = meals::eatenMeals(buff("TiLi"), dayBegan);
    for (int meal = 1; meal <= meals::count; ++meal)
        if (const Value row = cfg("food", meal);
            !taken.meal[meal - 1]
            && meals::CheckTime(row["starttime"], row["endtime"].number(), dayBegan, now) == meals::Served)
            return true;
    // No regular meal can be eaten now if this line is reached. The extra meal causes a dot only
    // after all the others are eaten.
    return taken.allEaten() && !taken.extra;
}

bool refreshEvreyDayActivity()
{
    const Value active = buff("EverydayActive");
    if (!isCanClickSystemByType(System::EVERY_DAY_ACTIVITY) || !active.isRecord())
        return false;
    const auto points = activeness::points(active["Cards"], cfg("everyday_active"));
    // `lingQu` is compared with the number of the last chest that the points reach. With 2 stored
    // and chest 3 reached, there is something left to claim.
    return active["lingQu"].integer() < activeness::lastReachedChest(cfg("everyday_active_require", 1), points);
}

bool refreshFirstCharge()
{
    // One entry with state 1 is enough for the dot.
    for (const Value& state : buff("ShouChong").items())
        if (state.integer() == 1)
            return true;
    return false;
}

} // namespace

void addActivityConditions()
{
    using Type = ACTIVE_TYPE;
    // The first pair names its type, so that the compiler can deduce the type of the whole list.
    // Each function keeps its own copy of `type`, because it runs after the loop has ended.
    for (const auto& [node, type] : {std::pair<int, int>{MOD_ALL_ATHLETCS, Type::ALL_ATHLETICS},
             {MOD_CHONG_CHONG_CHONG, Type::OPEN_SERVER_CHONG}, {MOD_DIJING_FENGXIAN, Type::INSURANCE},
             {MOD_QUANMIN_FULI, Type::WELFARE}, {MOD_CHONGZHI_DALI, Type::CHONGZHI_DALI},
             {MOD_MEIR_LEIJI_CHONGZHI, Type::MEIR_LEIJI_CHONGZHI}, {MOD_MEIR_JIHUA, Type::MEIR_JIHUA},
             {MOD_LEIJI_DENGLU1, Type::LEIJI_DENG1}, {MOD_LEIJI_DENGLU2, Type::LEIJI_DENG2},
             {MOD_BREAK_PLAN, Type::BREAK_PLAN}, {MOD_XIAOFEI_FANLI, Type::XIAOFEI_FANLI},
             {MOD_XIANSHI_LEICHONG, Type::XIANSHI_LEICHONG}, {MOD_MREIR_CHONGZHI_ZHEKOU1, Type::MREIR_CHONGZHI_ZHEKOU1},
             {MOD_MREIR_CHONGZHI_ZHEKOU2, Type::MREIR_CHONGZHI_ZHEKOU2},
             {MOD_MREIR_CHONGZHI_ZHEKOU3, Type::MREIR_CHONGZHI_ZHEKOU3},
             {MOD_LEIJI_DENGLU_GUOQING, Type::GUOQING_LEIJI_DENGLU}})
        RefreshNodeTab(node).addRefreshFun([type = type] { return gFun.activity->canClaim(type); });
    // New pages have no REFRESH_FUNC of their own.
    RefreshNodeTab(MOD_ACTIVITY).addRefreshFun([] {
        return std::ranges::any_of(activities::goalSets, [](const activities::GoalSet& set) {
            return set.page >= activities::firstNewPage && gFun.activity->canClaim(set.page);
        });
    });
    // This condition is used for its side effect: it creates one child node per loop activity, and
    // the children carry the real conditions. It returns false, because the parent has nothing to
    // claim by itself.
    RefreshNodeTab(MOD_LOOP_ACTIVITY).addRefreshFun([] {
        RefreshNode& loops = RefreshNodeTab(MOD_LOOP_ACTIVITY);
        // Without this, each refresh would add the same children again, and activities that have
        // ended would keep their nodes.
        loops.removeAllChildren();
        // The key is captured by value, because the child's condition is called after this loop
        // variable is gone.
        for (const Value& key : gLoopActivityMainData.keysById())
            loops.addChild(make<RefreshNode>(key.toText())).addRefreshFun([key] { return checkLoopActivity(key); });
        return false;
    });
    RefreshNodeTab(MOD_SIGN).addRefreshFun(refreshSign);
    RefreshNodeTab(MOD_GROW_BOOK).addRefreshFun(refreshGrowBook);
    RefreshNodeTab(MOD_TILI_ACTIVITY).addRefreshFun(refreshRestaurant);
    RefreshNodeTab(MOD_EVERY_DAY_ACTIVITY).addRefreshFun(refreshEvreyDayActivity);
    RefreshNodeTab(MOD_FIRST_CHARGE).addRefreshFun(refreshFirstCharge);
}
