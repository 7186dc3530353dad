/*
 * Follows the world boss from its arrival to the rewards, including fights, simulated players,
 * purchases, refunds and the trade of tokens. A fight begins with CLI_WORLDBOSS_START, and the
 * `Flag` of that reply has to come back with CLI_WORLDBOSS_END. passTimeUntil() only moves the
 * clock, while waitSeconds() also runs the due events on the way, and the tests rely on this
 * difference. Some tests write the boss's health straight into the shared record worldBoss and
 * call saveChanges() before they go on. The outcome is read from replies, pushes and letters.
 */
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/worldboss.h"

namespace server {

struct WorldBoss : ServerTest {
    WorldBoss()
    {
        raiseToLevel(60);
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    }
    // Lets time pass until this time, `days` after Monday. The first boss comes on Monday at 21:00, the second one on
    // Tuesday.
    void passTimeUntil(int hour, int minute, int days = 0)
    {
        // The target lies one second after the full minute, so passTimeUntil(21, 0, 2) leads to
        // Wednesday, 21:00:01. A target that has already passed would turn the clock back, so
        // calls within a test must go forward.
        time.advance(Clock::midnight(monday + days) + hour * 3600 + minute * 60 + 1 - realm.clock.now());
    }
    // Moves in steps of five seconds and runs the due events after each one, so that they happen
    // close to their time instead of all at the end. The time is rounded up to whole steps: 12
    // seconds become three steps, or 15 seconds.
    void waitSeconds(double seconds)
    {
        for (; seconds > 0; seconds -= 5) {
            time.advance(5);
            realm.runDueEvents();
        }
    }
    // Some tests ignore the reply and call this only to make the server deal with the boss at the
    // current time.
    Value boss(int index = 1) { return ask(CLI_WORLDBOSS_LOAD, {{"id", index}}); }
    std::int64_t startFight(int index = 1) { return ask(CLI_WORLDBOSS_START, {{"id", index}})["result"].integer(); }
    Value ownRecord(int index = 1) { return player.buff()["WorldBoss"]["data"][index]; }
    // Set before the constructor's body runs and before a test moves the clock, so the days in
    // passTimeUntil() count from the day on which the test begins.
    const int monday = realm.clock.day();
    // These tell itemsInLetters() which letters to count: those for the rank, for the defeat of
    // the boss and for the last blow.
    static constexpr const char *forRank = "世界BOSS排名奖励", *forAll = "世界BOSS讨伐奖励", *forKill = "世界BOSS击杀奖励";
};

TEST_F(WorldBoss, TheTableDecidesWhichBossComes)
{
    // Each case has the days after Monday, the time in hours and the expected boss. On Sunday the
    // change lies between 13.01 hours, which is 13:00:36, and 13.02 hours, which is 13:01:12. Day
    // 7 is the next Monday and must give the same boss as day 0.
    struct {
        int day;
        double time;
        int boss;
    } cases[] = {{0, 0, 1}, {5, 23.99, 2}, {6, 0, 2}, {6, 13.01, 2}, {6, 13.02, 1}, {7, 0, 1}};
    for (const auto& [day, hours, boss] : cases)
        EXPECT_EQ(worldboss::bossOf(realm.tables("worldBossTime"), Clock::midnight(monday + day) + hours * 3600), boss)
            << day << " " << hours;
    // The result has boss 0 when there is no window for this index at the given time.
    EXPECT_EQ(worldboss::windowOf(realm.tables("worldBossTime"), 2, realm.clock.now()).boss, 0);
}

TEST_F(WorldBoss, SimulatedPlayersDefeatTheBossInAQuarterOfAnHour)
{
    EXPECT_NE(startFight(), DONE) << "the boss has not come yet";
    passTimeUntil(21, 0);
    EXPECT_NE(startFight(2), DONE) << "the second boss comes on another day";
    const double full = boss()["Hp"].number();
    const Value fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    // Some time must pass before the report, because the length of the fight limits the damage
    // that counts.
    time.advance(1);
    EXPECT_EQ(ask(CLI_WORLDBOSS_END, {{"id", 1}, {"ShangHai", 1000}, {"Flag", fight["Flag"]}})["result"].integer(), DONE);
    EXPECT_EQ(boss()["ShangHai"].number(), 1000);
    waitSeconds(11 * 60);
    const Value halfway = boss();
    EXPECT_LT(halfway["Hp"].number(), full * 0.6);
    EXPECT_GT(halfway["Hp"].number(), 0);
    EXPECT_EQ(halfway["KillerName"].view(), "");
    // The list shows only the first five, and the player's 1000 damage is too little for it, so
    // the own rank comes separately in MingCi.
    ASSERT_EQ(halfway["PaiHang"].size(), 5u);
    EXPECT_GE(halfway["PaiHang"][0]["ShangHai"].number(), halfway["PaiHang"][1]["ShangHai"].number());
    EXPECT_GT(halfway["MingCi"].integer(), 5);
    // About 16 minutes have passed after this, and the simulated players must have finished the
    // boss.
    waitSeconds(5 * 60);
    EXPECT_EQ(boss()["Hp"].number(), 0);
    EXPECT_NE(boss()["KillerName"].view(), "");
    EXPECT_FALSE(lastPush(CLI_WORLDBOSS_DIE).missing());
    EXPECT_NE(startFight(), DONE);
    EXPECT_EQ(itemsInLetters(forAll)[1416158], 1) << "all players who have hurt the boss are rewarded";
    EXPECT_GT(itemsInLetters(forRank)[1416152], 0);
    // A simulated player struck the last blow, so the player gets no letter for it.
    EXPECT_TRUE(itemsInLetters(forKill).empty());
    // On Wednesday the same index is used again, and the killer and the damage of Monday must be
    // gone.
    passTimeUntil(21, 0, 2);
    EXPECT_EQ(boss()["KillerName"].view(), "");
    EXPECT_EQ(boss()["ShangHai"].number(), 0);
    EXPECT_EQ(startFight(), DONE);
}

TEST_F(WorldBoss, ComesOnTimeAlsoAfterTheClockWasAhead)
{
    const auto enter = [this] { ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}}); };
    // Sets the server's clock ahead by this time and then back again. While it is ahead, the boss has already left, or
    // it is the next day, or the next year.
    for (const double ahead : {4 * 3600.0, 8 * 3600.0, 365 * 86400.0}) {
        time.advance(ahead);
        enter();
        // Loading the boss while the clock is ahead gives the server the chance to store something
        // for the wrong time, which must not spoil the real arrival.
        boss();
        time.advance(-ahead);
        enter();
    }
    passTimeUntil(21, 0);
    // Drops what was sent while the clock was wrong, so that only messages from the real arrival
    // are counted.
    pushes.clear();
    waitSeconds(30);
    EXPECT_EQ(startFight(), DONE);
    const std::string name = player.tables("mercenary", 1)["BossName"].text();
    int lines = 0;
    // Adds 1 for each broadcast that contains the boss's name, so other broadcasts do not disturb
    // the count.
    for (const Value& push : pushes.items())
        lines += push["cmd"].integer() == CLI_SYSTEM_GUANGBO && push["mess"].text().find(name) != std::string::npos;
    EXPECT_EQ(lines, 1) << "the boss is announced once";
}

