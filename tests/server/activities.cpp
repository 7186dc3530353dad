/*
 * Plays through the activities as a client would: requests go through ask(), and the results are
 * compared with the tables that define prices and rewards. Time moves only when a test moves it,
 * mostly with passDays(), which also makes the player visit again, since logins, new days and
 * letters depend on both. Changes made directly to the player's record are followed by
 * saveChanges() before most requests. One test compares the tables with the goal sets in the code
 * instead.
 */
#include "tests/server/servertest.h"

#include "rules/activities.h"
#include "rules/commands.h"
#include "server/features/activities.h"

#include <algorithm>

using namespace server;

// Tests of the activities: events that last some days and give rewards, for example for logins or payments. The tests
// start on the player's first day, a Monday, at 18:40.
struct ActivityTest : ServerTest {
    ActivityTest()
    {
        raiseToLevel(20);
        prepareForClient(player);
        saveChanges();
    }
    // Moves the clock and then lets the player visit once, so passDays(3) adds three days but only
    // one login. With 0 it is simply another visit on the same day.
    void passDays(double days)
    {
        time.advance(days * 86400);
        prepareForClient(player);
        saveChanges();
    }
    std::int64_t result(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        return ask(command, fields)["result"].integer();
    }
    void recordPayment(double amount) // changes the same fields as a real payment
    {
        const Value buff = player.buff();
        // A copied Value still refers to the same data, so these changes through a const copy
        // reach the player's own record.
        addToToday(buff.ensureList("dayschongzhi"), amount, realm.clock.now());
        // Keeps the largest single payment: 300 after 980 leaves 980.
        buff.set("danbiMax", std::max(buff["danbiMax"].number(), amount));
        player.reportDeed(Deed::Pay, amount);
        saveChanges();
    }
    // Returns the number of letters. Those with rewards for bows of simulated players don't count, because the number
    // of bows depends on the strength of these players.
    std::size_t letters()
    {
        std::size_t count = 0;
        for (const Value& letter : ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].items())
            count += letter["title"].view() != "没领的声望奖励";
        return count;
    }
};

// Reports what is missing if an activity has been added only in part. ARCHITECTURE.md explains how to add one.
TEST_F(ActivityTest, EveryActivityHasAllItsParts)
{
    const Value pages = player.tables("activities");
    // Goes from the goal sets to the tables. A set with a missing part is reported and skipped, so
    // that one run lists the problems of all sets.
    for (const activities::GoalSet& set : activities::goalSets) {
        const std::string table = "activity" + std::string(set.key);
        const Value page = pages[set.page];
        if (!page.isRecord()) {
            ADD_FAILURE() << "page " << set.page
                          << " has goals, but no row in cfg/activities.json, so players never see it";
            continue;
        }
        // Older pages may have any key. From firstNewPage on, the key must be the page number,
        // because the key also forms the name of the table with the goals.
        EXPECT_TRUE(set.page < activities::firstNewPage || set.key == std::to_string(set.page))
            << "page " << set.page << " needs the same number as key";
        if (set.load != CLI_HUODONG_RECODE_LOAD) // the other sets have their own tables and counters
            continue;
        EXPECT_TRUE(page.has("last") || page.has("until"))
            << "page " << set.page << " never opens, because cfg/activities.json does not say when";
        const Value goals = player.tables(table);
        if (goals.empty()) {
            ADD_FAILURE() << "there are no goals in cfg/" << table << ".json";
            continue;
        }
        // Changes the player's first day so that the activity opens today.
        player.account.set("firstDay", player.clock.now() - (page["first"].number() - 1) * 86400);
        // With a page that begins on day 3, the first day now lies two days back and today is day
        // 3. Reporting each deed with a large amount then moves any goal that is counted at all.
        // The loop ends at Deed::Spend, so a deed placed after it in the enumeration would be left
        // out.
        for (int deed = 0; deed <= static_cast<int>(Deed::Spend); ++deed)
            player.reportDeed(static_cast<Deed>(deed), 1000);
        // One goal with progress is enough, since the question is only whether countDeed() knows
        // the activity.
        EXPECT_TRUE(std::ranges::any_of(goals.keysById(),
            [&](const Value& id) { return activities::progressOf(player.record, set.key, goals[id], 0) > 0; }))
            << "no action of the player counts for the goals in cfg/" << table
            << ".json; add it to countDeed() in server/features/activities.cpp";
    }
    // The opposite direction: a new page in the table must have a goal set in the code. Older
    // pages are exempt.
    for (const Value& page : pages.items())
        EXPECT_TRUE(page["id"].integer() < activities::firstNewPage
            || std::ranges::count(activities::goalSets, page["id"].integer(), &activities::GoalSet::page) > 0)
            << "page " << page["id"].integer() << " is in cfg/activities.json, but has no goals in rules/activities.h";
}

