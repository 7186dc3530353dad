/*
 * Tests the main and side tasks, the stories, the requests for items and the daily quests.
 * Conditions are often written straight into the player's record, such as a won stage or a won
 * quest, and a request then claims the reward. Claiming again shows whether the server remembers
 * that it was given. A refused request undoes direct changes that were not saved, so some tests
 * prepare the same state more than once. The last test plays through the task tables with real
 * fights up to level 60.
 */
#include "rules/commands.h"
#include "rules/packs.h"
#include "server/features/tasks.h"
#include "tests/server/servertest.h"

#include <set>
#include <utility>

namespace server {

struct Tasks : ServerTest {
    // Writes the record of a stage won with three stars without any fight, so counters that a real
    // fight would change stay as they are.
    void markAsWon(int stage)
    {
        player.role()
            .ensureRecord("MissionData")
            .set(std::to_string(stage), Value::record({{"missionId", stage}, {"getStarNum", 3}}));
    }
    void reach(int level) { player.addExp(player.tables("roleLevel", level)["exp"].number()); }
    // The item is the reward that the player chooses; it stays empty for tasks without a choice.
    int finish(int type, int task, const Value& item = {})
    {
        return static_cast<int>(
            ask(CLI_TASK_FINISH, {{"taskType", type}, {"taskId", task}, {"itemId", item}})["result"].integer());
    }
};

TEST_F(Tasks, AFinishedTaskIsRewardedOnce)
{
    enum { Main = 1, firstStage = 10101, itsTask = 3, killTask = 151, potion = 1311001 };
    markAsWon(firstStage);
    EXPECT_EQ(finish(Main, itsTask), REFUSED) << "earlier tasks are not finished";
    // The task is now open, but the next line removes its won stage. The refusal after that is
    // therefore about the stage and no longer about earlier tasks.
    openTask(itsTask);
    player.role()["MissionData"].remove("10101");
    EXPECT_EQ(finish(Main, itsTask), REFUSED);
    markAsWon(firstStage);
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(finish(Main, itsTask), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + 1200);
    EXPECT_EQ(player.amountOf(potion), 1);
    EXPECT_EQ(finish(Main, itsTask), REFUSED);
    // The tasks in this file have type 1 or 2, so an unknown type must be refused, even with a
    // valid task id.
    EXPECT_EQ(finish(7, itsTask), REFUSED);

    // Some tasks require that the player defeats a number of enemies. For such a task, winning the stage is not enough.
    openTask(killTask);
    for (const auto& [remaining, result] : {std::pair(1, REFUSED), std::pair(0, DONE)}) {
        // The stage and the counter are written in each pass, because the refusal in the first
        // pass undoes unsaved changes.
        markAsWon(10109);
        // The counter holds how many enemies are still to be defeated: 1 blocks the task and 0
        // lets it finish.
        player.role().ensureRecord("CurTaskInfo").ensureRecord("TrunkTask").ensureRecord(std::to_string(killTask))
            .set("10011", remaining);
        EXPECT_EQ(finish(Main, killTask), result);
    }
}

TEST_F(Tasks, AStoryGivesItsPackOnce)
{
    enum { firstFriend = 44, potion = 1311002, ticket = 1332001 };
    openTask(firstFriend);
    const double price = priceIn("recommend", packs::ticketPackOffer);
    player.give(ticket, 2 * price);
    // The story can be reported twice and succeeds both times, but the second report must change
    // nothing. Of 2 * price tickets one price is left after either pass; a second pack would leave
    // 0 tickets and 2 potions.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(ask(CLI_TASK_JUQING_OK, {{"taskType", 1}, {"taskId", firstFriend}})["result"].integer(), DONE);
        EXPECT_EQ(player.amountOf(potion), 1);
        EXPECT_EQ(player.amountOf(ticket), price) << "the pack costs tickets, as in the shop";
        EXPECT_EQ(player.role()["MercenaryData"].size(), 1);
    }
}

TEST_F(Tasks, TheLessonAboutBondsGivesShardsOnlyOfMissingHeroes)
{
    constexpr int lesson = 160, ownHero = 31001, ownShards = 1210401, missingShards = 1210441;
    openTask(lesson);
    player.addHero(ownHero);
    // Saves the new hero, so that the request finds it and leaves out its shards.
    saveChanges();
    EXPECT_EQ(ask(CLI_TASK_JUQING_OK, {{"taskType", 1}, {"taskId", lesson}})["result"].integer(), DONE);
    // The gift for a missing hero is as many shards as the book asks for to summon it.
    EXPECT_EQ(player.amountOf(missingShards), priceIn("newsummonbook", 5, "herofragmentnum"));
    EXPECT_EQ(player.amountOf(ownShards), 0);
}

