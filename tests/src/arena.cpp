/*
 * Drives the arena's screens by taps on named nodes, then checks what is shown, the client's data
 * (gROLEDATA, sPVPEmbattle) and the server's role. enterArena() signs in and pushes pvpScene;
 * tap() then acts and waits through settle() until the queued requests are gone. Fights are not
 * played out: beginFight() opens the fight's scene, and endFight() pops it and leaves a result in
 * gPvpResult for the arena to take. Tests that prepare a state often write it twice, to the server
 * with changeRole() and to gROLEDATA. Advancing the clock brings midnight or a season's end, and
 * the steps after it let the client react.
 */
#include "rules/arena.h"
#include "rules/timeutil.h"
#include "tests/src/temporaryscreen.h"
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "init.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/pvpui.h"

#include "base/json.h"

namespace {

// The ASSERT macros in these void helpers leave just the helper, not the test. After a failed
// helper the test goes on, so later failures may merely follow from the first one.
struct ArenaScreens : GameTest {
    ArenaScreens() { setUpGame(); }
    void enterArena(int level = 30)
    {
        signIn();
        changeRole([&](server::Player& role) {
            role.role().set("Lev", level);
            for (const int hero : {31001, 31002, 31004, 31006, 31009})
                role.addHero(hero);
        });
        // The client's copy of the level is set before the scene is pushed, so the arena already
        // sees it when it is entered.
        gROLEDATA["RoleData"].set("Lev", level);
        ASSERT_TRUE(screens::push("pvpScene"));
        settle();
    }
    void settle(int count = 30)
    {
        // These steps let a tap take effect and queue its request. Without them, the wait below
        // could find the queue still empty and end at once.
        steps(3);
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        // Time for animations after the answers have arrived. Callers pass 0 if the scene must be
        // looked at before it runs on, and more for long animations.
        steps(count);
    }
    void tap(std::string_view name, int stepsAfter = 30)
    {
        ASSERT_TRUE(tapOn(name)) << name;
        settle(stepsAfter);
    }
    // The node must be visible and must be a Label: the pointer is dereferenced unchecked, and the
    // cast to a reference throws std::bad_cast for another type.
    static std::string textOf(std::string_view name) { return dynamic_cast<const Label&>(*visibleNode(name)).text(); }
    // Can be used only while pvpScene is the current scene. Between beginFight() and endFight()
    // another scene is on top, so whatever a test needs from the arena then must be read before.
    pvpScene& arena() { return dynamic_cast<pvpScene&>(*sceneFun.current()); }
    static Value fights() { return gROLEDATA["DataBuff"]["JingJiChang"]; }

    // Searches for an opponent if there is none yet, and starts the fight.
    void beginFight()
    {
        tap("Panel_1");
        // The button pipei is there only if no opponent has been drawn. An opponent from an
        // earlier draw is kept, and Panel_1 then leads straight to the page with both line-ups.
        if (visibleNode("pipei")) {
            tap("pipei");
            ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10));
            settle();
        }
        // Starts from Image_vs to get the button of this page, and not a node with the same name
        // elsewhere on the screen.
        dynamic_cast<Widget&>(*visibleNode("Image_vs")->parent()->find("Button_2")).tap();
        settle(0);
        ASSERT_NE(sceneFun.current()->name(), "pvpScene");
    }
    // The arena takes gPvpResult when it is entered again, and sets it to 2 afterwards. The result
    // must therefore be in place before settle() runs the next steps.
    void endFight(int result) // 0: victory, 1: defeat
    {
        sceneFun.popScene();
        gPvpResult = result;
        settle();
    }
    void fight(int result)
    {
        beginFight();
        endFight(result);
    }
};

