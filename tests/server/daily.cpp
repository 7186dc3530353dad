/*
 * Plays through a player's daily rewards by sending client commands and comparing the result codes
 * and the player's amounts. Time moves only through passHours(), which also brings the player up
 * to date and saves, so a test reads as a timeline that starts in the evening. Several tests
 * change the player's record directly and save it before the next command. Rewards that were
 * earned but not claimed are looked for in the player's letters.
 */
#include "tests/server/servertest.h"

#include "rules/activeness.h"
#include "rules/commands.h"
#include "rules/timeutil.h"

using namespace server;

// Tests of the daily gifts, meals, activity chests and sign-ins. They start on a Monday at 18:40.
struct Daily : ServerTest {
    Daily()
    {
        // One level below the unlocking of archaeology, so that the tests also meet a daily task
        // whose feature is locked.
        raiseToLevel(unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::KAOGU) - 1);
        prepareForClient(player);
        saveChanges();
    }
    // The hours can be fractions, or negative to set the clock back. The clock moves first, so
    // that the player is prepared for the new time.
    void passHours(double hours)
    {
        time.advance(hours * 3600);
        prepareForClient(player);
        saveChanges();
    }
    std::int64_t result(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        return ask(command, fields)["result"].integer();
    }
};

TEST_F(Daily, EachOfTheFirstSevenDaysGivesAGift)
{
    for (int day = 1; day <= 7; ++day) {
        const Value gift = player.tables("dayActive", day);
        const double before = player.amountOf(gift["awardId"]);
        EXPECT_EQ(ask(CLI_GET_SAVENDAY_AWARD)["awardIndex"].integer(), day);
        EXPECT_EQ(result(CLI_GET_SAVENDAY_AWARD), REFUSED) << "only one gift a day";
        // The amount is compared after both requests, so a refused second claim that still paid
        // something would fail here too.
        EXPECT_EQ(player.amountOf(gift["awardId"]) - before, day < 7 ? gift["num"].number() : 0)
            << "the last gift is a hero, not an item";
        // After the third gift, three days pass at once, and the loop still expects gift 4 next:
        // claims count, not calendar days.
        passHours(day == 3 ? 72 : 24); // players who are offline for some days lose no gift
    }
    // The gift's item leads to the hero: awardId names a row of "object", and its role_id is the
    // hero that the player must now own.
    const Value lastGift = player.tables("object", player.tables("dayActive", 7)["awardId"]);
    EXPECT_TRUE(player.findHero(lastGift["role_id"].id()).isRecord());
    EXPECT_EQ(result(CLI_GET_SAVENDAY_AWARD), REFUSED);
}

TEST_F(Daily, TheSecondDayGivesAnotherGiftOnce)
{
    EXPECT_EQ(result(CLI_GET_SECONDDAY_REWARD), REFUSED) << "this is the first day";
    passHours(24);
    EXPECT_EQ(result(CLI_GET_SECONDDAY_REWARD), DONE);
    EXPECT_EQ(result(CLI_GET_SECONDDAY_REWARD), REFUSED);
}

