/*
 * Checks fights in stages from their start to the report of their result. A start returns a hash
 * and the list of enemies with their drops, and the report must name this hash to be accepted. The
 * tests then compare stars, experience, gold, chests, task counters and remaining runs in the
 * player's record with what the two replies promised. Some tests open a stage by writing its entry
 * into MissionData instead of winning the stages before it.
 */
#include "rules/commands.h"
#include "server/features/stages.h"
#include "tests/server/servertest.h"

#include <map>

namespace server {

struct Missions : ServerTest {
    // The base class is constructed first, so the player exists when this hero is added. The Value
    // stays tied to the player's hero, so tests see its current experience through it.
    Value hero = player.addHero(31001);
    Value begin(std::int64_t stage)
    {
        return ask(CLI_MISSION_START, {{"missionId", stage}, {"mercenaryList", Value::list({hero["uid"]})}});
    }
    Value end(const Value& token, int win, std::initializer_list<Value::Entry> more = {})
    {
        // The request is put together by hand because a test can add fields to the two fixed ones,
        // and a field in "more" replaces one of the same name. Each request takes a new serial
        // number from the fixture's counter.
        const Value fields = Value::record({{"hash", token}, {"win", win}});
        for (const auto& [name, value] : more)
            fields.set(name, value);
        fields.set("cmd", CLI_MISSION_END);
        fields.set("serialNum", ++serial);
        return realm.handleRequest(player, fields);
    }
    // Counts down: this is the number of runs that are left, and a victory takes one.
    double runs() { return player.buff()["ShuaBen"]["ShuaXinCount"].number(); }
};

TEST_F(Missions, AVictoryIsRewardedOnceAndToTheHeroesThatFought)
{
    const Value start = begin(10101);
    ASSERT_EQ(start["result"].integer(), DONE);
    EXPECT_EQ(start["dropList"].size(), 2u) << "there must be one entry for each enemy";
    EXPECT_NE(end(start["hash"].number() + 1, 1)["result"].integer(), DONE)
        << "the server has started no fight with this hash";

    // These are read after the report with the wrong hash, just before the real one, so the
    // differences below belong to the accepted victory alone.
    const double gold = player.role()["Gold"].number(), left = runs();
    const double experience = player.row("mission", 10101)["mainroleExp"].number();
    // One death leaves two stars. These decide how many chests the player gets for free, here the
    // first two.
    const Value reply = end(start["hash"], 1, {{"deathCount", 1}, {"overKillList", Value::list({1, 1, 7})}});
    ASSERT_EQ(reply["result"].integer(), DONE);
    EXPECT_EQ(reply["Star"].integer(), 2);
    EXPECT_GT(experience, 0);
    EXPECT_EQ(reply["roleExp"].number(), experience);
    EXPECT_EQ(player.role()["Exp"].number(), experience);
    EXPECT_TRUE(lastPush(CLI_ADD_EXP).missing()) << "no message is sent, because the client adds the experience itself";
    // The reply gives the hero's new total. "hero" shows the value after the fight, because it is
    // not a copy.
    EXPECT_EQ(reply["heroExp"][hero["uid"].view()].number(), hero["Exp"].number());
    EXPECT_EQ(runs(), left - 1);
    EXPECT_EQ(player.role()["MissionData"]["10101"]["getStarNum"].integer(), 2);
    EXPECT_TRUE(player.role()["MissionData"].has("10102")) << "the next stage opens";

    // Enemies that are defeated by far too much damage (an overkill) give extra gold, but each enemy only once. The
    // test has reported enemy 1 twice, and also enemy 7, which is not in this stage. Only enemy 1 counts, once.
    double promised = start["dropList"][0]["overKill"].number();
    // Drops can be of different kinds, but just the gold among them counts towards the sum.
    const auto count = [&promised](const Value& items) {
        for (const Value& item : items.items())
            promised += item["id"].id() == Gold ? item["count"].number() : 0;
    };
    // The gold comes from four sources: the overkill of enemy 1, the drops of all enemies, the
    // reward list of the reply and the two free chests. One that is left out or paid twice makes
    // the total differ.
    for (const Value& enemy : start["dropList"].items())
        count(enemy["dropList"]);
    count(reply["dropPropList"]);
    count(Value::list({reply["baoXiang"][0], reply["baoXiang"][1]}));
    EXPECT_EQ(player.role()["Gold"].number(), gold + promised);

    EXPECT_NE(end(start["hash"], 1)["result"].integer(), DONE) << "the victory was already reported";
    EXPECT_EQ(player.role()["Exp"].number(), experience);
    EXPECT_NE(begin(10101)["result"].integer(), DONE) << "normal stages can be won only once";
}

TEST_F(Missions, SpecialVictoriesCountForAchievements)
{
    constexpr int bossStage = 10115;
    std::map<Deed, int> deeds;
    // Counts how often each deed is reported, not the amount that comes with it.
    onDeed([&deeds](Player&, Deed deed, double, const Value&) { ++deeds[deed]; });
    // The entry for the boss stage is a changed copy of the first stage's entry. Without the
    // clone, setting the id would rename the first stage itself.
    const Value stages = player.role()["MissionData"], stage = stages["10101"].clone();
    stage.set("id", bossStage);
    stages.set(std::to_string(bossStage), stage);
    raiseToLevel(10);
    const Value start = begin(bossStage);
    ASSERT_EQ(start["result"].integer(), DONE);
    // Five minutes make the fight a long one. The report names no deaths, which makes the victory
    // clean, and a single hero is a small party.
    time.advance(300);
    ASSERT_EQ(end(start["hash"], 1)["result"].integer(), DONE);
    EXPECT_EQ(deeds[Deed::LongFight], 1);
    EXPECT_EQ(deeds[Deed::CleanVictory], 1);
    EXPECT_EQ(deeds[Deed::SmallParty], 1);
}

TEST_F(Missions, ADefeatChangesNothing)
{
    const Value start = begin(10101);
    // The copy is taken after the start, so it includes whatever starting a fight changes. It must
    // be a clone, since a mere handle would change with the record and always be equal to it.
    const Value before = player.record.clone();
    EXPECT_EQ(end(start["hash"], 2, {{"killEnemyList", Value::list({1})}})["result"].integer(), DONE);
    EXPECT_EQ(player.record, before);
}

TEST_F(Missions, OnlyOpenStagesCanBeStarted)
{
    EXPECT_NE(begin(10102)["result"].integer(), DONE) << "the stage before it has not been won";
    EXPECT_NE(begin(510101)["result"].integer(), DONE);
    const auto beginWith = [this](const Value& heroes) {
        return ask(CLI_MISSION_START, {{"missionId", 10101}, {"mercenaryList", heroes}})["result"].integer();
    };
    EXPECT_NE(beginWith(Value::list({"100000001"})), DONE) << "the hero belongs to another player";
    EXPECT_NE(beginWith(Value::list({hero["uid"], hero["uid"]})), DONE);
    // This has to come last. Without runs, the starts above would be refused for this reason and
    // would no longer test their own.
    player.buff()["ShuaBen"].set("ShuaXinCount", 0);
    EXPECT_NE(begin(10101)["result"].integer(), DONE) << "the player has no runs left";
}

TEST_F(Missions, MoreChestsAfterAVictoryCostDiamonds)
{
    // A victory without deaths opens three of the four chests for free. One is left to buy, at the
    // first price, and after that any further purchase must fail.
    const Value start = begin(10101), chests = end(start["hash"], 1)["baoXiang"];
    const double diamonds = player.role()["KeJin"].number(), price = player.tables.rule("pveOpenBoxCost_1");
    EXPECT_NE(ask(CLI_MISSION_BAOXIANG, {{"id", 53}})["result"].integer(), DONE);
    EXPECT_EQ(ask(CLI_MISSION_BAOXIANG, {{"id", chests[3]["id"]}})["KeJin"].number(), price);
    EXPECT_EQ(player.role()["KeJin"].number(), diamonds - price);
    EXPECT_NE(ask(CLI_MISSION_BAOXIANG, {{"id", chests[3]["id"]}})["result"].integer(), DONE) << "all chests are open";
}

TEST_F(Missions, NoRewardIsInMoreThanTwoOfTheFourChests)
{
    // The draw is random, so it is repeated 100 times, with 1, 2 and 3 stars in turn. The check
    // stops at the third chest with the same id.
    for (int victory = 0; victory < 100; ++victory) {
        const Value chests = drawVictoryChests(player, player.row("mission", 10101), 1 + victory % 3);
        ASSERT_EQ(chests.size(), 4u);
        std::map<std::int64_t, int> times;
        for (const Value& chest : chests.items())
            ASSERT_LE(++times[chest["id"].id()], 2);
    }
}

TEST_F(Missions, KillsCountForTheTaskOfTheFight)
{
    const Value tasks = realm.tables("zhuxiantask");
    std::int64_t task = 0, stage = 0;
    // Takes the first task of type 0 that asks for kills, together with its stage, so the test
    // does not depend on a certain id in the table.
    for (const Value& row : tasks.items())
        if (task == 0 && row["type"].integer() == 0 && row["killMonster"].isRecord() && !row["killMonster"].empty())
            task = row["id"].id(), stage = row["xiaoGuan"].id();
    ASSERT_NE(task, 0);
    player.role()["MissionData"].set(std::to_string(stage),
        Value::record({{"id", stage}, {"getStarNum", 0}, {"count", 0}}));
    openTask(static_cast<int>(task));
    std::map<std::int64_t, double> killed;
    // The lost fight comes first and the victory second. Kills add up over both, so the counters
    // must go on from where the defeat left them.
    for (const bool wins : {false, true}) {
        const Value start = ask(CLI_MISSION_START,
            {{"missionId", stage}, {"mercenaryList", Value::list()}, {"taskId", task}, {"taskType", 1}});
        ASSERT_EQ(start["result"].integer(), DONE);
        constexpr std::size_t killedInLostFight = 2; // the position of the only killed enemy, counted from 1
        end(start["hash"], wins ? 1 : 2, {{"killEnemyList", Value::list({killedInLostFight})}});
        const Value enemies = start["dropList"];
        // Kills are reported by position but counted by kind of monster, and several positions can
        // hold the same kind.
        for (std::size_t at = 1; at <= enemies.size(); ++at)
            if (wins || at == killedInLostFight) // a victory counts as a kill of all enemies
                ++killed[enemies[at - 1]["monsterId"].id()];
        // The record holds what is still to be killed. If 3 were wanted and the defeat brought 1,
        // it would hold 2, and a victory over 2 more would bring it to 0, where it stays however
        // many follow.
        for (const auto& [monster, wanted] : tasks[task]["killMonster"].fields())
            EXPECT_EQ(player.role()["CurTaskInfo"]["TrunkTask"][task][monster].number(-1),
                std::max(0.0, wanted.number() - killed[monster.id()]));
    }
}

TEST_F(Missions, EnemiesDropTheItemsThatATaskNeeds)
{
    enum { Main = 1, task = 161, stage = 10111, wanted = 58 };
    player.role()["MissionData"].set(std::to_string(stage),
        Value::record({{"id", stage}, {"getStarNum", 0}, {"count", 0}}));
    openTask(task);
    const auto startFight = [this] {
        return ask(CLI_MISSION_START,
            {{"missionId", stage}, {"mercenaryList", Value::list()}, {"taskId", task}, {"taskType", Main}});
    };
    // Drops are random, so fights are repeated until the player has the three items. The limit of
    // 40 ends the test if they never drop.
    for (int fights = 0; player.amountOf(wanted) < 3; ++fights) {
        ASSERT_LT(fights, 40);
        const Value start = startFight();
        ASSERT_EQ(start["result"].integer(), DONE) << "a cleared stage must stay open for its task";
        ASSERT_EQ(end(start["hash"], 1)["result"].integer(), DONE);
    }
    EXPECT_EQ(startFight()["result"].integer(), REFUSED) << "the stage closes when the task has all its items";
    EXPECT_EQ(ask(CLI_TASK_FINISH, {{"taskType", Main}, {"taskId", task}})["result"].integer(), DONE);
}

} // namespace server