TEST_F(Tasks, ARequestTakesItsItemsAndGivesTheChosenReward)
{
    enum { Side = 2, request = 60050, salt = 3, ticket = 1332001, potion = 1311002 };
    EXPECT_EQ(finish(Side, request, ticket), REFUSED); // the player's level is too low
    reach(30);
    player.give(salt, 6);
    EXPECT_EQ(finish(Side, request), REFUSED);
    player.give(salt, 6);
    EXPECT_EQ(finish(Side, request, salt), REFUSED); // the player can't choose salt as the reward
    // The refusals undid the unsaved experience and salt, so both are given again. The request
    // takes 5 of these 6 and leaves 1; salt kept from the earlier gifts would make the rest
    // larger.
    reach(30);
    player.give(salt, 6);
    EXPECT_EQ(finish(Side, request, ticket), DONE);
    EXPECT_EQ(player.amountOf(salt), 1);
    EXPECT_EQ(player.amountOf(ticket), 1);
    EXPECT_EQ(player.amountOf(potion), 0);
}

TEST_F(Tasks, DailyQuestsAreChosenAtRandomAndRewardedOneByOne)
{
    // The field decides what is claimed: taskId takes the reward of the current quest, while count
    // finishes several quests at once.
    const auto claim = [this](const char* field, int value) { return ask(CLI_NEW_DALIY_TASK_LINGQU, {{field, value}}); };
    EXPECT_EQ(ask(CLI_GET_NEW_DALIY_TASK)["result"].integer(), REFUSED) << "the player has no heroes yet";
    player.addHero(31001);
    // The clone keeps the quest as it was offered, so its id can still be compared after the claim
    // has changed the player's record.
    const Value quest = ask(CLI_GET_NEW_DALIY_TASK)["NewDaliyTask"].clone();
    EXPECT_EQ(quest["Count"].integer(), 1);
    // The player has gained no experience in this test, so the quest must already be allowed at
    // level 1.
    EXPECT_LE(player.tables("newDaliyTask", quest["id"])["lowestLvl"].integer(), 1);
    EXPECT_EQ(ask(CLI_GET_NEW_DALIY_TASK)["result"].integer(), REFUSED); // only one quest at a time
    EXPECT_EQ(claim("taskId", 0)["result"].integer(), REFUSED);          // the quest has not been won
    EXPECT_EQ(claim("count", 1)["result"].integer(), REFUSED);           // finishing quests at once needs a VIP level
    // Marks the quest as won without a fight.
    player.buff()["NewDaliyTask"].set("State", 1);
    const Value paid = claim("taskId", 0);
    EXPECT_EQ(paid["list"][0].id(), quest["id"].id());
    EXPECT_EQ(claim("taskId", 0)["result"].integer(), REFUSED);
}

TEST_F(Tasks, ADayHasNoQuestTwice)
{
    player.addHero(31001);
    reach(42);
    std::set<std::int64_t> questIds;
    for (int quests = 5; quests > 0; --quests) {
        // The insertion reports false when the id is already in the set, so a repeated quest fails
        // at once. Each quest is marked as won and claimed before the next is requested, because
        // only one can be open at a time.
        EXPECT_TRUE(questIds.insert(ask(CLI_GET_NEW_DALIY_TASK)["NewDaliyTask"]["id"].id()).second);
        player.buff()["NewDaliyTask"].set("State", 1);
        ask(CLI_NEW_DALIY_TASK_LINGQU, {{"taskId", 0}});
    }
}

TEST_F(Tasks, EachDayHasItsOwnOrderOfQuests)
{
    player.addHero(31001);
    reach(60); // only five quests fit this level, as many as a day has
    std::set<std::vector<std::int64_t>> orders;
    for (int days = 4; days > 0; --days) {
        time.advance(24 * 3600);
        bringUpToDate(player);
        std::vector<std::int64_t> questIds;
        for (int quests = 5; quests > 0; --quests) {
            questIds.push_back(ask(CLI_GET_NEW_DALIY_TASK)["NewDaliyTask"]["id"].id());
            player.buff()["NewDaliyTask"].set("State", 1);
            ask(CLI_NEW_DALIY_TASK_LINGQU, {{"taskId", 0}});
        }
        // All days have the same five quests, so only their order can differ, and five quests have
        // 120 orders. The set keeps equal orders once, and the test fails only if all four days
        // agree.
        orders.insert(questIds);
    }
    EXPECT_GT(orders.size(), 1u);
}

