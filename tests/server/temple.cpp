/*
 * Tests the temple: its fights and their attempts, the buffs carried between floors, sweeps,
 * restarts and the shop. A fight takes two requests, a start that returns a flag and an end that
 * must send this flag back. The tests jump to a floor by writing the temple's record and saving
 * it, then check the replies and balances. Floors form sections of five, which decide the rewards,
 * when buffs are lost and how far a sweep goes. Several tests move the clock by a day to see the
 * limits renewed.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Temple : ServerTest {
    Temple()
    {
        raiseToLevel(60);
        bringUpToDate(player);
        saveChanges();
    }
    // The Value refers to the player's own record, not to a copy, so calling set on it changes the
    // player. setFloors depends on this.
    Value state() { return player.buff()["LongMianShenDian"]; }
    // Places the player on a floor with the given record floor and no buffs. Saving matters
    // because a refused request would undo the change.
    void setFloors(int floor, int best)
    {
        state().set("CurrLayer", floor);
        state().set("MaxLayer", best);
        state().set("SkillBuff", Value::list());
        saveChanges();
    }
    // Starts a fight and wins it. If the start is refused, its reply is returned instead, so
    // callers can check the result of either step in the same way.
    Value climb(const Value& buffs = Value::list())
    {
        const Value begun = ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", buffs}});
        return begun["result"].integer() == DONE ? ask(CLI_LMSD_END, {{"win", 1}, {"flag", begun["flag"]}}) : begun;
    }
};

TEST_F(Temple, CanBeClimbedUntilTheDaysAttemptsAreLost)
{
    const auto attempts = state()["TiaoZhanCount"].integer();
    ASSERT_GT(attempts, 0);
    const double coins = player.amountOf(DragonCoins);
    Value flag = ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", Value::list()}})["flag"];
    EXPECT_NE(ask(CLI_LMSD_END, {{"win", 1}, {"flag", "made up"}})["result"].integer(), DONE);
    // The made-up flag did not end the fight, so the real one still works.
    EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 1}, {"flag", flag}})["LMSD"]["CurrLayer"].integer(), 1);
    EXPECT_GT(player.amountOf(DragonCoins), coins);
    // The count goes down from the full number, which shows that the win above used no attempt.
    // With 3 attempts, the losses must leave 2, 1 and 0.
    for (auto left = attempts; left > 0; --left) {
        flag = ask(CLI_LMSD_START, {{"money", 1}})["flag"]; // `money` 1 buys an attempt only if no free one is left
        EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 0}, {"flag", flag}})["LMSD"]["TiaoZhanCount"].integer(), left - 1);
    }
    EXPECT_NE(ask(CLI_LMSD_START, {{"money", 0}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", Value::list({7})}})["result"].integer(), DONE)
        << "no floor offers this buff";
}

TEST_F(Temple, ThePriceOfMoreFightsRisesUntilTheNextDay)
{
    give(Diamonds, 1000);
    const auto pricesOfThreeFights = [this] {
        std::vector<double> prices;
        for (int fight = 0; fight < 3; ++fight) {
            // Without free attempts, each start has to buy one, and the change in diamonds is its
            // price.
            state().set("TiaoZhanCount", 0);
            saveChanges();
            const double diamonds = player.amountOf(Diamonds);
            const Value begun = ask(CLI_LMSD_START, {{"money", 1}});
            ask(CLI_LMSD_END, {{"win", 0}, {"flag", begun["flag"]}});
            prices.push_back(diamonds - player.amountOf(Diamonds));
        }
        return prices;
    };
    const auto priceOf = [this](int purchase) { return priceIn("dragonTempleBuyChance", purchase); };
    const std::vector<double> prices{priceOf(1), priceOf(2), priceOf(3)};
    EXPECT_EQ(pricesOfThreeFights(), prices);
    time.advance(86400);
    bringUpToDate(player);
    // The prices must start again at the first row; without the daily reset they would go on from
    // the fourth purchase.
    EXPECT_EQ(pricesOfThreeFights(), prices);
}

TEST_F(Temple, EachFloorGivesAnItemAndTheEndOfASectionABetterOne)
{
    const Value pools = realm.tables("dragonTemplePropGroup");
    const auto isInPool = [&](const char* pool, const Value& item) {
        // An id of 0 is rejected, so a reply without an item cannot match an empty place in the
        // pool.
        for (int at = 1; at <= 10; ++at)
            if (item["id"].id() != 0 && pools[pool][base::format("prop%d", at)] == item["id"])
                return true;
        return false;
    };
    // This climb reaches floor 1, in the section that ends at 5, and draws from pool 10005. From
    // floor 4 the climb reaches 5, the end of the section, and draws from 20005. Floor 197 belongs
    // to the section that ends at 200, hence 10200.
    EXPECT_TRUE(isInPool("10005", climb()["items"]));
    setFloors(4, 4);
    EXPECT_TRUE(isInPool("20005", climb()["items"]));
    setFloors(196, 196);
    EXPECT_TRUE(isInPool("10200", climb()["items"]));
}

TEST_F(Temple, AcceptsOnlyBuffsThatItsFloorsHaveOffered)
{
    const Value floors = realm.tables("dragonTemple");
    setFloors(2, 2);
    const Value first = floors[1]["buff1"], second = floors[2]["buff2"];
    // Three buffs after two floors are one too many, although each of them was really offered.
    EXPECT_NE(climb(Value::list({first, second, second}))["result"].integer(), DONE)
        << "each floor gives only one buff";
    EXPECT_NE(climb(Value::list({11901}))["result"].integer(), DONE) << "this buff belongs to a guard";
    // The refused climbs left the player on floor 2. This one wins floor 3, inside the section, so
    // both buffs stay.
    EXPECT_EQ(climb(Value::list({first, second}))["LMSD"]["SkillBuff"].size(), 2u);
    setFloors(4, 4);
    EXPECT_TRUE(climb(Value::list({first}))["LMSD"]["SkillBuff"].empty()) << "buffs are lost at the end of a section";
}

TEST_F(Temple, AFightThatWasNotFinishedIsLost)
{
    const auto attempts = state()["TiaoZhanCount"].integer();
    ask(CLI_LMSD_START, {{"money", 0}});
    const Value again = ask(CLI_LMSD_START, {{"money", 0}});
    // The first fight was never ended, so starting another counts it as lost.
    EXPECT_EQ(again["TiaoZhanCount"].integer(), attempts - 1);
    // Another fight begins before the result of the fight in the temple is reported.
    ask(CLI_MISSION_START, {{"id", 10101}});
    EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 0}, {"flag", again["flag"]}})["LMSD"]["TiaoZhanCount"].integer(), attempts - 2);
    // The flag was used up by the first report, so one fight cannot cost two attempts.
    EXPECT_NE(ask(CLI_LMSD_END, {{"win", 0}, {"flag", again["flag"]}})["result"].integer(), DONE);

    const Value late = ask(CLI_LMSD_START, {{"money", 0}});
    time.advance(86400);
    // The player is not brought up to date here, so the request itself must notice the new day
    // before it counts the loss.
    EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 0}, {"flag", late["flag"]}})["LMSD"]["TiaoZhanCount"].integer(), attempts)
        << "a fight from yesterday does not cost an attempt of today";
}

TEST_F(Temple, ASweepTakesTimeAndEndsAtTheLastWholeSection)
{
    EXPECT_NE(ask(CLI_LMSD_SAODANG_START, {})["result"].integer(), DONE) << "the player has not climbed any floor yet";
    setFloors(1, 13);
    const double now = player.clock.now(), until = ask(CLI_LMSD_SAODANG_START, {})["time"].number();
    // The best floor is 13, so the sweep stops at 10, the end of the last whole section. From
    // floor 1 that is 9 floors of 30 seconds each, 270 seconds in total.
    EXPECT_NEAR(until - now, 9 * 30, 1);
    EXPECT_NE(ask(CLI_LMSD_SAODANG_END, {})["result"].integer(), DONE) << "the sweep has not ended yet";
    EXPECT_NE(climb()["result"].integer(), DONE) << "no fight is possible during a sweep";
    EXPECT_NE(ask(CLI_LMSD_CHONG_ZHI, {})["result"].integer(), DONE);
    time.advance(until - now + 1);
    const double coins = player.amountOf(DragonCoins);
    const Value swept = ask(CLI_LMSD_SAODANG_END, {});
    EXPECT_EQ(swept["LMSD"]["CurrLayer"].integer(), 10);
    EXPECT_EQ(swept["items"].size(), 9u);
    // The sweep passes floors 2 to 10. Floors 5 and 10 end a section and give 200 coins each, the
    // other seven give 40, which makes 680.
    EXPECT_EQ(player.amountOf(DragonCoins) - coins, 7 * 40 + 2 * 200);
    EXPECT_NE(ask(CLI_LMSD_SAODANG_START, {})["result"].integer(), DONE)
        << "the player is already at the highest floor for sweeps";
    EXPECT_EQ(climb()["result"].integer(), DONE) << "fights are possible again after the sweep";
}

TEST_F(Temple, ARestartIsFreeOnceAndThenCostsDiamonds)
{
    give(Diamonds, 1000);
    const double diamonds = player.amountOf(Diamonds);
    setFloors(7, 7);
    EXPECT_EQ(ask(CLI_LMSD_CHONG_ZHI, {})["LMSD"]["CurrLayer"].integer(), 0);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
    EXPECT_NE(ask(CLI_LMSD_CHONG_ZHI, {})["result"].integer(), DONE) << "the player is already at the entrance";
    // Leaves the entrance again, so that the next refusal is about the number of restarts and not
    // about the floor.
    setFloors(7, 7);
    EXPECT_NE(ask(CLI_LMSD_CHONG_ZHI, {})["result"].integer(), DONE) << "a second restart needs a VIP level";
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
    player.buff()["Vip"].set("Lev", 3);
    saveChanges();
    EXPECT_EQ(ask(CLI_LMSD_CHONG_ZHI, {})["LMSD"]["ChongZhiBuyCount"].integer(), 1);
    // The first paid restart costs the price in row 1; the free one was not counted as a purchase.
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - realm.tables("dragonTempleFloorRefresh", 1)["cost"].number());
    time.advance(86400);
    bringUpToDate(player);
    setFloors(7, 7);
    EXPECT_EQ(ask(CLI_LMSD_CHONG_ZHI, {})["LMSD"]["ChongZhiBuyCount"].integer(), 0)
        << "the first restart of the next day is free again";
}

TEST_F(Temple, TheHighestFloorOpensPagesOfTheShop)
{
    give(DragonCoins, 100000);
    const Value pages = ask(CLI_GET_LMSDSHOP_LIST, {})["LMSDShop"]["propGroup"];
    ASSERT_EQ(pages.size(), 7u);
    const auto buy = [&](int page) {
        // The request counts pages from 1 and the list from 0, so page 2 takes its item from
        // pages[1].
        const Value reply = ask(CLI_LMSDSHOP_BUY, {{"type", page}, {"idx", 1}, {"id", pages[page - 1][0]["id"]}});
        return reply["result"].integer();
    };
    EXPECT_EQ(buy(1), DONE);
    EXPECT_EQ(player.amountOf(DragonCoins), 100000 - pages[0][0]["cost"].number());
    EXPECT_NE(buy(1), DONE) << "the item is already sold";
    EXPECT_NE(buy(2), DONE);
    // The current floor is 0 and only the best floor is 5, so the page must open by the best
    // floor. The same purchase was refused just before.
    setFloors(0, 5);
    EXPECT_EQ(buy(2), DONE);
}

} // namespace server