TEST_F(ActivityTest, AGoalIsRewardedOnceAndOnlyWhileItsActivityRuns)
{
    // `set` is the number the client sends as type: 0 stands for the goals of activity17, 1 for
    // those of activity18 and 2 for those of activity25.
    const auto login = [&](int set, int goal) {
        return result(CLI_LEIJI_DENGLU_LINGQU, {{"type", set}, {"id", std::to_string(goal)}});
    };
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(login(0, 17002), REFUSED) << "this goal needs a second day";
    EXPECT_EQ(login(1, 18001), REFUSED) << "this activity begins next week";
    EXPECT_EQ(login(0, 17001), DONE);
    EXPECT_EQ(login(0, 17001), REFUSED);
    const Value goal = player.tables("activity17", 17001);
    // The expected gold is taken from the goal's row. It is renum1 if renum2 is positive, and
    // otherwise none.
    EXPECT_EQ(player.amountOf(Gold) - gold, goal["renum2"].number() > 0 ? goal["renum1"].number() : 0);
    passDays(3); // the player logs in three days later, which counts as one more login
    EXPECT_EQ(login(0, 17002), DONE);
    // Four days have begun, but the player was there on only two of them, which is too few for
    // this goal.
    EXPECT_EQ(login(0, 17003), REFUSED);
    // This is day 9, in the second week: the first activity is over and the one that was refused
    // above is open.
    passDays(5);
    EXPECT_EQ(login(0, 17001), REFUSED);
    EXPECT_EQ(login(1, 18001), DONE);
    EXPECT_EQ(login(2, 25001), REFUSED) << "there is no holiday now";
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"id", "17001"}}), REFUSED) << "the request does not name the activity";
}

TEST_F(ActivityTest, ALimitedRewardIsGivenOnlyToTheFirstHundredPlayers)
{
    raiseToLevel(24);
    // The refused case must come first. It leaves the goal unclaimed, so the same player can claim
    // it once the shared count is back at 90.
    for (const auto& [taken, expected] : {std::pair(100, REFUSED), {90, DONE}}) {
        realm.sharedRecord("fair").ensureRecord("taken").set("2/2004", taken);
        saveChanges();
        EXPECT_EQ(result(CLI_CHONG_CHONG_CHONG_LINGQU, {{"id", "2004"}}), expected) << taken;
    }
}

TEST_F(ActivityTest, GoalsReachedOnTheLastDayComeByLetter)
{
    const Value last = player.tables("activity17", 17005);
    // The fixture has already made the login of the first day, so the loop starts at day 2. A
    // condition of 7, for example, needs six more visits.
    for (int day = 2; day <= last["condition"].integer(); ++day)
        passDays(1);
    // Claims the goal before the last one and leaves 17005 unclaimed, although it is reached too.
    // Only an unclaimed goal can come by letter on the next day.
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"type", 0}, {"id", "17004"}}), DONE);
    passDays(1);
    EXPECT_EQ(itemsInLetters("活动奖励补发")[last["reid1"].id()], last["renum1"].number())
        << "rewards that were already claimed do not come again";
}