TEST_F(Daily, MealsAreFreeInTheirHoursAndSoldAfterwards)
{
    give(Diamonds, 100);
    // A cost of 0 asks for the free meal, any other cost offers to buy it. The offer must match
    // what the server would charge at this time.
    const auto eat = [&](int meal, double price) { return result(CLI_TILI_LINGQU, {{"id", meal}, {"cost", price}}); };
    const double price = priceIn("food");
    EXPECT_EQ(eat(4, 0), REFUSED) << "this meal starts at 21:00";
    EXPECT_EQ(eat(1, 0), REFUSED) << "the morning's meal is no longer free";
    const double before = player.amountOf(Diamonds), stamina = player.amountOf(Stamina);
    EXPECT_EQ(eat(1, price), DONE);
    EXPECT_EQ(before - player.amountOf(Diamonds), price);
    // At 18:40 the third meal is free, so an offer to pay is refused and the free request below
    // succeeds.
    EXPECT_EQ(eat(3, price), REFUSED) << "the price is not the one that the player has seen";
    EXPECT_EQ(eat(3, 0), DONE);
    // The bought first meal and the free third one give 120 together.
    EXPECT_EQ(player.amountOf(Stamina) - stamina, 120);
    EXPECT_EQ(eat(3, 0), REFUSED);
    EXPECT_EQ(eat(2, price), DONE);
    EXPECT_EQ(result(CLI_TILI_LINGQU_EXT), REFUSED) << "one of the four meals is missing";
    passHours(8); // now it is 2:40, which still belongs to the day before
    // The first meal was already eaten on this day, whereas the fourth is over and can still be
    // bought, which completes the four.
    EXPECT_EQ(eat(1, price), REFUSED);
    EXPECT_EQ(eat(4, price), DONE);
    EXPECT_EQ(result(CLI_TILI_LINGQU_EXT), DONE);
    EXPECT_EQ(result(CLI_TILI_LINGQU_EXT), REFUSED);
    passHours(3); // now it is 5:40
    // The new day has begun, so the four meals of the day before no longer count.
    EXPECT_EQ(result(CLI_TILI_LINGQU_EXT), REFUSED);
    EXPECT_EQ(eat(1, 0), REFUSED) << "this meal starts at 7:30";
    passHours(2);
    EXPECT_EQ(eat(1, 0), DONE);
    // From 7:40 on, the steps lead to 12:40, 18:10 and 22:10, each within the free hours of the
    // next meal.
    for (const auto& [meal, hours] : {std::pair{2, 5.0}, {3, 5.5}, {4, 4.0}}) {
        passHours(hours);
        EXPECT_EQ(eat(meal, 0), DONE) << meal;
    }
    passHours(6); // now it is 4:10
    EXPECT_TRUE(itemsInLetters("没端走的加菜").empty());
    // At 5:10 the day of the meals is over, so the letter must arrive between 4:10 and 5:10.
    passHours(1);
    EXPECT_FALSE(itemsInLetters("没端走的加菜").empty()) << "the extra dish for all four meals was not claimed";
}

TEST_F(Daily, ActivityPointsOpenChestsInOrder)
{
    const auto open = [&](int chest) { return result(CLI_GET_EVERYDAY_ACTIVE_REWARD, {{"id", chest}}); };
    player.reportDeed(Deed::ClearStage, 9);
    player.reportDeed(Deed::ClearStage, 9);
    player.reportDeed(Deed::Eat);
    player.reportDeed(Deed::BuyDungeonRuns);
    saveChanges();
    // Two reports of 9 make 18, but the counter stops at 10, the goal of this task.
    EXPECT_EQ(lastPush(CLI_LOAD_EVERYDAY_ACTIVE_DATA)["EverydayActive"]["Cards"]["1"]["curr"].integer(), 10);
    EXPECT_EQ(open(2), REFUSED);
    EXPECT_EQ(open(1), DONE);
    EXPECT_EQ(open(1), REFUSED);
    EXPECT_EQ(open(2), REFUSED) << "thirty points are not enough for the second chest";

    // Item 66 is a card that finishes one of the daily tasks at once. It can't be used for a task whose feature is
    // still locked.
    const auto upgrade = [&](int deed) { return result(CLI_UPGRAD_EVERYDAY_ACTIVE_TASK, {{"ssid", deed}}); };
    give(Diamonds, 100);
    EXPECT_EQ(upgrade(4), REFUSED) << "the player has no card";
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(result(CLI_BUY_SPECIAL_GOODS, {{"id", 66}}), DONE);
    // Measured between buying and using the card, so that only the price of row 13 of "hotsale" is
    // missing.
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn("hotsale", 13));
    EXPECT_EQ(upgrade(11), REFUSED) << "archaeology is still locked";
    EXPECT_EQ(upgrade(1), REFUSED) << "this task is already finished";
    EXPECT_EQ(upgrade(4), DONE);
    // One card was bought, and the two refused attempts above did not use it up, or the upgrade
    // would have failed.
    EXPECT_EQ(player.amountOf(66), 0);
    // The task that the card finished brings the points that the second chest still needed.
    EXPECT_EQ(open(2), DONE);
    // It is 0:40 now. Activity points end at midnight, unlike the meals, whose day lasts into the
    // early morning.
    passHours(6);
    EXPECT_EQ(open(1), REFUSED) << "a new day has begun, so the player has no points yet";
}