TEST_F(ArenaScreens, AVictoryGivesAStarAndAChest)
{
    enterArena();
    // The text shows the fights that are left of 15. The client's field Points counts the used
    // ones, so one fight changes this to 14/15 below.
    EXPECT_EQ(textOf("Text_count"), "15/15");
    tap("Button_reward");
    EXPECT_TRUE(isTextShown("先打一场，21:00发")) << "only players who have fought in this season get rewards";
    tap("Button_close");
    tap("start");
    tap("pipei");
    ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10)) << "the wheel must stop and show both line-ups";
    // Read before the fight, because the fight clears LastSelect. The id is compared with
    // selectData afterwards.
    const Value opponent = fights()["LastSelect"];
    EXPECT_GT(opponent.id(), 0);
    settle();
    tap("Button_back");
    EXPECT_TRUE(visibleNode("Panel_1"));
    // Panel_1 opens the line-ups directly this time, since the opponent drawn above is still
    // waiting.
    fight(0);
    EXPECT_EQ(arena().selectData["playerId"].id(), opponent.id()) << "the drawn opponent stays until the fight";
    EXPECT_EQ(fights()["LastSelect"].text("-"), "");
    // This tap starts the animation of the star, which needs more steps than usual. The chest can
    // be opened only after a further tap.
    tap("Panel_touch", 90);
    EXPECT_EQ(gROLEDATA["RoleData"]["JieWeiExp"].integer(), 1);
    EXPECT_FALSE(visibleNode("Button_3"));
    tap("Panel_touch");
    tap("box_2", 60);
    EXPECT_TRUE(visibleNode("item"));
    tap("Button_3");
    EXPECT_EQ(textOf("Text_count"), "14/15");
    tap("Button_reward");
    // The text has changed from the advice to fight first to the announcement that the rewards
    // come at 21:00.
    EXPECT_TRUE(isTextShown("将在21:00"));
}

// The client loads the role again at midnight, for example. The loaded role already has the star of the victory.
TEST_F(ArenaScreens, AStarCountsOnceIfTheRoleIsLoadedAfterTheFight)
{
    enterArena();
    fight(0);
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
    // The count is taken after the clock has moved but before any step has run, so the load at
    // midnight is still to come and raises it.
    const int loads = gPLAYER.timesLoaded();
    ASSERT_TRUE(until([loads] { return gPLAYER.timesLoaded() > loads; }));
    settle();
    tap("Panel_touch", 90);
    // Compares the client with the server and not with a fixed number. If the animation added the
    // star to a role that already has it, the client would be one ahead.
    EXPECT_EQ(gROLEDATA["RoleData"]["JieWeiExp"], player().role()["JieWeiExp"]);
}

// The next screens have their own buttons at the same place.
TEST_F(ArenaScreens, ADoubleTapOnTheButtonForAFightOnlyOpensTheNextScreen)
{
    enterArena();
    const auto doubleTap = [this] {
        // The place is computed once, before the first tap, since the button is gone when the next
        // screen opens. The second tap hits whatever that screen has there.
        const Vec2 place = visibleNode("start")->centreInScreenSpace();
        tapRepeatedly(place, 2, 6);
        settle();
    };
    doubleTap();
    EXPECT_EQ(player().buff()["JingJiChang"]["LastSelect"].id(), 0) << "the player has not seen the opponents yet";
    tap("pipei");
    ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10));
    settle();
    tap("Button_back");
    // With an opponent already drawn, start opens the page with the line-ups. A second tap that
    // got through would begin the fight and leave pvpScene.
    doubleTap();
    EXPECT_EQ(sceneFun.current()->name(), "pvpScene") << "the player has not chosen a line-up yet";
}

TEST_F(ArenaScreens, TheScreenCanBeLeftAfterAFightThatTheServerRefuses)
{
    enterArena();
    // A defeat at the lowest tier costs no star, which is what the text below tells the player.
    // This first fight is an ordinary one that the server accepts.
    fight(1);
    tap("Panel_touch", 60);
    EXPECT_TRUE(isTextShown("在这个等级你不会损失星数"));
    tap("Panel_touch");
    tap("box_1", 60);
    tap("Button_3");
    EXPECT_TRUE(visibleNode("Button_back"));
    // With this pvpHash and without a new fight, the victory reported below is a result that the
    // server refuses.
    gLocal.setRoleParam("0", {"pvpHash"});
    gPvpResult = 0;
    // Called directly to imitate the return from a fight; the scene has been the current one all
    // the time.
    arena().onEnter();
    settle();
    EXPECT_TRUE(visibleNode("Button_back")) << "after a refused result, the main screen is shown again";
    // 2 means that no result is waiting. If the refused one stayed, the arena would take it again
    // on the next entry.
    EXPECT_EQ(gPvpResult, 2);
}

