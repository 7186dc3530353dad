/*
 * Plays the forge, the gold exchange, the achievements, the dream doors and the harvests like a
 * player, and checks what the screens show afterwards. The server's state, `player()`, and the
 * client's, `gPLAYER` and `gROLEDATA`, are in the same process, so a test can prepare one and then
 * look at the other. A typical test prepares the role, opens a screen, taps, waits until no
 * request is queued, and only then compares texts and amounts. A buff that a test writes directly
 * has to be written on both sides, or the client works with old values. The last two tests need no
 * game, because they check plain functions for the layout of rewards.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/cfgloader.h"
#include "init.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/sdtbattle/settlementvictory.h"
#include "scene/huanjing/huanjingresultui.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/shilian/shilianlingqu.h"
#include "scene/shilian/shilianmainui.h"
#include "server/player.h"

#include "engine/controls.h"

namespace {

// Signs in a player who has the experience from row 30 of `roleLevel` and VIP level 5. GoogleTest
// makes a new fixture for each test, so a test can change the role without affecting the others.
struct SideModes : GameTest {
    SideModes()
    {
        setUpGame();
        signIn();
        changeRole([](server::Player& role) {
            role.addExp(role.tables("roleLevel", 30)["exp"].number());
            // A `Value` refers to a shared record, so the copies in this list still change the
            // server's buffs and the client's. Use `clone` where the two sides must not share a
            // record.
            for (const Value& buff : {role.buff(), gROLEDATA["DataBuff"]})
                buff.ensureRecord("Vip").set("Lev", 5);
        });
    }
    // Returns false if no visible widget has this name, because the cast of a null pointer gives
    // null. Tests can therefore use it as a condition, or call it again and again until the widget
    // has gone. It calls the widget directly; use `tapRepeatedly` with a place if it matters what
    // lies on top there.
    static bool press(std::string_view name)
    {
        const auto widget = dynamic_cast<Widget*>(visibleNode(name));
        if (widget)
            widget->tap();
        return widget;
    }
    void tapQuickly(const Node& node) { tapRepeatedly(node.centreInScreenSpace(), 1, 2); }
    // Needs the name of a parent because labels in different parts share names: both doors have a
    // `num`, for example. A missing parent or label gives an empty text and not a crash, so
    // `until` can poll this while a screen is still opening.
    static std::string text(std::string_view below, std::string_view name)
    {
        const Node* parent = visibleNode(below);
        const auto label = parent ? dynamic_cast<Label*>(parent->findDeep(name)) : nullptr;
        return label ? label->text() : "";
    }
};

// Links from items can lead from the forge to a second forge.
TEST_F(SideModes, TheForgeOffersTheBlowsThatASecondForgeHasLeft)
{
    changeRole([](server::Player& role) {
        role.addExp(role.tables("roleLevel", 60)["exp"].number());
        role.give(server::Gold, 1e7);
    });
    // Puts two forges on top of each other. Both are built while five blows are left, so the lower
    // one has an old number as soon as the upper one is used.
    for (int forge = 1; forge <= 2; ++forge) {
        screens::push("jewelScene");
        ASSERT_TRUE(until([] { return text("mdz", "txt") == "打造5次"; }));
        steps(30);
    }
    // The two buttons together use up one blow, from 5 to 4. The second is pressed only after the
    // server has answered the first.
    for (const char* button : {"mdz", "dz"}) {
        ASSERT_TRUE(press(button));
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    }
    ASSERT_EQ(text("mdz", "txt"), "打造4次");
    // Uncovers the first forge, which last showed 5. It must take the new number from the player's
    // data when it comes back.
    sceneFun.popScene();
    steps(30);
    EXPECT_EQ(text("mdz", "txt"), "打造4次");
}

// App stores may confirm a payment some seconds later, when the player has already left the mall.
TEST_F(SideModes, TheForgeShowsDiamondsFromAPaymentThatIsConfirmedLate)
{
    screens::push("jewelScene");
    steps(30);
    // Buys in two requests, as a store does: this one makes the server create an order, and the
    // next one confirms it. The wait between them is necessary, because the second request reads
    // the order's id from the account.
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", cfg("shangpin").keysById()[0]}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    const double before = gPLAYER.getKeJin();
    gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", player().account["orders"].keysById()[0]}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    // Without this check, the test would also pass if the payment had brought nothing and the
    // label had simply stayed as it was.
    ASSERT_GT(gPLAYER.getKeJin(), before);
    EXPECT_EQ(text("Panel_Token", "Text_Token"), Value(gPLAYER.getKeJin()).toText());
}

// A payment can raise the VIP level, and with it the number of exchanges that one tap makes.
TEST_F(SideModes, TheGoldExchangeOffersWhatALatePaymentAllows)
{
    // Takes away the VIP level that the fixture has given, so that the payment can raise it.
    for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]})
        buff["Vip"].set("Lev", 0);
    screens::push("dianjinScene");
    steps(30);
    // The page stays open during the payment, so a different price later means that it has updated
    // itself.
    const std::string before = text("Button_10", "cost");
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", cfg("shangpin").keysById()[0]}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", player().account["orders"].keysById()[0]}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    const std::string price = text("Button_10", "cost");
    EXPECT_NE(price, before);
    const double diamonds = gPLAYER.getKeJin();
    ASSERT_TRUE(press("Button_10"));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // Compares what the server really took with the price on the button. The page could otherwise
    // show a new price while the tap still makes the old number of exchanges.
    EXPECT_EQ(Value(diamonds - gPLAYER.getKeJin()).toText(), price);
}

// The forge must ignore a second tap that follows soon after the first, even if the server has
// already answered the first one.
TEST_F(SideModes, ADoubleTapPaysForNewCraftsmenOnce)
{
    changeRole([](server::Player& role) {
        role.addExp(role.tables("roleLevel", 60)["exp"].number());
        role.give(server::Diamonds, 1000);
    });
    const double diamonds = gPLAYER.getKeJin();
    screens::push("jewelScene");
    steps(90); // waits until the first craftsmen have come
    EXPECT_EQ(gPLAYER.getKeJin(), diamonds) << "the first craftsmen are free";
    // Compares with the diamonds from the beginning, not with those before the last tap, so
    // `times` counts all payments so far.
    const auto hasPaid = [diamonds](int times) {
        return gPLAYER.getKeJin() == diamonds - times * cfg("commondata")["CraftsmanRefresh"]["value"].number();
    };
    // A failed ASSERT in a lambda leaves only the lambda, so the test goes on with its next line.
    const auto refresh = [this] {
        ASSERT_TRUE(press("button"));
        steps(3);
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    };
    refresh();
    refresh();
    EXPECT_TRUE(hasPaid(1));
    // After this pause the button must work again. The second payment shows that the earlier tap
    // was refused only for a short time.
    steps(60);
    refresh();
    EXPECT_TRUE(hasPaid(2));
}

// Both forges open with a finished piece. The upper one collects it, and the lower one must then
// show the new piece instead of offering the old one again.
TEST_F(SideModes, TheForgeBeginsANewPieceAfterASecondForgeHasFinishedTheLast)
{
    changeRole([](server::Player& role) {
        role.addExp(role.tables("roleLevel", 60)["exp"].number());
        // With these values the forge shows `ready` instead of the buttons for blows, as the wait
        // below requires.
        for (const Value& buff : {role.buff(), gROLEDATA["DataBuff"]}) {
            buff["DaZao"].set("CurrDZCount", 10);
            buff["DaZao"].set("DZExp", 5000);
        }
    });
    for (int forge = 1; forge <= 2; ++forge) {
        screens::push("jewelScene");
        ASSERT_TRUE(until([] { return visibleNode("ready"); }));
        steps(30);
    }
    // The piece must be above the first tier now, or the same label would prove nothing at the
    // end.
    ASSERT_NE(text("make", "bartxt"), "1阶");
    ASSERT_TRUE(press("ready"));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    sceneFun.popScene();
    steps(30);
    EXPECT_EQ(text("mdz", "txt"), "打造5次");
    EXPECT_EQ(text("make", "bartxt"), "1阶");
}

// The bar is only hidden and not closed, so its page was filled before the achievement was
// finished. It has to be filled again when the bar returns.
TEST_F(SideModes, TheAchievementsAreUpToDateWhenTheTopBarComesBack)
{
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::ACHIEVEMET);
    ASSERT_TRUE(until([] { return visibleNode("Panel_recent"); }));
    steps(20);
    topbuttonbarcontrl.topBar()->slideAway();
    steps(15);
    // Empties the list, so that its first entry is an achievement that the new hero has brought.
    gChengJiuFinshList.clear();
    changeRole([](server::Player& role) { role.addHero(31004); });
    ASSERT_FALSE(gChengJiuFinshList.empty());
    const Value finished = cfg("achievement", gChengJiuFinshList[0]);
    // Brings back the same bar. Another `showTopBar` with the page's type would not test this
    // path.
    topbuttonbarcontrl.showAgain();
    steps(15);
    EXPECT_TRUE(isTextShown(finished["name"].view()));
}

// Follows one door from the tap to the rewards and on to the next day, and checks in between that
// the other door keeps its own five plays.
TEST_F(SideModes, ADreamDoorOpensOnceAndShowsItsRewards)
{
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::HUAN_JING);
    ASSERT_TRUE(until([] { return visibleNode("huanjing1"); }));
    EXPECT_EQ(text("huanjing1", "num"), "5");
    // There is no step between these two taps, so the second comes while the first door is still
    // opening.
    press("huanjing1");
    press("huanjing2");
    ASSERT_TRUE(until([] { return visibleNode("saodang10"); }));
    steps(60);
    // Remembered before the dreams are played, because the gold must have grown by the time the
    // list has closed.
    const double gold = gPLAYER.getGold();
    ASSERT_TRUE(press("saodang10"));
    ASSERT_TRUE(until([] { return text("huanjing1", "num") == "0"; }));
    EXPECT_EQ(visibleNode("saodang10"), nullptr)
        << "the tap on the second door must be ignored while the first one opens";
    // Speeds the list up with quick taps at the place where its button will appear.
    const Node& button = *visibleNode("PanelMask")->parent()->findDeep("button");
    // Counts only taps after which the button is visible. If it is still hidden after the first 30
    // taps, for example, the loop makes 50 taps in all: 30 to speed the list up and 20 on the
    // button itself.
    for (int tapsOnButton = 0; tapsOnButton < 20; tapsOnButton += button.visible())
        tapQuickly(button);
    steps(20);
    EXPECT_TRUE(isTextShown("梦里所得")) << "the taps that speed the list up must not close it in the end";
    // After the pause above, a single tap is meant seriously and must close the list.
    tap(button);
    EXPECT_FALSE(isTextShown("梦里所得"));
    EXPECT_EQ(text("huanjing2", "num"), "5");
    EXPECT_GT(gPLAYER.getGold(), gold);
    press("huanjing1");
    steps(60);
    EXPECT_EQ(visibleNode("saodang10"), nullptr) << "this door has no plays left";
    // Exactly one day in seconds, so the date changes whatever the time was before.
    clock.advance(24 * 3600);
    EXPECT_TRUE(until([] { return text("huanjing1", "num") == "5"; })) << "a new day must bring new plays";
    press("huanjing2");
    ASSERT_TRUE(until([] { return visibleNode("saodang10"); }));
    steps(60);
    press("saodang10");
    EXPECT_TRUE(until([] { return text("huanjing2", "num") == "0"; }, 5)) << "each door has its own plays";
}

// Begins with the page of the dream doors open above the main scene. The constructor of
// `SideModes` runs first, so the player is already signed in.
struct Dreams : SideModes {
    Dreams()
    {
        director().replace(make<mainScene>());
        steps(30);
        topbuttonbarcontrl.showTopBar(TopBarFunctionType::HUAN_JING);
        // The result is not checked, because GoogleTest's ASSERT macros cannot be used in a
        // constructor. If the doors are missing, the first check of the test fails instead.
        until([] { return visibleNode("huanjing1"); });
        steps(15);
    }
    // Taps a door, and returns whether its box has opened.
    bool openDoor(const char* door)
    {
        // Does not wait for the box if the door itself was not there to be tapped.
        const bool opened = press(door) && until([] { return visibleNode("nosaodang"); });
        steps(10); // the box first ignores taps
        return opened;
    }
    // Returns when the client has the dreams of the new day and no request is queued. Relies on
    // the next day having other dreams than today, or the wait would fail.
    void beginNextDay()
    {
        // A clone, because the comparison below needs the old ids even if the client changes its
        // record in place.
        const Value dreams = gROLEDATA["DataBuff"]["HuanJing"]["id"].clone();
        clock.advance(24 * 3600);
        ASSERT_TRUE(until([&] { return !(gROLEDATA["DataBuff"]["HuanJing"]["id"] == dreams); }));
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        steps(10);
    }
};

// The open box belongs to a dream that no longer exists after midnight, so it must close by
// itself. The door behind it shows the plays of the new day.
TEST_F(Dreams, ADoorsBoxClosesWhenTheNextDayBringsAnotherDream)
{
    ASSERT_TRUE(openDoor("huanjing1"));
    beginNextDay();
    EXPECT_FALSE(visibleNode("saodang10"));
    EXPECT_EQ(text("huanjing1", "num"), "5");
}

// Goes one page further than the box, to the button that starts the fight, and lets the day change
// there. This page stays open, so the refusal has to come when the player taps.
TEST_F(Dreams, AFightInADreamOfYesterdayIsRefusedWithTheReason)
{
    ASSERT_TRUE(openDoor("huanjing2"));
    ASSERT_TRUE(press("nosaodang"));
    ASSERT_TRUE(until([] { return visibleNode("Button_Go"); }));
    steps(30);
    beginNextDay();
    ASSERT_TRUE(press("Button_Go"));
    EXPECT_TRUE(until([] { return toastText().starts_with("昨天的梦"); }));
}

TEST_F(Dreams, QuickTapsOnADoorDoNotSleepThroughItsDreams)
{
    const Vec2 place{430, 440}; // on the door, where the button to sleep will appear
    // Taps a place and not a widget. The first tap therefore meets the door, and a later one can
    // meet the button that has appeared above it.
    tapRepeatedly(place, 6);
    steps(15);
    EXPECT_EQ(text("huanjing1", "num"), "5");
    ASSERT_TRUE(visibleNode("saodang10"));
    // A deliberate tap after the pause must still work, so ignoring taps for too long would fail
    // here.
    tap(*visibleNode("saodang10"));
    EXPECT_TRUE(until([] { return text("huanjing1", "num") == "0"; }));
}

// The box opens half a second after the tap on the door. An impatient player taps again just then.
TEST_F(Dreams, ASecondTapOnADoorDoesNotSleepThroughItsDreams)
{
    const Vec2 place{430, 440}; // on the door, where the button to sleep will appear
    tapRepeatedly(place, 1);
    ASSERT_TRUE(until([] { return visibleNode("saodang10"); }));
    // The box has been visible for only three steps, while `openDoor` waits ten before it relies
    // on taps.
    steps(3);
    tapRepeatedly(place, 1, 30);
    EXPECT_EQ(text("huanjing1", "num"), "5");
}

// Leaves the page before the box has opened. The delayed opening must then be dropped, and 60
// steps are enough for a late box to show itself.
TEST_F(Dreams, ADoorsBoxDoesNotCoverAnotherPage)
{
    ASSERT_TRUE(press("huanjing1"));
    ASSERT_TRUE(press("entry_1"));
    steps(60);
    EXPECT_FALSE(visibleNode("nosaodang"));
}

// The counterpart of the test with the dream door, where 20 taps on the button must not close the
// list. Here the taps go on without a pause, and within 60 of them the list must give in, or the
// player would be stuck.
TEST_F(SideModes, AListOfResultsClosesAlsoIfThePlayerNeverStopsTapping)
{
    director().replace(make<mainScene>());
    steps(30);
    // Holds a reference to the button, because the list can close during a tap while the button is
    // still used here.
    const Ref<Node> button(huanjingresultUI::open("梦里所得", "场梦", OBJID::GOLD, {{12600}, {13180}}).findDeep("button"));
    steps(10);
    ASSERT_TRUE(isTextShown("梦里所得"));
    for (int taps = 0; taps < 60 && isTextShown("梦里所得"); ++taps)
        tapQuickly(*button);
    EXPECT_FALSE(isTextShown("梦里所得"));
}

TEST_F(SideModes, TwoQuickTapsOnAnEntryOfTheTopBarOpenIt)
{
    const auto tapTwice = [this](const char* entry) {
        // Finds the place once, before the first tap. The entry may have moved or gone by the
        // second tap, which a real finger would not follow.
        const Vec2 place = visibleNode(entry)->centreInScreenSpace();
        tapRepeatedly(place, 2, 7);
    };
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar();
    steps(30);
    ASSERT_TRUE(visibleNode("entry_3") && visibleNode("entry_8"));
    tapTwice("entry_3");
    steps(30);
    EXPECT_TRUE(visibleNode("huanjing1")) << "a page inside the bar must stay open";
    // Asks for the page that is already open. This must not work like a second tap on a switch and
    // close it.
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::HUAN_JING);
    steps(30);
    EXPECT_TRUE(visibleNode("huanjing1")) << "the page must stay open when another screen leads to it";
    tapTwice("entry_8");
    EXPECT_TRUE(until([] { return director().top()->name() == "friendsScene"; }, 5));
}

// Goes through a whole harvest: choose the number of runs, start, pay to end it early and claim.
// Diamonds, stamina and items are compared at each stage, so that nothing is paid or given twice.
TEST_F(SideModes, AHarvestCanBeHurriedAndIsRewardedOnce)
{
    changeRole([](server::Player& role) {
        role.give(server::Diamonds, 1000);
        // Trial 1 has three stars on its first difficulty and two on its second. The checks below
        // for `NanDu` 2 and for the reward `diff2star2` depend on these numbers.
        role.buff().ensureRecord("ShiLian").set("MissionData",
            Value::record({{"1", Value::record({{"Star", Value::list({3, 2, 0, 0, 0})}})}}));
        // A clone, so that the server's later changes reach the client only through messages, as
        // in the real game.
        gROLEDATA["DataBuff"].set("ShiLian", role.buff()["ShiLian"].clone());
    });
    sceneFun.pushScene(screens::scene("shilianScene"));
    ASSERT_TRUE(until([] { return visibleNode("ShouGe"); }));
    EXPECT_EQ(visibleNode("LingQu"), nullptr);
    steps(60);
    press("ShouGe");
    ASSERT_TRUE(until([] { return visibleNode("shouge"); }));
    const double stamina = gPLAYER.getPowerPoint(), cost = rule("expedition_cost");
    // The page begins with as many runs as the stamina allows, and each tap takes one away. With
    // stamina for 9 runs, for example, 7 taps leave 2.
    for (double runs = std::floor(stamina / cost); runs > 2; --runs)
        press("jian");
    EXPECT_TRUE(isTextShown("01:00:00"));
    press("shouge");
    ASSERT_TRUE(until([] { return visibleNode("JiaSu"); }));
    EXPECT_EQ(gPLAYER.getPowerPoint(), stamina - 2 * cost);
    EXPECT_EQ(player().buff()["ShiLian"]["NanDu"].integer(), 2) << "the second difficulty was chosen";
    EXPECT_EQ(visibleNode("Start"), nullptr);

    const double diamonds = gPLAYER.getKeJin();
    // The button has the same name as the visible node around it, so `press` would not reach it.
    const auto button = dynamic_cast<Widget*>(visibleNode("JiaSu")->find("JiaSu"));
    ASSERT_TRUE(button);
    button->tap();
    ASSERT_TRUE(until([] { return visibleNode("queding"); }));
    press("queding");
    ASSERT_TRUE(until([] { return visibleNode("LingQu"); }));
    // No time has been waited for, so the whole hour shown before is paid: 60 minutes at the price
    // of one minute.
    EXPECT_EQ(gPLAYER.getKeJin(), diamonds - 60 * rule("Timekezuan"));
    const auto claimButton = dynamic_cast<Widget*>(visibleNode("LingQu")->find("Button"));
    const double stones = player().amountOf(101);
    claimButton->tap();
    ASSERT_TRUE(until([] { return visibleNode("Panel_Settlement"); }));
    const double received = player().amountOf(101) - stones;
    // The amount comes from the tables: two runs, each with the reward for the second difficulty
    // at two stars.
    EXPECT_EQ(received, 2 * cfg("saodang", cfg("Trial", 1)["diff2star2"])["prop2count"].number());
    // Two seconds after the player has paid to end the harvest, the screen claims the reward by itself, unless the
    // player has already done so.
    steps(150);
    EXPECT_EQ(player().amountOf(101), stones + received);
    // The start button is back, so the harvest has really ended and a new one can begin.
    EXPECT_NE(visibleNode("Start"), nullptr);
}

// The server sends the experience before the client shows the result, so the result must not add it again.
TEST_F(SideModes, ExperienceFromAHarvestCountsOnce)
{
    const Value experienceBefore = gROLEDATA["RoleData"]["Exp"];
    const Value received = Value::record({{"missionId", cfg("Trial", 1)["mission1"]}, {"StarNum", 3},
        {"mainRoleAddExp", 500}, {"shiLianId", 1}, {"shouGe", 1}});
    director().top()->add(make<settlementVictoryUI>(director().top(), received)).setVisible(true);
    // Taps the panel in each round until it is no longer there, since early taps may only speed up
    // its animation.
    EXPECT_TRUE(until([] { return !press("Panel_Settlement"); }));
    EXPECT_EQ(gROLEDATA["RoleData"]["Exp"], experienceBefore);
}

// The client loads the role again at midnight, for example. The loaded role already has the experience of the victory.
TEST_F(SideModes, ExperienceCountsOnceIfTheRoleIsLoadedWhileTheResultIsOpen)
{
    changeRole([](server::Player& role) { role.addHero(31001); });
    const Value hero = sMercenaryData.getItemByMember("id", 31001), gold = Value::record({{"id", 48}, {"num", 1}});
    const Value victory = Value::record({{"missionId", 10101}, {"StarNum", 3}, {"mainRoleAddExp", 500},
        {"mercenaryAddExp", Value::list({Value::record({{"uid", hero["uid"]}, {"addExp", 40}})})},
        {"boxItems", Value::list({gold, gold, gold, gold})}});
    director().top()->add(make<settlementVictoryUI>(director().top(), victory)).setVisible(true);
    // Stands for the role as the server sends it again, with the victory already included. The
    // result that is open was made from the older data.
    const Value loaded = gROLEDATA.clone();
    // `add` returns the new total, which is what the client must have at the end. If the result
    // added its experience once more, the role would have 1000 more than before instead of 500,
    // and the hero 80 instead of 40.
    const double exp = loaded["RoleData"].add("Exp", 500);
    const double heroExp = loaded["RoleData"]["MercenaryData"][hero["uid"]].add("Exp", 40);
    gPLAYER.setRoleData(loaded);
    // Which of the two can be tapped depends on how far the result has come, so each round tries
    // both until the chests appear.
    ASSERT_TRUE(until([] {
        press("Button_Settlement") || press("Panel_Settlement");
        return visibleNode("Panel_Chest");
    }));
    EXPECT_EQ(gROLEDATA["RoleData"]["Exp"].number(), exp);
    EXPECT_EQ(sMercenaryData.getItemByKey(hero["uid"])["Exp"].number(), heroExp);
}

TEST_F(SideModes, ALevelFromAHarvestIsCelebratedAfterItsRewards)
{
    // The main scene lies below the harvest, and the test ends when it is on top again.
    director().replace(make<mainScene>());
    changeRole([](server::Player& role) {
        // Leaves the role one point below the experience for level 31. If the table says 5000 and
        // the role has 4200, for example, it gets 799 and has 4999, so even the smallest reward
        // brings the level.
        role.addExp(role.tables("roleLevel", 31)["exp"].number() - role.role()["Exp"].number() - 1);
        const Value trials = role.buff().ensureRecord("ShiLian");
        // Describes a harvest on the server that can be claimed at once, without starting one on
        // the screen first.
        for (const auto& [field, value] : {std::pair<const char*, Value>{"id", 1}, {"NanDu", 1}, {"Type", 1},
                 {"Time", role.clock.now()}, {"MissionId", role.tables("Trial", 1)["mission1"]}})
            trials.set(field, value);
        trials.set("MissionData", Value::record({{"1", Value::record({{"Star", Value::list({3, 0, 0, 0, 0})}})}}));
        gROLEDATA["DataBuff"].set("ShiLian", trials.clone());
    });
    sceneFun.pushScene(screens::scene("shilianScene"));
    ASSERT_TRUE(until([] { return visibleNode("LingQu"); }));
    dynamic_cast<Widget&>(*visibleNode("LingQu")->find("Button")).tap();
    ASSERT_TRUE(until([] { return visibleNode("Panel_Settlement"); }));
    ASSERT_TRUE(until([] { return !press("Panel_Settlement"); }));
    // The box with the rewards must come first. Only when it has been confirmed may the way lead
    // back to the main scene.
    ASSERT_TRUE(until([] { return press("ButtonSure"); }));
    EXPECT_TRUE(until([] { return dynamic_cast<mainScene*>(director().top()); }));
}

TEST_F(SideModes, TheRewardBoxShowsEachKindOfItemOnce)
{
    const Value items = Value::list();
    // Item 101 comes twice, with 2 and 3, and must appear as one picture with the number 5. That
    // leaves six kinds, enough for a second row.
    for (const auto& [id, count] : {std::pair{101, 2}, {48, 1}, {59, 1}, {70, 1}, {1311001, 1}, {1332001, 1}, {101, 3}})
        items.push(Value::record({{"id", id}, {"count", count}}));
    bool closed = false;
    auto& all = director().top()->add(make<shilian::missionMapRewardUI>(director().top(), items));
    all.setVisible(true);
    // Set before the box is confirmed, because the test learns only from this callback that it has
    // closed.
    all.onClosed([&closed] { closed = true; });
    steps(60); // waits until the second row of rewards has appeared
    EXPECT_TRUE(isTextShown("5"));
    EXPECT_TRUE(press("ButtonSure"));
    EXPECT_TRUE(until([&closed] { return closed; }));
    steps(5);
}

// The middle is 0 and the distance between neighbours is 2. An odd number of items has one exactly
// in the middle, while an even number has its first two one unit to each side.
TEST(Harvests, ItemsArePlacedFromTheMiddleOutwards)
{
    const auto places = [](int count) {
        std::vector<double> all;
        // Items are numbered from 1, not from 0.
        for (int number = 1; number <= count; ++number)
            all.push_back(shilian::itemX(number, count, 0, 2));
        return all;
    };
    EXPECT_EQ(places(1), (std::vector<double>{0}));
    EXPECT_EQ(places(4), (std::vector<double>{-1, 1, -3, 3}));
    EXPECT_EQ(places(5), (std::vector<double>{0, -2, 2, -4, 4}));
}

// Places after a gap do not count, even if they are filled: place 7 brings no second page when
// place 6 is empty, and without place 1 there is no page at all.
TEST(Harvests, PagesEndAtTheFirstEmptyPlace)
{
    const auto pages = [](std::initializer_list<int> filled) {
        const Value row = Value::record();
        // Only whether a place has an id matters here, so all get the same item.
        for (const int place : filled)
            row.set(format("prop%dID", place), 48);
        return harvestPages(row).size();
    };
    EXPECT_EQ(pages({}), 0u);
    EXPECT_EQ(pages({2, 3}), 0u);
    EXPECT_EQ(pages({1, 2, 3, 4, 5, 7}), 1u) << "the sixth place is empty";
    EXPECT_EQ(pages({1, 2, 3, 4, 5, 6, 7, 8}), 2u);
}

} // namespace
