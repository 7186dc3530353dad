/*
 * Follows expeditions from the choice of a team to the claim of the reward, including healing,
 * refreshes, the forecast and help from friends. The player's "RiChang" record connects the steps:
 * a task waits in "WaitList", and its state while running is found in "CurrRun" under its ID.
 * Tests call board() before taskFor(), which adds to that list, then send a team, move the clock
 * and claim. To reach rare states quickly, some tests write into the record directly.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

#include "server/strength.h"

#include <cmath>

namespace server {

struct Expeditions : ServerTest {
    Expeditions()
    {
        // Gives the experience that the table lists for level 40, and then six trained heroes. The
        // tests name them by their index in heroes, from 0 to 5.
        player.addExp(player.tables("roleLevel", 40)["exp"].number());
        for (int hero = 31001; hero <= 31006; ++hero) {
            heroes.push_back(player.addHero(hero)["uid"]);
            player.addHeroExp(heroes.back().view(), 30000);
        }
    }
    Value board() { return ask(CLI_GET_RICHANG_LIST)["RiChang"]; }
    // Adds an expedition of level 1 for this number of heroes to the list from which the player can choose, and returns
    // it.
    Value taskFor(int count)
    {
        // Refers to the player's own list, so the push below makes the task available to the next
        // request. Tasks that already wait or run are skipped, so calling this twice returns two
        // different tasks. The result is empty if none is left.
        const Value waiting = player.buff()["RiChang"]["WaitList"];
        for (const Value& task : player.tables("dailytask").items())
            if (task["heroNum"].integer() == count && task["lvl"].integer() == 1 && waiting.indexOf(task["ID"]) < 0
                && !player.buff()["RiChang"]["CurrRun"].has(task["ID"].toText())) {
                waiting.push(task["ID"]);
                return task;
            }
        return {};
    }
    // The indexes are not checked for duplicates, since one test sends the same hero twice on
    // purpose.
    Value send(const Value& task, std::initializer_list<int> indexes)
    {
        const Value team = Value::list();
        for (const int hero : indexes)
            team.push(Value::record({{"uid", heroes[static_cast<std::size_t>(hero)]}}));
        return ask(CLI_RICHANG_EXEC, {{"id", task["ID"]}, {"list", team}});
    }
    // This is the live record, so tests can change the running expedition through it.
    Value run(const Value& task) { return player.buff()["RiChang"]["CurrRun"][task["ID"]]; }
    std::vector<Value> heroes;
};

TEST_F(Expeditions, HeroesStayAwayUntilTheirRewardIsClaimed)
{
    const Value first = board();
    EXPECT_EQ(first["WaitList"].size(), 12u);
    EXPECT_EQ(first["FreeCount"].integer(), 1);
    const Value task = taskFor(2), other = taskFor(1);
    EXPECT_EQ(send(task, {0})["result"].integer(), REFUSED) << "this task needs two heroes";
    const Value again = taskFor(2), more = taskFor(1);
    // One hero listed twice doesn't count as two heroes.
    EXPECT_EQ(send(again, {1, 1})["result"].integer(), REFUSED);

    const Value ready = taskFor(2), second = taskFor(1);
    ASSERT_EQ(send(ready, {0, 1})["result"].integer(), DONE);
    // 0 means that the team has not been healed yet.
    EXPECT_EQ(run(ready)["LastAddHpTime"].integer(), 0);
    EXPECT_EQ(send(second, {1})["result"].integer(), REFUSED) << "this hero is on an expedition";
    EXPECT_EQ(ask(CLI_RICHANG_LINGQU, {{"id", ready["ID"]}})["result"].integer(), REFUSED)
        << "the expedition has not ended yet";

    // The player is offline for a day. Meanwhile, the expedition ends, and at midnight the player gets a new list of
    // expeditions. The heroes stay busy until the reward is claimed.
    time.advance(24 * 3600);
    bringUpToDate(player);
    const Value boardNextDay = board();
    EXPECT_EQ(boardNextDay["WaitList"].size(), 12u);
    EXPECT_EQ(boardNextDay["CurrRun"][ready["ID"]]["Star"].integer(), 3) << "these heroes easily win a task of level 1";
    const Value next = taskFor(1);
    // The expedition is over, but hero 1 stays busy because the reward has not been claimed.
    EXPECT_EQ(send(next, {1})["result"].integer(), REFUSED);
    const double exp = player.hero(heroes[0])["Exp"].number(), gold = player.amountOf(Gold);
    const Value reply = ask(CLI_RICHANG_LINGQU, {{"id", ready["ID"]}});
    EXPECT_EQ(reply["MercenaryList"].size(), 2u);
    EXPECT_EQ(player.hero(heroes[0])["Exp"].number(), exp + ready["rewardExp"].number());
    EXPECT_GT(player.amountOf(Gold), gold);
    // Taken after the first claim, to show that a repeated claim is refused and pays nothing.
    const double goldAfterClaim = player.amountOf(Gold);
    EXPECT_EQ(ask(CLI_RICHANG_LINGQU, {{"id", ready["ID"]}})["result"].integer(), REFUSED);
    EXPECT_EQ(player.amountOf(Gold), goldAfterClaim);
    // The same hero who was refused above is free again after the claim.
    EXPECT_EQ(send(taskFor(1), {1})["result"].integer(), DONE);
}

TEST_F(Expeditions, HeroesComeBackAlsoAfterTheClockWasAhead)
{
    // The expedition starts while the clock is 400 days ahead, so its saved times lie far in the
    // future once the clock is set back.
    time.setWall(1'766'400'000 + 400 * 86400.0);
    board();
    const Value task = taskFor(1);
    ASSERT_EQ(send(task, {0})["result"].integer(), DONE);
    // Leaves five runs, so that there is room for the runs that come back with time.
    player.tryPay(DungeonRuns, player.amountOf(DungeonRuns) - 5);
    const double left = player.amountOf(DungeonRuns);
    saveChanges();
    time.setWall(1'766'400'000);
    // After a new login, one ordinary day must be enough for runs to return and for the expedition
    // to end, instead of 400 days of waiting.
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    time.advance(86400);
    EXPECT_GT(player.amountOf(DungeonRuns), left);
    EXPECT_EQ(ask(CLI_RICHANG_LINGQU, {{"id", task["ID"]}})["result"].integer(), DONE);
}

TEST_F(Expeditions, RefreshesCostMoreEachTimeAfterTheFreeOne)
{
    board();
    const double first = priceIn("dailytaskrefreshcost"), second = priceIn("dailytaskrefreshcost", 2);
    // Sets the balance to exactly the first two prices, whatever the player had before.
    give(Diamonds, first + second - player.amountOf(Diamonds));
    // Forgets earlier messages, so that the check below sees only those caused by the refreshes.
    pushes.clear();
    // These are the balances after each refresh: the free one leaves both prices, the next leaves
    // the second price, and the third leaves nothing.
    for (const double left : {first + second, second, 0.0}) {
        EXPECT_EQ(ask(CLI_SHUAXIN_RICHANG)["result"].integer(), DONE);
        EXPECT_EQ(player.amountOf(Diamonds), left);
    }
    EXPECT_EQ(ask(CLI_SHUAXIN_RICHANG)["result"].integer(), REFUSED) << "the player can't pay for another refresh";
    // Three refreshes were made, but the free one is not counted.
    EXPECT_EQ(board()["Count"].integer(), 2);
    EXPECT_TRUE(lastPush(CLI_CHANGE_KEJIN).missing())
        << "no message is sent, because the client subtracts the diamonds itself";
    time.advance(86400);
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(board()["Count"].integer(), 0) << "the next day has the first price";
    const double left = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_SHUAXIN_RICHANG)["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), left) << "the first refresh of each day is free";
}

TEST_F(Expeditions, AfterALostFightOnlyStandingHeroesCanBeHealed)
{
    board();
    const Value task = taskFor(2);
    ASSERT_EQ(send(task, {0, 1})["result"].integer(), DONE);
    // Money 0 asks for the free healing, 1 for a paid one.
    const auto heal = [&](int money) {
        return ask(CLI_RICHANG_ADD_HP, {{"id", task["ID"]}, {"money", money}})["result"].integer();
    };
    EXPECT_EQ(heal(0), REFUSED) << "no hero is hurt";
    // Makes the team lose, and the step below moves the clock just past one interval of the
    // expedition.
    run(task).set("loss", 1);
    time.advance(run(task)["timeSpace"].number() + 1);
    const Value checked = ask(CLI_CHECK_RICHANG, {{"id", task["ID"]}});
    // Adds up the health of both heroes.
    const auto health = [&] {
        return run(task)["MercenaryList"][0]["hp"].integer() + run(task)["MercenaryList"][1]["hp"].integer();
    };
    EXPECT_EQ(health(), 4);
    EXPECT_EQ(checked["chengGongLv"].integer(), 0);
    EXPECT_EQ(heal(0), DONE);
    // The healing raises the sum from 4 to 6.
    EXPECT_EQ(health(), 6);
    // Hurts the hero again, so that the refusal comes from the waiting time and not from full
    // health.
    run(task)["MercenaryList"][0].set("hp", 2);
    EXPECT_EQ(heal(1), REFUSED) << "the heroes can't be healed again so soon";
    run(task)["MercenaryList"][0].set("hp", 2);
    // Places the last healing so that 0.9 seconds of the waiting time are left. That is less than
    // the second by which the client may be early.
    run(task).set("LastAddHpTime", player.clock.now() - player.tables.rule("trialHealCD") + 0.9);
    const double diamonds = player.amountOf(Diamonds);
    // Gives exactly the price after the balance was noted, so paying must lead back to the noted
    // balance.
    give(Diamonds, player.tables.rule("trialHealCost"));
    EXPECT_EQ(heal(0), REFUSED) << "only one healing a day is free";
    EXPECT_EQ(heal(1), DONE) << "the client offers the healing up to a second before the time is over";
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
    time.advance(24 * 3600);
    const Value end = ask(CLI_CHECK_RICHANG, {{"id", task["ID"]}})["data"];
    EXPECT_EQ(end["Star"].integer(), 10);
    EXPECT_EQ(end["currCount"].integer(), 4) << "the expedition ended when no hero was left";
    // It is the next day, and this login resets the counter of the free healing.
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(player.buff()["RiChang"]["HealUsed"].integer(), 0) << "each day has its free healing";
}

TEST_F(Expeditions, SkillsAreAssignedSoThatTheyOvercomeMostObstacles)
{
    board();
    // Obstacle 92009 can be overcome with the skills 91009 and 91010, obstacle 92010 with 91010 and 91011.
    const Value task = Value::record({{"ID", 99999}, {"heroNum", 2}, {"enemySet", 99999}, {"baseRate", 105},
        {"skillRate", 10}, {"triRate", 5}});
    // Adds a made-up task and its enemies to the tables, so that the expected numbers don't depend
    // on the game's data.
    player.tables("dailytask").set("99999", task);
    player.tables("enemyset")
        .set("99999", Value::record({{"monster1skill", 92009}, {"monster2skill", 92010}, {"ability", 1}}));
    const Value versatile = player.addHero(31010)["uid"], specialist = player.addHero(31009)["uid"];
    const Value forecast = ask(CLI_COMPUTER_RICHANG,
        {{"id", 99999},
            {"list", Value::list({Value::record({{"uid", versatile}}), Value::record({{"uid", specialist}})})},
            {"location", Value::list({1, 2})}});
    // The first obstacle goes with the second hero and the second with the first. Assigning the
    // heroes simply in the order of the list would not give this result.
    EXPECT_EQ(forecast["KeZhi"], Value::list({2, 1}));
    // Both obstacles are overcome, so the rate is 105 + 2 * 10 + 5 = 130. It is not cut off at
    // 100.
    EXPECT_EQ(forecast["chengGongLv"].integer(), 130);
    EXPECT_EQ(forecast["full"].integer(), 1);
    // The strengths are added before rounding down: 10.6 and 10.6 give 21, while rounding each
    // first would give 20.
    EXPECT_EQ(forecast["zhanDouLi"].number(),
        std::floor(strengthOf(player, versatile) + strengthOf(player, specialist)));
}

TEST_F(Expeditions, OnlyGoodFriendsHelpAndThenNeedAPause)
{
    // The friend is a second player in the same realm, who needs a role before anyone can refer to
    // it.
    Player other(realm, realm.accounts.create("other", "secret"));
    realm.handleRequest(other,
        Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "老朋友"}, {"RoleType", 200}}));
    board();
    const Value id = other.record["UserID"];
    const auto sendFriend = [&](const Value& task) {
        const Value team = Value::list({Value::record({{"playerId", id}})});
        return ask(CLI_RICHANG_EXEC, {{"id", task["ID"]}, {"list", team}})["result"].integer();
    };
    // Replaces the whole friendship entry and returns a new task, so that its result can be passed
    // straight to sendFriend(). The tests show the limit: an affinity of 19 is refused, 20 is
    // enough.
    const auto befriend = [&](int affinity) {
        player.buff().ensureRecord("Friends").set(id.toText(),
            Value::record({{"UserID", id}, {"State", 1}, {"HaoGanDu", affinity}}));
        return taskFor(1);
    };
    EXPECT_EQ(sendFriend(taskFor(1)), REFUSED) << "the other player is not a friend";
    EXPECT_EQ(sendFriend(befriend(19)), REFUSED);
    const Value task = befriend(20);
    EXPECT_EQ(sendFriend(task), DONE);
    prepareForClient(player);
    // Nine expeditions together are already counted, so claiming this one makes ten and finishes
    // the achievement.
    player.buff()["RiChang"].ensureRecord("Together").set(id.toText(), 9);
    time.advance(24 * 3600);
    const Value reply = ask(CLI_RICHANG_LINGQU, {{"id", task["ID"]}});
    EXPECT_EQ(player.buff()["ChengJiu"]["5103003"]["Finish"].integer(), 1)
        << "this was the tenth expedition with the same friend";
    // The list holds the time at which each friend's pause ends, which must lie in the future.
    EXPECT_GT(reply["LengQuList"][id.toText()].number(), player.clock.now());
    // The affinity is still 20, which was enough before, so only the pause can be the reason for
    // this refusal.
    EXPECT_EQ(sendFriend(befriend(20)), REFUSED) << "the friend needs a pause after an expedition";
}

} // namespace server