TEST_F(ActivityTest, OnlyThePlayersOwnVisitsCountAsLogins)
{
    // Reads two separate counters, the one of the activity and the one for all login days. They
    // must agree at every step of this test.
    const auto logins = [&] {
        return std::pair{player.buff()["LeiJiDengLu"][0]["Count"].integer(), player.buff()["loginDays"].integer()};
    };
    EXPECT_EQ(logins(), std::pair(1L, 1L));
    time.advance(86400);
    realm.find(player.record["UserID"].id()); // loads the role without a login, as when another player looks at it
    EXPECT_EQ(logins(), std::pair(1L, 1L));
    // The first call is the first visit on the new day, and the second repeats it at the same
    // moment.
    passDays(0);
    passDays(0);
    EXPECT_EQ(logins(), std::pair(2L, 2L)) << "two visits on one day must count as one login";

    // Simulates a player's record that was saved by version 10 of the server, after it had counted today's login.
    player.record.set("version", 10);
    // A record of that version has no loginDay. The next login must still see that today has been
    // counted, and leave both counters at 2.
    player.buff().remove("loginDay");
    passDays(0);
    EXPECT_EQ(logins(), std::pair(2L, 2L));
}

TEST_F(ActivityTest, TheDailyPlanCountsTheActionsOfItsDay)
{
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED) << "the daily plan begins on the second day";
    passDays(1);
    player.reportDeed(Deed::ClearStage, 10);
    saveChanges();
    // Under key 3 the pushed list holds the ten cleared stages reported above. The push is sent by
    // saveChanges(), so that has to come first.
    EXPECT_EQ(lastPush(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["List"]["3"].integer(), 10);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3002"}}), REFUSED);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), DONE);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED);
    passDays(1);
    EXPECT_EQ(ask(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["LastId"].integer(), 1) << "today is the day of the arena's plan";
    // The goal of yesterday's plan can no longer be claimed, whether it was reached or not.
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED);
    passDays(3);
    EXPECT_EQ(ask(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["LastId"].integer(), 3)
        << "the plan for archaeology is left out below level 22";
}

TEST_F(ActivityTest, UnclaimedRewardsForPaymentsComeByLetter)
{
    const std::size_t before = letters();
    recordPayment(300);
    // A payment of 300 also reaches the smaller goal 7001. Claiming only that one leaves the goal
    // for 300 open, and the letter of the next day is for it.
    EXPECT_EQ(result(CLI_LEIJI_CHONGZHI_LINGQU, {{"type", 1}, {"id", "7001"}}), DONE);
    passDays(1);
    EXPECT_EQ(letters(), before + 1) << "the reward for 300 was not claimed";
    EXPECT_EQ(result(CLI_LEIJI_CHONGZHI_LINGQU, {{"type", 1}, {"id", "7001"}}), REFUSED)
        << "the payment was made yesterday";
    passDays(1);
    // Another day brings no second letter, so yesterday's missed reward was settled for good.
    EXPECT_EQ(letters(), before + 1);
}

TEST_F(ActivityTest, RecurringActivitiesCountOnlyWhileTheyRun)
{
    passDays(2); // the first activities begin on the third day
    const Value rounds = ask(CLI_LOAD_LOOP_ACTIVE_MAIN)["data"];
    ASSERT_EQ(rounds.size(), 3U);
    // `pick` is the item chosen from a goal that offers several. With 0 nothing is chosen, which
    // is right for goals with a fixed reward.
    const auto claim = [&](int round, int goal, int pick = 0) {
        return result(CLI_LOOP_ACTIVE_GET,
            {{"activityId", std::to_string(round)}, {"itemId", std::to_string(goal)}, {"objId", pick}});
    };
    EXPECT_EQ(claim(10030, 1000101), REFUSED);
    give(Diamonds, 5000);
    // Only spending moves the goal. Receiving the 5000 diamonds is not a payment, and the 3000
    // spent here are enough.
    player.pay(Diamonds, 3000);
    saveChanges();
    EXPECT_EQ(claim(10030, 1000101), DONE);
    EXPECT_EQ(claim(10030, 1000101), REFUSED);
    EXPECT_EQ(claim(10060, 1000201), REFUSED) << "this activity has not begun";
    EXPECT_EQ(claim(10030, 1000201), REFUSED) << "this goal belongs to another activity";
    const Value choice = player.tables("autoactivitytype1", 1000104);
    EXPECT_EQ(claim(10030, 1000104), REFUSED) << "the player must choose an item";
    // An item that the goal does not offer is refused like a missing choice, and neither attempt
    // uses up the goal.
    EXPECT_EQ(claim(10030, 1000104, 48), REFUSED);
    // Both amounts are read before the claim, so that the test can show that the chosen item
    // arrives and the other one does not.
    const double countBefore = player.amountOf(choice["reid2"]), otherBefore = player.amountOf(choice["reid1"]);
    EXPECT_EQ(claim(10030, 1000104, static_cast<int>(choice["reid2"].id())), DONE);
    EXPECT_EQ(player.amountOf(choice["reid2"]) - countBefore, choice["renum2"].number());
    EXPECT_EQ(player.amountOf(choice["reid1"]), otherBefore);

    // This activity rewards a large single payment. Later, another activity of this kind begins. The same payment must
    // not count for it, even if the player is offline at that moment.
    recordPayment(980);
    EXPECT_EQ(claim(30030, 3000102), DONE);
    const std::size_t before = letters();
    // Four days later the first three activities have ended and others of the same kinds have
    // begun. The player was away in between, so this one visit must settle the old round and clear
    // its counters.
    passDays(4);
    // If the 980 were still stored here, the new activity would count it as its own payment.
    EXPECT_EQ(player.buff()["danbiMax"].number(), 0);
    EXPECT_EQ(letters(), before + 3 + 1)
        << "one letter for each of the three activities, and one for the day's payments";
    EXPECT_EQ(claim(30060, 3000201), REFUSED);
}

TEST_F(ActivityTest, RecurringActivitiesBeginAgainAfterTheLastRound)
{
    constexpr int daysOfAllRounds = 699;
    passDays(2);
    // The clone keeps the answer of day 3. Without it the value could share data that the server
    // changes later.
    const Value first = ask(CLI_LOAD_LOOP_ACTIVE_MAIN)["data"].clone();
    // Spends enough for the goal and claims it at once. Each call pays again, because spending
    // from an earlier round must not count.
    const auto spendAndClaim = [this] {
        give(Diamonds, 3000);
        player.pay(Diamonds, 3000);
        saveChanges();
        return result(CLI_LOOP_ACTIVE_GET, {{"activityId", "10030"}, {"itemId", "1000101"}, {"objId", 0}});
    };
    EXPECT_EQ(spendAndClaim(), DONE);
    // After exactly this many days the plan is back at its start, so day 702 must offer the same
    // activities as day 3.
    passDays(daysOfAllRounds);
    const Value again = ask(CLI_LOAD_LOOP_ACTIVE_MAIN)["data"];
    EXPECT_EQ(again.size(), first.size());
    for (const auto& [key, round] : again.fields()) {
        // Together with the equal sizes above, this shows that both lists have the same keys. The
        // next check shows that their dates have moved along and include today.
        EXPECT_TRUE(first.has(key.view()));
        EXPECT_TRUE(activities::roundOf(round, playersFirstMidnight(player)).contains(realm.clock.now()));
    }
    EXPECT_EQ(spendAndClaim(), DONE) << "the reward was claimed two years ago, but not in this round";
}

TEST_F(ActivityTest, LimitedOffersChangeEveryDay)
{
    give(Diamonds, 20000);
    // Cloned because the list is used again after the purchases, when the server has changed its
    // own copy.
    const Value offers = ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].clone();
    ASSERT_EQ(offers.size(), 6U);
    // The offer only names a row of the library table. Price, quota and item are read there, so
    // the test holds for whichever offers are drawn.
    const Value key = offers.keysById()[0], row = player.tables("library", offers[key]["id"]);
    const auto buy = [&] { return result(CLI_MEIRI_XIANSHI_BUY, {{"id", key}}); };
    const double diamondsBefore = player.amountOf(Diamonds), itemsBefore = player.amountOf(row["item1id"]);
    for (int times = 0; times < row["quota"].integer(); ++times)
        EXPECT_EQ(buy(), DONE);
    EXPECT_EQ(buy(), REFUSED);
    // At a price of 50 and a quota of 2, for example, 100 diamonds must be gone. The refused
    // purchase after the quota must not cost anything.
    EXPECT_EQ(diamondsBefore - player.amountOf(Diamonds), row["present"].number() * row["quota"].number());
    EXPECT_EQ(player.amountOf(row["item1id"]) - itemsBefore, row["item1num"].number() * row["quota"].number());
    EXPECT_EQ(ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].size(), 6U) << "the day's offers are drawn only once";
    // Half a day after 18:40 it is 06:40 on the next day, so less than 24 hours are enough for new
    // offers.
    passDays(0.5);
    EXPECT_EQ(buy(), REFUSED) << "this was an offer of yesterday";
    const Value next = ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"];
    EXPECT_EQ(result(CLI_MEIRI_XIANSHI_BUY, {{"id", next.keysById()[0]}}), DONE) << "today has its own offers";

    const double diamondsLeft = player.amountOf(Diamonds);
    const Value chest = ask(CLI_MEIRI_ZHEKOU_BUY, {{"id", "1"}});
    EXPECT_EQ(chest["KeJin"].number(), priceIn("dailydiscount", 1, "present"));
    EXPECT_EQ(player.amountOf(Diamonds), diamondsLeft - chest["KeJin"].number());
    // At least the count, not exactly, because the player may have owned some of this item before.
    EXPECT_GE(player.amountOf(chest["itemId"]), chest["count"].number());
    EXPECT_TRUE(ask(CLI_MEIRI_XIANSHI_LOAD_GUOQING)["GuoQingXianShi"]["List"].empty()) << "there is no holiday now";
}