TEST_F(WorldBoss, TheLastBlowIsRewardedOnceAndTheBossReturnsStronger)
{
    passTimeUntil(21, 0);
    const auto level = boss()["Lev"].integer();
    // Reports far more damage than a fight can do, so the server's limit decides how much counts.
    const auto reportFight = [this](const Value& flag) {
        return ask(CLI_WORLDBOSS_END, {{"ShangHai", 1e15}, {"Flag", flag}})["result"].integer();
    };
    Value fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    // The wrong flag must not end the fight, because the right one is still accepted below.
    EXPECT_EQ(reportFight(12345), 7) << "this is not the player's fight";
    time.advance(2);
    EXPECT_EQ(reportFight(fight["Flag"]), DONE);
    EXPECT_GT(boss()["ShangHai"].number(), 0);
    EXPECT_GT(boss()["Hp"].number(), 0) << "the damage is limited by the length of the fight";
    time.advance(200);
    // Leaves little health and removes the simulated players, so that nobody else can strike the
    // last blow. The fight of 60 seconds below is then long enough for the limited damage to reach
    // 1e6.
    realm.sharedRecord("worldBoss")["1"].set("Hp", 1e6);
    realm.sharedRecord("worldBoss")["1"]["crowd"].clear();
    saveChanges();
    fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    time.advance(60);
    EXPECT_EQ(reportFight(fight["Flag"]), DONE);
    EXPECT_TRUE(lastPush(CLI_WORLDBOSS_DIE).missing()) << "the player gets the reply before this message";
    // The message about the defeat waits for the due events, which is why it comes after the
    // reply.
    realm.runDueEvents();
    EXPECT_FALSE(lastPush(CLI_WORLDBOSS_DIE).missing());
    EXPECT_EQ(boss()["KillerName"].view(), "测试勇者");
    EXPECT_EQ(itemsInLetters(forRank)[1416159], 1);
    EXPECT_EQ(itemsInLetters(forKill)[1416152], 16);
    // After 90 minutes of due events the count must be unchanged.
    waitSeconds(5400);
    EXPECT_EQ(itemsInLetters(forRank)[1416159], 1) << "the reward comes only once";
    passTimeUntil(21, 0, 2);
    // The level was read before the first fight, so this compares two arrivals of the same boss
    // with a defeat between them.
    EXPECT_EQ(boss()["Lev"].integer(), level + 4);
}

