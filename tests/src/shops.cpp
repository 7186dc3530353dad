/*
 * Checks buying, selling, shop refreshes and the regeneration of stamina and runs, both as plain
 * calculations and through the boxes a player taps. Tests with signIn() work against the game
 * server, so a purchase counts only after waitForReplies(), and the client's gROLEDATA is then
 * compared with the role on the server. Other tests fill gROLEDATA by hand and need no server.
 * Regeneration is tested by moving the shared clock and then calling the client's timers, so the
 * order of these calls matters.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "scene/base/messageboxes.h"
#include "scene/common/items/sale_prop.h"
#include "scene/common/shops/buy_more_than_one.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/buytimes.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/common/shops/shopbottom.h"
#include "timeupdate/dungeon_count_module.h"
#include "timeupdate/power_timer_module.h"
#include "tools/formulatools.h"

#include "engine/scroll.h"
#include "rules/commands.h"

namespace {

constexpr int potion = 1311002, necklace = 15130101, diamonds = 49;

// Fixture that starts with an empty scene and adds helpers which tap, wait and change the items of
// the role on the server.
struct Shops : GameTest {
    Shops()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
    }
    // Fails if the node can't be tapped. The assertion leaves only this function, so the test
    // itself goes on after a failure.
    void tap(std::string_view name)
    {
        ASSERT_TRUE(tapOn(name)) << name;
        steps(2);
    }
    // Waits until all requests are answered.
    void waitForReplies() { ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; })); }
    // Changes the amount directly on the server; a negative count takes items away. The account is
    // marked as changed before saving, so that the save includes it.
    void give(int item, double count)
    {
        player().give(item, count);
        gameServer->realm.accounts.markChanged(player().account);
        gameServer->realm.saveChanges();
        // Sends any request and waits for its reply. The server sends the messages about the item first, so the client
        // has received them by then.
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_SAVENDAY_ACTVE}}));
        waitForReplies();
    }
};

TEST_F(Shops, FreeRefreshesAreUsedFirstAndRegenerate)
{
    // The order of payment is free refreshes, then cards, then diamonds. In the second row nothing
    // is left for the day, but the free refresh is still sent, so free ones don't use up the daily
    // limit. In the last row a card is owned, yet the limit stops it.
    const struct {
        double free, cards, price, left, owned;
        ShopRefresh::Mode mode;
        ShopRefresh::Answer answer;
    } cases[] = {{2, 1, 20, 5, 0, ShopRefresh::AllFree, ShopRefresh::Send},
        {1, 1, 20, 0, 0, ShopRefresh::SomeFree, ShopRefresh::Send},
        {0, 2, 20, 5, 0, ShopRefresh::Card, ShopRefresh::Send},
        {0, 0, 20, 5, 20, ShopRefresh::Diamonds, ShopRefresh::Send},
        {0, 0, 20, 5, 19, ShopRefresh::Diamonds, ShopRefresh::TooFewDiamonds},
        {0, 2, 20, 0, 99, ShopRefresh::Card, ShopRefresh::UsedUp}};
    for (const auto& [free, cards, price, left, owned, mode, answer] : cases) {
        const ShopRefresh refresh{.freeMax = 2, .free = free, .price = price, .left = left, .refreshCards = cards};
        EXPECT_EQ(refresh.mode(), mode);
        EXPECT_EQ(refresh.check(owned), answer);
    }
    EXPECT_EQ((ShopRefresh{.price = 20}.mode()), ShopRefresh::Diamonds)
        << "a shop without free refreshes shows the price";
    // The next free refresh is due at 1000 + 60 = 1060, so one second is missing at 1059. At 1130,
    // two have been gained, at 1060 and 1120. The rest of 10 seconds is kept, so the next one
    // follows after 50.
    ShopRefresh refresh{.freeMax = 3, .free = 0, .freeTime = 1000, .cooldown = 60};
    refresh.advance(1059);
    EXPECT_EQ(refresh.free, 0);
    EXPECT_EQ(refresh.secondsUntilFree(1059), 1);
    refresh.advance(1130);
    EXPECT_EQ(refresh.free, 2);
    EXPECT_EQ(refresh.secondsUntilFree(1130), 50);
    // Far more time has passed than needed, but the number stops at freeMax.
    refresh.advance(90000);
    EXPECT_EQ(refresh.free, 3);
}

TEST_F(Shops, AShopIsNoLongerMarkedAfterItsLastFreeRefresh)
{
    signIn();
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    // The record is shared with gROLEDATA, so the changes made through it below are what the shop
    // screen reads.
    const Value market = gROLEDATA["DataBuff"].ensureRecord("heiShi");
    const auto isMarked = [] { return visibleNode("red") != nullptr; };
    for (const char* shop : {"WuQiShop", "LMSDShop", "JunXu"}) // only the black market has free refreshes
        gROLEDATA["DataBuff"].set(shop, {});
    // No free refresh has been used yet, so the shop must be marked.
    market.set("FreeShuaXinCount", 0);
    market.set("FreeShuaXinTime", gTime.getServerTime());
    screens::show("shopUI");
    step();
    EXPECT_TRUE(isMarked());
    sceneFun.pushScene(make<baseScene>());
    step();
    // The last free refresh is used up while another scene covers the shop. The mark has to be
    // corrected when the shop comes back, without any message.
    market.set("FreeShuaXinCount", gPLAYER.getVipValue()["storeFreeRefresh"]);
    sceneFun.popScene();
    step();
    EXPECT_FALSE(isMarked());
}

TEST_F(Shops, ItemsCanBeBoughtIfThePlayerCanPay)
{
    gROLEDATA = Value::record({{"RoleData", Value::record({{"KeJin", 300}})}});
    sProps = ServerList(Value::record());
    int bought = 0;
    Node* shop = nullptr;
    // Starts with a new scene each time, so that no button of an earlier box is found by its name.
    const auto open = [&](double cost, Value grey = {}) -> buyObjNode& {
        director().replace(make<baseScene>());
        steps(2);
        shop = &director().top()->create<Panel>();
        buyObjNode& box = buyObjNode::open(Value::record({{"id", necklace}, {"cost", cost}, {"costType", diamonds},
            {"buyGray", grey}}));
        // The callback is tied to the shop panel. If the panel is gone, the box must not call it
        // any more, as the end of this test checks.
        box.setbuyCallback(*shop, [&] { ++bought; });
        steps(15);
        return box;
    };
    // One diamond more than the player owns. The purchase with exactly 300 further below has to
    // succeed.
    open(301);
    tap("buy");
    EXPECT_EQ(bought, 0);
    EXPECT_TRUE(visibleNode("ButtonGo")) << "a link to more diamonds must be shown";
    // The price is affordable here, so only the grey state can prevent the purchase.
    open(1, true);
    tap("buy");
    EXPECT_EQ(bought, 0);
    buyObjNode& box = open(300);
    EXPECT_FALSE(visibleNode("frame")) << "no hero needs this item";
    tap("buy");
    EXPECT_EQ(bought, 1);
    box.showUseButtonIfHaveMore();
    EXPECT_TRUE(visibleNode("buy") && !visibleNode("use"));
    // As soon as the bag holds such an item, the box offers to use it instead of buying another
    // one.
    sProps.insertItemForKey("7", Value::record({{"uid", "7"}, {"id", necklace}, {"count", 1}}));
    box.refresh();
    EXPECT_TRUE(visibleNode("use") && !visibleNode("buy") && !visibleNode("cost"));

    open(300);
    shop->remove();
    steps(2);
    tap("buy");
    steps(15);
    EXPECT_EQ(bought, 1) << "a closed shop must not receive the purchase";
    EXPECT_FALSE(visibleNode("buy"));
}

TEST_F(Shops, TheCountIsLimitedByTheCoins)
{
    gROLEDATA = Value::record({{"DataBuff", Value::record({{"DaZao", Value::record({{"XinDe", 350}})}})}});
    int chosen = 0;
    // With 350 coins and a price of 100, three can be paid for.
    buy_goblin_goods_box& box = buy_goblin_goods_box::open(necklace, OBJID::XINDE, 100);
    box.setCallback([&](int count) { chosen = count; });
    steps(15);
    const struct {
        const char* button;
        int count;
    } taps[] = {{"Button_sub", 1}, {"Button_add", 2}, {"Button_add", 3}, {"Button_add", 3}, {"Button_sub", 2},
        {"Button_max", 3}};
    for (const auto& [button, count] : taps) {
        tap(button);
        EXPECT_EQ(box.sum(), count) << button;
    }
    EXPECT_TRUE(isTextShown("300"));
    tap("Button_ok");
    EXPECT_EQ(chosen, 3);
    // A price of 351 is more than the player owns, but the count still does not fall below 1. At
    // 0.1, the coins would pay for 3500, so the limit of one purchase applies.
    for (const auto& [price, expected] : {std::pair(351.0, 1), {0.1, 999}}) { // 999 is the limit for one purchase
        box.setInfo(necklace, OBJID::XINDE, price);
        tap("Button_max");
        EXPECT_EQ(box.sum(), expected);
    }
}

TEST_F(Shops, ADoubleTapOnAnItemOfTheGoblinDoesNotBuyIt)
{
    signIn();
    changeRole([](server::Player& role) {
        role.addExp(role.tables("roleLevel", 60)["exp"].number());
        role.give(server::EvolveStones, 100000);
    });
    screens::push("goblin_mall_scene");
    steps(60);
    waitForReplies();
    // The lower edge of this item is where the box for the purchase has its button.
    const Vec2 edge = visibleNode("goods_4")->centreInScreenSpace() - Vec2{0, 110};
    // The first tap opens the box, and the second lands where its button appears. The amount of
    // stones shows whether it was taken as a purchase.
    tapRepeatedly(edge, 2, 7);
    waitForReplies();
    EXPECT_EQ(player().amountOf(server::EvolveStones), 100000);
    steps(15);
    // A deliberate tap after the box has settled does buy. This proves that the button works and
    // was only protected for a moment.
    tap("Button_ok");
    waitForReplies();
    EXPECT_LT(player().amountOf(server::EvolveStones), 100000);
}

TEST_F(Shops, TheNextPurchaseHasItsPrice)
{
    // The price is in the row after the number already bought: 0 leads to row 1 and 3 to row 4.
    // Beyond the end of the table, the last row stays valid, so 12 purchases lead to row 10.
    const struct {
        DailyOffer::Kind kind;
        const char *record, *field, *table;
        int bought, row;
    } cases[] = {{DailyOffer::Stamina, "ShiLian", "BuyTiaoZhanCount", "buypower", 0, 1},
        {DailyOffer::Stamina, "ShiLian", "BuyTiaoZhanCount", "buypower", 12, 10},
        {DailyOffer::Runs, "ShuaBen", "VipBuyCount", "missionrefresh", 30, 30},
        {DailyOffer::Raids, "GongHui", "BuyTiaoZhanCount", "gdbuycost", 3, 4},
        {DailyOffer::SuperDungeon, "GongHui", "BuyTiaoZhanCount", "gdbuycost", 20, 20}};
    for (const auto& [kind, record, field, table, bought, row] : cases) {
        gROLEDATA = Value::record({{"DataBuff", Value::record({{record, Value::record({{field, bought}})}})}});
        EXPECT_EQ(dailyOffer(kind).cost, cfg(table, row)["cost"].number()) << table << bought;
    }
    const double step = 5, period = 1800;
    EXPECT_EQ(StaminaBox::secondsToFull(5, step, period, 70), 70);
    EXPECT_EQ(StaminaBox::secondsToFull(2, step, period, 70), 70) << "the stamina can't be full before the next step";
    // Eleven missing points need three steps of 5. The first comes after 70 seconds and the other
    // two after a full period each, which gives 2 * 1800 + 70 = 3670.
    EXPECT_EQ(StaminaBox::secondsToFull(11, step, period, 70), 2 * period + 70);
    EXPECT_EQ(StaminaBox::secondsToFull(0, step, period, 70), 0);
}

TEST_F(Shops, BoxesLinkOnlyToSystemsThatAreOpen)
{
    signIn();
    give(47, 300); // item 47 is stamina
    const std::int64_t trials = unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::TRIALS),
                       goldenHand = unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::DIAN_JIN_SHOU);
    // Tests each limit one level below it and exactly at it, where the text has to change into a
    // link.
    for (const std::int64_t level : {goldenHand - 1, goldenHand, trials - 1, trials}) {
        gROLEDATA["RoleData"].set("Lev", level);
        const auto staminaBox = make<StaminaBox>();
        const auto goldBox = make<golden_not_enough_box>();
        BuyTimesBox::open(staminaBox);
        director().top()->add(goldBox);
        EXPECT_TRUE(isTextShown(level < trials ? format("试炼%d级开启", trials) : "前往试炼")) << level;
        EXPECT_TRUE(isTextShown(level < goldenHand ? "完成关卡和任务，都能获得金币" : "使用点金手")) << level;
        // Both boxes are removed, otherwise isTextShown() could find their texts in the next
        // round.
        staminaBox->remove();
        goldBox->remove();
    }
}

TEST_F(Shops, StaminaCanBeBoughtAndRegenerates)
{
    signIn();
    give(diamonds, 400);
    give(47, -100); // item 47 is stamina
    // Read after both changes, so that the comparisons below contain only the purchase and the
    // regeneration.
    const double before = gPLAYER.getPowerPoint(), owned = gPLAYER.getKeJin();
    buy_power_box();
    steps(15);
    tap("Buttonbuy");
    waitForReplies();
    const Value purchase = cfg("buypower", 1);
    EXPECT_EQ(gPLAYER.getPowerPoint(), before + purchase["value"].number());
    EXPECT_EQ(gPLAYER.getKeJin(), owned - purchase["cost"].number());
    EXPECT_FALSE(visibleNode("Buttonbuy"));
    buy_power_box();
    steps(15);
    tap("Buttonbuy");
    // A refused purchase leaves the box open, unlike the successful one before.
    EXPECT_TRUE(isTextShown("今天可购买的次数已用完！") && visibleNode("Buttonbuy"));

    const double left = gPowerTimer.getRecoverTime();
    // Moves the clock to the next step and 60 seconds beyond. One step is added, and 1800 - 60 =
    // 1740 seconds remain until the following one.
    clock.advance(left + 60);
    gPowerTimer.checkPowerPointsTime();
    EXPECT_EQ(gPLAYER.getPowerPoint(), before + 35);
    EXPECT_EQ(std::round(gPowerTimer.getRecoverTime()), 1740);
    // Fills the stamina above its limit. The hour that follows would be worth two steps, but must
    // add nothing.
    give(47, 300);
    clock.advance(3600);
    gPowerTimer.checkPowerPointsTime();
    EXPECT_EQ(gPLAYER.getPowerPoint(), before + 335) << "the stamina is full, so it does not regenerate";
}

TEST_F(Shops, RunsCostDiamondsAndHaveALimit)
{
    signIn();
    const double runs = gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number();
    promptBoxBuyTimeUI();
    steps(15);
    EXPECT_TRUE(isTextShown("0/1"));
    tap("Button_Sure");
    waitForReplies();
    EXPECT_EQ(gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number(), runs + 10);
    // The client's count of daily spending has to match the server's after the reply.
    EXPECT_EQ(gROLEDATA["DataBuff"]["meirixiaohao"][0][1], player().buff()["meirixiaohao"][0][1]);
    promptBoxBuyTimeUI();
    steps(15);
    // The only purchase of the day is used, so the same button now leads to the hint about a
    // higher VIP level.
    tap("Button_Sure");
    steps(12);
    EXPECT_TRUE(isTextShown("VIP等级提升") && !visibleNode("Button_Sure"));
}

TEST_F(Shops, RegeneratedPointsCountOnceWhenMoreAreGiven)
{
    constexpr int stamina = 47, runs = 98;
    signIn();
    // Makes room below the maximum, since full points would not regenerate.
    for (const int item : {stamina, runs})
        give(item, -20);
    // During this time, the player regains stamina and runs (a run is needed to play a stage). give() makes the server
    // add these points and send the new number. Afterwards, the client's own timers must not add them again.
    clock.advance(1801);
    for (const int item : {stamina, runs})
        give(item, 1);
    // Both timers see the time that has passed and could add the same points once more. Equal
    // numbers on both sides show that the new amounts also reset the timers.
    gPowerTimer.checkPowerPointsTime();
    gDungeonCount.checkSPointsGeTime();
    for (const int item : {stamina, runs})
        EXPECT_EQ(getHavePropNum(item), player().amountOf(item)) << item;
}

TEST_F(Shops, TheMoneyBarShowsNewAmountsWhenTheRoleIsLoadedAgain)
{
    signIn();
    createWidget<goldAndToken>(*director().top()).updateInfo();
    player().role().set("KeJin", 777); // without a message to the client, as if the server had crashed before sending it
    // Confirms that the bar still shows the old amount. Otherwise, the check at the end would
    // prove nothing about loading the role.
    ASSERT_FALSE(isTextShown("777"));
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    waitForReplies();
    steps(2);
    EXPECT_TRUE(isTextShown("777"));
}

TEST_F(Shops, ItemsOfOneEntryCanBeSold)
{
    signIn();
    give(potion, 5);
    const double gold = gPLAYER.getGold();
    const auto box = make<Sale_prop>(director().top());
    box->setUIInfo(potion);
    director().top()->add(box).showScaleEffect(&box->Panel_main());
    steps(15);
    // One tap on minus leads to 0, which is allowed as a choice but refused when confirmed.
    tap("Button_sub");
    tap("Button_ok");
    EXPECT_TRUE(isTextShown("0/5") && isTextShown("数量不能为0"));
    tap("Button_max");
    // Plus has no effect at the maximum of 5, so the following minus leads to 4. At 300 gold for
    // one, the sale brings 1200.
    tap("Button_add");
    tap("Button_sub");
    EXPECT_TRUE(isTextShown("4/5") && isTextShown("1200"));
    tap("Button_ok");
    waitForReplies();
    // After the sale, the box shows the remaining item and the choice is back at 0, so a further
    // tap on the button can't repeat the old count.
    box->updataUI(potion);
    EXPECT_TRUE(isTextShown("0/1"));
    EXPECT_EQ(gPLAYER.getGold(), gold + 1200);
    tap("Button_max");
    tap("Button_ok");
    waitForReplies();
    box->updataUI(potion);
    EXPECT_TRUE(isTextShown("0/0"));
    EXPECT_TRUE(box->choice().uid.missing()) << "nothing must be requested for an item that is gone";
}

} // namespace
