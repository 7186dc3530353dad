/*
 * Checks the card pack that CLI_EXT_CHOU_KA_LOAD shows and CLI_EXT_CHOU_KA_BUY sells: who may buy
 * it, what it contains, what it costs and how luck leads to a guaranteed hero. The load reply
 * holds bag ids, which packs::weeklyPackItem() turns into items with the help of the tables. A
 * pack shown on one day is refused on the next, so the tests move the clock only where the day
 * matters.
 */
#include "rules/commands.h"
#include "rules/packs.h"
#include "tests/server/servertest.h"

using namespace server;

using WeeklyPack = ServerTest;

TEST_F(WeeklyPack, FullLuckGuaranteesTheHeroOfTheWeek)
{
    EXPECT_EQ(ask(CLI_EXT_CHOU_KA_BUY)["result"].integer(), REFUSED) << "this pack needs VIP 3";
    player.buff()["Vip"].set("Lev", 3);
    give(Diamonds, 1e6);
    const double diamondsBefore = player.amountOf(Diamonds);
    const Value bags = ask(CLI_EXT_CHOU_KA_LOAD)["Bags"];
    EXPECT_EQ(bags.size(), 4U);
    EXPECT_EQ(ask(CLI_EXT_CHOU_KA_LOAD)["Bags"], bags);

    constexpr int hero = 31022, purchases = 60; // 31022 is the hero of this week
    std::set<std::int64_t> items;
    for (const Value& bag : bags.items()) {
        const Value item = packs::weeklyPackItem(player.tables("bag", bag), player.tables("newsummonbook"));
        // The insertion fails for an item that is already in the set, so the four items must
        // differ. The set has grown before the next check, which therefore asks for quality 4 from
        // the third item on.
        EXPECT_TRUE(items.insert(item["id"].id()).second);
        EXPECT_GE(player.tables("object", item["id"])["quality"].integer(), items.size() > 2 ? 4 : 1) << item["id"].id();
    }
    double luck = 0;
    int guaranteed = 0;
    for (int purchase = 0; purchase < purchases; ++purchase) {
        // Taken before the purchase, because the purchase made at 100 luck brings the hero and
        // starts again from 0. For example, 95 luck and a baoJi of 2 give 100 and not 115, and the
        // next purchase with a baoJi of 1 leaves 10.
        const bool full = luck >= 100;
        const Value reply = ask(CLI_EXT_CHOU_KA_BUY);
        ASSERT_EQ(reply["result"].integer(), DONE);
        EXPECT_EQ(reply["props"].size(), 3U);
        const double gained = 10 * reply["baoJi"].number(1);
        EXPECT_EQ(reply["XingYunCount"].number(), std::min(100.0, (full ? 0 : luck) + gained));
        luck = reply["XingYunCount"].number();
        if (full) {
            EXPECT_EQ(player.tables("object", reply["props"][2]["id"])["role_id"].integer(), hero);
            ++guaranteed;
        }
        // Whatever is drawn leaves the set, so an empty set at the end means that all four items
        // came up.
        for (const Value& card : reply["props"].items())
            items.erase(card["id"].id());
    }
    EXPECT_TRUE(items.empty()) << "each card of the pack can be drawn";
    EXPECT_GT(player.buff()["EverydayActive"]["Cards"]["4"]["curr"].integer(), 0)
        << "drawing cards is one of the daily tasks";
    // With a gain of 10 each time, only purchases 11, 21, 31, 41 and 51 would be guaranteed. A
    // sixth one needs some higher gains.
    EXPECT_GT(guaranteed, 5);
    EXPECT_EQ(diamondsBefore - player.amountOf(Diamonds), player.tables.rule("orangePackCost") * (purchases - 1))
        << "the first one was free";
}

TEST_F(WeeklyPack, SellsOnlyThePackThatWasShown)
{
    player.buff()["Vip"].set("Lev", 3);
    give(Diamonds, 1e5);
    const auto buy = [this](const Value& bags) { return ask(CLI_EXT_CHOU_KA_BUY, {{"Bags", bags}})["result"].integer(); };
    // A separate copy, so that the old ids are still there to be sent on the next day.
    const Value shown = ask(CLI_EXT_CHOU_KA_LOAD)["Bags"].clone();
    EXPECT_EQ(buy(shown), DONE);
    time.advance(86400);
    EXPECT_EQ(buy(shown), REFUSED) << "this pack was yesterday's";
    EXPECT_EQ(buy(ask(CLI_EXT_CHOU_KA_LOAD)["Bags"]), DONE);
}

TEST_F(WeeklyPack, ContainsOnlyShardsOfHeroesThatShardsCanSummon)
{
    constexpr int notForSale = 999; // players get a hero with this price in shards only from a world boss
    player.buff()["Vip"].set("Lev", 3);
    const Value books = player.tables("newsummonbook");
    for (int day = 0; day < 40; ++day, time.advance(86400)) {
        // The handler writes its answer into this record, and the loop below reads it from there.
        const Value reply = Value::record({});
        // Called directly, because ask() would also simulate the whole world for these 40 days.
        (*findHandler(CLI_EXT_CHOU_KA_LOAD))(player, {}, reply);
        EXPECT_EQ(reply["Bags"].size(), 4u);
        for (const Value& bag : reply["Bags"].items()) {
            const Value item = packs::weeklyPackItem(player.tables("bag", bag), books)["id"];
            // An item that is no hero's shard matches no book and passes unchecked.
            for (const Value& book : books.items())
                if (book["herofragment"] == item) {
                    EXPECT_LT(book["herofragmentnum"].number(), notForSale) << book["name"].text() << " on day " << day;
                }
        }
    }
}
