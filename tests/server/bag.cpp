/*
 * These tests sell, open, use and combine items, and buy daily extras for diamonds. Apart from
 * gems, which are requested by item id, items are addressed by the uid of their entry in the bag,
 * so a test gives an item, saves, and looks the uid up before it sends the request. Most tests
 * repeat a request that can no longer be paid for, and check that a refusal changes nothing.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

#include <cmath>

using namespace server;

namespace {

struct Bag : ServerTest {
    // Returns the uid of the first entry with this item. Without one it returns "none", which a
    // request then carries as a uid that matches nothing.
    Value uidOf(std::int64_t item)
    {
        for (const Value& entry : player.role()["PropData"].items())
            if (entry["id"].id() == item)
                return entry["uid"];
        return "none";
    }
};

TEST_F(Bag, SoldItemsGiveMoneyOnce)
{
    // Both commands follow the same rules and differ only in the item, the currency that they pay
    // and the price, so one loop checks them both.
    const struct {
        Command command;
        std::int64_t item;
        const char* field;
        double pricePerItem;
    } cases[] = {{CLI_SALE_PROPS, 1311002, "Gold", 300}, {CLI_RESOLVE_SINGLE_CALL_STONE, 1210401, "FenChen", 8}};
    for (const auto& [command, item, field, pricePerItem] : cases) {
        player.give(item, 5);
        saveChanges();
        const Value uid = uidOf(item);
        const double before = player.role()[field].number();
        // The player owns five, so 6 is one too many. The others are zero, negative, fractional, a
        // text and a missing count, and none may change the bag or the money.
        for (const Value& count : {Value(0), Value(-1), Value(6), Value(1.5), Value("2"), Value()})
            EXPECT_NE(ask(command, {{"uid", uid}, {"count", count}})["result"].integer(), 0) << count.toText();
        EXPECT_EQ(player.amountOf(item), 5);
        EXPECT_EQ(player.role()[field].number(), before);
        const Value reply = ask(command, {{"uid", uid}, {"count", 2}});
        // The default of -1 keeps a reply without a result from passing as 0, which means success
        // here.
        EXPECT_EQ(reply["result"].integer(-1), 0);
        EXPECT_EQ(reply[field].number(), before + 2 * pricePerItem);
        EXPECT_EQ(player.amountOf(item), 3);
        // Sells the remaining 5 - 2 = 3. The uid is kept from before, so the next request names an
        // entry that is used up.
        ask(command, {{"uid", uid}, {"count", 3}});
        EXPECT_NE(ask(command, {{"uid", uid}, {"count", 1}})["result"].integer(), 0) << "the player has none left";
    }
    player.give(68, 1);
    saveChanges();
    EXPECT_NE(ask(CLI_SALE_PROPS, {{"uid", uidOf(68)}, {"count", 1}})["result"].integer(), 0) << "item 68 has no price";
}

TEST_F(Bag, PackagesGiveTheirContent)
{
    player.give(1349001, 1);
    player.give(1349002, 1);
    saveChanges();
    const double gold = player.amountOf(Gold);
    EXPECT_NE(ask(CLI_USE_ITEM, {{"uid", uidOf(1349002)}})["result"].integer(), 0) << "this package needs level 10";
    const Value reply = ask(CLI_USE_ITEM, {{"uid", uidOf(1349001)}});
    EXPECT_EQ(reply["props"].size(), 3u);
    EXPECT_EQ(player.amountOf(Gold), gold + 20000);
    EXPECT_EQ(player.amountOf(121001), 5);
    EXPECT_EQ(player.amountOf(1349001), 0);

    player.give(1349001, 2);
    saveChanges();
    // The request asks for two, but only one package may be opened: gold grows from 20000 to 40000
    // above the start, not to 60000.
    EXPECT_EQ(ask(CLI_USE_ITEM, {{"uid", uidOf(1349001)}, {"count", 2}})["result"].integer(-1), 0);
    EXPECT_EQ(player.amountOf(Gold), gold + 40000) << "one package is opened at a time";
    EXPECT_EQ(player.amountOf(1349001), 1);
}

TEST_F(Bag, AShovelGivesOneDigAndIsUsedUp)
{
    constexpr int shovel = 1350010;
    player.give(shovel, 1);
    saveChanges();
    const double digs = player.buff()["KaoGu"]["Count"].number();
    // The uid is read before the first use, because uidOf() could not find the shovel afterwards.
    // The second request can thus repeat exactly the first.
    const Value uid = uidOf(shovel);
    EXPECT_EQ(ask(CLI_USE_ITEM, {{"uid", uid}})["result"].integer(-1), 0);
    EXPECT_NE(ask(CLI_USE_ITEM, {{"uid", uid}})["result"].integer(), 0);
    EXPECT_EQ(player.buff()["KaoGu"]["Count"].number(), digs + 1);
}

TEST_F(Bag, ALargeGemIsMadeOfThousandsOfSmallOnesAtOnce)
{
    constexpr int smallest = 1250101, largest = smallest + 9;
    const double step = recipeOf(smallest + 1)["material_num1"].number(); // gems that make one of the next level
    // The largest gem is nine levels up and takes step^9 of the smallest. This is one gem of the
    // second level too few: with a step of 3, 19683 are needed and 19680 given.
    give(smallest, std::pow(step, 9) - step);
    EXPECT_EQ(ask(CLI_COMPOSITION_ITEM, {{"id", largest}})["result"].integer(), REFUSED);
    EXPECT_EQ(player.amountOf(smallest), std::pow(step, 9) - step);
    // Two gems of the second level are worth 2 * step small ones. With a step of 3 that makes
    // 19680 + 6 = 19686, so 3 small gems remain, and both larger ones must be used.
    give(smallest + 1, 2);
    pushes.clear();
    EXPECT_EQ(ask(CLI_COMPOSITION_ITEM, {{"id", largest}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(largest), 1);
    EXPECT_EQ(player.amountOf(smallest), step);
    EXPECT_EQ(player.amountOf(smallest + 1), 0);
    EXPECT_LT(pushes.size(), 30u) << "the used gems are not reported one by one";
}

TEST_F(Bag, DailyPurchasesHaveTheirPriceAndLimit)
{
    player.give(Diamonds, 5000);
    player.buff()["Vip"].set("Lev", 1);
    const struct {
        Command command;
        const char* prices;
        double limit;
        const char *record, *field;
        // "limit" is the number of purchases a day at VIP level 1, and "amount" is what one
        // purchase adds to the field.
        double amount;
    } cases[] = {
        {CLI_SHILIAN_BUY, "buypower", 2, "ShiLian", "TiaoZhanCount", 30},
        {CLI_BUY_SHUABEN, "missionrefresh", 2, "ShuaBen", "ShuaXinCount", 10}};
    for (const auto& [command, prices, limit, record, field, amount] : cases) {
        const double diamonds = player.amountOf(Diamonds), before = player.buff()[record][field].number();
        EXPECT_EQ(ask(command)["result"].integer(-1), 0) << field;
        EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn(prices)) << field;
        ask(command);
        // The second purchase of a day has its own price, so both prices are added up.
        EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn(prices) - priceIn(prices, 2)) << field;
        EXPECT_EQ(player.buff()[record][field].number(), before + 2 * amount) << field;
        // Buys whatever the limit allows beyond the two purchases above. With a limit of 2 the
        // loop does nothing.
        for (double bought = 2; bought < limit; ++bought)
            EXPECT_EQ(ask(command)["result"].integer(-1), 0) << bought;
        EXPECT_NE(ask(command)["result"].integer(), 0) << field;
    }
    time.advance(86400);
    // The new day clears the count of purchases. Without it the refusal below could come from the
    // limit instead of the missing diamonds.
    bringUpToDate(player);
    player.tryPay(Diamonds, player.amountOf(Diamonds));
    saveChanges();
    EXPECT_NE(ask(CLI_SHILIAN_BUY)["result"].integer(), 0) << "the player has no diamonds";
    EXPECT_EQ(player.buff()["ShiLian"]["BuyTiaoZhanCount"].integer(), 0) << "a refused purchase is not counted";
}

} // namespace
