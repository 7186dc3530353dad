#include "rules/commands.h"
#include "rules/packs.h"
#include "tests/server/servertest.h"

using namespace server;

using HotPack = ServerTest;

TEST_F(HotPack, FullLuckGuaranteesTheHeroOfTheWeek)
{
    EXPECT_EQ(ask(CLI_EXT_CHOU_KA_BUY)["result"].integer(), REFUSED) << "this pack needs VIP 3";
    player.buff()["Vip"].set("Lev", 3);
    give(Diamonds, 1e6);
    const double had = player.amountOf(Diamonds);
    const Value bags = ask(CLI_EXT_CHOU_KA_LOAD)["Bags"];
    EXPECT_EQ(bags.size(), 4U);
    EXPECT_EQ(ask(CLI_EXT_CHOU_KA_LOAD)["Bags"], bags);

    constexpr int hero = 31022, draws = 60; // the hero of this week
    std::set<std::int64_t> inside;
    for (const Value& bag : bags.items()) {
        const Value thing = packs::weeklyPackItem(player.tables("bag", bag), player.tables("newsummonbook"));
        EXPECT_TRUE(inside.insert(thing["id"].id()).second);
        EXPECT_GE(player.tables("object", thing["id"])["quality"].integer(), inside.size() > 2 ? 4 : 1) << thing["id"].id();
    }
    double luck = 0;
    int sure = 0;
    for (int draw = 0; draw < draws; ++draw) {
        const bool full = luck >= 100;
        const Value reply = ask(CLI_EXT_CHOU_KA_BUY);
        ASSERT_EQ(reply["result"].integer(), DONE);
        EXPECT_EQ(reply["props"].size(), 3U);
        const double gained = 10 * reply["baoJi"].number(1);
        EXPECT_EQ(reply["XingYunCount"].number(), std::min(100.0, (full ? 0 : luck) + gained));
        luck = reply["XingYunCount"].number();
        if (full) {
            EXPECT_EQ(player.tables("object", reply["props"][2]["id"])["role_id"].integer(), hero);
            ++sure;
        }
    }
    EXPECT_GT(sure, 5);
    EXPECT_EQ(had - player.amountOf(Diamonds), 1288 * (draws - 1)) << "the first one was free";
}

TEST_F(HotPack, SellsOnlyThePackThatWasShown)
{
    player.buff()["Vip"].set("Lev", 3);
    give(Diamonds, 1e5);
    const auto buys = [this](const Value& bags) { return ask(CLI_EXT_CHOU_KA_BUY, {{"Bags", bags}})["result"].integer(); };
    const Value shown = ask(CLI_EXT_CHOU_KA_LOAD)["Bags"].clone();
    EXPECT_EQ(buys(shown), DONE);
    time.advance(86400);
    EXPECT_EQ(buys(shown), REFUSED) << "this pack was yesterday's";
    EXPECT_EQ(buys(ask(CLI_EXT_CHOU_KA_LOAD)["Bags"]), DONE);
}

TEST_F(HotPack, ContainsOnlyShardsOfHeroesThatShardsCanSummon)
{
    player.buff()["Vip"].set("Lev", 3);
    const Value books = player.tables("newsummonbook");
    for (int day = 0; day < 40; ++day, time.advance(86400)) {
        const Value reply = Value::record({});
        // Called directly, because ask() would also simulate the whole world for these 40 days.
        (*findHandler(CLI_EXT_CHOU_KA_LOAD))(player, {}, reply);
        EXPECT_EQ(reply["Bags"].size(), 4u);
        for (const Value& bag : reply["Bags"].items()) {
            const Value thing = packs::weeklyPackItem(player.tables("bag", bag), books)["id"];
            for (const Value& book : books.items())
                if (book["herofragment"] == thing) {
                    EXPECT_LE(book["herofragmentnum"].number(), 80) << book["name"].text() << " on day " << day;
                }
        }
    }
}