TEST_F(WorldBoss, AFightCountsAlsoIfTheBossFallsMeanwhile)
{
    passTimeUntil(21, 0);
    waitSeconds(180);
    const Value fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    // With one point of health left, the next blow of a simulated player defeats the boss while
    // the player's fight is still open.
    realm.sharedRecord("worldBoss")["1"].set("Hp", 1);
    saveChanges();
    // Waits at most 60 times five seconds, which is five minutes. The assertion after the loop
    // tells a defeat from a wait that ran out.
    for (int tries = 60; tries > 0 && boss()["Hp"].number() > 0; --tries)
        waitSeconds(5);
    ASSERT_EQ(boss()["Hp"].number(), 0);
    waitSeconds(5);
    EXPECT_TRUE(itemsInLetters(forAll).empty()) << "the result of one fight is still missing";
    EXPECT_EQ(ask(CLI_WORLDBOSS_END, {{"ShangHai", 5000}, {"Flag", fight["Flag"]}})["result"].integer(), DONE);
    EXPECT_EQ(boss()["ShangHai"].number(), 5000);
    // The late damage counts for the player, but the last blow stays with the one who struck it.
    EXPECT_NE(boss()["KillerPlayerId"].id(), player.record["UserID"].id());
    // The open fight was all that held the letters back, so one more step of due events sends
    // them.
    waitSeconds(5);
    EXPECT_EQ(itemsInLetters(forAll)[1416158], 1);
    EXPECT_FALSE(itemsInLetters(forRank).empty());
}

TEST_F(WorldBoss, AFightCanBeFinishedAfterTheBossHasLeft)
{
    boss();
    // Gives the boss so much health that the simulated players cannot defeat it.
    realm.sharedRecord("worldBoss")["1"].set("Hp", 1e12);
    saveChanges();
    // The fight starts at 21:58:01, and the wait of 180 seconds ends at 22:01:01, when a new fight
    // is refused.
    passTimeUntil(21, 58);
    const Value fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    waitSeconds(180);
    EXPECT_TRUE(lastPush(CLI_WORLDBOSS_END).missing());
    EXPECT_NE(startFight(), DONE) << "the boss's time is over";
    EXPECT_EQ(ask(CLI_WORLDBOSS_END, {{"ShangHai", 5e9}, {"Flag", fight["Flag"]}})["result"].integer(), DONE);
    // The letters do not come with the report itself. They need the due events of the wait below.
    EXPECT_TRUE(itemsInLetters(forRank).empty());
    waitSeconds(400);
    EXPECT_FALSE(itemsInLetters(forRank).empty());
    EXPECT_TRUE(itemsInLetters(forAll).empty()) << "the boss was not defeated";
}

