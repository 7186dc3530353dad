/*
 * Plays the client against a simulated server in one process and checks that a page stays correct
 * while the date, the role or a payment changes beneath it. A test prepares the role, opens a
 * page, taps or lets midnight pass, and then compares the visible nodes with the expected state.
 * Two copies of the role matter: the server's, reached through `player()`, and the client's in
 * `gROLEDATA`; where a page must show a prepared value at once, some tests write both. Checks come
 * only after the queue of requests is empty, because before that the page may still show old data.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/activity_data_process.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "scene/activity/activemodule.h"
#include "scene/common/shops/buytimes.h"
#include "scene/maincity/mainscene.h"
#include "scene/rank/rankscene.h"
#include "scene/task/task_data.h"

#include "engine/scroll.h"
#include "rules/cells.h"
#include "rules/timeutil.h"

// Tests of daily pages that are open while the day changes. They start on a Monday at 18:40.
struct DailyPages : GameTest {
    DailyPages()
    {
        gFun.activity = &activeModule;
        signIn();
        changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 30)["exp"].number()); });
        sceneFun.setJoinedMainScene();
    }
    // Pushes the screen on top of the current one, so screens opened one after another stay
    // stacked. The frames come before the wait because a page may send its requests only after it
    // has appeared; an empty queue directly after the push would prove nothing.
    void open(std::string_view screen)
    {
        EXPECT_TRUE(screens::push(screen));
        steps(20);
        until([] { return gNet.queuedRequests() == 0; });
    }
    // Opens a page of the activity screen, and returns its list.
    ListView& openActivity(std::string_view page)
    {
        activity_data_process::sendLoadConfigData(); // otherwise, the loading screen would do this
        until([] { return gNet.queuedRequests() == 0; });
        open("Activity_scene");
        // The event is addressed to the activity screen and names the page to show, so that screen
        // must already be open. The second wait covers the data that the chosen page requests for
        // itself.
        gTime.registerEvent("openActivity", "Activity_scene", {}, page);
        steps(10);
        until([] { return gNet.queuedRequests() == 0; });
        return dynamic_cast<ListView&>(find("list"));
    }
    // Searches only the top screen, and the name must exist there because the result is
    // dereferenced at once. The reference is good only as long as the page keeps the node, so
    // tests search again after anything that may rebuild it.
    Node& find(std::string_view name) { return *director().top()->findDeep(name); }
    // Hides the tap of the base class and adds a wait for the server's answer, so that a check on
    // the next line already sees the result. A test that must not wait calls `GameTest::tap` by
    // its full name.
    void tap(Node& node)
    {
        GameTest::tap(node);
        until([] { return gNet.queuedRequests() == 0; });
    }
    // Buys in two steps, like a real payment: the first request creates an order, the second
    // reports it as paid. The wait between them is necessary because the order's number exists in
    // the account only after the server has handled the first request. The last key is the new
    // order, as long as order numbers grow.
    void pay(int product)
    {
        gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", product}}));
        until([] { return gNet.queuedRequests() == 0; });
        gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI},
            {"intradeno", player().account["orders"].keysById().back()}}));
        until([] { return gNet.queuedRequests() == 0; });
    }
    // Counts the goals whose button for claiming is visible. It reads the list of the top screen,
    // so it can be called only while the page with the goals is not covered by another screen.
    std::ptrdiff_t claimableGoals()
    {
        return std::ranges::count_if(dynamic_cast<ListView&>(find("list")).items(),
            [](const Node* goal) { return goal->findDeep("get")->visible(); });
    }
    // Moves the clock just past the next midnight and waits until the client has loaded the role
    // again. From 18:40, the first call advances 5 h 20 min and one second, or 19201 seconds; a
    // further call directly after it advances almost a whole day. Pass true if the open page
    // requests data of its own at midnight, because such a request may lock the screen.
    void passMidnight(bool pageRequestsData = false)
    {
        clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
        // The login must be renewed, because it is valid for only a week.
        const auto now = static_cast<std::int64_t>(clock::wall());
        // The signature is made from the account's id and this time, so both fields must be set
        // from the same `now`. The clock has to be advanced first, or the login would be renewed
        // for the old day.
        AccountData.set("Time", now);
        AccountData.set("Sign", gameServer->accounts().sign(AccountData["AccountID"].integer(), now));
        // Read before any frame runs on the new day, so that the load caused by midnight is the
        // one that raises the count.
        const int loads = gPLAYER.timesLoaded();
        // A failed ASSERT here leaves only this method, not the test that called it, so the checks
        // after the call still run and may fail as well.
        ASSERT_TRUE(until([&] {
            // When the role has been loaded again, the open page requests the data that it shows.
            const bool loaded = gPLAYER.timesLoaded() > loads;
            EXPECT_TRUE(loaded || pageRequestsData || !gNet.isLock())
                << "a page that requests nothing must not lock the screen";
            // Both conditions are needed: before the load begins, the queue can be empty too, and
            // after it, the page's own requests may still be waiting.
            return loaded && gNet.queuedRequests() == 0;
        }, 60));
        steps(10);
    }
};

TEST_F(DailyPages, TheOpenSignInBoardChangesWithTheDay)
{
    open("Activity_scene");
    const auto isToday = [this](int day) { return childNode(find(format("day_%d", day)), "today").visible(); };
    const auto isSigned = [this](int day) { return childNode(find(format("day_%d", day)), "signed").visible(); };
    EXPECT_TRUE(isToday(1) && !isToday(2));
    const double gold = gPLAYER.getGold();
    tap(find("day_1"));
    EXPECT_TRUE(isSigned(1));
    EXPECT_GT(gPLAYER.getGold(), gold);
    tap(find("ButtonSure"));
    passMidnight();
    EXPECT_TRUE(isToday(2) && isSigned(1));
    // Day 2 has not been tapped, so this second midnight must turn it from today into a missed
    // day.
    passMidnight();
    EXPECT_TRUE(isToday(3) && childNode(find("day_2"), "missed").visible());
}

TEST_F(DailyPages, TheOpenListOfTasksGetsTheNewDaysQuest)
{
    changeRole([](server::Player& player) {
        player.addHero(31001);
        player.buff().ensureRecord("NewDaliyTask").set("Count", player.vip("newDTDoCount"));
    });
    // The client's copy gets the same count as the server's, so that the list shows all quests of
    // the day as used, "(5/5)", when it opens. After midnight, the first quest of the new day
    // makes it "(1/5)".
    gROLEDATA["DataBuff"]["NewDaliyTask"].set("Count", gPLAYER.getVipValue()["newDTDoCount"]);
    sceneFun.replaceScene(screens::scene("mainScene"));
    // The list of tasks is attached to the main scene, so this waits until that scene is on top
    // and has finished fading in. The cast below would throw for any other scene.
    ASSERT_TRUE(until([] {
        return director().top()->name() == "mainScene" && !director().fading() && gNet.queuedRequests() == 0;
    }));
    task_data.showTaskUI(dynamic_cast<mainScene&>(*director().top()));
    steps(20);
    EXPECT_TRUE(isTextShown("(5/5)"));
    passMidnight(true);
    EXPECT_TRUE(until([] { return isTextShown("(1/5)"); }));
}

TEST_F(DailyPages, EachReachedGoalIsClaimedWithItsOwnButton)
{
    open("GrowBook_scene");
    passMidnight();
    EXPECT_TRUE(childNode(find("day_1"), "tishi").visible()) << "yesterday's rewards are still there";
    const auto claimedGoals = [this] { return player().buff()["ChengZhangBaoDian"].size(); };
    // `before` is read once, so the loop claims exactly two goals: with 0 claimed at first, it
    // runs at 0 and 1 and stops at 2. The ASSERT inside makes each round raise the count by one,
    // which keeps the loop from running forever. After each claim, the node found as "get" must
    // again be one that can be tapped.
    for (const auto before = claimedGoals(); claimedGoals() < before + 2;) {
        const auto claimed = claimedGoals();
        ASSERT_TRUE(find("get").visible());
        tap(find("get"));
        ASSERT_EQ(claimedGoals(), claimed + 1);
        tap(find("ButtonSure"));
    }
}

TEST_F(DailyPages, AClaimLeavesOneRewardLess)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 24)["exp"].number()); });
    ListView& goals = openActivity("OPEN_SERVER_CHONG");
    // Adds up the remaining rewards of all goals instead of reading a single row, because the
    // order of the rows may change after a claim. The number begins behind the label, which has 15
    // bytes in UTF-8: from "剩余数量：100", `atoi` reads "100".
    const auto left = [&goals] {
        constexpr std::string_view label = "剩余数量：";
        int sum = 0;
        for (const Node* goal : goals.items())
            sum += std::atoi(labelText(childNode(*goal, "limit")).c_str() + label.size());
        return sum;
    };
    const int before = left();
    tap(childNode(*goals.item(3), "get")); // the goal for level 24, whose reward is limited
    EXPECT_EQ(left(), before - 1);
}

TEST_F(DailyPages, ThePlayerGetsTheChosenReward)
{
    ListView& goals = openActivity("MEIR_LEIJI_CHONGZHI");
    pay(101008); // enough for all goals of the day
    steps(5);
    until([] { return gNet.queuedRequests() == 0; });
    // Finds the first visible node with this name and returns its parent, which is the whole
    // entry. The entry is thus chosen by what it contains, not by its place in the list.
    const auto entryWith = [](Node& list, std::string_view part) -> Node& {
        return *firstVisible(&list, [&](const Node& node) { return node.name() == part; })->parent();
    };
    EXPECT_TRUE(childNode(entryWith(find("leftlist"), "push"), "tishi").visible())
        << "the rewards are lost if the player forgets them today";
    dynamic_cast<Widget&>(childNode(entryWith(goals, "choice"), "get")).tap();
    steps(15);
    // The name must be read while the dialog is open. It is later compared with the names of the
    // items in the bag, which proves that the second choice has arrived and not merely some
    // reward.
    const std::string name = labelText(find("name_2"));
    tap(childNode(find("dialog"), "prop_2"));
    tap(find("Button_sure"));
    EXPECT_TRUE(anyOf(player().role()["PropData"],
        [&](const Value& item) { return cfg("object", item["id"])["name"] == name; })) << name;
}

// Without the data of some activities, players can play everything else.
TEST_F(DailyPages, TheCityOpensAlsoIfActivitiesAreMissing)
{
    // Returning false drops a packet, so the updates of activities never reach the client. The
    // loading screen must then go on to the city by itself within 20 seconds.
    gameServer->simulatedFaults.changePacket = [](const Value& packet) {
        return packet["cmd"].integer() != CLI_ACTIVITY_UPDATE;
    };
    sceneFun.replaceScene(screens::scene("activeLoading", 3));
    EXPECT_TRUE(until([] { return director().top()->name() == "mainScene"; }, 20));
}

TEST_F(DailyPages, AClaimThatFailsShowsTheReason)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 24)["exp"].number()); });
    ListView& goals = openActivity("OPEN_SERVER_CHONG");
    Node& limited = *goals.item(3); // the goal for level 24, whose reward is limited
    ASSERT_TRUE(childNode(limited, "get").visible() && childNode(limited, "limit").visible());
    {
        // The failing handler lasts only as long as this object. The block must end before the
        // second claim, which has to reach the server's usual handler and be refused for another
        // reason.
        const server::TemporaryHandlers fullDisk;
        server::onCommand(CLI_CHONG_CHONG_CHONG_LINGQU,
            [](server::Player&, const Value&, const Value&) { return server::NOT_SAVED; });
        tap(childNode(limited, "get"));
        steps(5);
        EXPECT_NE(toastText().find("磁盘已满"), std::string::npos) << toastText();
    }
    // Marks the limited reward as used up directly in the record shared by all players, as if
    // others had taken it since the page was opened. The open page still offers the button, so the
    // refusal can come only from the server.
    gameServer->realm.sharedRecord("fair").ensureRecord("taken").set("2/2004", 100);
    gameServer->realm.saveChanges();
    tap(childNode(limited, "get"));
    EXPECT_EQ(toastText(), "奖励已抢光");
    EXPECT_TRUE(childNode(*goals.items().back(), "sold").visible());
}

TEST_F(DailyPages, TheOpenActivityStaysAsItIsWhenTheRoleIsLoadedAgain)
{
    ListView& days = openActivity("LEIJI_DENG1");
    steps(30);
    // Scrolls away from the top first, because a list that was built again would start there and
    // the comparison of the position at the end would notice it.
    days.jumpTo(0, 50);
    const double scrollY = days.inner().y();
    const Node& lantern = childNode(*days.item(0), "lantern");
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    // Checks after each of 60 frames, so that even a short rebuild or flicker is noticed. The list
    // is compared first: if the page had been built again, the ASSERT leaves before the old
    // lantern is read.
    for (int left = 60; left > 0; --left) {
        step();
        ASSERT_EQ(visibleNode("list"), &days);
        ASSERT_EQ(lantern.opacity(), 255) << "the lantern must not be lit again";
    }
    EXPECT_EQ(days.inner().y(), scrollY);
}

// A round with a date can be held at the same time as a regular round of the same kind.
TEST_F(DailyPages, TheChosenRoundStaysOpenBesideAnotherOfItsKind)
{
    // Replaces the list of rounds in the server's reply with two rounds of the same kind. The
    // request below must follow this and precede the opening of the page, so that both rounds have
    // their own tab.
    server::onCommand(CLI_LOAD_LOOP_ACTIVE_MAIN, [](server::Player& player, const Value&, const Value& reply) {
        const Value rounds = player.tables("autoactivityoverall");
        reply.set("data", Value::record({{"10030", rounds["10030"]}, {"60050", rounds["60050"]}}));
    });
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_LOOP_ACTIVE_MAIN}}));
    openActivity("OPEN_SERVER_CHONG");
    ListView& tabs = dynamic_cast<ListView&>(find("leftlist"));
    tabs.jumpTo(0, 100);
    // Looks up the last tab on each call, because the tabs may be built again when the role is
    // loaded. The ASSERT before the tap makes sure that the round is not open by default, which
    // would make the test meaningless.
    const auto isChosen = [&tabs] { return childNode(*tabs.items().back(), "push").visible(); };
    ASSERT_FALSE(isChosen());
    tap(*tabs.items().back());
    ASSERT_TRUE(isChosen());
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    until([] { return gNet.queuedRequests() == 0; });
    steps(10);
    EXPECT_TRUE(isChosen());
}

TEST_F(DailyPages, TheInsuranceNamesTheFirstConditionThatIsMissing)
{
    openActivity("INSURANCE");
    const Value rules = cfg("activecommon");
    const std::string vipLevel = rules["flVIP"]["value"].toText(), price = rules["flkezuan"]["value"].toText();
    EXPECT_TRUE(isTextShown("VIP" + vipLevel + "级以上只需花费" + price));
    tap(find("buy"));
    EXPECT_TRUE(isTextShown("VIP" + vipLevel + "以上才能购买。"));
}

// The store may confirm a payment before or after the player has returned from the mall.
TEST_F(DailyPages, TheOpenActivityCountsPaymentsFromTheMall)
{
    openActivity("MEIR_LEIJI_CHONGZHI");
    enum { cheapProduct = 101001, dearProduct = 101008 };
    EXPECT_EQ(claimableGoals(), 0);
    tap(find("Panel_Token"));
    ASSERT_EQ(director().top()->name(), "mallScene");
    // Here the activity is covered by the mall when the payment is confirmed, so it must catch up
    // on its return. The second payment is confirmed while the activity is on top, and it must
    // then count without being opened again.
    pay(cheapProduct);
    sceneFun.popScene();
    steps(5);
    until([] { return gNet.queuedRequests() == 0; });
    const auto before = claimableGoals();
    EXPECT_GT(before, 0);
    pay(dearProduct);
    steps(5);
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_GT(claimableGoals(), before);
}

TEST_F(DailyPages, TheOpenGrowthBookCountsAPaymentThatIsConfirmedLate)
{
    open("GrowBook_scene");
    const auto before = claimableGoals();
    pay(101001);
    steps(5);
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_EQ(claimableGoals(), before + 1);
}

TEST_F(DailyPages, TheOpenAchievementsIncludeOneThatIsCompletedAtMidnight)
{
    constexpr int playedAtNight = 5103001;
    screens::show("AchievementUI");
    steps(20);
    const auto latest = [this] { return labelText(childNode(childNode(find("Panel_recent"), "Panel_1"), "Text_name")); };
    const std::string name = cfg("achievement", playedAtNight)["name"].text();
    EXPECT_NE(latest(), name);
    passMidnight();
    EXPECT_EQ(latest(), name);
}

TEST_F(DailyPages, TheOpenChoiceOfDungeonsShowsNewRuns)
{
    // Sets the runs to 0 in both copies, so that the door shows "剩余0次" before midnight. Afterwards
    // the text is compared with the server's number, and the last check makes sure that this
    // number is not simply still 0.
    changeRole([](server::Player& player) { player.buff()["ShuaBen"].set("JingYingCount", 0); });
    gROLEDATA["DataBuff"]["ShuaBen"].set("JingYingCount", 0);
    screens::show("dungeonDoorUI");
    const auto eliteRuns = [this] { return labelText(childNode(find("PanelDifficultyDungeon"), "Text_count")); };
    EXPECT_EQ(eliteRuns(), "剩余0次");
    passMidnight();
    steps(30);
    EXPECT_EQ(eliteRuns(), format("剩余%d次", player().buff()["ShuaBen"]["JingYingCount"].integer()));
    EXPECT_NE(eliteRuns(), "剩余0次");
}

TEST_F(DailyPages, TheOpenRestaurantFollowsItsHours)
{
    open("Restaurant_scene");
    const auto shows = [this](int meal, const char* part) {
        return childNode(find(format("meal_%d", meal)), part).visible();
    };
    // At 18:40, the first two meals are over, the third can be eaten and the fourth is still to
    // come.
    EXPECT_TRUE(shows(1, "late") && shows(2, "late") && shows(3, "eat") && shows(4, "wait"));
    tap(childNode(find("meal_3"), "eat"));
    EXPECT_TRUE(shows(3, "got"));
    clock.advance(2.5 * 3600); // now it is 21:10
    steps(3);
    EXPECT_TRUE(shows(3, "got") && shows(4, "eat"));
    passMidnight();
    EXPECT_TRUE(shows(3, "got")) << "the restaurant's day ends at 5:00";
    // Midnight has already passed by at least a second, so five hours more lead just beyond 5:00.
    // The restaurant's new day has then begun, and even the meal that was eaten waits again.
    clock.advance(5 * 3600);
    steps(3);
    EXPECT_TRUE(shows(1, "wait") && shows(3, "wait"));
}

TEST_F(DailyPages, TheOpenMarketCanBeRefreshedAgain)
{
    changeRole([](server::Player& player) {
        player.buff().ensureRecord("heiShi").set("ShuaXinCount", player.vip("storeDailyMaxRefresh"));
    });
    // Selects the page that the mall shows when it opens, so it must be set before `open`.
    QUICK_VIP = MALL_PAGE_TYPE::BLACK_MARKET;
    open("mallScene");
    const auto left = [] {
        return gPLAYER.getVipValue()["storeDailyMaxRefresh"].number()
            - gROLEDATA["DataBuff"]["heiShi"]["ShuaXinCount"].number();
    };
    EXPECT_EQ(left(), 0);
    passMidnight(true); // the market got new goods at 21:00, and the page requests them now
    EXPECT_GT(left(), 0);
    EXPECT_TRUE(isTextShown(Value(left()).toText()));
}

TEST_F(DailyPages, QuickTapsRefreshTheMarketOnce)
{
    QUICK_VIP = MALL_PAGE_TYPE::BLACK_MARKET;
    open("mallScene");
    const Node* const button = visibleNode("btg");
    ASSERT_TRUE(button);
    tapRepeatedly(button->centreInScreenSpace(), 4);
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_EQ(requestCount(CLI_HEISHI_SHUAXIN), 1);
    steps(10);
    // Shows that the button is blocked only for a moment. The count of requests includes the one
    // from the quick taps, so one more tap must make it 2.
    GameTest::tap(*button);
    EXPECT_EQ(requestCount(CLI_HEISHI_SHUAXIN), 2);
}

TEST_F(DailyPages, QuickTapsOnTheDaysGiftDoNotOpenTheHeroBehindTheButton)
{
    screens::show("sevenDayUI");
    steps(20);
    // The place is kept instead of the node, because the button disappears after the first tap.
    // The remaining taps then hit the same point, where a hero lies behind it.
    const Vec2 button = visibleNode("get")->centreInScreenSpace();
    tapRepeatedly(button, 4);
    steps(20);
    EXPECT_FALSE(visibleNode("get"));
    EXPECT_FALSE(visibleNode("skill_node"));
}

TEST_F(DailyPages, TheOpenMallShowsTheHeroOfTheNewWeek)
{
    // Five days after Monday is Saturday at 18:40. The first midnight leads to Sunday, when the
    // mall is opened, and the second to Monday, which begins a new week while the mall is open.
    clock.advance(5 * TimeUtil::day); // to Saturday
    passMidnight();
    QUICK_VIP = MALL_PAGE_TYPE::ADVICE;
    open("mallScene");
    const auto hero = [this] { return labelText(childNode(childNode(find("ban3"), "bottom"), "name")); };
    const std::string oldHero = hero();
    passMidnight();
    EXPECT_NE(hero(), oldHero);
}

TEST_F(DailyPages, UsedAttemptsAreAvailableAgainAtMidnight)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 46)["exp"].number()); });
    struct {
        const char *screen, *record, *field, *usedUp, *fresh;
    } cases[] = {{"dragonTemple", "LongMianShenDian", "TiaoZhanCount", "0/3", "3/3"},
        {"jewelScene", "DaZao", "TotalDZCount", "今日已打完", "打造5次"}};
    for (const auto& [screen, record, field, usedUp, fresh] : cases) {
        // The braces hold copies, but a copy of a `Value` refers to the same record, so this
        // changes the data of both the server and the client. The second case runs one day after
        // the first, with its screen on top of the other.
        for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]})
            buff.ensureRecord(record).set(field, 0);
        open(screen);
        EXPECT_TRUE(isTextShown(usedUp)) << screen;
        passMidnight(true);
        EXPECT_TRUE(isTextShown(fresh)) << screen;
    }
}

TEST_F(DailyPages, ThePackOfTheWeekHasOtherContentEachDay)
{
    changeRole([](server::Player& player) { player.buff().ensureRecord("Vip").set("Lev", 5); });
    open("mallScene");
    const auto luck = [this] { return player().buff()["ExtChouKa"]["XingYunCount"].number(); };
    // Overwrites the first pack with the second, so that the page shows other cards than the
    // server would sell. The packet is still delivered, because the function returns true. The
    // change is switched off before the purchase, so that the packs requested after midnight
    // arrive as they are.
    gameServer->simulatedFaults.changePacket = [](const Value& packet) { // the page shows a wrong card
        if (packet.has("Bags"))
            packet["Bags"].set(0, packet["Bags"][1]);
        return true;
    };
    screens::show("weekhot");
    until([] { return gNet.queuedRequests() == 0; });
    gameServer->simulatedFaults.changePacket = {};
    tap(find("Button_buy"));
    EXPECT_EQ(luck(), 0) << "the pack must not be sold, because the page has shown other cards";
    const auto inside = [this] {
        std::string names;
        for (int place = 1; place <= 4; ++place)
            names += labelText(find(format("Text_prop_%d", place))) + " ";
        return names;
    };
    const std::string yesterday = inside();
    passMidnight(true);
    EXPECT_NE(inside(), yesterday);
    tap(find("Button_buy"));
    // A purchase raises this count. It stayed 0 when the shown cards were wrong, so a higher
    // number now proves that the pack of the new day was sold.
    EXPECT_GT(luck(), 0);
}

TEST_F(DailyPages, TheCountOfOwnBowsStartsAgainAtMidnight)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 30)["exp"].number()); });
    open("rankScene");
    rankScene::bowRecord()["MoBaiList"].push(1);
    dynamic_cast<rankScene&>(*director().top()).openMyShengwang();
    until([] { return gNet.queuedRequests() == 0; });
    const std::string slashAndLimit = "/" + cfg("commondata")["worshipNum"]["value"].toText();
    EXPECT_TRUE(isTextShown("1" + slashAndLimit));
    passMidnight();
    EXPECT_TRUE(isTextShown("0" + slashAndLimit) && !isTextShown("1" + slashAndLimit));
}

TEST_F(DailyPages, TheBoardHasRoomForEveryDailyTask)
{
    constexpr std::int64_t giftForAFriend = 6; // gives points, but is not on the board
    open("Every_Day_Activity_scene");
    for (const Value& task : cfg("everyday_active").items())
        EXPECT_TRUE(task["id"].id() == giftForAFriend || isTextShown(task["name"].view())) << task["name"].text();
}

TEST_F(DailyPages, OilFliesOnlyFromDailyTasksThatHaveJustBeenFinished)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    const auto finish = [this](const char* task) {
        changeRole([task](server::Player& player) {
            player.buff()["EverydayActive"]["Cards"].ensureRecord(task).set("curr", 100);
        });
    };
    // The new progress was written on the server, so the role must be loaded again before the page
    // can notice it. Returns whether a drop appears below "main" within two seconds.
    const auto fliesAfterReload = [this] {
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
        return until([this] { return find("main").find("drop") != nullptr; }, 2);
    };
    // This task is finished before the page opens, so loading the role again brings nothing new
    // and no oil may fly. The second task is finished while the page is open, and only that is a
    // change that the page can show.
    finish("1");
    open("Every_Day_Activity_scene");
    EXPECT_FALSE(fliesAfterReload());
    finish("2");
    EXPECT_TRUE(fliesAfterReload());
}

TEST_F(DailyPages, AReachedChestIsNotCalledUnreachedWhileAnEarlierOneWaits)
{
    changeRole([](server::Player& player) {
        player.addExp(player.tables("roleLevel", 20)["exp"].number());
        // Sets the progress of each daily task to exactly its target, so that the second chest is
        // reached while the first has not been claimed. A tap on the second must then give another
        // message than "未达成".
        for (const auto& [id, task] : player.tables("everyday_active").fields())
            player.buff()["EverydayActive"]["Cards"].ensureRecord(id.view()).set("curr", task["quality_value1"]);
    });
    open("Every_Day_Activity_scene");
    tap(find("chest_2"));
    EXPECT_FALSE(isTextShown("未达成"));
    EXPECT_FALSE(toastText().empty());
}

TEST_F(DailyPages, ADoubleTapOnABoxStampsNoMissedDayBehindIt)
{
    constexpr std::int64_t stampCard = 65;
    constexpr int today = 22;
    changeRole([](server::Player& player) { player.give(server::Diamonds, 1000); });
    // Moves the first day of the board back by 21 days from today's midnight, so that today is day
    // 22 and the days before it can be missed ones.
    player().buff()["QianDao"].set("dayActiveTime", TimeUtil::midnight(clock::wall()) - (today - 1) * TimeUtil::day);
    open("Activity_scene");
    const auto tapTwice = [this](const char* name) {
        steps(30);
        tapRepeatedly(find(name).centreInScreenSpace());
        until([] { return gNet.queuedRequests() == 0; });
    };
    tap(find("day_3"));
    tapTwice("ok"); // buys a card for missed days
    EXPECT_EQ(player().amountOf(stampCard), 1);
    tap(find(format("day_%d", today)));
    // The first tap closes the box with today's reward, and the second hits the board behind it.
    // If it reached a missed day there, it would use up the card just bought, so the amount must
    // still be 1.
    tapTwice("ButtonSure");
    EXPECT_EQ(player().amountOf(stampCard), 1);
    EXPECT_FALSE(visibleNode("ButtonSure"));
}

// When a task is finished, the page chooses the next one by itself.
TEST_F(DailyPages, ADoubleTapUsesOneUpgradeCard)
{
    constexpr std::int64_t upgradeCard = 66;
    changeRole([](server::Player& player) {
        player.addExp(player.tables("roleLevel", 40)["exp"].number());
        player.give(upgradeCard, 3);
    });
    open("Every_Day_Activity_scene");
    tapRepeatedly(find("upgrade").find("use")->centreInScreenSpace(), 2, 7);
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_EQ(player().amountOf(upgradeCard), 2);
    steps(30);
    // Searches for the button again, because the page may have chosen another task meanwhile. Of
    // the three cards, the double tap may use one and this later tap another, which leaves 2 and
    // then 1.
    tap(*find("upgrade").find("use"));
    EXPECT_EQ(player().amountOf(upgradeCard), 1);
}

TEST_F(DailyPages, TheBoxThatSellsAttemptsSellsThemAgainAfterMidnight)
{
    changeRole([](server::Player& player) { player.give(server::Diamonds, 1000); });
    // Uses up the day's purchases in both copies before the box opens. After midnight the count
    // starts from 0 again, so a single purchase must bring it to 1.
    for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]})
        buff.ensureRecord("ShuaBen").set("VipBuyCount", gPLAYER.getVipValue()["dailymissionbuycount"]);
    promptBoxBuyTimeUI();
    steps(20);
    EXPECT_TRUE(visibleNode("Text_back") && !visibleNode("TextNum")) << "the box must show when new runs come";
    passMidnight();
    EXPECT_TRUE(visibleNode("TextNum") && !visibleNode("Text_back"));
    tap(find("Button_Sure"));
    EXPECT_EQ(player().buff()["ShuaBen"]["VipBuyCount"].integer(), 1);
}

TEST_F(DailyPages, TheBoxThatSellsStaminaShowsTheLimitOfANewVipLevel)
{
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    buy_power_box();
    steps(20);
    sceneFun.pushScene(make<baseScene>()); // simulates the mall
    steps(5);
    // Changes only the client's copy while another scene covers the box. The box must therefore
    // read the level again when its scene returns, and show the limit from the table's row for
    // level 6.
    gROLEDATA["DataBuff"].ensureRecord("Vip").set("Lev", 6);
    sceneFun.popScene();
    steps(15);
    EXPECT_EQ(labelText(find("Text_buytimes")), format("0/%s 次", cfg("VIP", 6)["dailytrailbuycount"].toText()));
}

TEST_F(DailyPages, FinishingADailyQuestAtOnceIsFreeAfterThePurchaseThatMakesItFree)
{
    const auto setVip = [](int level) { gROLEDATA["DataBuff"].ensureRecord("Vip").set("Lev", level); };
    setVip(2);
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    task_data.showQuickFinishUI();
    steps(20);
    EXPECT_TRUE(visibleNode("cost"));
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    setVip(9);
    sceneFun.popScene();
    steps(15);
    EXPECT_TRUE(visibleNode("tentime") && !visibleNode("cost"));
}

TEST_F(DailyPages, EveryOpenPageSurvivesMidnight)
{
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    // Created before the first page opens, so that errors from the opening of pages are captured
    // as well as those at midnight.
    LogCapture log;
    open("Activity_scene");
    ListView& tabs = dynamic_cast<ListView&>(find("leftlist"));
    for (std::size_t page = 0; page < tabs.items().size(); ++page) {
        // Scrolls by a percentage so that the tab is within reach of a tap: with 11 tabs, tab 5 is
        // at 50 and the last one at 100.
        tabs.jumpTo(0, 100.0 * static_cast<double>(page) / static_cast<double>(tabs.items().size() - 1));
        steps(2);
        tap(*tabs.item(page));
        EXPECT_TRUE(childNode(*tabs.item(page), "push").visible()) << page;
        if (page % 4 == 0) // to save time, midnight passes only on every fourth page
            passMidnight();
    }
    // These screens are opened on top of one another, and midnight passes on each. Loading the
    // role again must leave the open one on top.
    for (const char* screen : {"GrowBook_scene", "Every_Day_Activity_scene", "Restaurant_scene", "rankScene"}) {
        open(screen);
        passMidnight();
        EXPECT_EQ(director().top()->name(), screen);
    }
    for (const std::string& line : log.lines())
        EXPECT_TRUE(line.find("error") == line.npos || line.find("the server closed the connection") != line.npos) << line;
}