TEST_F(ArenaScreens, ASeasonCanEndWhileTheScreenIsOpen)
{
    enterArena();
    fight(1);
    tap("Panel_touch", 60);
    tap("Panel_touch");
    tap("box_1", 60);
    tap("Button_3");
    // Reads the first row of the board on each call, so the same function serves before and after
    // the season's end.
    const auto bestStage = [this] { return arena().rankData[0]["RoleData"]["JieWei"].integer(); };
    const auto before = bestStage();
    tap("Button_reward");
    ASSERT_TRUE(visibleNode("reward_panel"));
    // getEndTime() gives the day, and endSecondOfDay the moment within it. The difference to the
    // current time, plus 5, puts the clock 5 seconds past the end: if 100 seconds are left, it
    // advances by 105.
    clock.advance(arena().getEndTime() + arena::endSecondOfDay + 5 - gTime.getServerTime());
    // Button_continue belongs to the announcement of a new season, which must come up without any
    // tap.
    ASSERT_TRUE(until([] { return visibleNode("Button_continue"); }, 60));
    settle();
    EXPECT_EQ(arena().SaiJiId.integer(), 2);
    EXPECT_LT(bestStage(), before) << "the board also shows the new season";
    EXPECT_FALSE(visibleNode("reward_panel")) << "these are the rewards of the old season";
}

// The server has counted the fight as lost when the season ended.
TEST_F(ArenaScreens, APlayerWhoWinsAFightOfTheLastSeasonSeesWhyItDoesNotCount)
{
    enterArena();
    // Must be read before beginFight(), because arena() needs pvpScene as the current scene.
    const double seasonEnd = arena().getEndTime() + arena::endSecondOfDay;
    beginFight();
    clock.advance(seasonEnd + 5 - gTime.getServerTime());
    // Lets the client run past the end of the season while the fight is still open.
    steps(60);
    endFight(0);
    EXPECT_TRUE(isTextShown("战斗已超时，按失败结算"));
}

TEST_F(ArenaScreens, TheRankingIsLoadedAgainAtMidnight)
{
    enterArena();
    // Puts values on the client that a fresh load must replace: an empty board, and a rank for a
    // player who has none. Either one would stay if the ranking were not loaded again.
    arena().rankData = Value::list();
    arena().Rank = 1;
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
    EXPECT_TRUE(until([this] { return !arena().rankData.empty(); }, 30));
    EXPECT_TRUE(arena().Rank.missing()) << "the player has not fought yet, and so has no rank";
}

// The player has chosen the line-up on the page before a fight, but the server receives it only when the fight begins.
TEST_F(ArenaScreens, TheChosenLineUpStaysWhenTheRoleIsLoadedAgainAtMidnight)
{
    enterArena();
    tap("start");
    tap("pipei");
    ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10));
    settle();
    tap("Panel_my_embattle_bg"); // adds the strongest hero
    // A clone, because sPVPEmbattle itself may be changed when the role is loaded again, and a
    // shared value would change with it.
    const Value chosen = sPVPEmbattle.clone();
    ASSERT_EQ(chosen.size(), 1u);
    const int loads = gPLAYER.timesLoaded();
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
    ASSERT_TRUE(until([&] { return gPLAYER.timesLoaded() > loads; }, 60));
    settle();
    dynamic_cast<Widget&>(*visibleNode("Image_vs")->parent()->find("Button_2")).tap();
    settle(0);
    EXPECT_NE(sceneFun.current()->name(), "pvpScene");
    // The line-up reaches the server with the request that begins the fight, so this comparison
    // makes sense only after the tap above.
    EXPECT_EQ(writeJson(player().role()["PVPEmabattleData"]), writeJson(chosen));
}

TEST_F(ArenaScreens, TheLineUpForStagesIsUsedUntilThePlayerChoosesOneForTheArena)
{
    enterArena();
    // Line-ups hold the uid of a hero the player owns, not the id from the tables, so the id is
    // looked up among the player's heroes.
    const auto teamOf = [](int hero) { return Value::list({sMercenaryData.getItemByMember("id", hero)["uid"]}); };
    const auto enter = [this] {
        // EXPECT and not ASSERT, because the lambda returns a value and ASSERT macros need a
        // function that returns void. Each call pushes one more arena, whose entry decides on the
        // team.
        EXPECT_TRUE(screens::push("pvpScene"));
        settle();
        return sPVPEmbattle;
    };
    gPLAYER.setPVEEmbattle(teamOf(31001));
    // An empty list means that no team was chosen for the arena, so entering fills it with the
    // team for stages. The list set further down is not empty and must survive.
    sPVPEmbattle = Value::list();
    EXPECT_EQ(enter(), teamOf(31001));
    sPVPEmbattle = teamOf(31002);
    EXPECT_EQ(enter(), teamOf(31002));
    // Both pages have a label named zhanli, so it is looked up below the given panel.
    const auto shownPower = [](std::string_view panel) { return child<Label>(*visibleNode(panel), "zhanli").text(); };
    const std::string power = shownPower("Panel_zhanli");
    tap("Panel_1");
    EXPECT_EQ(shownPower("mine"), power) << "both pages must show the power of the team for the arena";
}