TEST_F(WorldBoss, StrengthHiredHeroesAndRevivalsHaveTheirPrices)
{
    // Type 1 is paid with gold and type 2 with diamonds, but both add 5 to the same rate, so the
    // three purchases below lead to 5, 10 and 15.
    const auto buy = [this](int type) { return ask(CLI_WORLDBOSS_BUY_SHANGHAI, {{"type", type}, {"id", 1}}); };
    give(Gold, 1e6);
    give(Diamonds, 1e4);
    EXPECT_NE(buy(1)["result"].integer(), DONE) << "the boss has not come yet";
    passTimeUntil(21, 0);
    const double gold = player.amountOf(Gold), diamonds = player.amountOf(Diamonds);
    const Value bought = buy(1);
    EXPECT_EQ(bought["BuyShangHaiRate"].number(), 5);
    EXPECT_EQ(bought["Add"].number(), 5) << "without this field, the client says that the purchase has failed";
    EXPECT_NE(buy(1)["result"].integer(), DONE) << "the next purchase for gold is possible only after a pause";
    EXPECT_EQ(buy(2)["BuyShangHaiRate"].number(), 10);
    EXPECT_EQ(buy(2)["BuyShangHaiRate"].number(), 15);
    EXPECT_EQ(player.amountOf(Gold), gold - priceIn("JinbiHurt", 1, "Price"));
    // The price depends on the number of purchases of the same kind. The one for gold does not
    // count here, so the two for diamonds cost the first and the second price.
    double spent = priceIn("kezuanHurt", 1, "Price") + priceIn("kezuanHurt", 2, "Price");
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - spent);

    const Value hired = ask(CLI_WORLDBOSS_GUYONG, {{"id", 1}, {"idx", 2}});
    EXPECT_EQ(hired["YongBingId"].integer(), 31005);
    EXPECT_EQ(hired["YongBingTier"].integer(), 2) << "the hired hero is as strong as the price promises";
    EXPECT_NE(ask(CLI_WORLDBOSS_GUYONG, {{"id", 1}, {"idx", 1}})["result"].integer(), DONE)
        << "only one hero can be hired";
    spent += priceIn("mercenary", 1, "mercenary2Price");
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - spent);

    const auto revive = [this] { return ask(CLI_WORLDBOSS_FUHUO, {{"id", 1}, {"buy", 1}})["result"].integer(); };
    EXPECT_NE(revive(), DONE) << "the player was not defeated";
    EXPECT_EQ(startFight(), DONE);
    EXPECT_NE(startFight(), DONE);
    // Right after the start of a fight, revival is refused with 4. After 50 seconds it is accepted
    // although no result was reported.
    EXPECT_EQ(revive(), 4);
    waitSeconds(50);
    EXPECT_EQ(revive(), DONE);
    spent += priceIn("resurrection", 1, "resurrectionPrice");
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - spent);
    EXPECT_EQ(startFight(), DONE);
    // Goes to Tuesday, 00:01:01, so that the purchases belong to the day before.
    passTimeUntil(0, 1, 1);
    boss();
    bringUpToDate(player);
    EXPECT_TRUE(ownRecord().empty()) << "purchases end with the day";
}

