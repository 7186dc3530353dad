/*
 * Checks the mall and the screens around it: pages, offers, payments, prices and privileges. Most
 * tests open a scene, tap nodes by name, and then look for nodes or texts that must be visible; a
 * few call the rules for offers, weeks and amounts directly. State is kept twice, and the tests
 * choose which side to change: changeRole alters the player on the server, while writing to
 * gROLEDATA alters only the client's copy. Expected prices are mostly computed from the tables of
 * cfg.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "init.h"
#include "rules/packs.h"
#include "rules/recharge.h"
#include "rules/timeutil.h"
#include "scene/mall/chongzhiui.h"
#include "scene/mall/fanliui.h"
#include "scene/mall/mallscene.h"
#include "scene/recharge/chargemodule.h"
#include "tools/formulatools.h"

#include "base/number.h"

#include <cmath>

namespace {

// An ASSERT inside a helper or a lambda leaves only that function. The test itself goes on, with
// the failure recorded, so later failures can be the result of an earlier one.
struct Mall : GameTest {
    Mall() { setUpGame(); }
    // QUICK_VIP has to be set before the scene is pushed, because the mall takes its first page
    // from it.
    void open(int page)
    {
        signIn();
        QUICK_VIP = page;
        ASSERT_TRUE(screens::push("mallScene"));
        settle();
    }
    // The first steps let a tap put its request into the queue; without them the queue could still
    // be empty and the wait would end at once. The last steps give the screen time to show the
    // answer.
    void settle()
    {
        steps(3);
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        steps(15);
    }
    void tap(std::string_view name)
    {
        ASSERT_TRUE(tapOn(name)) << name;
        settle();
    }
    // Buys an offer of the recharge page, and returns to `page`. Only then confirms the payment, like a slow app store.
    void pay(std::string_view offer, std::string_view page)
    {
        tap("page_1");
        tap(offer);
        tap(page);
        // Confirms each order in the account's record; the key of an order is its trade number.
        // The page is changed before this, so the payment arrives while another page is open.
        for (const auto& order : role().account["orders"].fields())
            gCharge.paymentReceived(Value::record({{"trade_no", order.key}}));
        settle();
    }
    server::Player& role() { return player(); }
};

TEST_F(Mall, OpensAtTheRequestedPageAndOnlyOnce)
{
    open(MALL_PAGE_TYPE::REXIAO);
    EXPECT_TRUE(visibleNode("info_none"));
    // The request is used up when the mall opens. Otherwise the old page number would still be
    // there at the next opening.
    EXPECT_EQ(QUICK_VIP, 0);
    // Other screens call this if the player has too few diamonds. Here, the mall is already open.
    gotoRecharge();
    settle();
    EXPECT_EQ(director().depth(), 2U) << "no second mall must open";
    EXPECT_TRUE(visibleNode("shoplist") && !visibleNode("info_none"));
}

TEST_F(Mall, TheOpenProfileShowsACardFromItsPaymentUntilItExpires)
{
    signIn();
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    ASSERT_TRUE(screens::push("playerinfoscene"));
    settle();
    const auto hasCard = [] { return dynamic_cast<Widget&>(*visibleNode("Button_month")).bright(); };
    const auto vipLevel = [] { return labelText(*visibleNode("vip")->findDeep("txt")); };
    EXPECT_FALSE(hasCard());
    EXPECT_EQ(vipLevel(), "0");
    tap("Button_month");
    ASSERT_EQ(director().top()->name(), "mallScene");
    // Orders the card by a packet instead of a tap on an offer. The mall is then closed, so the
    // profile is on top again when the payment is confirmed.
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", 201001}}));
    settle();
    sceneFun.popScene();
    settle();
    // The store is slow, and confirms the payment only now.
    gCharge.paymentReceived(Value::record({{"trade_no", role().account["orders"].keysById()[0]}}));
    settle();
    steps(30);
    EXPECT_TRUE(hasCard());
    EXPECT_NE(vipLevel(), "0");
    // Moves the end of the card to one second from now, on the client only. The open profile has
    // to notice the end by itself, since nothing is sent or reopened.
    gROLEDATA["DataBuff"].set("MonthCard", gTime.getServerTime() + 1);
    steps(90);
    EXPECT_FALSE(hasCard());
}

TEST_F(Mall, QuickTapsOrderAProductOnce)
{
    open(MALL_PAGE_TYPE::CHARGE);
    // Six taps with nine steps between them count as one order. The 30 steps at the end let the
    // lock run out, so the second series brings the total to 2 and not to 12.
    const auto tapQuickly = [this] {
        for (int taps = 0; taps < 6; ++taps) {
            ASSERT_TRUE(tapOn("obj_3"));
            steps(9);
        }
        steps(30);
    };
    tapQuickly();
    EXPECT_EQ(requestCount(CLI_REQUEST_TRADE_NO), 1);
    tapQuickly();
    EXPECT_EQ(requestCount(CLI_REQUEST_TRADE_NO), 2);
}

TEST_F(Mall, AChosenBestSellerScrollsFullyIntoView)
{
    open(MALL_PAGE_TYPE::REXIAO);
    auto& list = dynamic_cast<ListView&>(*visibleNode("list"));
    using Pointer = engine::Director::Pointer;
    for (const bool atRightEdge : {true, false}) {
        list.jumpTo(10, 0); // cuts off an item at each edge
        // Five units inside the edge, so the pointer hits the item that is cut off there.
        const Vec2 edge = list.toScreen({atRightEdge ? list.width() - 5 : 5, list.height() / 2});
        for (const Pointer pointer : {Pointer::Down, Pointer::Up, Pointer::Down, Pointer::Up}) { // a quick double tap
            director().sendPointer(pointer, edge);
            step();
        }
        settle();
        // Finds the chosen item by its visible "select" node. The loop relies on one being chosen,
        // as it has no other end.
        std::size_t chosen = 0;
        while (!list.item(chosen)->findDeep("select")->visible())
            ++chosen;
        // The item's position within the visible part of the list. At the right edge, the item
        // must end where the list ends: in a list 600 wide, an item 200 wide would have to begin
        // at 400. At the left edge it must begin at 0.
        const double left = list.inner().x() + list.item(chosen)->boundingBox().x;
        EXPECT_NEAR(left, atRightEdge ? list.width() - list.item(chosen)->width() : 0, 1);
    }
}

TEST_F(Mall, BackFromTheRechargePageReturnsToThePageBefore)
{
    open(MALL_PAGE_TYPE::REXIAO);
    gROLEDATA["RoleData"].set("Lev", 5);
    tap("Panel_Token");
    EXPECT_TRUE(visibleNode("shoplist") && !visibleNode("info_none"));
    // If this tap counted as a change of page, the recharge page would become its own page before,
    // and "close" would not lead back to the best sellers.
    tap("Panel_Token"); // does not open the recharge page again
    tap("close");
    EXPECT_TRUE(visibleNode("info_none")) << "the player was on the page with the best sellers";

    screens::show("weekhot");
    settle();
    tap("Button_add");
    EXPECT_TRUE(visibleNode("shoplist"));
    tap("close");
    EXPECT_TRUE(visibleNode("Panel_kejin")) << "the pack of the week was open";
}

TEST_F(Mall, TheOpenPageShowsWhenAPackBecomesFree)
{
    signIn();
    // The cooldown ends 60 seconds from now, so the page opens while it still runs. Advancing the
    // clock by 60 reaches its end, and the page must show this without being chosen again.
    changeRole([](server::Player& player) { player.buff()["tuiJian"][1].set("LengQueTime", player.clock.now() + 60); });
    open(MALL_PAGE_TYPE::ADVICE);
    const auto isFree = [] { return visibleNode("ban2")->findDeep("free")->visible(); };
    EXPECT_FALSE(isFree());
    clock.advance(60);
    steps(3);
    EXPECT_TRUE(isFree());
}

TEST_F(Mall, ABannerKeepsItsOfferIfItIsTurnedTwiceQuickly)
{
    open(MALL_PAGE_TYPE::ADVICE);
    const Node& banner = *visibleNode("ban2");
    for (const char* const button : {"buy3", "buy1"}) { // both are in the same place
        child<Widget>(banner, button).tap();
        // Much less than the 60 steps that follow the loop, so the second turn begins soon after
        // the first. The banner must end on the side of the last tap.
        steps(5);
    }
    steps(60);
    EXPECT_TRUE(banner.findDeep("one")->visible());
}

TEST_F(Mall, TicketsAreExchangedForOneOrTenPacks)
{
    constexpr int ticket = 1332001;
    open(MALL_PAGE_TYPE::ADVICE);
    const double tenPacks = 10 * cfg("recommend", packs::ticketPackOffer)["cost"].number();
    // The amounts add up: if ten packs cost 10 tickets, the player has 9 in the first round and 10
    // in the second. The first round closes the box by its mask; the second buys ten packs, which
    // uses up all tickets.
    for (const double given : {tenPacks - 1, 1.0}) {
        changeRole([&](server::Player& role) { role.give(ticket, given); });
        const Node& box = *screens::show("greenCardBuyDaoJu");
        steps(20);
        Widget& ten = child<Widget>(*box.findDeep("card_10"), "buy");
        EXPECT_EQ(ten.enabled(), given == 1) << "one ticket is missing for ten packs";
        EXPECT_TRUE(child<Widget>(*box.findDeep("card_1"), "buy").enabled());
        given == 1 ? ten.tap() : tap("mask");
    }
    ASSERT_TRUE(until([] { return visibleNode("listbg"); }));
    EXPECT_EQ(getHavePropNum(ticket), 0);
}

TEST_F(Mall, AChosenBestSellerShowsWhatWasBoughtOnAnotherPage)
{
    open(MALL_PAGE_TYPE::REXIAO);
    const Node& secondItem = *dynamic_cast<ListView&>(*visibleNode("list")).item(1);
    for (const auto phase : {engine::Director::Pointer::Down, engine::Director::Pointer::Up})
        director().sendPointer(phase, secondItem.centreInScreenSpace());
    settle();
    const auto owned = [] { return labelText(childNode(*visibleNode("info"), "num")); };
    EXPECT_EQ(owned(), "0");
    auto& mall = dynamic_cast<mallScene&>(*director().top());
    // The items are given while another page is open, so the number can only be right if the
    // chosen item is shown anew when the player returns.
    mall.changePage(MALL_PAGE_TYPE::ADVICE);
    changeRole([](server::Player& role) { role.give(cfg("hotsale", 2)["propID"], 7); });
    mall.changePage(MALL_PAGE_TYPE::REXIAO);
    step();
    EXPECT_EQ(owned(), "7");
}

TEST_F(Mall, TheBoxWithGreenPacksShowsTheLowerPriceOfANewVipLevel)
{
    open(MALL_PAGE_TYPE::ADVICE);
    const Node& box = *screens::show("greenCard");
    settle();
    const auto price = [&box] { return *parseNumber(labelText(*childNode(*box.findDeep("card_10"), "cost").find("num"))); };
    const double before = price();
    // Only the client's VIP level changes, and nothing announces it. The box has to read the level
    // again when the scene above it is closed.
    sceneFun.pushScene(make<baseScene>());
    settle();
    gROLEDATA["DataBuff"].ensureRecord("Vip").set("Lev", 6);
    sceneFun.popScene();
    settle();
    // GoldPurchaseExp is a percentage, and the result is rounded up: with 90, a price of 95 would
    // become 85.5 and be shown as 86.
    EXPECT_EQ(price(), std::ceil(before * cfg("VIP", 6)["GoldPurchaseExp"].number() / 100));
}

TEST_F(Mall, OffersGiveABonusOnlyTheFirstTime)
{
    EXPECT_EQ(chongzhiUI::offer(3)["id"].integer(), 101003);
    // Marks only offer 101003 as bought. Place 3 therefore changes to 102003, while place 4 keeps
    // 101004, because each offer has its own first time.
    gROLEDATA = Value::record({{"DataBuff", Value::record({{"ChongZhiBuff", Value::record({{"101003", 1}})}})}});
    EXPECT_EQ(chongzhiUI::offer(3)["id"].integer(), 102003);
    EXPECT_EQ(chongzhiUI::offer(4)["id"].integer(), 101004);
    EXPECT_EQ(recharge::price(cfg("shangpin"), cfg("shangpin", 102009)), 2 * cfg("shangpin", 102008)["price"].number())
        << "this offer is sold as two of another one";
}

TEST_F(Mall, ARefusedGiftForAPaymentCanBeClaimedWhenItsBoxIsOpenedAgain)
{
    signIn();
    const auto setState = [this](int state) {
        changeRole([state](server::Player& player) { player.buff()["ShouChong"].set(0, state); });
    };
    setState(1);
    // The client gets the same state as the server, so that the box offers the gift. State 1 can
    // be claimed and becomes 2; after the server is set to 0, the tap on the button is refused.
    gROLEDATA["DataBuff"]["ShouChong"].set(0, 1);
    screens::show("FirstCharge");
    settle();
    setState(0);
    tap("Button_get");
    setState(1);
    tap("Button_get");
    EXPECT_EQ(role().buff()["ShouChong"][0].integer(), 1) << "the button is disabled after the refusal";
    tap("Panel_mask");
    screens::show("FirstCharge");
    settle();
    tap("Button_get");
    EXPECT_EQ(role().buff()["ShouChong"][0].integer(), 2);
}

TEST_F(Mall, TheWeeklyBonusIsShownFromTheEighthDay)
{
    // The server opens at 15:00, but days are counted from midnight. One minute into day 8, only 6
    // days, 9 hours and 1 minute have passed since the opening, and yet the first bonus week must
    // have begun.
    const double openingTime = TimeUtil::midnight(clock::wall()) + 15 * 3600;
    const struct {
        // The current day, and the first day of the current week's bonus (0: there is no bonus yet). Day 1 is the day
        // on which the server was opened.
        int day, first;
    } cases[] = {{1, 0}, {7, 0}, {8, 8}, {14, 8}, {15, 15}, {22, 22}};
    for (const auto& [day, first] : cases) {
        const auto week = recharge::bonusWeek(openingTime,
            TimeUtil::midnight(openingTime) + (day - 1) * TimeUtil::day + 60);
        ASSERT_EQ(week.has_value(), first > 0) << day;
        if (week) {
            // On day 14, for example, the week began on day 8, which is 7 days after the first
            // midnight. Its last day begins 6 days after its first, so a week has seven days.
            EXPECT_EQ((week->first - TimeUtil::midnight(openingTime)) / TimeUtil::day, first - 1) << day;
            EXPECT_EQ((week->last - week->first) / TimeUtil::day, 6);
        }
    }
}

TEST_F(Mall, TheMarketShowsNewAndSoldGoodsAtOnce)
{
    open(MALL_PAGE_TYPE::BLACK_MARKET);
    // Returns a copy, because the goods in gROLEDATA change later in this test and "afternoon"
    // must keep the old ones for the comparison.
    const auto goods = [] { return gROLEDATA["DataBuff"]["heiShi"]["propGroup"].clone(); };
    const Value afternoon = goods(), item = afternoon[1];
    // Gives exactly the price in the currency of the item. After the purchase, the player must be
    // back at the amount from before: 100 diamonds, 1000 gold or 0 of another currency.
    changeRole([&](server::Player& role) { role.give(item["costType"], item["cost"].number()); });
    const auto costsDiamonds = [](const Value& offer) { return offer["costType"].id() == OBJID::KEJIN; };
    for (std::size_t place = 0; place < afternoon.size(); ++place)
        EXPECT_EQ(childNode(*visibleNode(format("goods_%d", place + 1)), "costbg").find("KeJin")->visible(),
            costsDiamonds(afternoon[place]))
            << "only prices in diamonds must have a diamond beside them";
    tap("goods_2");
    EXPECT_EQ(childNode(*visibleNode("propinfo"), "kejin").visible(), costsDiamonds(item)) << "the same in the open box";
    tap("buy");
    EXPECT_TRUE(visibleNode("ButtonSure")) << "the bought item must be shown";
    const std::int64_t currency = item["costType"].id();
    const int amountBefore = currency == OBJID::KEJIN ? 100 : currency == OBJID::GOLD ? 1000 : 0;
    EXPECT_EQ(role().amountOf(item["costType"]), amountBefore);
    tap("ButtonSure");
    EXPECT_TRUE(visibleNode("mall_chushou"));

    const Value chosen = afternoon[0];
    // The player can pay, so a purchase that fails below is not due to a lack of money.
    changeRole([&](server::Player& role) { role.give(chosen["costType"], chosen["cost"].number()); });
    tap("goods_1");
    clock.advance(2.4 * 3600); // now it is past nine o'clock, when the goods change
    settle();
    EXPECT_FALSE(visibleNode("mall_chushou"));
    EXPECT_NE(goods(), afternoon);
    // If the same item came back to the first place, the open box would still be right and "buy"
    // could work. The clock goes on by whole days until another item is there.
    while (goods()[0]["id"] == chosen["id"]) { // the same item can be there again by chance
        clock.advance(24 * 3600);
        settle();
    }
    tap("buy");
    EXPECT_FALSE(visibleNode("ButtonSure")) << "the box showed an item that is no longer sold";

    // Meanwhile, the item was bought from another device.
    const Value other = goods()[2];
    changeRole([&](server::Player& role) {
        role.give(other["costType"], other["cost"].number());
        // Only the server knows that the item is sold out. The client still offers it, so the
        // refusal has to come from the server and make the page load the goods again.
        role.buff()["heiShi"]["propGroup"][2].set("count", 0);
    });
    tap("goods_3");
    tap("buy");
    EXPECT_FALSE(visibleNode("ButtonSure"));
    EXPECT_TRUE(visibleNode("mall_chushou")) << "the page has loaded the goods again";

    tap("goods_4");
    EXPECT_TRUE(visibleNode("propinfo"));
    gotoRecharge();
    settle();
    EXPECT_TRUE(visibleNode("shoplist") && !visibleNode("propinfo"))
        << "the box must not cover the page that it has opened";
}

TEST_F(Mall, TheCountGrowsWhileTheButtonIsHeld)
{
    open(MALL_PAGE_TYPE::REXIAO);
    director().sendPointer(Director::Pointer::Down, {540, 620}); // the second item, of which 20 can be bought at once
    steps(1);
    director().sendPointer(Director::Pointer::Up, {540, 620});
    settle();
    const auto isPriceShown = [](int count) {
        // Reads the count from the total price, which is the count times the cost of one item.
        return labelText(*visibleNode("total")) == numberText(count * cfg("hotsale", 2)["cost"].number());
    };
    // Turns seconds into steps, since the button counts the time that passes in the game's steps
    // while the pointer is down.
    const auto hold = [this](std::string_view button, double seconds) {
        const Vec2 place = visibleNode(button)->centreInScreenSpace();
        director().sendPointer(Director::Pointer::Down, place);
        steps(static_cast<int>(seconds / stepTime));
        director().sendPointer(Director::Pointer::Up, place);
        steps(2);
    };
    hold("jia", 0.1);
    EXPECT_TRUE(isPriceShown(2));
    // Ten or eleven more are added to the 2 from before. The next 3 seconds would go past 20 at
    // this speed, but the count stops there; on the way down it stops at 1.
    hold("jia", 1.5);
    EXPECT_TRUE(isPriceShown(12) || isPriceShown(13)) << "a second brings ten more";
    hold("jia", 3);
    EXPECT_TRUE(isPriceShown(20));
    hold("jian", 5);
    EXPECT_TRUE(isPriceShown(1));
}

// The expected text includes the unit, as in "15个" for level 3. It is empty for a privilege that
// has no amount to show.
TEST_F(Mall, PrivilegesShowTheirAmounts)
{
    const struct {
        const char* code;
        int level;
        const char* amount;
    } cases[] = {{"JINBI", 11, "180000"}, {"DUIHUANJUAN", 3, "15个"}, {"HONGBAOWX", 11, "无限次"}, {"GS", 11, ""},
        {"V11", 11, ""}, {"MFSX", 10, "4次"}};
    for (const auto& [code, level, amount] : cases)
        EXPECT_EQ(fanliUI::amount(code, cfg("VIP", level)), amount) << code;
}

TEST_F(Mall, AfterSeveralVipLevelsAtOnceTheirGiftsAreMarked)
{
    signIn();
    // The level has to be set after signing in and before the mall is pushed, which is why open()
    // is not used. The page begins at level 1, so the unclaimed gift of level 0 is to the left.
    gROLEDATA["DataBuff"].ensureRecord("Vip").set("Lev", 1);
    QUICK_VIP = MALL_PAGE_TYPE::REWARD;
    ASSERT_TRUE(screens::push("mallScene"));
    settle();
    const auto isMarked = [](const char* arrow) { return childNode(*visibleNode(arrow), "red").visible(); };
    EXPECT_TRUE(isMarked("left") && !isMarked("right"));
    tap("left");
    EXPECT_TRUE(isMarked("right")) << "the gift of the player's own level has not been claimed, either";
    gROLEDATA["DataBuff"]["Vip"].set("liBaoList", Value::record({{"0", 1}, {"1", 1}}));
    // Starts at level 0, where the tap on "left" has led, and ends at level 3. To the left are
    // then levels 0 and 1, both claimed, and level 2, which the player has not reached.
    for (int level = 1; level <= 3; ++level)
        tap("right");
    EXPECT_FALSE(isMarked("left")) << "the player has not reached level 2 yet";
}

TEST_F(Mall, TheListOfPrivilegesStaysWhereThePlayerReadsIt)
{
    open(MALL_PAGE_TYPE::REWARD);
    for (int level = 1; level <= 11; ++level) // the lists of the first levels are too short to scroll
        tap("right");
    ListView& list = dynamic_cast<ListView&>(*visibleNode("viptqbg")->findDeep("list"));
    const double top = list.inner().y();
    list.jumpTo(0, 50);
    // The inner y grows as the list is scrolled down. Loading the user again must keep this value,
    // while choosing another level must make it smaller again.
    const double before = list.inner().y();
    EXPECT_GT(before, top);
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}})); // the client also does this after midnight
    settle();
    EXPECT_NEAR(list.inner().y(), before, 1);
    tap("right");
    EXPECT_LT(list.inner().y(), before) << "the list of another level begins at its top";
}

TEST_F(Mall, AVipLevelThatIsNotFromAPaymentUpdatesTheOpenPage)
{
    open(MALL_PAGE_TYPE::ADVICE);
    EXPECT_FALSE(visibleNode("ban3"));
    // The server sends the new level without any order, so the page cannot rely on a payment to
    // learn that the pack of the week is now available.
    role().push(CLI_CHANGE_VIP_EXP, Value::record({{"lev", 3}, {"exp", 980}, {"moneyexp", 0}}));
    settle();
    EXPECT_TRUE(visibleNode("ban3"));
}

TEST_F(Mall, APaymentAddsThePackOfTheWeekToTheOpenMall)
{
    open(MALL_PAGE_TYPE::ADVICE);
    EXPECT_FALSE(visibleNode("ban3"));
    pay("obj_4", "page_2"); // enough for VIP 3
    EXPECT_TRUE(visibleNode("ban3"));
}

TEST_F(Mall, APaymentAllowsMoreRefreshesOfTheOpenBlackMarket)
{
    open(MALL_PAGE_TYPE::BLACK_MARKET);
    EXPECT_TRUE(isTextShown("1/1"));
    pay("obj_11", "page_3"); // enough for VIP 10
    EXPECT_TRUE(isTextShown("4/4") && isTextShown("90"));
    // pay() leaves the black market and comes back to it, but the goods from the first request are
    // still used.
    EXPECT_EQ(requestCount(CLI_GET_HEISHI_LIST), 1) << "touches must not be blocked each time the page is chosen";
}

TEST_F(Mall, TheDwarfsDrumsStopAtTheAmountThatWasFound)
{
    signIn();
    changeRole([](server::Player& role) {
        role.addExp(1e6);
        role.give(OBJID::KEJIN, 1000);
    });
    ASSERT_TRUE(gotoAiRenXunBao());
    settle();
    tap("begin");
    ASSERT_TRUE(until([] { return visibleNode("ButtonSure") != nullptr; }));
    std::string digits;
    for (int drum = 1; drum <= 5; ++drum)
        digits += dynamic_cast<Label&>(*visibleNode(format("num%d", drum))->findDeep("num")).text();
    // The reward is padded to five digits, one for each drum: 128 would be read as 00128.
    EXPECT_EQ(digits, format("%05d", cfg("treasure", 1)["reward"].integer()));
    tap("ButtonSure");
    // After the first find, the screen must already show the cost of the second one, from the next
    // row of the table.
    EXPECT_TRUE(isTextShown(cfg("treasure", 2)["cost"].toText()));
}

} // namespace