TEST_F(ArenaScreens, ClosingAShopReturnsToThePlaceWhereItWasOpened)
{
    struct Shop : baseUI {
        explicit Shop(Node* scene) : baseUI("ui_common/n_arrow", scene) {}
    };
    // Both events open junxuUI, so this registration has to stay alive for the whole loop.
    const TemporaryScreen known("junxuUI",
        screens::MakeNode([](const Value&) { return make<Shop>(screens::current()); }));
    for (const char* event : {"comeForShop", "autoOpenJunxu"}) {
        signIn();
        changeRole([](server::Player& role) { role.role().set("Lev", 30); });
        gROLEDATA["RoleData"].set("Lev", 30);
        // The event must be registered before the scene is pushed, because the arena looks for it
        // on entry.
        gTime.registerEvent(event, "pvpScene");
        ASSERT_TRUE(screens::push("pvpScene"));
        settle();
        EXPECT_FALSE(visibleNode("Panel_1"));
        ASSERT_TRUE(arena().openScreen());
        arena().openScreen()->close();
        settle();
        // After autoOpenJunxu the player is back on the arena's main page; after comeForShop that
        // page must not appear. The string_view makes this compare the text and not the pointers.
        EXPECT_EQ(visibleNode("Panel_1") != nullptr, event == std::string_view("autoOpenJunxu"));
    }
}

TEST_F(ArenaScreens, AShopOpensAgainAfterTheAnnouncementOfANewSeason)
{
    signIn();
    changeRole([](server::Player& role) {
        role.role().set("Lev", 30);
        role.buff()["JingJiChang"].set("seasonTold", 1); // the player has not seen the announcement yet
    });
    gROLEDATA["RoleData"].set("Lev", 30);
    gTime.registerEvent("comeForShop", "pvpScene");
    ASSERT_TRUE(screens::push("pvpScene"));
    settle();
    ASSERT_TRUE(visibleNode("Button_continue"));
    // openScreen() is asked again each time. The fourth call to close() ends the announcement, and
    // the shop takes its place.
    for (int step = 1; step <= 4; ++step) // the announcement has four steps
        arena().openScreen()->close();
    settle();
    ASSERT_TRUE(visibleNode("obj_1")) << "the shop must be open";
    EXPECT_FALSE(visibleNode("Panel_1"));
    arena().openScreen()->close();
    settle();
    EXPECT_NE(sceneFun.current()->name(), "pvpScene");
}

TEST_F(ArenaScreens, TheHonourShopHasAPageForEachRangeOfLevels)
{
    enterArena(30);
    tap("Button_need");
    EXPECT_FALSE(visibleNode("left") || visibleNode("right"));
    // Signs in again and pushes a new arena with the higher level, so the shop picks its page
    // afresh.
    enterArena(103); // levels that are higher than players can reach today
    tap("Button_need");
    ASSERT_TRUE(visibleNode("left"));
    EXPECT_FALSE(visibleNode("right")) << "the shop opens on the page for the player's level";
    changeRole([](server::Player& role) { role.give(server::Honour, 1e6); });
    tap("left");
    tap("obj_1");
    tap("buy");
    // Counts are kept by page and then by item. The purchase on the page reached with left must
    // appear in entry 2 and leave entry 1 at 0, so pages do not share their counts.
    const Value pages = gROLEDATA["DataBuff"]["JunXu"]["propGroup"];
    EXPECT_EQ(pages[1][0]["count"].number(), 0);
    EXPECT_GT(pages[2][0]["count"].number(), 0);
}