TEST_F(Daily, EveryDailyTaskCanBeFinished)
{
    // UseGoldenHand has to be the last deed: one that is added behind it would not be reported
    // here, and its task would fail below. A hundred reports are meant to reach every goal.
    for (int deed = 0; deed <= static_cast<int>(Deed::UseGoldenHand); ++deed)
        player.reportDeed(static_cast<Deed>(deed), 100);
    const Value progress = ask(CLI_LOAD_EVERYDAY_ACTIVE_DATA)["EverydayActive"]["Cards"];
    for (const Value& task : player.tables("everyday_active").items())
        EXPECT_TRUE(activeness::isTaskDone(progress, task)) << task["name"].text() << " is never counted";
}

TEST_F(Daily, EarnedChestsThatWereNotOpenedComeByLetter)
{
    const auto letters = [this] { return itemsInLetters("没开的活跃宝箱"); };
    player.reportDeed(Deed::ClearStage, 10);
    player.reportDeed(Deed::Eat);
    player.reportDeed(Deed::BuyDungeonRuns);
    // This deed lifts the player above the thirty points of the test before, so the second chest
    // is earned as well.
    player.reportDeed(Deed::DrawCards, 3);
    saveChanges();
    // The first chest is opened, so the letter may hold only the contents of the second.
    ASSERT_EQ(result(CLI_GET_EVERYDAY_ACTIVE_REWARD, {{"id", 1}}), DONE);
    passHours(6);
    const std::map<std::int64_t, double> second{{Gold, 30000}, {Diamonds, 20}, {1311002, 3}};
    EXPECT_EQ(letters(), second);
    passHours(24);
    // A second letter would change the amounts that are found.
    EXPECT_EQ(letters(), second) << "the letter comes only once";
}

TEST_F(Daily, PurchasesWithADailyLimitArePossibleAgainTheNextDay)
{
    raiseToLevel(45);
    player.buff()["Vip"].set("Lev", 5);
    // With this many diamonds, a purchase is refused because of its limit and not for want of
    // money.
    give(Diamonds, 1e6);
    const std::vector commands{CLI_SHILIAN_BUY, CLI_BUY_SHUABEN, CLI_BUY_KAOGU_COUNT, CLI_BUY_SKILLPOINTS,
        CLI_JINGJICHANG_BUY_POINT, CLI_GONGHUI_TIAOZHAN_BUY};
    const auto buy = [this](Command command) {
        // Raids and fights in the arena are only sold to players who have none left.
        player.buff()["GongHui"].set("TiaoZhanCount", 0);
        player.buff()["JingJiChang"].set("Points", 15);
        saveChanges();
        return result(command);
    };
    for (const Command command : commands) {
        int bought = 0;
        // std::exchange returns the balance after the previous purchase and stores the current
        // one, so each single purchase must cost something. The bound of 500 ends the loop if a
        // command has no limit.
        for (double diamonds = player.amountOf(Diamonds); bought < 500 && buy(command) == DONE; ++bought)
            EXPECT_LT(player.amountOf(Diamonds), std::exchange(diamonds, player.amountOf(Diamonds)))
                << commandName(command) << " has a price";
        EXPECT_GT(bought, 0) << commandName(command);
        EXPECT_LT(bought, 500) << commandName(command) << " has no limit";
    }
    player.buff()["JingJiChang"].set("Points", 5);
    for (const char* counter : {"HongBaoCount", "JBHongBaoCount"})
        player.buff().set(counter, 3);
    saveChanges();
    passHours(24);
    EXPECT_EQ(player.buff()["JingJiChang"]["Points"].integer(), 0) << "the player can fight in the arena again";
    // The default of -1 makes a missing counter fail instead of passing as 0.
    for (const char* counter : {"HongBaoCount", "JBHongBaoCount"})
        EXPECT_EQ(player.buff()[counter].integer(-1), 0) << "the player can take red packets again";
    for (const Command command : commands)
        EXPECT_EQ(buy(command), DONE) << commandName(command);
}