TEST_F(WorldBoss, PurchasesThatWereNotUsedInAFightArePaidBack)
{
    using Money = std::map<std::int64_t, double>;
    give(Gold, 1e6);
    give(Diamonds, 1e4);
    const auto buy = [this](Command command, const char* field, int option) {
        EXPECT_EQ(ask(command, {{"id", 1}, {field, option}})["result"].integer(), DONE);
    };
    // Adds up the refunds and then deletes all letters, so that the next call sees only newer
    // ones.
    const auto paidBack = [this] {
        const Money all = itemsInLetters("世界BOSS费用退还");
        player.record["Mails"].remove("list");
        return all;
    };
    // The boss is defeated at about 21:15. Soon after that, players get their money back for hired heroes and extra
    // damage that they have not used. If the server is not running then, they get it when the server runs again.
    passTimeUntil(21, 0);
    // Hired before a fight starts, so this hero counts as used. The extra damage below is bought
    // later, and no fight follows it.
    buy(CLI_WORLDBOSS_GUYONG, "idx", 3);
    EXPECT_EQ(startFight(), DONE);
    waitSeconds(100);
    buy(CLI_WORLDBOSS_BUY_SHANGHAI, "type", 1);
    buy(CLI_WORLDBOSS_BUY_SHANGHAI, "type", 2);
    waitSeconds(20 * 60);
    ASSERT_EQ(boss()["Hp"].number(), 0);
    const double gold = priceIn("JinbiHurt", 1, "Price"), diamonds = priceIn("kezuanHurt", 1, "Price"),
                 hiredHero = priceIn("mercenary", 1, "mercenary3Price");
    EXPECT_EQ(paidBack(), (Money{{Gold, gold}, {Diamonds, diamonds}})) << "the hired hero took part in a fight";
    EXPECT_EQ(player.buff()["meirixiaohao"][0][1].number(), hiredHero)
        << "diamonds that are paid back do not count as spent";
    // A change of -30 adds 30 here and a change of 20 adds nothing, so a refund could not make up
    // for a charge. The diamonds that come back must therefore not appear as a negative change at
    // all.
    double spentInClient = 0; // clients add up the negative changes
    for (const Value& push : pushes.items())
        if (push["cmd"].integer() == CLI_CHANGE_KEJIN)
            spentInClient -= std::min(0.0, push["changeNum"].number());
    EXPECT_EQ(spentInClient, hiredHero);

    passTimeUntil(21, 0, 2);
    prepareForClient(player); // the server does this when the client loads the role, at least once a day
    buy(CLI_WORLDBOSS_GUYONG, "idx", 3);
    // Jumps to Thursday morning without running the due events, as if the server had been off when
    // the boss left.
    passTimeUntil(9, 0, 3);
    prepareForClient(player);
    realm.runDueEvents();
    EXPECT_EQ(paidBack(), (Money{{Diamonds, hiredHero}}));

    passTimeUntil(21, 0, 4);
    prepareForClient(player);
    buy(CLI_WORLDBOSS_BUY_SHANGHAI, "type", 2);
    // One point of health and no simulated players make sure that the player strikes the last
    // blow.
    realm.sharedRecord("worldBoss")["1"].set("Hp", 1);
    realm.sharedRecord("worldBoss")["1"]["crowd"].clear();
    saveChanges();
    const Value fight = ask(CLI_WORLDBOSS_START, {{"id", 1}});
    waitSeconds(60);
    EXPECT_EQ(ask(CLI_WORLDBOSS_END, {{"ShangHai", 1e9}, {"Flag", fight["Flag"]}})["result"].integer(), DONE);
    // Waits long enough for a refund to arrive if the server wrongly sent one.
    waitSeconds(5400);
    EXPECT_EQ(boss()["KillerPlayerId"], player.record["UserID"]);
    EXPECT_EQ(paidBack(), Money()) << "the purchase was used for the last blow";
}

TEST_F(WorldBoss, TokensBuyTheBossAsAHeroOnceAndThenOtherItems)
{
    const auto trade = [this](int row) {
        return ask(CLI_WORLDBOSS_DUIHUAN, {{"id", 2}, {"itemId", row}})["result"].integer();
    };
    for (const auto& [item, count] : {std::pair(1416160, 900), {1416161, 900}, {1416152, 900}, {17, 9000}})
        give(item, count);
    EXPECT_EQ(trade(1), DONE);
    EXPECT_TRUE(player.findHero(31020).isRecord());
    EXPECT_NE(trade(1), DONE);
    EXPECT_EQ(trade(2), DONE);
    EXPECT_EQ(player.amountOf(15342000), 10);
    // Only one price of row 1 is subtracted, so the refused second trade must not have cost
    // anything.
    EXPECT_EQ(player.amountOf(1416160),
        900 - priceIn("ForinExchange", 1, "ExchangePropNum1") - priceIn("ForinExchange", 2, "ExchangePropNum1"));
    EXPECT_NE(trade(5), DONE);
}

} // namespace server