TEST_F(ArenaScreens, TheTierShopSellsItemsToPlayersWhoHaveReachedTheirTier)
{
    const Value tier = cfg("stagemarket", 1)["stage"]; // the first item needs this tier, and the second item the next one
    enterArena();
    changeRole([tier](server::Player& role) {
        role.buff().set("MaxJieWei", tier);
        role.give(server::Honour, 1000);
    });
    gROLEDATA["DataBuff"].set("MaxJieWei", tier);
    tap("Button_shop");
    tap("obj_2");
    tap("buy");
    // The second item needs a higher tier than the player's, so not one point of Honour may be
    // gone.
    EXPECT_EQ(player().amountOf(server::Honour), 1000);
    director().sendKey(Key::Escape, false); // closes the box for the purchase
    settle();
    tap("obj_1");
    tap("buy");
    EXPECT_LT(player().amountOf(server::Honour), 1000);
}

TEST_F(ArenaScreens, ADoubleTapOnAnItemOfTheShopDoesNotBuyIt)
{
    enterArena();
    changeRole([](server::Player& role) { role.give(server::Honour, 1000); });
    tap("Button_need");
    // The price of this item is where the box for the purchase has its button.
    const Vec2 price = visibleNode("obj_5")->findDeep("costbg")->centreInScreenSpace();
    tapRepeatedly(price);
    settle();
    // Had the second tap reached the button buy, Honour would be lower here. The separate tap
    // below shows that the box is open and works.
    EXPECT_EQ(player().amountOf(server::Honour), 1000);
    tap("buy");
    EXPECT_LT(player().amountOf(server::Honour), 1000);
}

TEST_F(ArenaScreens, TheVipLevelLimitsHowManyFightsCanBeBought)
{
    enterArena();
    const Value used = fights();
    // Puts the player in a state with all 15 fights used and the given number of purchases made
    // today, on the server and on the client, and then asks for a fight.
    const auto asVip = [&](int level, int bought) {
        changeRole([&](server::Player& role) {
            role.buff().ensureRecord("Vip").set("Lev", level);
            role.buff()["JingJiChang"].set("Points", 15);
            role.buff()["JingJiChang"].set("BuyPoints", bought);
            role.give(server::Diamonds, 1000);
        });
        gPLAYER.setVipLevel(level);
        gFun.vip->refresh();
        // used refers to the client's own record, so this changes gROLEDATA and not a copy.
        used.set("Points", 15);
        used.set("BuyPoints", bought);
        steps(60); // waits until the last message has disappeared
        tap("Panel_1");
    };
    asVip(0, 0);
    EXPECT_TRUE(isTextShown("次数不足，VIP1可以解锁购买挑战次数"));
    // Two purchases are the limit at VIP level 1: with 2 made, the player is told to raise the
    // level, and with 1 made, the purchase below goes through.
    asVip(1, 2);
    EXPECT_TRUE(isTextShown("提升VIP等级可购买更多次数"));
    // Calls tap() directly, because a touch in the middle of the mask would hit the dialogue box in front of it.
    dynamic_cast<Widget&>(*visibleNode("PanelMask")).tap();
    settle();
    asVip(1, 1);
    // Row 2, because one purchase has been made and the next is the second.
    EXPECT_EQ(textOf("TextNum"), cfg("pvprefresh", 2)["cost"].toText())
        << "the price of the second purchase of the day must be shown";
    tap("Button_Sure");
    EXPECT_TRUE(isTextShown("挑战次数购买成功！"));
    // No fight was left, so one purchase gives five.
    EXPECT_EQ(textOf("Text_count"), "5/15");
}

