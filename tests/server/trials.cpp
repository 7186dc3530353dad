/*
 * Checks the trials against the server's rules: how difficulties open, what a harvest of a won
 * trial gives and what it costs to end one at once. Requests go through ask(), and the results are
 * read from the replies, the player's records and the tables. A fight is begin() followed by
 * win(), which sends back the hash of the start reply. A harvest is harvest() followed by
 * CLI_SHILIAN_END once its time has passed.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Trials : ServerTest {
    Trials()
    {
        raiseToLevel(30);
        pushes = Value::list();
    }
    Value state() { return player.buff()["ShiLian"]; }
    Value trial(int id = 1) { return player.row("Trial", id); }
    // The difficulty selects the column of the trial's row that holds the stage, so begin(2) reads
    // mission2.
    Value begin(int difficulty, int id = 1)
    {
        const Value stage = trial(id)[base::format("mission%d", difficulty)];
        return ask(CLI_MISSION_START, {{"missionId", stage}, {"shiLian", id}, {"mercenaryList", Value::list()}});
    }
    // The number of fallen heroes decides the stars: in these tests none gives three stars and one
    // gives two.
    Value win(const Value& start, int fallen = 0)
    {
        return ask(CLI_MISSION_END, {{"hash", start["hash"]}, {"win", 1}, {"deathCount", fallen}});
    }
    Value harvest(int runs, int difficulty = 1)
    {
        return ask(CLI_SHILIAN_START, {{"id", 1}, {"nandu", difficulty}, {"type", runs}});
    }
    double cost() { return player.tables.rule("expedition_cost"); }
};

TEST_F(Trials, ADifficultyOpensWithThreeStarsInTheOneBefore)
{
    player.addHero(31001).set("QualityLv", 2);
    saveChanges();
    EXPECT_NE(begin(2)["result"].integer(), DONE);
    win(begin(1), 1);
    EXPECT_NE(begin(2)["result"].integer(), DONE) << "two stars are not enough";
    // Read after the first victory, so the check below covers the stamina of one fight only.
    const double stamina = player.amountOf(Stamina);
    EXPECT_EQ(win(begin(1))["ShiLianData"]["MissionData"]["1"]["Star"][0].integer(), 3);
    EXPECT_EQ(player.amountOf(Stamina), stamina - 30);
    EXPECT_EQ(begin(2)["result"].integer(), DONE);
    EXPECT_NE(begin(1, 2)["result"].integer(), DONE) << "the map that opens the second trial has not been cleared";
    player.role().ensureRecord("MissionMapData").set(trial(2)["unlockMission"].toText(), Value::record({{"tongGuan", 1}}));
    saveChanges();
    EXPECT_EQ(begin(1, 2)["result"].integer(), DONE);
}

TEST_F(Trials, AHarvestGivesAsMuchAsTheSameNumberOfVictories)
{
    EXPECT_NE(harvest(1)["result"].integer(), DONE) << "the trial has not been won yet";
    // One hero falls, so this victory has two stars. The harvest below therefore reports two stars
    // and takes its items from diff1star2.
    const Value victory = win(begin(1), 1);
    const double stamina = player.amountOf(Stamina);
    // Asks for one run more than the stamina pays for. With 100 stamina and a cost of 30, the cast
    // cuts 3.33 to 3, and 4 runs would need 120.
    EXPECT_NE(harvest(static_cast<int>(stamina / cost()) + 1)["result"].integer(), DONE);
    const Value start = harvest(2);
    ASSERT_EQ(start["result"].integer(), DONE);
    EXPECT_EQ(start["TiaoZhanCount"].number(), stamina - 2 * cost());
    // Each run takes 30 minutes, so two runs end after 3600 seconds.
    EXPECT_NEAR(start["Time"].number() - player.clock.now(), 2 * 30 * 60, 1);
    EXPECT_NE(harvest(1)["result"].integer(), DONE) << "the heroes are already on a harvest";
    EXPECT_NE(begin(1)["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_SHILIAN_END, {{"win", 1}})["result"].integer(), DONE) << "the harvest has not ended yet";
    EXPECT_EQ(ask(CLI_SHILIAN_END)["clear"].integer(), 1);
    EXPECT_EQ(state()["Type"].integer(), 2) << "a request that gives up a fight does not end a harvest";

    time.advance(2 * 30 * 60);
    const Value row = player.row("saodang", trial()["diff1star2"]);
    const double before = player.amountOf(row["prop2ID"]);
    const Value end = ask(CLI_SHILIAN_END, {{"win", 1}});
    ASSERT_EQ(end["result"].integer(), DONE);
    EXPECT_EQ(end["star"].integer(), 2);
    EXPECT_EQ(end["props"][1]["count"].number(), 2 * row["prop2count"].number());
    EXPECT_EQ(player.amountOf(row["prop2ID"]), before + 2 * row["prop2count"].number());
    EXPECT_EQ(end["exp"].number(), 2 * victory["roleExp"].number());
    // Each item of the victory must appear in the harvest as a whole record with its count
    // doubled, because there were two runs.
    for (const Value& item : victory["dropPropList"].items())
        EXPECT_GE(end["props"].indexOf(Value::record({{"id", item["id"]}, {"count", 2 * item["count"].number()}})), 0)
            << item["id"].toText();
    EXPECT_EQ(end["ShiLian"]["Time"].number(), 0);
    EXPECT_NE(ask(CLI_SHILIAN_END, {{"win", 1}})["result"].integer(), DONE) << "a harvest is rewarded only once";
}

TEST_F(Trials, EndingAHarvestAtOnceCostsDiamondsByTheMinute)
{
    give(Diamonds, 1000);
    EXPECT_NE(ask(CLI_SHILIAN_JIASU)["result"].integer(), DONE) << "there is no harvest";
    win(begin(1));
    const double pricePerMinute = player.tables.rule("Timekezuan");
    harvest(1);
    // Leaves 61 seconds of the harvest. A minute that has begun is charged in full, so the price
    // is that of two minutes.
    time.advance(30 * 60 - 61);
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_SHILIAN_JIASU)["KeJin"].number(), 2 * pricePerMinute);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - 2 * pricePerMinute);
    EXPECT_EQ(ask(CLI_SHILIAN_END, {{"win", 1}})["result"].integer(), DONE);

    // With this value the same request succeeds but takes no diamonds.
    player.buff().set("ZhongShenCard", -1);
    saveChanges();
    harvest(1);
    const double before = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_SHILIAN_JIASU)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), before);
}

} // namespace server
