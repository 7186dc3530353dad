/*
 * Tests the forge: strikes that are paid for and limited per day, the piece made from them, and
 * the exchange of craftsmen and cloaks. The fixture provides level 40, gold and diamonds, then
 * selects the role again a day later, so that the tests begin with a fresh day.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Forge : ServerTest {
    Forge()
    {
        raiseToLevel(40);
        give(Gold, 1e7);
        give(Diamonds, 1e5);
        time.advance(86400);
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    }
    Value strike(int fire, int times) { return ask(CLI_DAZAO_FUNCTION, {{"type", fire}, {"num", times}}); }
};

// Five strikes are followed by a request for six, which is refused as a whole because it would
// make eleven. Five more at another fire reach ten, and then even a single one is refused.
TEST_F(Forge, TenStrikesADayMakeOnePiece)
{
    const double gold = player.amountOf(Gold), diamonds = player.amountOf(Diamonds);
    EXPECT_NE(ask(CLI_DAZAO_ZHIZUO)["result"].integer(), DONE) << "there was no strike yet";
    ASSERT_EQ(strike(1, 5)["DaZao"]["CurrDZCount"].integer(), 5);
    EXPECT_EQ(player.amountOf(Gold), gold - 5 * priceIn("BuildConsumption", 1, "Number"));
    EXPECT_NE(strike(1, 6)["result"].integer(), DONE);
    ASSERT_EQ(strike(3, 5)["DaZao"]["CurrDZCount"].integer(), 10);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - 5 * priceIn("BuildConsumption", 3, "Number"));
    // The least experience is 5 * 270 + 5 * 350 = 3100. Strikes may give more, so this is only a
    // lower bound.
    EXPECT_GE(player.buff()["DaZao"]["DZExp"].number(), 5 * 270 + 5 * 350);
    EXPECT_NE(strike(1, 1)["result"].integer(), DONE) << "the day's ten strikes are used";
    const Value piece = ask(CLI_DAZAO_ZHIZUO);
    EXPECT_GT(piece["itemid"].id(), 0);
    EXPECT_GE(player.amountOf(piece["itemid"]), piece["count"].number());
    EXPECT_EQ(player.amountOf(CraftsmanPoints), piece["XinDe"].number());
    // Taking the piece uses up the experience, which is why the next request is refused.
    EXPECT_EQ(piece["DaZao"]["DZExp"].integer(), 0);
    EXPECT_NE(ask(CLI_DAZAO_ZHIZUO)["result"].integer(), DONE) << "the piece can be taken only once";
}

TEST_F(Forge, CraftsmenChangeAfterSomeHoursOrForDiamonds)
{
    ASSERT_EQ(ask(CLI_DAZAO_SHUAXIN, {{"auto", 1}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_DAZAO_SHUAXIN, {{"auto", 1}})["result"].integer(), DONE)
        << "the next free change is some hours away";
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_DAZAO_SHUAXIN)["GongJiang"].size(), 3u);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - player.tables.rule("CraftsmanRefresh"));
    const double price = priceIn("CloakExchange", 2, "craftsmanPoint");
    // One point less than three cloaks cost. At a price of 100 that is 299: two cloaks leave 99,
    // and the third is refused.
    give(CraftsmanPoints, 3 * price - 1);
    EXPECT_EQ(ask(CLI_DAZAO_PIFENG, {{"id", 2}, {"count", 2}})["XinDe"].number(), price - 1);
    EXPECT_NE(ask(CLI_DAZAO_PIFENG, {{"id", 2}, {"count", 1}})["result"].integer(), DONE);
}

} // namespace server
