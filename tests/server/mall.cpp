/*
 * Checks what players can buy or claim: goods of the market, VIP gifts, card rewards, limited
 * offers, the goblin's stalls, the golden hand and the dwarf's trips. The tests follow one
 * pattern: note the amounts the player has, send requests, and compare the difference with prices
 * from the rule tables. Limits are tested from both sides, with a request that must be refused and
 * one that must succeed. Where a test writes to the player's data directly, it saves before the
 * next request, and passSeconds does the same after moving the clock.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

using namespace server;

struct Mall : ServerTest {
    // A Value is a handle to shared data, so the goods are cloned. Otherwise a list kept by a test
    // could change along with the player's market, and a comparison of old and new goods would
    // prove nothing.
    Value market() { return ask(CLI_GET_HEISHI_LIST)["heiShi"].clone(); }
    Value refreshMarket() { return ask(CLI_HEISHI_SHUAXIN, {{"type", 1}}); }
    // Moving the clock alone does not change the player. bringUpToDate applies what has become
    // due, such as new goods or a new day, and the result is then saved.
    void passSeconds(double seconds)
    {
        time.advance(seconds);
        bringUpToDate(player);
        saveChanges();
    }
};

TEST_F(Mall, MarketGoodsChangeAtFixedHoursAndOnRequest)
{
    const Value first = market();
    ASSERT_EQ(first["propGroup"].size(), 8U);
    // Neighbouring places must differ, but the same item may appear again further on.
    for (std::size_t at = 1; at < 8; ++at)
        EXPECT_NE(first["propGroup"][at]["id"], first["propGroup"][at - 1]["id"]);
    // The tests start at 18:40. The two times on either side of 21:00 show that the goods change
    // at that hour and not a fixed time after they were drawn.
    passSeconds(2 * 3600); // now it is 20:40
    EXPECT_EQ(market()["propGroup"], first["propGroup"]);
    passSeconds(1800); // now it is 21:10
    const Value evening = market();
    EXPECT_NE(evening["propGroup"], first["propGroup"]);

    // The player can refresh the market's goods once for free. Each further time costs a refresh card. Players without
    // such a card pay diamonds, and the price rises each time.
    constexpr int card = 68;
    give(card, 1);
    // These are running totals, as the steps below compare them with everything spent since
    // "before": "three" is the sum of the first three prices.
    const double before = player.amountOf(Diamonds), one = priceIn("blackmarketrefresh"),
                 two = one + priceIn("blackmarketrefresh", 2), three = two + priceIn("blackmarketrefresh", 3);
    // Each row holds the state after one more refresh. The free one leaves the counter at 0. The
    // one paid with a card raises it to 1, yet the next still costs the first price.
    const struct {
        double cards, spent, refreshes;
    } steps[] = {{1, 0, 0}, {0, 0, 1}, {0, one, 2}, {0, two, 3}, {0, three, 4}};
    for (const auto& [cards, spent, refreshes] : steps) {
        EXPECT_EQ(refreshMarket()["result"].integer(), DONE);
        EXPECT_EQ(player.amountOf(card), cards);
        EXPECT_EQ(before - player.amountOf(Diamonds), spent);
        EXPECT_EQ(player.buff()["heiShi"]["ShuaXinCount"].number(), refreshes);
    }
    passSeconds(7200);
    EXPECT_EQ(market()["FreeShuaXinCount"].number(), 0) << "the free refresh is available again";
    give(Diamonds, 10000);
    // The loop runs into the daily limit on purpose. Its number of attempts must stay above the
    // limit in the VIP table, or the check of the counter below fails.
    for (int times = 0; times < 20; ++times)
        refreshMarket();
    EXPECT_EQ(player.buff()["heiShi"]["ShuaXinCount"].number(), player.vip("storeDailyMaxRefresh"));
    EXPECT_EQ(refreshMarket()["result"].integer(), REFUSED);
    passSeconds(86400);
    // The reply states the price paid, first 0 for the free refresh and then the first price. The
    // default of -1 keeps a missing field from passing as a free refresh.
    for (const double price : {0.0, one})
        EXPECT_EQ(refreshMarket()["KeJin"].number(-1), price) << "the next day begins with the first prices";
}

TEST_F(Mall, EachMarketItemIsSoldOnceForItsPrice)
{
    const Value goods = market()["propGroup"];
    // The player gets plenty of each currency, so that a refusal below cannot come from a lack of
    // money.
    give(Gold, 1e6), give(Diamonds, 1e4), give(Dust, 1e5);
    for (int place = 1; place <= 8; ++place) {
        const Value item = goods[place - 1];
        const double moneyBefore = player.amountOf(item["costType"]), countBefore = player.amountOf(item["id"]);
        const auto buy = [&](const Value& id) {
            return ask(CLI_HEISHI_BUY, {{"idx", place}, {"id", id}})["result"].integer();
        };
        EXPECT_EQ(buy(999), REFUSED) << "another item is sold in this place";
        // A request may repeat what the device shows. Each of these fields is sent once with a
        // value that is too high by 1, and a single difference from the server's goods must stop
        // the purchase.
        for (const char* shown : {"count", "cost", "costType"}) {
            const Value reply = ask(CLI_HEISHI_BUY,
                {{"idx", place}, {"id", item["id"]}, {shown, item[shown].number() + 1}});
            EXPECT_EQ(reply["result"].integer(), REFUSED) << shown;
        }
        EXPECT_EQ(buy(item["id"]), DONE);
        // An item can consist of the currency it is paid with. If 30 gold were sold for 100 gold,
        // the player would end with 70 less, so the count is added back in this case.
        EXPECT_EQ(player.amountOf(item["costType"]),
            moneyBefore - item["cost"].number() + (item["costType"] == item["id"] ? item["count"].number() : 0));
        EXPECT_GE(player.amountOf(item["id"]), countBefore + (item["id"] == Value(Dust) ? 0 : item["count"].number()));
        EXPECT_EQ(buy(item["id"]), REFUSED) << "the item is already sold";
    }
}

TEST_F(Mall, TheMarketSellsNothingThatOnlyWakesAnOldGodWhoIsAwake)
{
    constexpr int feather = 174, god = 4;
    raiseToLevel(50);
    const auto offeredFeather = [this] { // returns the feather's place in the market, or a missing value
        for (const Value& item : market()["propGroup"].items())
            if (item["id"].id() == feather)
                return item;
        return Value();
    };
    // Emptying the list makes the next request draw new goods. The draw is random, so 300 attempts
    // are made. A result of true is certain, while false means that the feather did not turn up in
    // 300 draws.
    const auto isOfferedInNewGoods = [&] {
        for (int draws = 0; draws < 300; ++draws) {
            player.buff()["heiShi"].set("propGroup", Value::list());
            saveChanges();
            if (!offeredFeather().missing())
                return true;
        }
        return false;
    };
    // This must come before the god wakes up. It shows that the feather can be drawn at all,
    // without which the last check would mean nothing, and it stops at a market that offers the
    // feather, which the check for "sold out" needs.
    ASSERT_TRUE(isOfferedInNewGoods());
    give(feather, priceIn("godmain", god, "Itemnumber"));
    ASSERT_EQ(ask(CLI_GUSHEN_WAKEUP, {{"id", god}})["result"].integer(), DONE);
    // The goods that were already drawn keep their place with a count of 0. The default of -1
    // tells this apart from a feather that has vanished from the list.
    EXPECT_EQ(offeredFeather()["count"].integer(-1), 0) << "the feather must be sold out";
    EXPECT_FALSE(isOfferedInNewGoods());
}

TEST_F(Mall, VipGiftsOfEachLevelAndDayAreGivenOnce)
{
    // This is a handle to the player's own data, so setting the level here changes the player.
    const Value vip = player.buff()["Vip"];
    vip.set("Lev", 3);
    saveChanges();
    const auto claim = [this](int level) { return ask(CLI_VIP_LI_BAO, {{"Lev", level}})["result"].integer(); };
    EXPECT_EQ(claim(4), REFUSED);
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(claim(3), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + 160000);
    EXPECT_EQ(claim(3), REFUSED);
    EXPECT_EQ(claim(0), DONE);

    // The reply holds the player's new total, not the gain. After the 160000 for level 3, the gift
    // for level 0 and the daily gift add 50000 together.
    EXPECT_EQ(ask(CLI_VIP_MEI_RI)["Gold"].number(), gold + 160000 + 20000 + 30000);
    EXPECT_EQ(ask(CLI_VIP_MEI_RI)["result"].integer(), REFUSED);
    passSeconds(86400);
    EXPECT_EQ(ask(CLI_VIP_MEI_RI)["result"].integer(), DONE);
}

TEST_F(Mall, CardsGiveDiamondsOnceADayWhileTheyAreValid)
{
    enum { Lasting = 1, Month };
    const auto claim = [this](int card) { return ask(CLI_CARD_LINGQU, {{"type", card}})["result"].integer(); };
    EXPECT_EQ(claim(Lasting), REFUSED);
    EXPECT_EQ(claim(Month), REFUSED);
    // -1 marks a card without an end, whereas the monthly card holds the time at which it expires.
    player.buff().set("ZhongShenCard", -1);
    player.buff().set("MonthCard", player.clock.now() + 86400);
    saveChanges();
    const double before = player.amountOf(Diamonds);
    EXPECT_EQ(claim(Lasting), DONE);
    EXPECT_EQ(claim(Lasting), REFUSED);
    EXPECT_EQ(claim(Month), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), before + 150);
    // The extra second takes the clock past the end of the monthly card, which was set to exactly
    // one day. It is also a new day, so the lasting card pays again.
    passSeconds(86401);
    EXPECT_EQ(claim(Lasting), DONE);
    EXPECT_EQ(claim(Month), REFUSED) << "the monthly card has expired";
    // The card ends at the very moment that the jump of 365 days reaches, so it must still be
    // valid at its last second. The claim also fails if days are compared by month and day without
    // the year.
    player.buff().set("MonthCard", player.clock.now() + 365 * 86400);
    saveChanges();
    EXPECT_EQ(claim(Month), DONE);
    passSeconds(365 * 86400);
    for (const int card : {Lasting, Month})
        EXPECT_EQ(claim(card), DONE) << "the last claim was on the same date of the previous year";
}

TEST_F(Mall, APurchaseIsLimitedToTheTablesNumber)
{
    give(Diamonds, 1000);
    const double before = player.amountOf(Diamonds);
    const auto buy = [this](const Value& count) {
        return ask(CLI_REXIAO_BUY, {{"id", 2}, {"num", count}})["result"].integer();
    };
    // Zero, a negative number, a fraction, one more than the limit of 20, and a missing number.
    // None of them may use up part of the limit, because the full 20 are bought right after.
    for (const Value& count : {Value(0), Value(-3), Value(1.5), Value(21), Value()})
        EXPECT_EQ(buy(count), REFUSED) << count.toText();
    EXPECT_EQ(buy(20), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), before - 20 * priceIn("hotsale", 2));
    EXPECT_EQ(player.amountOf(1416139), 20);
}

TEST_F(Mall, TheGoblinSellsOnlyTheGoodsOfOpenStalls)
{
    raiseToLevel(60);
    // The stones pay for exactly three items. Four are therefore refused for lack of stones, and
    // three leave nothing.
    give(EvolveStones, 3 * priceIn("goblin_goods", 103, "price"));
    const auto buy = [this](int stall, int goods, const Value& count) {
        return ask(CLI_BUY_DIJING, {{"shopid", stall}, {"propid", goods}, {"num", count}})["result"].integer();
    };
    EXPECT_EQ(buy(2, 201, 1), REFUSED) << "the player has not yet won the place of this stall";
    EXPECT_EQ(buy(1, 201, 1), REFUSED) << "another stall sells this item";
    EXPECT_EQ(buy(1, 103, 4), REFUSED) << "the player has too few stones";
    EXPECT_EQ(buy(1, 103, 3), DONE);
    EXPECT_EQ(player.amountOf(EvolveStones), 0);
    EXPECT_EQ(player.amountOf(1210441), 3);
}

TEST_F(Mall, TheGoldenHandCostsAndGivesTheShownAmounts)
{
    raiseToLevel(30);
    give(Diamonds, 1000);
    const double diamonds = player.amountOf(Diamonds), gold = player.amountOf(Gold);
    EXPECT_EQ(ask(CLI_DIAN_JIN_SHOU, {{"count", 6}})["result"].integer(), REFUSED)
        << "only five uses a day are allowed";
    const Value reply = ask(CLI_DIAN_JIN_SHOU, {{"count", 5}});
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - 5 * priceIn("goldenHand"));
    // The gold of one use grows with the level, which is 30 here. Each use then multiplies this
    // amount by its own factor from the reply, so the total can be checked although the factors
    // are random.
    const double shown = priceIn("goldenHand", 1, "goldAdd") + 30 * priceIn("goldenHand", 1, "goldTimes");
    double won = 0;
    for (const Value& use : reply["data"].items()) {
        EXPECT_EQ(use["gold"].number(), shown * use["baoJi"].number());
        won += use["gold"].number();
    }
    EXPECT_EQ(player.amountOf(Gold), gold + won);
    EXPECT_EQ(ask(CLI_DIAN_JIN_SHOU, {{"count", 1}})["result"].integer(), REFUSED);
    passSeconds(86400);
    EXPECT_EQ(ask(CLI_DIAN_JIN_SHOU, {{"count", 1}})["count"].number(), 1);
}

TEST_F(Mall, TheDwarfDigsFiveTimesADay)
{
    raiseToLevel(30);
    give(Diamonds, 3000);
    const double before = player.amountOf(Diamonds);
    double won = 0;
    for (int trip = 1; trip <= 5; ++trip) {
        EXPECT_EQ(ask(CLI_AI_REN_XUN_BAO)["count"].integer(), trip);
        // Each trip has its own row with a price and a reward, so the sum is the net gain. The
        // 3000 diamonds are there to pay the prices in advance.
        won += priceIn("treasure", trip, "reward") - priceIn("treasure", trip);
    }
    EXPECT_EQ(player.amountOf(Diamonds) - before, won);
    EXPECT_EQ(ask(CLI_AI_REN_XUN_BAO)["result"].integer(), REFUSED);
}