TEST_F(Tasks, VipPlayersCanFinishAllDailyQuestsAtOnce)
{
    player.addHero(31001);
    constexpr int vip = 5; // this VIP level allows seven quests a day
    const auto claim = [this](int count) { return ask(CLI_NEW_DALIY_TASK_LINGQU, {{"count", count}}); };
    player.buff().ensureRecord("Vip").set("Lev", vip);
    ask(CLI_GET_NEW_DALIY_TASK);
    EXPECT_EQ(claim(8)["result"].integer(), REFUSED); // a day has only seven quests at this VIP level
    player.buff().ensureRecord("Vip").set("Lev", vip);
    player.give(Diamonds, 1000);
    const double diamonds = player.amountOf(Diamonds);
    const Value done = claim(7);
    EXPECT_EQ(done["result"].integer(), DONE);
    EXPECT_EQ(done["list"].size(), 7u);
    constexpr int reward = 10; // diamonds for each quest
    // Each quest costs the price from the rules and returns 10 diamonds. With a price of 30, seven
    // quests would lower the balance by 7 * (30 - 10) = 140.
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - 7 * (player.tables.rule("newDaliyTaskCost") - reward));
    EXPECT_EQ(ask(CLI_GET_NEW_DALIY_TASK)["result"].integer(), REFUSED);
    time.advance(86400);
    bringUpToDate(player);
    EXPECT_EQ(ask(CLI_GET_NEW_DALIY_TASK)["result"].integer(), DONE) << "the next day has new quests";
}

// Finishes each task as soon as the player's level opens it: by fights, by stories or by giving items.
TEST_F(Tasks, AllTasksCanBeFinishedAndAreRewardedOnce)
{
    // Plays a stage through the same two requests as a client and reports a win. The hash from the
    // start goes back with the end, and the items collected are exactly those the task asks for.
    // An empty task gives a plain fight without items.
    const auto fight = [this](const Value& stage, int type, const Value& task) {
        // Both counters begin each fight at 9, so the many fights of this test do not depend on
        // how many came before.
        player.buff()["ShuaBen"].set("ShuaXinCount", 9);
        player.buff()["ShuaBen"].set("JingYingCount", 9);
        saveChanges();
        const Value start = ask(CLI_MISSION_START,
            {{"missionId", stage}, {"mercenaryList", Value::list()}, {"taskType", type}, {"taskId", task["id"]}});
        const Value found = Value::list();
        for (const auto& [item, count] : task["caiJiItems"].fields())
            found.push(Value::record({{"id", Value(item).id()}, {"count", count}}));
        const Value end = ask(CLI_MISSION_END, {{"hash", start["hash"]}, {"win", 1}, {"collectItems", found}});
        return end["result"].integer() == DONE;
    };
    // Meets the condition of a task by its type: a story is reported and a request gets its items.
    // Any stage that the task names is then won as well, unless the task already counts as done.
    const auto fulfil = [&](int type, const Value& task) {
        enum { Story = 4, Request };
        const auto stage = task["xiaoGuan"].id();
        if (task["type"].integer() == Story)
            ask(CLI_TASK_JUQING_OK, {{"taskType", type}, {"taskId", task["id"]}});
        else if (task["type"].integer() == Request)
            for (const auto& [item, count] : task["needItems"].fields())
                give(Value(item).id(), count.number());
        // Wins the missing earlier stages of the same chapter first. For stage 10109 the division
        // gives 10100, so the loop runs from 10101 to 10108. A task without a stage has 0 here,
        // and the loop does not run.
        for (auto earlier = stage / 100 * 100 + 1; earlier < stage; ++earlier)
            if (player.role()["MissionData"][earlier]["getStarNum"].integer() < 1)
                fight(earlier, 0, {});
        if (stage != 0 && !isDone(player, type == 1, task))
            fight(stage, type, task);
    };
    for (int level = 1; level <= 60; ++level) {
        // Rewards can lift the player above the level of the loop, so the higher of the two is
        // used and the level is never lowered.
        ServerTest::raiseToLevel(std::max(level, static_cast<int>(player.level())));
        // Reads the flag and clears it in one step. A finished task sets it again, because it can
        // open others that this pass has already gone by; the loop ends after a pass that finishes
        // nothing.
        for (bool more = true; std::exchange(more, false);)
            for (const int type : {1, 2})
                for (const Value& task : player.tables(type == 1 ? "zhuxiantask" : "zhixiantask").items())
                    if (isOpenTask(player, type == 1, task)) {
                        fulfil(type, task);
                        // When the player may choose the reward, the one with the first id is
                        // taken. Otherwise the choice stays empty.
                        const Value choice = task["keXuan"].integer() == 1 ? task["jiangLiItems"].keysById()[0].id()
                                                                           : Value();
                        ASSERT_EQ(finish(type, static_cast<int>(task["id"].id()), choice), DONE)
                            << task["name"].text() << " cannot be finished at level " << level
                            << "; compare its `limitLev` with the `unLockLevel` of the feature that it needs";
                        EXPECT_EQ(finish(type, static_cast<int>(task["id"].id()), choice), REFUSED);
                        more = true;
                    }
    }
}

} // namespace server