TEST_F(Daily, AMissedSignInCanBeMadeUpWithACard)
{
    // Indexes from 1 to 28 sign in for a day, 101 claims the gift for the first full week.
    const auto sign = [&](int at) { return result(CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", at}}); };
    const auto cellOf = [&](int day) { return ask(CLI_LOAD_MONTHSIGN_INFO)["dayActiveData"][day - 1].integer(); };
    give(65, 1);
    EXPECT_EQ(sign(1), DONE);
    EXPECT_EQ(sign(1), REFUSED);
    EXPECT_EQ(sign(2), REFUSED) << "day 2 is tomorrow";
    passHours(48);
    // A cell holds 2 if its day was missed and can be made up. On day 3, signing for day 2 uses
    // the only card.
    EXPECT_EQ(cellOf(2), 2);
    EXPECT_EQ(sign(2), DONE);
    EXPECT_EQ(player.amountOf(65), 0);
    // The weekly gift stays refused until all seven days are signed. The loop ends on day 8.
    for (int day = 3; day <= 7; ++day, passHours(24)) {
        EXPECT_EQ(sign(101), REFUSED);
        EXPECT_EQ(sign(day), DONE);
    }
    const double before = player.amountOf(Diamonds);
    EXPECT_EQ(sign(101), DONE);
    EXPECT_EQ(player.amountOf(Diamonds) - before, 340);
    EXPECT_EQ(sign(101), REFUSED);
    // 29 lies behind the calendar's last day, the second week (102) is not complete, and 28 days
    // have no fifth week (105).
    for (const int invalid : {0, 29, 100, 102, 105})
        EXPECT_EQ(sign(invalid), REFUSED) << invalid;

    // A sign-in calendar lasts 28 days. Then the next one begins, also for players who are offline. There are two
    // calendars, which take turns.
    passHours(24 * 21);
    // Day 8 plus 21 days is day 29, which is day 1 of the next calendar. It starts at today's
    // midnight.
    const Value next = ask(CLI_LOAD_MONTHSIGN_INFO);
    EXPECT_EQ(next["lun"].integer(), 1);
    EXPECT_EQ(TimeUtil::midnight(realm.clock.now()), next["dayActiveTime"].number());
    EXPECT_EQ(cellOf(1), 0);
    // Day 1 plus 30 days is day 31, so this is day 3 of the calendar after it, and day 2 counts as
    // missed.
    passHours(24 * 30);
    EXPECT_EQ(ask(CLI_LOAD_MONTHSIGN_INFO)["lun"].integer(), 0);
    EXPECT_EQ(cellOf(2), 2);
    EXPECT_EQ(sign(3), DONE);

    passHours(24 * 31); // simulates that the clock is a month ahead for a short time
    // Called only for its effect: loading the calendar while the clock is ahead. After the clock
    // is back, day 1 can be signed, so a calendar from the future does not block the player.
    cellOf(1);
    passHours(-24 * 31);
    EXPECT_EQ(sign(1), DONE);
}

TEST_F(Daily, AnUnclaimedWeeklyGiftComesByLetterWhenTheBoardEnds)
{
    passHours(24 * 21);
    // The last step leads to day 29, when the board is over. Only the fourth week is complete, so
    // the letter holds a single gift.
    for (int day = 22; day <= 28; ++day, passHours(24))
        EXPECT_EQ(result(CLI_GET_MONTHSIGN_AWARD, {{"awardIndex", day}}), DONE) << day;
    const std::map<std::int64_t, double> lastGift{{Diamonds, 1360}};
    EXPECT_EQ(itemsInLetters("没领的整周奖励"), lastGift);
}
