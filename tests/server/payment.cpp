/*
 * Follows a purchase from the request for an order number to the diamonds or the item that the
 * player receives. CLI_REQUEST_TRADE_NO creates the order and CLI_CHONG_ZHI completes it. On an
 * account with a channel, a signed notification from the store has to arrive between the two. The
 * tests compare the diamonds before and after to see bonuses, repayments and orders that must not
 * count twice.
 */
#include "tests/server/servertest.h"

#include "server/web.h"

#include "native/updates.h"
#include "rules/commands.h"

using namespace server;

using Paying = ServerTest;

TEST_F(Paying, PaymentsSignedByAStoreReachThePlayerOnAnyDevice)
{
    // With this field, an order needs the store's confirmation. The other tests leave it unset,
    // and there CLI_CHONG_ZHI completes an order at once.
    player.account.set("channel", true);
    const std::string order = ask(CLI_REQUEST_TRADE_NO, {{"id", 101001}})["outtradeno"].text();
    const double before = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_CHONG_ZHI, {{"intradeno", order}})["result"].integer(), REFUSED) << "nobody has paid";

    // Works on the same accounts as the realm, so a payment reported here reaches the player.
    WebServices web(0, realm.accounts, realm.clock, folder.path + "updates/");
    const auto notify = [&](const std::string& key) {
        // The signature covers both order numbers joined by a slash: the game's own and the
        // store's. Changing either one or the key makes it invalid.
        return web.answer("/pay/pay_notify_receiver.php",
            "trade_no=" + order + "&order=store-1&sign=" + native::hmacOf(order + "/store-1", key), "");
    };
    EXPECT_FALSE(notify("guessed")["result"].boolean());
    EXPECT_EQ(ask(CLI_CHONG_ZHI, {{"intradeno", order}})["result"].integer(), REFUSED);
    EXPECT_TRUE(notify(realm.accounts.appStoreKey())["result"].boolean());

    // The player logs in twice on a new device, which does not know this purchase. The diamonds come only once.
    for (int times = 0; times < 2; ++times) {
        const Value shown = ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}})["data"];
        // The product gives 60 diamonds, doubled to 120 as this is the first payment. The second
        // login must show the same sum.
        EXPECT_EQ(shown["RoleData"]["KeJin"].number(), before + 120);
    }
    // Completing the order again adds nothing. The fallback of -1 tells a missing field from a
    // real 0.
    EXPECT_EQ(ask(CLI_CHONG_ZHI, {{"intradeno", order}})["thisExp"].number(-1), 0);
    EXPECT_EQ(player.amountOf(Diamonds), before + 120);
}

TEST_F(Paying, FirstPurchasesGiveABonusAndLargeOnesFromTheEighthDay)
{
    // Returns how many diamonds one complete purchase adds.
    const auto buy = [this](int product) {
        const double before = player.amountOf(Diamonds);
        const Value order = ask(CLI_REQUEST_TRADE_NO, {{"id", product}})["outtradeno"];
        EXPECT_TRUE(ask(CLI_CHONG_ZHI, {{"intradeno", order}})["result"].integer() == DONE);
        return player.amountOf(Diamonds) - before;
    };
    const auto claimGift = [this] { return ask(CLI_GET_FIRST_CHARGE_REWARD, {{"id", 1}})["result"].integer(); };
    EXPECT_EQ(claimGift(), REFUSED) << "the player has not paid yet";
    // Only a player's first payment gives twice as much. This order is created before that payment, but paid after it.
    const Value early = ask(CLI_REQUEST_TRADE_NO, {{"id", 101001}})["outtradeno"];
    EXPECT_EQ(buy(101001), 120);
    const double before = player.amountOf(Diamonds);
    ask(CLI_CHONG_ZHI, {{"intradeno", early}});
    EXPECT_EQ(player.amountOf(Diamonds) - before, 60);
    EXPECT_EQ(buy(102004), 980);
    EXPECT_EQ(player.buff()["ShouChong"], Value::list({1, 1, 1}));
    EXPECT_EQ(claimGift(), DONE);
    EXPECT_EQ(claimGift(), REFUSED) << "the gift for the first payment is given only once";
    // Moves the first day back by seven days, which makes today the eighth. The same product then
    // gives 1180 diamonds instead of 980.
    player.account.set("firstDay", realm.clock.now() - 7 * 86400);
    saveChanges();
    EXPECT_EQ(buy(102004), 1180);
    EXPECT_EQ(buy(102003), 680);
    EXPECT_EQ(buy(202001), 200);
    EXPECT_EQ(ask(CLI_REQUEST_TRADE_NO, {{"id", 202001}})["result"].integer(), REFUSED)
        << "the player already has this permanent card";
}

TEST_F(Paying, ASecondOrderOfALastingItemIsPaidBackInDiamonds)
{
    for (const int product : {202001, 301001}) {
        // Both orders must exist before one is paid, because an order for an item that the player
        // already owns can be refused.
        const Value orders[] = {ask(CLI_REQUEST_TRADE_NO, {{"id", product}})["outtradeno"],
            ask(CLI_REQUEST_TRADE_NO, {{"id", product}})["outtradeno"]};
        const double before = player.amountOf(Diamonds);
        ask(CLI_CHONG_ZHI, {{"intradeno", orders[0]}});
        EXPECT_EQ(player.amountOf(Diamonds), before);
        ask(CLI_CHONG_ZHI, {{"intradeno", orders[1]}});
        // The price is in hundredths of a yuan, so a tenth of it is ten diamonds per yuan: a price
        // of 3000 would be 30 yuan and 300 diamonds.
        EXPECT_EQ(player.amountOf(Diamonds) - before, player.tables("shangpin", product)["price"].number() / 10)
            << "`vipintegral` in `shangpin` must be 10 for each yuan of the price";
    }
}

TEST_F(Paying, AnExpiredOutfitCanBeBoughtAgain)
{
    constexpr int outfitProduct = 301001;
    const auto buy = [this] {
        ask(CLI_CHONG_ZHI, {{"intradeno", ask(CLI_REQUEST_TRADE_NO, {{"id", outfitProduct}})["outtradeno"]}});
    };
    const double before = player.amountOf(Diamonds);
    buy();
    // Refers to the stored record, so the new expiry time written by the second purchase is
    // visible through it.
    const Value outfits = player.role()["HuanHua"]["Rarity"];
    outfits.set("5", realm.clock.now() - 1);
    saveChanges();
    buy();
    EXPECT_GT(outfits["5"].number(), realm.clock.now());
    EXPECT_EQ(player.amountOf(Diamonds), before) << "the price must not be paid back";
}
