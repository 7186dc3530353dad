/*
 * Checks the dungeon screens and the line-up screen by using them as a player would: a test
 * prepares the role, opens a screen, taps nodes by name and compares the result with the client's
 * data, the server's data and the text on the screen. Client and server hold separate records, so
 * a test that needs them to agree writes to both before it opens a screen. The tests let time pass
 * themselves with steps(), until() and clock.advance(), and look for a result after that. Two
 * tests, on the runs left and on the sweep rewards, check plain calculations and open no screen.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "rules/commands.h"
#include "rules/rewards.h"
#include "rules/timeutil.h"
#include "scene/embattle/embattleui.h"
#include "scene/mission_info/mission_info_scene.h"
#include "scene/pvedungeon/missioninfo.h"
#include "scene/pvedungeon/offlinemissionawardui.h"

namespace {

// The stages from 10101 to 10115 in these tests lie on the map of `place`, so a record made for
// one of them shows up when that map is opened.
constexpr int eliteStage = 10105, chestStage = 10103, place = 37;

// GoogleTest creates a new fixture object for each test, so the game is set up afresh each time.
// Signing in is left to the tests, because one of them signs in twice with different players.
struct StageScreens : GameTest {
    StageScreens()
    {
        setUpGame();
    }
    // Runs 15 steps for the tap to take effect, waits until no request is queued and then gives
    // the screen 15 more steps to show the reply. A failed assertion leaves this method but not
    // the test that called it. A test that must act before the server's reply calls tapOn()
    // directly instead.
    void tap(std::string_view name)
    {
        ASSERT_TRUE(tapOn(name)) << name;
        steps(15);
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        steps(15);
    }
    // Marks a stage as won, both on the server and in the client. `used` says how often the player has already played
    // this stage today.
    void markAsWon(int stage, int stars, int used = 0)
    {
        // The record counts the plays used, whereas the screen shows those that are left: with
        // `used` = 3, a stage with three plays a day shows "0/3".
        const Value record = Value::record({{"id", stage}, {"getStarNum", stars}, {"count", used}, {"baoXiang", 0},
            {"VipBuyBossCount", 0}});
        player().role()["MissionData"].set(std::to_string(stage), record);
        // The client gets a copy. With a shared record, a change by the client would also appear
        // on the server, and a comparison of the two would prove nothing.
        sMission.insertItemForKey(std::to_string(stage), record.clone());
        // The role was changed directly, so its account must be marked before saveChanges() is
        // called.
        gameServer->realm.accounts.markChanged(player().account);
        gameServer->realm.saveChanges();
    }
    Value stage(int id) const { return sMission.getItemByKey(std::to_string(id)); }
    // The count as the client knows it. The server's count comes from player().amountOf(), so a
    // test can compare the two.
    double runs() const { return gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].number(); }
};

TEST_F(StageScreens, TheRunsLeftDecideWhatTheButtonsDo)
{
    using enum StageStep;
    // Each row gives the answers for a fight, a sweep and a purchase, in this order. A sweep uses
    // several plays at once: with 3 plays and 2 shared runs left, a fight can go ahead but a sweep
    // first needs more runs. For an elite stage, `eliteLeft` = 0 stops a fight even if the stage
    // has a play left, but it does not stop a sweep.
    const struct {
        StageRuns runs;
        StageStep go, sweep, buy;
    } cases[] = {
        {{.type = 1, .left = 0, .sharedLeft = 3, .maxShared = 30}, Go, BuyStageRuns, BuyRuns},
        {{.type = 1, .left = 0, .sharedLeft = 0, .maxShared = 30}, BuyRuns, BuyStageRuns, BuyRuns},
        {{.type = 1, .left = 0, .sharedLeft = 3, .maxShared = 30, .isClosed = true}, Closed, BuyStageRuns, BuyRuns},
        {{.type = 2, .left = 3, .sharedLeft = 3, .maxShared = 30}, Go, Go, NoMoreRuns},
        {{.type = 2, .left = 3, .sharedLeft = 2, .maxShared = 30}, Go, BuyRuns, NoMoreRuns},
        {{.type = 3, .left = 3, .sharedLeft = 0, .maxShared = 30}, BuyRuns, BuyRuns, NoMoreRuns},
        {{.type = 3, .left = 0, .sharedLeft = 9, .maxShared = 30}, BuyStageRuns, BuyStageRuns, BuyStageRuns},
        {{.type = 2, .isElite = true, .left = 0, .sharedLeft = 9, .maxShared = 30, .eliteLeft = 1}, NoMoreRuns, NoMoreRuns, NoElitePurchases},
        {{.type = 2, .isElite = true, .left = 1, .sharedLeft = 9, .maxShared = 30, .eliteLeft = 0}, NoEliteRuns, Go, NoElitePurchases},
        {{.type = 2, .isElite = true, .left = 0, .sharedLeft = 9, .maxShared = 30, .eliteLeft = 1, .isSingleStage = true}, BuyStageRuns, BuyStageRuns, NoElitePurchases},
        {{.type = 2, .isElite = true, .left = 0, .sharedLeft = 9, .maxShared = 30, .eliteLeft = 0, .isSingleStage = true}, NoEliteRuns, BuyStageRuns, NoElitePurchases},
    };
    // The trace counts the rows from 1, so a failure names the row to which it belongs.
    int number = 0;
    for (const auto& [runs, go, sweep, buy] : cases) {
        SCOPED_TRACE(++number);
        EXPECT_EQ(runs.checkFight(), go);
        EXPECT_EQ(runs.checkSweep(), sweep);
        EXPECT_EQ(runs.checkPurchase(), buy);
    }
}

TEST_F(StageScreens, RunsRegenerateAsOnTheServer)
{
    signIn();
    screens::replace("mainScene");
    steps(3);
    // The rule gives the period in minutes, whereas the clock is advanced in seconds.
    const double period = rule("pvecd") * 60, maxRuns = rule("shuaBenCountMax");
    const auto runsAfter = [&](double seconds) {
        clock.advance(seconds);
        steps(2);
        // Read before the client is connected again, so this is the number that the client has
        // worked out by itself. It must equal the server's number and must still be the same after
        // the new connection.
        const double clientRuns = runs();
        // The connection was closed during this long time. Waits until the client has connected again.
        EXPECT_TRUE(until([&] {
            return gameServer->currentPlayer(AccountData["AccountID"].integer()) && gNet.queuedRequests() == 0;
        }));
        EXPECT_EQ(clientRuns, player().amountOf(server::DungeonRuns));
        EXPECT_EQ(clientRuns, runs());
        return clientRuns;
    };
    // Ten periods are enough to fill up the runs, which gives the following steps a known start.
    EXPECT_EQ(runsAfter(10 * period), maxRuns);
    changeRole([](server::Player& player) { player.tryPay(server::DungeonRuns, 20); });
    EXPECT_EQ(runsAfter(0.5 * period), maxRuns - 20) << "full runs do not save up time";
    // Half a period has passed since the payment. Together with these three it makes 3.5 periods,
    // which give 3 runs and leave half a period over: 20 - 3 = 17 are missing.
    EXPECT_EQ(runsAfter(3 * period), maxRuns - 17);
    // The remaining 0.5 and these 0.6 periods make 1.1, so one more run is due although this wait
    // alone is shorter than a period.
    EXPECT_EQ(runsAfter(0.6 * period), maxRuns - 16);
    // Loads the role again, as the client does when the app comes back to the foreground on another day.
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    // The 0.1 periods left over and these 12 give 12 runs, so 16 - 12 = 4 are missing. Loading the
    // role must neither add these runs twice nor lose them.
    EXPECT_EQ(runsAfter(12 * period), maxRuns - 4);
}

TEST_F(StageScreens, AnOpenStageGetsItsPlaysBackAtMidnight)
{
    signIn();
    markAsWon(eliteStage, 3, 3);
    ASSERT_TRUE(gotoPveDungeonById(eliteStage));
    steps(20);
    ASSERT_TRUE(isTextShown("0/3"));
    // One second past midnight, so that the new day has certainly begun.
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
    EXPECT_TRUE(until([] { return isTextShown("3/3"); }));
    EXPECT_TRUE(isTextShown("扫荡")) << "no sweep has taken place, so the player does not have to wait for the next one";
}

TEST_F(StageScreens, AStageCanBeSweptAndItsNextPlayBought)
{
    signIn();
    markAsWon(eliteStage, 1); // a stage can be swept from the first star
    const double before = runs(), gold = gPLAYER.getGold(), diamonds = gPLAYER.getKeJin();
    ASSERT_TRUE(gotoPveDungeonById(eliteStage));
    steps(20);
    ASSERT_TRUE(isTextShown(cfg("mission", eliteStage)["name"].view()));
    tap("ButtonGuaJi");
    // No play was used before, so the sweep uses the three of this day and takes one run for each.
    EXPECT_EQ(runs(), before - 3);
    EXPECT_EQ(stage(eliteStage)["count"].integer(), 3);
    // A lower limit, because the rewards may contain more gold than the fixed amount for three
    // plays.
    EXPECT_GE(gPLAYER.getGold(), gold + 3 * 1600);
    EXPECT_TRUE(isTextShown("0/3"));
    steps(75);
    tap("ButtonSure"); // closes the rewards
    steps(90);
    // Leaves the player with exactly the price of another play.
    player().give(49, cfg("heromissionrefresh", 1)["cost"].number() - diamonds);
    gameServer->realm.accounts.markChanged(player().account);
    gameServer->realm.saveChanges();
    steps(5);
    // No play is left, so this button leads to the offer to buy one, which the next tap accepts.
    // The purchase lowers the used plays from 3 to 2.
    tap("ButtonGo");
    tap("Button_Sure");
    EXPECT_EQ(stage(eliteStage)["count"].integer(), 2);
    EXPECT_EQ(gPLAYER.getKeJin(), 0);
    EXPECT_TRUE(isTextShown("1/3"));
}

TEST_F(StageScreens, AChestIsMarkedAsOpenedAfterTheServersReply)
{
    signIn();
    markAsWon(chestStage, 3);
    sMissionMap.insertItemForKey(std::to_string(place), Value::record({{"id", place}, {"isGetRewards", 0}}));
    ASSERT_TRUE(gotoPveDungeonByMapId(place));
    steps(60);
    tap("Panel_main");
    // tap() returns after the queue of requests has become empty, so the checks below see the
    // state after the reply.
    tap("ButtonSure");
    EXPECT_EQ(stage(chestStage)["baoXiang"].integer(), 1);
    EXPECT_TRUE(visibleNode("ButtonSure")) << "the chest's content must be shown";
}

TEST_F(StageScreens, StarRewardsAreMarkedOnTheMapWhereTheyWereClaimed)
{
    signIn();
    // Three stages with three stars each give nine stars for the reward box of the map.
    for (const int starred : {10105, 10110, 10115})
        markAsWon(starred, 3);
    const auto isClaimed = [](int map) { return sMissionMap.getItemByKey(std::to_string(map))["isGetRewards"].integer(); };
    for (const int map : {place, place + 1})
        sMissionMap.insertItemForKey(std::to_string(map), Value::record({{"id", map}, {"isGetRewards", 0}}));
    ASSERT_TRUE(gotoPveDungeonByMapId(place));
    steps(60);
    tap("PanelBox");
    // Not tap(), because that would wait for the reply. The two steps below let the client handle
    // the tap, and then the map changes while the answer is still due.
    ASSERT_TRUE(tapOn("ButtonSure"));
    steps(2);
    sceneFun.dispatchEvent("openMapUI", place + 1); // another map opens before the server has answered
    ASSERT_TRUE(until([&] { return isClaimed(place) == 1; }));
    // The reply must be applied to the map of the request, not to the one that is open when it
    // arrives.
    EXPECT_EQ(isClaimed(place + 1), 0);
}

TEST_F(StageScreens, TheOriginOfAJumpIsForgottenWhenItsStageCloses)
{
    constexpr int fromSource = 2, other = 7;
    signIn();
    markAsWon(eliteStage, 3);
    sceneFun.setFromType(other);
    // Remembers how many scenes lie below the linked ones, so that the test can later close
    // exactly those that the links have opened.
    const int depth = sceneFun.getLastSceneIndex();
    for (int times = 0; times < 2; ++times) { // the second time, the link is opened in the stage to which it leads
        gotoSWWithPathId(eliteStage);
        steps(5);
        EXPECT_EQ(sceneFun.getFromType(), fromSource);
    }
    // Closes the second of the two linked screens. The first is still open, so the origin must
    // stay.
    sceneFun.popScene();
    EXPECT_EQ(sceneFun.getFromType(), fromSource);
    // With the last linked stage closed, the value from before the first link must come back.
    sceneFun.popToSceneStackLevel(depth);
    EXPECT_EQ(sceneFun.getFromType(), other);
}

TEST_F(StageScreens, APlaceOpensAtItsLevelAndShowsItsConditionsBefore)
{
    signIn();
    // The list holds copies of the two values, but a copy refers to the same data, so set()
    // reaches the real maps. Each side gets a record of its own.
    for (const Value& maps : {player().role()["MissionMapData"], sMissionMap.value()})
        maps.set(std::to_string(place), Value::record({{"id", place}, {"tongGuan", 1}, {"isGetRewards", 0}}));
    screens::push("pveDungeonScene", DUNGEON_TYPE::NORMAL);
    steps(20);
    const auto tapPlace = [this](int number) {
        ASSERT_TRUE(tapOn(format("ProjectNode_%d", number)));
        steps(5);
    };
    // The place before this one has been completed, so the level is the condition that is still
    // missing. For the third place the earlier dungeon is not completed, and the message names
    // that instead.
    tapPlace(2);
    EXPECT_TRUE(isTextShown("等级不够"));
    tapPlace(3);
    EXPECT_TRUE(isTextShown("通关普通地下城\"熔岩裂谷\"后解锁"));
    changeRole([](server::Player& player) {
        // Gives just the experience for the level at which the next place opens. Its record must
        // then appear on both sides without a further tap.
        player.addExp(getExpByLevel(cfg("chapterMap", place + 1)["unLockLevel"].integer()));
    });
    for (const Value& maps : {player().role()["MissionMapData"], sMissionMap.value()})
        EXPECT_TRUE(maps.has(std::to_string(place + 1)));
}

// Links from items can lead from a map to the same map on a second screen.
TEST_F(StageScreens, AMapShowsTheNextStageAfterAVictoryOnAnotherScreen)
{
    signIn();
    const auto isNext = [](int slot) {
        const Node* pin = visibleNode(format("Node_%d", slot))->findDeep("NodeNewEffect");
        return pin && pin->visibleInTree();
    };
    for (const Value& maps : {player().role()["MissionMapData"], sMissionMap.value()})
        maps.set(std::to_string(place), Value::record({{"id", place}, {"isGetRewards", 0}}));
    // Zero stars stand for a stage that is open but not yet won, which makes it the next one to
    // play.
    markAsWon(10101, 0);
    // Opens the same map twice, so that two screens of it lie on top of each other.
    for (int map = 1; map <= 2; ++map) {
        ASSERT_TRUE(gotoPveDungeonByMapId(place));
        steps(60);
        EXPECT_TRUE(isNext(1));
    }
    markAsWon(10101, 3);
    markAsWon(10102, 0);
    // The victory was recorded while the lower screen was covered. It must move its mark from the
    // first to the second stage when it is shown again.
    sceneFun.popScene();
    steps(60);
    EXPECT_FALSE(isNext(1));
    EXPECT_TRUE(isNext(2));
}

TEST_F(StageScreens, OnlyALinkToAStageOpensItsMap)
{
    for (const bool byLink : {true, false}) {
        signIn(byLink ? "one" : "two", 400, byLink ? "甲甲" : "乙乙");
        EXPECT_TRUE(byLink ? gotoDungeonById(10101) : screens::push("pveDungeonScene", DUNGEON_TYPE::NORMAL));
        steps(5);
        EXPECT_EQ(visibleNode("ButtonBack") != nullptr, byLink)
            << "the map must be open only after a link to the stage";
        // Without this clean-up, the second round would start with the scenes of the first player,
        // and the search for the back button could find one of theirs.
        gFun.dispose(); // the player logs out on this screen
        sceneFun.popToSceneStackLevel(0);
        director().clear();
    }
}

TEST_F(StageScreens, APlaceWithOneStageShowsItsChestOnItsCard)
{
    constexpr int elitePlace = 500001, onlyStage = 5000010;
    signIn();
    markAsWon(onlyStage, 3);
    // Makes a new record for each call, so that server and client do not share one.
    const auto record = [] { return Value::record({{"id", elitePlace}, {"isGetRewards", 0}}); };
    player().role()["MissionMapData"].set(std::to_string(elitePlace), record());
    sMissionMap.insertItemForKey(std::to_string(elitePlace), record());
    screens::push("pveDungeonScene", DUNGEON_TYPE::DIFFCULT);
    steps(30);
    const double diamonds = gPLAYER.getKeJin();
    tap("NodeChest");
    tap("ButtonSure");
    EXPECT_EQ(gPLAYER.getKeJin(), diamonds + 50);
    steps(60);
    // Once its content has been taken, the chest must leave the card.
    EXPECT_FALSE(visibleNode("NodeChest"));
}

TEST(SweepRewards, RewardsAreSummedUpAndShownInCentredRows)
{
    const Value received = Value::list();
    const auto add = [&received](int id, int count) { received.push(Value::record({{"id", id}, {"count", count}})); };
    // 50 is counted as experience and 48 as gold, so neither appears among the items: 30 + 30 = 60
    // and 30. Item 101 comes again in the next loop, which makes 30 + 2 = 32 in one entry.
    for (const int id : {50, 48, 50, 101})
        add(id, 30);
    for (int id = 101; id < 113; ++id)
        add(id, 2);
    const SweepRewards rewards(received);
    EXPECT_EQ(rewards.exp, 60);
    EXPECT_EQ(rewards.gold, 30);
    EXPECT_EQ(rewards.items.size(), 12u);
    EXPECT_EQ(rewards.items[0].count, 32);
    EXPECT_EQ(rewards.rows(), 3u);
    // The first item is placed nearest to the middle and the others alternate to the left and
    // right of it. An even number has no item in the middle, so the places are shifted by half a
    // step. These halves are exact in binary, so they can be compared with EXPECT_EQ.
    const double odd[] = {0, -1, 1, -2, 2}, even[] = {-0.5, 0.5, -1.5, 1.5};
    for (std::size_t at = 0; at < 5; ++at)
        EXPECT_EQ(missionMapRewardUI::stepsFromMiddle(at, 5), odd[at]);
    for (std::size_t at = 0; at < 4; ++at)
        EXPECT_EQ(missionMapRewardUI::stepsFromMiddle(at, 4), even[at]);
}

TEST_F(StageScreens, AnotherOldGodCanBeChosenForTheFight)
{
    signIn();
    const std::int64_t level = unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD);
    // Both sides need the level and the gods: the client decides what can be chosen, and the
    // server's choice is checked at the end.
    for (const Value& role : {player().role(), gROLEDATA["RoleData"]}) {
        role.set("Lev", level);
        for (const char* god : {"1", "3"})
            role.ensureRecord("GuShen").set(god, Value::record({{"id", god}, {"star", 1}}));
        role.set("activedGuShen", 1);
    }
    ASSERT_TRUE(gotoPveDungeonById(10101));
    steps(20);
    tap("ButtonGo");
    steps(20);
    // Goes through the whole choice and returns the god that is active afterwards in the client. A
    // refused choice therefore returns the previous god.
    const auto choose = [this](int god) {
        tap("god_icon");
        tap(format("head_skill_%d", god));
        tap("Button_ok");
        return gROLEDATA["RoleData"]["activedGuShen"].id();
    };
    EXPECT_EQ(choose(2), 1) << "this god has not been woken";
    EXPECT_EQ(choose(3), 3);
    EXPECT_EQ(player().role()["activedGuShen"].id(), 3);
    EXPECT_TRUE(visibleNode("god_icon"));
}

TEST_F(StageScreens, ATapOnAnEmptyPlaceFillsItAndReachesNothingBehind)
{
    constexpr int weak = 31004, strong = 31001;
    signIn();
    changeRole([](server::Player& player) {
        player.addHero(weak);
        player.addHeroExp(player.addHero(strong)["uid"].view(), 1000);
    });
    // The smallest host that the line-up can work with: a scene that offers itself as the parent
    // node and has nothing to hide.
    struct Host : baseScene, EmbattleHost {
        Node& embattleNode() override { return *this; }
        void hideEmbattleUI() override {}
    };
    const auto host = make<Host>();
    director().replace(host);
    int tapsBehind = 0;
    // Created before the line-up, so it lies behind it and counts the taps that the line-up lets
    // through.
    host->create<Panel>(canvasSize).onTap([&tapsBehind] { ++tapsBehind; });
    embattleUI& lineUp = host->add(make<embattleUI>(*host, EmbattlePurpose{.missionId = 10101}));
    lineUp.open();
    steps(15);
    // Reads the heroes from the request that would start the fight, so the test checks what would
    // be sent and not just what is drawn.
    const auto uids = [&lineUp] { return lineUp.startRequest()["mercenaryList"]; };
    // An empty place takes the strongest hero that is free, so the hero with the added experience
    // comes first and the weaker one second.
    tapOn("ring_2");
    steps(3);
    ASSERT_EQ(uids().size(), 1u);
    EXPECT_EQ(sMercenaryData.getItemByKey(uids()[0])["id"].integer(), strong);
    tapOn("img3");
    steps(3);
    EXPECT_EQ(uids().size(), 2u);
    tapOn("Icon_2");
    steps(3);
    ASSERT_EQ(uids().size(), 1u) << "a hero that is removed must not be added again by the same tap";
    EXPECT_EQ(sMercenaryData.getItemByKey(uids()[0])["id"].integer(), weak) << "the tapped hero must leave";
    tapOn("PanelForce");
    steps(3);
    EXPECT_EQ(tapsBehind, 0);
    tapOn("Button_Go");
    steps(15);
    EXPECT_TRUE(isTextShown("您还有未上阵的英雄")) << "there is room for another hero, so the player is asked";
}

TEST_F(StageScreens, TheLineUpListsNewHeroesButDoesNotMoveTheOthersWithoutNeed)
{
    signIn();
    changeRole([](server::Player& player) {
        for (const int hero : {31001, 31002, 31003})
            player.addHero(hero);
    });
    ASSERT_TRUE(screens::push("embattle", Value::record({{"missionId", 10101}})));
    steps(15);
    const auto returnFromOtherScreen = [this](const std::function<void(server::Player&)>& change) {
        sceneFun.pushScene(make<baseScene>());
        steps(5);
        changeRole(change);
        sceneFun.popScene();
        steps(15);
    };
    // Finds the node anew for each call, because the list may have been built again since the last
    // one.
    const auto positionInList = [] { return visibleNode("choose_31003")->centreInScreenSpace().x; };
    const double before = positionInList();
    // The position was measured before this tap. Neither choosing the hero nor coming back from
    // another screen may move its entry.
    ASSERT_TRUE(tapOn("choose_31003"));
    steps(15);
    returnFromOtherScreen([](server::Player&) {});
    EXPECT_EQ(positionInList(), before);
    returnFromOtherScreen([](server::Player& player) { player.addHero(31004); });
    EXPECT_TRUE(visibleNode("choose_31004"));
}

TEST_F(StageScreens, CarriedItemsAreChosenFromTheBagAndCanBeRemoved)
{
    constexpr int meal = 1, otherMeal = 6, potion = 11;
    signIn();
    // The items exist in the client's bag alone, which is enough because the test starts no fight.
    sProps.insertItemForKey("7", Value::record({{"uid", 7}, {"id", meal}, {"count", 2}}));
    sProps.insertItemForKey("8", Value::record({{"uid", 8}, {"id", otherMeal}, {"count", 1}}));
    sProps.insertItemForKey("9", Value::record({{"uid", 9}, {"id", potion}, {"count", 5}}));
    struct Host : baseScene, EmbattleHost {
        Node& embattleNode() override { return *this; }
        void hideEmbattleUI() override {}
    };
    const auto host = make<Host>();
    director().replace(host);
    embattleUI& lineUp = host->add(make<embattleUI>(*host, EmbattlePurpose{.missionId = 10101}));
    lineUp.open();
    steps(2);
    // Taps the first item in the box. If that item is already carried in this place, the tap
    // removes it.
    const auto choose = [&](CarriedItems::Place slot) {
        lineUp.chooseCarriedItem(slot);
        // This second request is ignored, because the box for the first one is already open.
        lineUp.chooseCarriedItem(CarriedItems::Mixture);
        steps(15);
        tapOn("PropIcon");
        steps(30);
        EXPECT_EQ(visibleNode("PropIcon"), nullptr) << "the choice must close the box";
    };
    choose(CarriedItems::Food);
    choose(CarriedItems::Prop2);
    // The order follows the places and not the order of choosing: the meal was chosen first, but
    // its uid 7 comes last.
    EXPECT_EQ(lineUp.carriedUids(), Value::list({9, 7}));
    EXPECT_TRUE(visibleNode("Icon")) << "the meal's effect must be shown";
    choose(CarriedItems::Food);
    EXPECT_EQ(lineUp.carriedUids(), Value::list({9}));
    lineUp.chooseCarriedItem(CarriedItems::Prop1);
    steps(15);
    EXPECT_EQ(visibleNode("PropIcon"), nullptr) << "the potion is already carried, so there is no other choice";
}

} // namespace
