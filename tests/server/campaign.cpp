/*
 * These tests cover what a player gets from campaign stages: chests, rewards for stars, sweeps,
 * victories and extra plays. Most of them write the record of a stage directly instead of fighting
 * for it, then send the command and look at the reply and the player's belongings. Two separate
 * counters restrict sweeps: the runs in "ShuaBen", which all stages share, and the plays of a
 * single stage on one day. A new day is made by advancing the clock and calling bringUpToDate().
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Campaign : ServerTest {
    // `elite` is a stage that can be played three times a day. `eliteMap` is the map with this stage.
    static constexpr std::int64_t elite = 10105, eliteMap = 37;
    // Replaces the whole record of a stage, so earlier plays, chests and purchases are forgotten.
    // "count" is the number of plays used today. The returned record is the live one, and changing
    // it later changes the player.
    Value setStage(std::int64_t id, int stars, int count = 0)
    {
        const Value record = Value::record({{"id", id}, {"getStarNum", stars}, {"count", count}, {"baoXiang", 0},
            {"VipBuyBossCount", 0}});
        player.role()["MissionData"].set(std::to_string(id), record);
        return record;
    }
    // False stands for any refusal. Tests that need the reason or the rewards send the command
    // themselves.
    bool sweep(int times) { return ask(CLI_SHUA_BEN_START, {{"id", elite}, {"count", times}})["result"].integer() == DONE; }
    Value runs() { return player.buff()["ShuaBen"]; }
};

TEST_F(Campaign, ChestsOnTheMapOpenOnceAfterAVictory)
{
    const auto open = [this](std::int64_t id) {
        return ask(CLI_FUBEN_BAOXIANG_LINGQU, {{"id", id}})["result"].integer() == DONE;
    };
    // The player has no record of this stage yet, which must count as not won.
    EXPECT_FALSE(open(10103));
    setStage(10104, 3);
    EXPECT_FALSE(open(10104)) << "this stage has no chest";
    // One star is enough for the chest.
    setStage(10103, 1);
    const double diamonds = player.amountOf(Diamonds), stones = player.amountOf(101);
    EXPECT_TRUE(open(10103));
    EXPECT_EQ(player.amountOf(Diamonds), diamonds + 10);
    EXPECT_EQ(player.amountOf(101), stones + 5);
    EXPECT_FALSE(open(10103)) << "the chest has already been opened";
    EXPECT_EQ(player.amountOf(Diamonds), diamonds + 10);
}

TEST_F(Campaign, AllStarsOfAPlaceAreRewardedOnce)
{
    const auto claim = [this] {
        return ask(CLI_PVEDUNGEON_GETREWARD, {{"missionMapId", eliteMap}})["result"].integer() == DONE;
    };
    const auto winAll = [this](int starsOfTheLast) {
        // A row of "chapterMap" names its stages in the columns MissionId1 to MissionId15. The
        // first 14 get three stars each, so winAll(2) gives 14 * 3 + 2 = 44 of 45.
        const Value map = realm.tables("chapterMap", eliteMap);
        for (int slot = 1; slot <= 15; ++slot)
            setStage(map[base::format("MissionId%d", slot)].id(), slot < 15 ? 3 : starsOfTheLast);
    };
    winAll(2);
    EXPECT_FALSE(claim()) << "one star of the map is missing";
    winAll(3);
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_TRUE(claim());
    EXPECT_FALSE(claim());
    EXPECT_EQ(player.amountOf(Diamonds), diamonds + 100);
    EXPECT_NE(ask(CLI_PVEDUNGEON_GETREWARD, {{"missionMapId", 38}})["result"].integer(), DONE)
        << "the player has won no stage on this map";
}

TEST_F(Campaign, ASweepGivesTheReportedRewardsAndUsesRuns)
{
    // The record exists but has no stars, so a sweep must look at the stars and not just for a
    // record.
    setStage(elite, 0);
    EXPECT_FALSE(sweep(1)) << "the stage was never won";
    const auto setRuns = [this](int count) {
        setStage(elite, 3, 1); // one of the day's three plays of this stage is used
        runs().set("ShuaXinCount", count);
    };
    setRuns(10);
    // Two of the three plays are left, so three are refused although there are ten runs. The next
    // case is the reverse: enough plays but only one run.
    EXPECT_FALSE(sweep(3));
    setRuns(1);
    EXPECT_FALSE(sweep(2));
    setRuns(10);

    const double gold = player.amountOf(Gold), exp = player.role()["Exp"].number();
    const Value reply = ask(CLI_SHUA_BEN_START, {{"id", elite}, {"count", 2}});
    ASSERT_EQ(reply["result"].integer(), DONE);
    // The same item can appear in several entries of the reply, so the counts are added up before
    // they are compared with what the player has gained.
    std::map<std::int64_t, double> received;
    for (const Value& item : reply["props"].items())
        received[item["id"].id()] += item["count"].number();
    EXPECT_GE(received[Gold], 2 * 1600);
    EXPECT_EQ(player.amountOf(Gold), gold + received[Gold]);
    EXPECT_EQ(player.role()["Exp"].number(), exp + received[RoleExperience]);
    EXPECT_GT(received[101], 0) << "a sweep also gives the chests of a victory";
    EXPECT_EQ(runs()["ShuaXinCount"].number(), 8);
    EXPECT_TRUE(lastPush(CLI_CHANGE_FUBEN_SHUAXIN_COUNT).missing())
        << "no message is sent, because the client subtracts the runs itself";
    // The stage began with one used play and the sweep added two, which makes three. Eight runs
    // are left, so only the plays can be the reason.
    EXPECT_FALSE(sweep(1)) << "all plays of the day are used";
    EXPECT_EQ(ask(CLI_SHUA_BEN_END, {{"buy", 0}})["ServerTime"].number(), player.clock.now());
}

TEST_F(Campaign, ASweepThatRaisesTheLevelUsesItsRunsOnce)
{
    raiseToLevel(15);
    setStage(elite, 3);
    // One point of experience is missing for level 16, so the sweep is sure to raise the level
    // while its runs are being subtracted.
    player.role().set("Exp", realm.tables("roleLevel", 16)["exp"].number() - 1);
    runs().set("ShuaXinCount", 10);
    saveChanges();
    ASSERT_TRUE(sweep(2));
    ASSERT_EQ(player.level(), 16);
    // The message must hold the number before the sweep is subtracted. If the new level raised 10
    // runs to 15, it would say 15 and the server would keep 13.
    EXPECT_EQ(lastPush(CLI_CHANGE_FUBEN_SHUAXIN_COUNT)["num"].number() - 2, runs()["ShuaXinCount"].number())
        << "the client itself subtracts the two runs from the number in this message";
}

TEST_F(Campaign, AVictoryNeedsARunThatIsStillLeft)
{
    setStage(elite, 3);
    runs().set("ShuaXinCount", 2);
    saveChanges();
    const auto end = [this](const Value& start, int win) {
        return ask(CLI_MISSION_END, {{"hash", start["hash"]}, {"win", win}})["result"].integer();
    };
    // Starting a stage takes no run, so a sweep can use up the rest while the fight is open. The
    // two sweeps take 2 + 1 = 3 plays, just what the stage allows in a day.
    for (const int win : {1, 0}) {
        const Value start = ask(CLI_MISSION_START, {{"missionId", elite}, {"mercenaryList", Value::list()}});
        ASSERT_EQ(start["result"].integer(), DONE);
        EXPECT_TRUE(sweep(win == 1 ? 2 : 1));
        EXPECT_EQ(end(start, win) == DONE, win == 0) << "a victory needs a run, a defeat does not";
        EXPECT_EQ(runs()["ShuaXinCount"].number(), 0);
        runs().set("ShuaXinCount", 1);
        saveChanges();
    }
}

TEST_F(Campaign, ADayAllowsThreeVictoriesInTheEliteDungeonAndOneOnEachOfItsStages)
{
    raiseToLevel(45);
    // The stages get a record without stars, so that each of them can be started but none counts
    // as won.
    for (const std::int64_t stage : {5000010, 5000020, 5000030, 5000040})
        setStage(stage, 0);
    saveChanges();
    const auto win = [this](std::int64_t stage) {
        const Value start = ask(CLI_MISSION_START, {{"missionId", stage}, {"mercenaryList", Value::list()}});
        // If the start was refused, there is no valid hash and the end fails too. The lambda is
        // therefore false whichever of the two commands refuses.
        return ask(CLI_MISSION_END, {{"hash", start["hash"]}, {"win", 1}})["result"].integer() == DONE;
    };
    EXPECT_TRUE(win(5000010));
    // This fails because of the stage itself, as two victories of the day are still left. Stage
    // 5000040 below fails the other way round: it is not yet won, but three others are.
    EXPECT_FALSE(win(5000010));
    EXPECT_TRUE(win(5000020));
    EXPECT_TRUE(win(5000030));
    EXPECT_FALSE(win(5000040));
    time.advance(86400);
    bringUpToDate(player);
    EXPECT_TRUE(win(5000010));
    EXPECT_TRUE(win(5000040));
}

TEST_F(Campaign, ASweepCountsForTheTaskOfItsStage)
{
    enum { Side = 2, task = 20002, itsStage = 510102 };
    raiseToLevel(30);
    setStage(10115, 3);
    player.role().ensureRecord("BranchTaskFinished").set("20001", 0);
    // The stage is already won with three stars before the task is first claimed, which shows that
    // the task looks at new victories and not at stars.
    setStage(itsStage, 3);
    saveChanges();
    const auto finish = [this] { return ask(CLI_TASK_FINISH, {{"taskType", Side}, {"taskId", task}})["result"].integer(); };
    EXPECT_EQ(finish(), REFUSED) << "victories from before the task do not count";
    EXPECT_EQ(ask(CLI_SHUA_BEN_START, {{"id", itsStage}, {"count", 1}})["result"].integer(), DONE);
    EXPECT_EQ(finish(), DONE);
}

TEST_F(Campaign, VipPlayersCanEndThePauseAfterASweepForDiamonds)
{
    const auto endPause = [this](int vip) {
        player.buff().ensureRecord("Vip").set("Lev", vip);
        // The pause has 95 seconds left. That is one full minute and a part of the second, so two
        // diamonds are due.
        runs().set("ShuaXinTime", player.clock.now() + 95);
        const double before = player.amountOf(Diamonds);
        // Returns the price paid. A refusal gives -1, because 0 is a valid price for high VIP
        // levels.
        return ask(CLI_SHUA_BEN_END, {{"buy", 1}})["result"].integer() == DONE ? before - player.amountOf(Diamonds)
                                                                               : -1;
    };
    EXPECT_EQ(endPause(0), -1);
    EXPECT_EQ(endPause(3), 2) << "each minute that has begun costs a diamond";
    EXPECT_EQ(endPause(7), 0);
}

TEST_F(Campaign, AStageSellsPlaysOnlyWhenNoneIsLeft)
{
    const auto buy = [this](std::int64_t id) { return ask(CLI_BUY_BOSS_COUNT, {{"missionId", id}}); };
    setStage(elite, 3, 2);
    EXPECT_NE(buy(elite)["result"].integer(), DONE) << "one play is left";
    setStage(10101, 3, 1);
    EXPECT_NE(buy(10101)["result"].integer(), DONE) << "this stage has no limit of its own";
    setStage(5000010, 3, 1);
    // A purchase takes one play off the count, here from 1 to 0. For the elite stage below it goes
    // from 3 to 2.
    EXPECT_EQ(buy(5000010)["count"].integer(), 0)
        << "in the elite dungeon, a stage that is alone on its map sells more plays";
    const Value record = setStage(elite, 3, 3);
    const double diamonds = player.amountOf(Diamonds);
    const Value reply = buy(elite);
    ASSERT_EQ(reply["result"].integer(), DONE);
    EXPECT_EQ(reply["count"].integer(), 2);
    EXPECT_EQ(reply["vipBuyCount"].integer(), 1);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn("heromissionrefresh"));
    // Uses up the bought play without fighting. This works on the live record, so the purchases
    // counted in it are kept.
    record.set("count", 3);
    EXPECT_EQ(buy(elite)["result"].integer(), DONE);
    record.set("count", 3);
    EXPECT_NE(buy(elite)["result"].integer(), DONE) << "only two plays a day are sold without VIP";
    time.advance(86400);
    bringUpToDate(player);
    // The sweep needs all three plays, so it proves that the count is back at 0. It also uses them
    // up again, which the purchase after it requires.
    EXPECT_TRUE(sweep(3)) << "the next day has new plays";
    EXPECT_EQ(buy(elite)["result"].integer(), DONE);
}

} // namespace server