TEST_F(ActivityTest, TheHolidayGivesPointsAndSellsItemsForThem)
{
    time.setWall(1'790'700'000); // 30 September 2026, 00:40
    // The clock was set directly instead of through passDays(), so the visit that opens the
    // holiday has to be made here.
    prepareForClient(player);
    give(Diamonds, 5000);
    player.pay(Diamonds, 4000);
    saveChanges();
    // Each diamond spent gives one point. The 1000 diamonds that are left give none.
    EXPECT_EQ(player.amountOf(FestivalPoints), 4000);
    const Value offers = ask(CLI_MEIRI_XIANSHI_LOAD_GUOQING)["GuoQingXianShi"]["List"];
    ASSERT_EQ(offers.size(), 10U);
    // The fourth offer is one with a choice. The request without itemId is refused, and the next
    // one names the second of its items.
    const Value key = offers.keysById()[3], row = player.tables("library_gq", offers[key]["id"]);
    EXPECT_EQ(result(CLI_MEIRI_XIANSHI_BUY_GUOQING, {{"id", key}}), REFUSED)
        << "the player must choose one of three items";
    EXPECT_EQ(result(CLI_MEIRI_XIANSHI_BUY_GUOQING, {{"id", key}, {"itemId", row["item2id"]}}), DONE);
    EXPECT_EQ(player.amountOf(FestivalPoints), 4000 - row["present"].number());
    // The same kind of claim is refused outside the holiday in
    // AGoalIsRewardedOnceAndOnlyWhileItsActivityRuns.
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"type", 2}, {"id", "25001"}}), DONE);
}

