/*
 * Covers the two daily dream doors: when they open, how often they can be played, and what
 * sweeping and refreshing them gives and costs. A fight takes two requests, begin() and win(),
 * which are linked by the hash in the first reply. The doors and their counters live in the
 * player's "HuanJing" record, and a new day takes effect when bringUpToDate() runs after the clock
 * has moved.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

#include <algorithm>
#include <set>

namespace server {

struct Dreamland : ServerTest {
    // This is the live record, not a copy: the tests change the player's counters through it.
    Value dreams() { return player.buff()["HuanJing"]; }
    Value stageBehind(int door) { return player.row("dreamland_level", dreams()["id"][door])["enemyid"]; }
    // The reply is returned unchecked, so that tests can also look at refused starts. A refused
    // start must not be passed on to win().
    Value begin(const Value& level, const Value& stage)
    {
        return ask(CLI_MISSION_START, {{"missionId", stage}, {"huanJing", level}, {"mercenaryList", Value::list()}});
    }
    Value win(const Value& start) { return ask(CLI_MISSION_END, {{"hash", start["hash"]}, {"win", 1}}); }
    void setVipLevel(int level)
    {
        player.buff().ensureRecord("Vip").set("Lev", level);
        saveChanges();
    }
};

TEST_F(Dreamland, TheDoorsOpenAtTheirLevelAndChangeEachDay)
{
    EXPECT_TRUE(dreams()["id"].empty());
    raiseToLevel(unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::HUAN_JING));
    ASSERT_EQ(dreams()["id"].size(), 2u);
    EXPECT_EQ(lastPush(CLI_HUANJING_SHUAXIN)["HuanJing"], dreams())
        << "a player who is already in the city is notified";
    // The product is divided last, in whole numbers: a role of level 33 gets 33 * 4 / 5 = 26.
    EXPECT_EQ(player.row("dreamland_level", dreams()["id"][0])["level"].integer(), player.level() * 4 / 5)
        << "the level of a dream must be four fifths of the role's level";

    std::set<std::int64_t> kinds;
    for (int day = 0; day < 7; ++day) {
        // The clone keeps the old doors, because dreams() refers to the live record and could
        // otherwise be compared with itself.
        const Value before = dreams()["id"].clone();
        // Marks the plays of the first door as used, so that the reset to zero can be seen.
        dreams()["TiaoZhanCount"].set(0, 3);
        time.advance(86400);
        bringUpToDate(player);
        EXPECT_NE(dreams()["id"], before);
        EXPECT_EQ(dreams()["TiaoZhanCount"], Value::list({0, 0}));
        for (const Value& level : dreams()["id"].items())
            kinds.insert(player.row("dreamland_level", level)["dreamlandid"].id());
    }
    EXPECT_EQ(kinds.size(), 3u) << "each kind of dream comes within a week";
}

TEST_F(Dreamland, EachDoorCanBeEnteredThreeTimesADay)
{
    raiseToLevel(30);
    const Value level = dreams()["id"][0], stage = stageBehind(0);
    EXPECT_NE(begin(1060, 200060)["result"].integer(), DONE) << "this level is not behind a door today";
    // The first door's level with the stage behind the second door: both exist today, but they
    // don't belong together.
    EXPECT_NE(begin(level, stageBehind(1))["result"].integer(), DONE);
    for (int night = 1; night <= 3; ++night)
        ASSERT_EQ(win(begin(level, stage))["HuanJingData"]["TiaoZhanCount"][0].integer(), night);
    EXPECT_NE(begin(level, stage)["result"].integer(), DONE);
    EXPECT_EQ(begin(dreams()["id"][1], stageBehind(1))["result"].integer(), DONE) << "the other door has plays left";
}

TEST_F(Dreamland, AVictoryAfterMidnightIsRewardedButNotCounted)
{
    raiseToLevel(30);
    // The fight starts today and ends tomorrow. The win still pays gold, but it must not use up a
    // play of the new day.
    const Value start = begin(dreams()["id"][0], stageBehind(0));
    time.advance(86400);
    bringUpToDate(player);
    const double before = player.amountOf(Gold);
    EXPECT_EQ(win(start)["result"].integer(), DONE);
    EXPECT_GT(player.amountOf(Gold), before);
    EXPECT_EQ(dreams()["TiaoZhanCount"], Value::list({0, 0}));
}

TEST_F(Dreamland, ASweepUsesAllPlaysThatAreLeft)
{
    raiseToLevel(30);
    const Value level = dreams()["id"][0], row = player.row("dreamland_level", level);
    EXPECT_NE(ask(CLI_HUANJING_ZHANDOU, {{"id", level}})["result"].integer(), DONE) << "the VIP level is too low";
    setVipLevel(5);
    win(begin(level, stageBehind(0)));
    const double before = player.amountOf(Gold);
    const Value reply = ask(CLI_HUANJING_ZHANDOU, {{"id", level}});
    ASSERT_EQ(reply["result"].integer(), DONE);
    // One play was won above and four are swept, so VIP level 5 allows five plays a day instead of
    // the three without it.
    EXPECT_EQ(reply["SDCount"].integer(), 4);
    ASSERT_EQ(reply["count"].size(), 4u);
    double total = 0;
    // Each swept play has its own amount within the row's range, and the player gets the sum.
    for (const Value& amount : reply["count"].items()) {
        EXPECT_GE(amount.number(), row["dropnum"].number());
        EXPECT_LE(amount.number(), row["dropnumfloatmax"].number());
        total += amount.number();
    }
    // The amount before was taken in gold, so this also requires that the first door's reward is
    // gold.
    EXPECT_EQ(player.amountOf(reply["rewardid"]), before + total);
    EXPECT_NE(ask(CLI_HUANJING_ZHANDOU, {{"id", level}})["result"].integer(), DONE) << "no plays are left today";

    setVipLevel(8);
    time.advance(86400);
    bringUpToDate(player);
    const Value next = player.row("dreamland_level", dreams()["id"][0]);
    // The smallest amount now comes from perfectdropnum instead of dropnum.
    for (const Value& amount : ask(CLI_HUANJING_ZHANDOU, {{"id", next["id"]}})["count"].items())
        EXPECT_GE(amount.number(), next["perfectdropnum"].number())
            << "from VIP 8 on, these fights give the rewards of perfect victories";
}

TEST_F(Dreamland, RefreshingTheDoorsCostsMoreUpToTheSeventhTime)
{
    raiseToLevel(30);
    give(Diamonds, 10000);
    for (int refresh = 1; refresh <= 9; ++refresh) {
        const double before = player.amountOf(Diamonds);
        const Value doors = ask(CLI_HUANJING_SHUAXIN)["HuanJing"]["id"];
        // The price rows run from 1 to 7, so the eighth and ninth refreshes cost as much as the
        // seventh.
        EXPECT_EQ(player.amountOf(Diamonds), before - priceIn("dreamland_refresh", std::min(refresh, 7)));
        // A refresh never puts two dreams of the same kind behind the doors.
        EXPECT_NE(player.row("dreamland_level", doors[0])["dreamlandid"],
            player.row("dreamland_level", doors[1])["dreamlandid"]);
    }
    time.advance(86400);
    bringUpToDate(player);
    EXPECT_EQ(ask(CLI_HUANJING_SHUAXIN)["HuanJing"]["ShuaXinCount"].integer(), 1) << "the next day has the first price";
}

} // namespace server