TEST_F(ArenaScreens, TheLegendsBoardShowsThePlayersNeighbours)
{
    enterArena();
    const Value role = gROLEDATA["RoleData"], rows = Value::list();
    role.set("JieWei", arena::legendTier);
    for (int place = 1; place <= 10; ++place)
        rows.push(Value::record({{"UserID", 5000 + place},
            {"RoleData", Value::record({{"RoleName", format("第%d名", place)}, {"ZhanDouLi", 1}})}}));
    // The player is shown in the middle where possible: place 4 of 10 gives places 2 to 6. At the
    // ends the window stops: place 1 of 3 gives 1 to 3, and place 10 gives 6 to 10. A player who
    // is not on the board sees five empty slots, although the board has 10 rows.
    const struct {
        // Number of players in the highest arena tier (legends), and the player's place among them; 0: not a legend.
        int all, own;
        int first, filled; // the page shows up to five legends: the place of the first one, and how many are shown
    } cases[] = {{3, 1, 1, 3}, {10, 4, 2, 5}, {10, 10, 6, 5}, {10, 0, 1, 0}};
    for (const auto& testCase : cases) {
        SCOPED_TRACE(format("place %d of %d", testCase.own, testCase.all));
        const Value board = Value::list();
        // The rows are cloned because one gets the player's UserID below, which would otherwise
        // remain in rows for the next case.
        for (int place = 1; place <= testCase.all; ++place)
            board.push(rows[place - 1].clone());
        if (testCase.own > 0)
            board[testCase.own - 1].set("UserID", gROLEDATA["UserID"]);
        arena().rankData = board;
        arena().mainScreen().updateUI();
        int filled = 0;
        for (int slot = 1; slot <= 5; ++slot)
            filled += visibleNode(format("item_%d", slot))->find("name")->visible();
        const Node& first = *visibleNode("item_1");
        EXPECT_EQ(filled, testCase.filled);
        EXPECT_EQ(child<Label>(first, "rank").text(), std::to_string(testCase.first));
        // The first three places do not show the number, but its label is filled all the same, so
        // the text can be checked in each case.
        EXPECT_EQ(first.find("rank")->visible(), testCase.first > 3);
        EXPECT_EQ(textOf("Text_rank"), testCase.own > 0 ? std::to_string(testCase.own) : "?");
    }
}

TEST_F(ArenaScreens, TheLineUpIsChangedWithTheHeadsBelowIt)
{
    enterArena();
    tap("Panel_1");
    tap("pipei");
    ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10));
    settle();
    // Taps a portrait in the row of the player's fighters; 0 is the main role.
    const auto touch = [&](std::size_t hero) {
        const Node& row = *visibleNode("list_view")->find("Panel_model");
        director().sendPointer(Director::Pointer::Down, row.children()[hero]->centreInScreenSpace());
        director().sendPointer(Director::Pointer::Up, row.children()[hero]->centreInScreenSpace());
        steps(12);
    };
    // Starts from an empty team, so that the order in which the heroes are touched is the order in
    // the list.
    while (!sPVPEmbattle.empty())
        sPVPEmbattle.removeAt(0);
    touch(0);
    EXPECT_TRUE(isTextShown("主角不能下阵！"));
    for (const std::size_t hero : {1, 2, 3, 4})
        touch(hero);
    const Value four = sPVPEmbattle.clone();
    ASSERT_EQ(four.size(), 4u);
    gROLEDATA["RoleData"].set("Lev", rule("heroPos3")); // at this level, the team has only three places for heroes
    // Touching a hero who is in the team removes him, even when the team is larger than the level
    // allows. The others keep their order, so only four[1] is missing.
    touch(2);
    EXPECT_TRUE(sPVPEmbattle == Value::list({four[0], four[2], four[3]}));
    // The hero is out now, so this touch would add him, but three heroes already fill the three
    // places.
    touch(2);
    EXPECT_TRUE(isTextShown("上阵位置没有解锁！"));
    EXPECT_EQ(sPVPEmbattle.size(), 3u);
    // Makes room by removing the first hero, which leaves two; the tap on place_4 brings the team
    // back to three.
    touch(1);
    tap("place_4");
    EXPECT_EQ(sPVPEmbattle.size(), 3u) << "a tap on an empty place adds a hero";
    const Vec2 head = visibleNode("Panel_formation2")->find("icon_2")->centreInScreenSpace();
    director().sendPointer(Director::Pointer::Down, head);
    director().sendPointer(Director::Pointer::Up, head);
    steps(3);
    EXPECT_EQ(sPVPEmbattle.size(), 2u) << "a hero that is removed must not be added again by the same tap";
}