TEST_F(ActivityTest, InsuranceReturnsItsPriceAsThePlayersLevelRises)
{
    give(Diamonds, 3000);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "15"}}), REFUSED) << "the player is not insured";
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), REFUSED) << "the VIP level is too low";
    // Only the VIP level is changed between the refused purchase and the one that succeeds, so the
    // level alone decides.
    player.buff()["Vip"].set("Lev", 3);
    saveChanges();
    // This number counts insured players of the whole server, so the test compares it with its
    // earlier value instead of a fixed one.
    const double insuredBefore = ask(CLI_QUAN_MING_KUANG_HUAN)["num"].number();
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), DONE);
    EXPECT_EQ(diamonds - player.amountOf(Diamonds), player.tables("activecommon", "flkezuan")["value"].number());
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), REFUSED);
    EXPECT_EQ(ask(CLI_QUAN_MING_KUANG_HUAN)["num"].number(), insuredBefore + 1);
    // The id is the level at which a part of the price returns. The player has level 20, so 20 is
    // paid once and 25 is still out of reach.
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "20"}}), DONE);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "20"}}), REFUSED);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "25"}}), REFUSED);
    // The arena insurance (a purchase) compensates players who have lost their highest rank. This player still has this
    // rank, and gets nothing.
    player.buff()["BaoXian"].set("LastJieWei", 16);
    player.role().set("JieWei", 16);
    saveChanges();
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "1"}}), REFUSED);
    // Now the rank has fallen from 16 to 12, so there is a loss to compensate.
    player.role().set("JieWei", 12);
    saveChanges();
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "2"}}), DONE);
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "3"}}), REFUSED) << "the player has never reached this stage";
    passDays(45);
    // Counted only after the 45 days, because letters sent during that time are not the concern
    // here. The new level would reach further goals, so a letter on the next day would mean that
    // the insurance still runs.
    const std::size_t before = letters();
    raiseToLevel(50);
    passDays(1);
    EXPECT_EQ(letters(), before) << "the insurance has expired";
}

TEST_F(ActivityTest, TheGrowthBookRewardsItsGoalsForSevenDays)
{
    const auto claim = [&](int goal) { return result(CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, {{"id", std::to_string(goal)}}); };
    // Level 20 from the fixture already covers this goal, so it can be claimed without any further
    // action.
    EXPECT_EQ(claim(1), DONE) << "the player has reached level 8";
    EXPECT_EQ(claim(1), REFUSED);
    EXPECT_EQ(claim(2), REFUSED) << "the player has no heroes yet";
    EXPECT_EQ(claim(16), REFUSED) << "level 19 is reached, but this goal begins tomorrow";
    EXPECT_EQ(claim(15), REFUSED) << "the player has too few diamonds";
    give(Diamonds, 1000);
    const double diamondsBefore = player.amountOf(Diamonds);
    for (int times = 0; times < 3; ++times)
        EXPECT_EQ(claim(14), DONE);
    EXPECT_EQ(claim(14), REFUSED) << "this offer can be bought three times";
    // Exactly three prices must have been paid, so the fourth, refused attempt cost nothing.
    EXPECT_EQ(diamondsBefore - player.amountOf(Diamonds), 3 * priceIn("target", 14, "target_condition2"));
    passDays(1);
    EXPECT_EQ(claim(16), DONE);
    // Prepares a goal that opens later: the ten packs are drawn on day 2 and claimed on day 7, so
    // progress must be kept from before the goal's day.
    player.reportDeed(Deed::DrawCards, 10, 4);
    player.buff()["JingJiChang"].set("ZhanDouCount", 5);
    saveChanges();
    EXPECT_EQ(claim(18), DONE) << "the player has fought five times in the arena";
    // This is day 7, the last one on which claims are accepted. One day later they are refused.
    passDays(5);
    EXPECT_EQ(claim(92), DONE) << "the player has opened ten packs";
    passDays(1);
    EXPECT_EQ(claim(6), REFUSED) << "the growth book has expired";
    const auto rewards = itemsInLetters("成长宝典奖励");
    EXPECT_FALSE(rewards.empty()) << "rewards that were reached but not claimed come by letter";
    passDays(1);
    // The totals stay the same after another day, which shows that the letters are sent only once.
    EXPECT_EQ(itemsInLetters("成长宝典奖励"), rewards);
}

TEST_F(ActivityTest, ClientsFetchOnlyTablesThatHaveChanged)
{
    const Value hashes = ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}})["ActivityHash"];
    // Hashes are sent for activities that matter to the player now. Activity 25 belongs to the
    // holiday and is left out.
    EXPECT_TRUE(hashes.has("0") && hashes.has("2") && !hashes.has("25"));
    // Removes the pushes of the login, so that the indexes below refer only to the answers to this
    // request.
    pushes.clear();
    // The reply itself answers the first id, 2. The others follow as pushes in the order of the
    // request: 0 and then 9, which is why two pushes are expected.
    const Value first = ask(CLI_ACTIVITY_UPDATE, {{"id", Value::list({2, 0, 9})}});
    saveChanges();
    EXPECT_EQ(first["hash"], hashes["2"]);
    EXPECT_EQ(first["value"], player.tables("activity2"));
    ASSERT_EQ(pushes.size(), 2U);
    EXPECT_EQ(pushes[0]["hash"], hashes["0"]);
    EXPECT_EQ(pushes[1]["hash"].view(), "") << "there is no activity 9";
}