TEST_F(ArenaScreens, StarsMoveAsTheServerCountsThem)
{
    director().replace(make<baseScene>());
    step();
    // stars is the total before the change. A total on the border belongs to two tiers: 35 is a
    // full tier 14 and an empty tier 15. One star more from tier 14 gives tier 15 with 1 of 4 lit,
    // and one less from tier 15 gives tier 14 with 2 of 3. The shown number is 25 minus the tier
    // reached.
    const struct {
        std::int64_t tier;
        int stars, change, lost;
        const char* shownTier;
        int lit, slots;
        bool reported;
    } cases[] = {
        {0, 0, 0, 1, "25", 0, 2, false}, {0, 2, 1, 0, "24", 1, 2, true}, {12, 27, 2, 0, "13", 3, 3, true}, {11, 24, -1, 1, "14", 0, 3, false},
        {11, 23, -1, 1, "15", 2, 3, false}, {14, 35, 1, 0, "10", 1, 4, true}, {15, 35, -1, 1, "11", 2, 3, false},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(format("tier %d with %d stars, %d", testCase.tier, testCase.stars, testCase.change));
        arena_head& head = createWidget<arena_head>(*director().top());
        bool reported = false;
        // The callback writes to a local variable, so the head is removed at the end of each
        // round, before that variable is gone. The cases expect a report only when stars are won.
        head.setAniOverCallback([&] { reported = true; });
        head.setInfo(400, testCase.tier, testCase.stars, 3300, 0);
        head.setChargeStar(testCase.change, testCase.stars, testCase.lost);
        steps(240);
        const Node& panel = *head.node().find("Panel_main");
        // Finds only visible nodes and returns null otherwise, which is how the loop below tells
        // the slots of a tier from the unused ones.
        const auto found = [&](std::string_view name) {
            return firstVisible(const_cast<Node*>(&panel), [&](const Node& node) { return node.name() == name; });
        };
        EXPECT_EQ(dynamic_cast<Label&>(*found("Text_level")).text(), testCase.shownTier);
        int lit = 0, slots = 0;
        for (int slot = 1; slot <= 5; ++slot)
            if (const Node* star = found(format("star%d", slot))) {
                ++slots;
                lit += star->find("Image_star")->visible();
            }
        EXPECT_EQ(lit, testCase.lit);
        EXPECT_EQ(slots, testCase.slots);
        EXPECT_EQ(reported, testCase.reported);
        head.node().remove();
    }
}

TEST(ArenaRules, SeasonsEndOnASundayEveningInServerTime)
{
    constexpr double tuesday = 1'766'419'200 + 12 * 3600, day = 86400; // 2025-12-23 at noon, UTC+8
    // Gives the number of days from the start of that Tuesday to the day on which the season ends.
    // Subtracting endSecondOfDay leaves whole days, so the results can be compared exactly.
    const auto until = [&](double now, bool weekly) {
        return (arena::seasonEnd(tuesday, now, weekly) - (tuesday - 12 * 3600) - arena::endSecondOfDay) / day;
    };
    // 5 days after Tuesday is the Sunday of the same week; without weekly seasons, 12 is the
    // Sunday after it.
    EXPECT_EQ(until(tuesday, true), 5);
    EXPECT_EQ(until(tuesday, false), 12);
    EXPECT_EQ(until(tuesday + 6 * day, false), 12) << "the season's end must not move when a new year begins";
    // This is Sunday at 21:30, after the end on day 5, so the answer moves on by a week.
    EXPECT_EQ(until(tuesday + 5 * day + 9.5 * 3600, true), 12) << "when a season has just ended, the next end counts";
    EXPECT_EQ(until(tuesday + 13 * day, false), 26);
}

TEST_F(ArenaScreens, ADoubleTapRemovesOnlyOneHeroFromTheLineUp)
{
    enterArena();
    tap("Panel_1");
    tap("pipei");
    ASSERT_TRUE(until([] { return visibleNode("Image_vs"); }, 10));
    settle();
    // Direct calls to tap() on the line-up's background add one hero each, whatever lies in front
    // of it.
    Node* lineUp = visibleNode("Panel_my_embattle_bg");
    for (int heroes = 1; heroes <= 3; ++heroes)
        dynamic_cast<Widget&>(*lineUp).tap(); // adds the strongest hero
    ASSERT_EQ(sPVPEmbattle.size(), 3u);
    const Node* portrait = visibleNode("Panel_formation2")->find("icon_2");
    ASSERT_TRUE(portrait);
    // The place stays fixed for both taps. A size of 1 would mean that the second tap removed
    // another hero, and 3 that it added one.
    tapRepeatedly(portrait->centreInScreenSpace());
    EXPECT_EQ(sPVPEmbattle.size(), 2u);
}

} // namespace
