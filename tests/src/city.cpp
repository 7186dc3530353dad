/*
 * Builds the city and the screens around it, such as the bag, the mall and the profile, and checks
 * what they show or store as progress, items and time change. The fixture creates the role on the
 * server but copies its record to the client without a login, so the tests set up a situation by
 * writing to gPLAYER, gROLEDATA, gTime or sProps. Tests that look at a screen then replace the
 * scene and run steps, because windows open and nodes move only while steps pass.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/savedmail.h"
#include "data/cfgloader.h"
#include "init.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "scene/bag/bagdata.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/playerheader.h"
#include "scene/maincity/mainactivebtnwindow.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainleftui.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/mainui.h"
#include "scene/maincity/zaixianjiangliui.h"
#include "scene/mall/mallmodule.h"
#include "scene/mall/tuijiangoumaiui.h"
#include "scene/playerinfo/playerinfoscene.h"
#include "scene/uplevel/uplevelui.h"
#include "server/player.h"

#include "base/json.h"

namespace {

struct City : GameTest {
    City()
    {
        setUpGame();
        server::Player player(gameServer->realm, gameServer->accounts().create("tester", "secret"));
        const Value request = Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "测试勇者"},
            {"RoleType", 400}});
        gameServer->realm.handleRequest(player, request);
        gLocal.readRole(Value::record({{"AccountID", 1}, {"IP", "1"}, {"Port", 1}}), 1);
        gPLAYER.setRoleData(player.record.clone());
    }
    // Opens the city for a player who has finished the first tasks. So no tutorial, gift or new level covers it.
    Ref<mainScene> openAtLevel20()
    {
        gPLAYER.getFinishTaskInfo(1).set(cfg("commondata")["NewbieEndTask"]["value"].toText(), 1);
        gROLEDATA["DataBuff"].set("NewbieCards", 1);
        gPLAYER.setRoleLev(20, cfg("roleLevel", 20)["exp"].number());
        // A lower old level would make the city celebrate the difference with a window that covers
        // it.
        gPLAYER.setMainRoleOldLevel(20);
        const auto city = make<mainScene>();
        director().replace(city);
        steps(60);
        return city;
    }
    void addItem(int id, int count)
    {
        // The uid depends on the id alone, so a second call for the same item replaces its count:
        // 5 and then 67 gives 67, not 72.
        const std::string uid = "p" + std::to_string(id);
        sProps.insertItemForKey(uid, Value::record({{"uid", uid}, {"id", id}, {"count", count}}));
    }
    static std::vector<std::int64_t> ids(const std::vector<BagData::Entry>& entries)
    {
        std::vector<std::int64_t> all;
        for (const BagData::Entry& entry : entries)
            all.push_back(entry.id);
        return all;
    }
};

TEST_F(City, TheFiveButtonWindowReopensInTheSamePlace)
{
    const Ref<Panel> layout = make<Panel>(Size{1280, 720});
    Panel& bg = layout->create<Panel>(Size{600, 200});
    bg.setName("bg");
    bg.setPosition({100, 300});
    Panel& buttons = bg.create<Panel>(Size{600, 200});
    buttons.setName("model");
    for (int button = 1; button <= 5; ++button)
        buttons.create<Panel>(Size{100, 100}).setName(format("btn_%d", button));
    Panel& opened = layout->create<Panel>(Size{600, 300});
    opened.setName("child_panel");
    director().replace(make<baseScene>());
    step();
    mainActiveBtnWindow& window = director().top()->add(make<mainActiveBtnWindow>(layout));
    // isShow is more than a query: each call opens or closes the window and returns whether it was
    // open before. The three calls therefore return false, true and false, and leave it open.
    EXPECT_FALSE(window.isShow());
    steps(3); // closed again before it has dropped in
    EXPECT_TRUE(window.isShow());
    steps(10);
    EXPECT_FALSE(window.visible());
    EXPECT_FALSE(window.isShow());
    steps(15);
    EXPECT_TRUE(window.visible());
    // The second call came while the window was still dropping. If it had taken that place as its
    // place of rest, it would now be somewhere other than 300.
    EXPECT_EQ(bg.y(), 300);
    EXPECT_FALSE(opened.visible());
    child<Widget>(buttons, "btn_5").touch(TouchPhase::Began);
    child<Widget>(buttons, "btn_5").touch(TouchPhase::Ended);
    steps(10);
    EXPECT_TRUE(opened.visible());
    EXPECT_EQ(opened.y(), 0);
}

TEST_F(City, TheBagSortsByKindAndPutsMakeableItemsFirst)
{
    constexpr int potion = 11, hat = 111001, fragment = 15100100, fewFragments = 15110100, bag = 1349001, unknown = 77;
    gPLAYER.setGold(1e6);
    addItem(hat, 1), addItem(fragment, 900), addItem(fewFragments, 1);
    addItem(potion, 3), addItem(bag, 1), addItem(unknown, 1);
    BagData data;
    data.load();
    // In the whole bag the kind decides: the hat stays ahead of the fragments that can be made
    // into something. The unknown item is left out.
    EXPECT_EQ(ids(data.tab(BagData::all)), (std::vector<std::int64_t>{potion, hat, fragment, fewFragments, bag}));
    const auto& worn = data.tab(BagData::equipment);
    // Here what can be made comes first: 900 fragments are enough, so they pass the hat, while a
    // single one stays behind it.
    EXPECT_EQ(ids(worn), (std::vector<std::int64_t>{fragment, hat, fewFragments}));
    EXPECT_TRUE(worn[0].canCompose);
    EXPECT_FALSE(worn[2].canCompose);
    EXPECT_TRUE(BagData::hasOpenableGift());
}

TEST_F(City, TheBagShowsItemsReceivedOnScreensAboveIt)
{
    constexpr int potion = 11;
    addItem(potion, 5);
    director().replace(screens::scene("bagScene"));
    steps(10);
    // The bag stays on the stack below this scene while the count and the dust change, so it has
    // to refresh when it is on top again.
    sceneFun.pushScene(make<baseScene>());
    steps(10);
    addItem(potion, 67);
    gPLAYER.setArcaneStive(1234);
    sceneFun.popScene();
    steps(10);
    EXPECT_TRUE(isTextShown("67"));
    EXPECT_TRUE(isTextShown("1234")) << "the amount of dust above the bag must be updated";
}

TEST_F(City, ItemsWithoutAPriceCannotBeSold)
{
    EXPECT_EQ(bagAction(cfg("object", 1311002)), BagAction::Sell);
    EXPECT_EQ(bagAction(cfg("object", 1210401)), BagAction::None);
}

TEST_F(City, ALetterThatComesTwiceIsKeptOnce)
{
    const Value mails = Value::list({Value::record({{"id", 4}}), Value::record({{"id", 3}})});
    gMailList = Value::list();
    savedMail::add(mails);
    savedMail::add(mails);
    EXPECT_EQ(gMailList.size(), 2u);
    EXPECT_EQ(savedMail::newestId(), 4);
}

TEST_F(City, OldLettersAreDroppedAndGiftsAreKept)
{
    const double now = gTime.getServerTime(), days = 86400;
    const auto mail = [](int id, double time, const char* gift) {
        return Value::record({{"id", id}, {"recvtime", time}, {"attach", gift}});
    };
    // Letters 1 and 2 are equally old, and only the attached gift saves the second. Letter 3 has
    // no gift but is one day old, so the age limit lies between one and three days.
    const Value mails = Value::list(
        {mail(1, now - 3 * days, ""), mail(2, now - 3 * days, "[[48,500]]"), mail(3, now - days, "")});
    gLocal.setRoleParam(mails, {"MailDataTab"});
    savedMail::load();
    ASSERT_EQ(gMailList.size(), 2u);
    EXPECT_EQ(gMailList[0]["id"].id(), 2);
    EXPECT_EQ(gMailList[1]["id"].id(), 3);
}

TEST_F(City, AButtonAppearsWithItsFirstOpenSystemAndLeavesNoGap)
{
    gPLAYER.setRoleLev(1, 0);
    const auto city = make<mainScene>();
    mainBottomUI& bar = *city->bottomNode;
    // Lists the visible buttons from left to right. Sorting by x checks their places on the screen
    // rather than their order in the enum.
    const auto shown = [&] {
        std::vector<std::pair<double, int>> row;
        for (const int button : {2, 3, 4, 5, 6, 7, 8})
            if (bar.button(button).visible())
                row.emplace_back(bar.button(button).x(), button);
        std::ranges::sort(row);
        std::vector<int> order;
        for (const auto& [x, button] : row)
            order.push_back(button);
        return order;
    };
    using enum mainBottomUI::Button;
    EXPECT_EQ(shown(), (std::vector<int>{Growth, Bag, Mall}));
    gPLAYER.setRoleLev(30, 0);
    bar.updateFunButton();
    EXPECT_EQ(shown(), (std::vector<int>{Growth, Expedition, Arena, Dig, Guild, Bag, Mall}));
}

TEST_F(City, TheLastGiftOfEachKindCanStillBeReached)
{
    gPLAYER.setRoleLev(40, cfg("roleLevel", 40)["exp"].number());
    const auto city = make<mainScene>();
    director().replace(city);
    steps(60);
    const struct {
        const char *description, *bar, *button;
        int serverDay; // 1 on the day when the server opened
        const char* gifts; // fields of DataBuff
        bool isVisible;
    } cases[] = {
        {"the growth book on its last day", "right_node", "Panel_grow_book", 7, "{}", true},
        {"the growth book after its last day", "right_node", "Panel_grow_book", 8, "{}", false},
        {"gifts for payments, without the last one", "left_node", "btn_1", 1, R"({"ShouChong": [2, 2, 1]})", true},
        {"all gifts for payments", "left_node", "btn_1", 1, R"({"ShouChong": [2, 2, 2]})", false},
        {"six of the seven daily gifts", "left_node", "btn_3", 1, R"({"QiDay": {"awardIndex": 6}})", true},
        {"all seven daily gifts", "left_node", "btn_3", 1, R"({"QiDay": {"awardIndex": 7}})", false},
    };
    // The cases share one city and one DataBuff, and fields stay set from one case to the next. A
    // case must therefore set each field on which its button depends.
    for (const auto& testCase : cases) {
        for (const auto& [field, value] : readJson(testCase.gifts).value.fields())
            gROLEDATA["DataBuff"].set(field, value);
        // Day 1 means that the server opened just now, and day 8 that it opened seven days ago.
        gTime.setOpenServerTime(gTime.getServerTime() - (testCase.serverDay - 1) * TimeUtil::day);
        city->dispatchEvent("updateAllButton", {});
        EXPECT_EQ(find(testCase.bar)->findDeep(testCase.button)->visibleInTree(), testCase.isVisible)
            << testCase.description;
    }
}

TEST_F(City, ARedPacketWithGoldOpensAfterTheLimitForDiamonds)
{
    constexpr int withGold = 310;
    const Ref<mainScene> city = openAtLevel20();
    gROLEDATA["DataBuff"].set("HongBaoCount", 99); // more than the day's limit for red packets with diamonds
    city->dispatchEvent("hongbaoComing",
        Value::record({{"id", withGold}, {"time", gTime.getServerTime() + 60}, {"Flag", 1}}));
    steps(30);
    tap(*visibleNode("hongbao"));
    EXPECT_TRUE(visibleNode("qiang"));
}

TEST_F(City, TheGiftForTimeOnlineSlidesIntoView)
{
    gPLAYER.setRoleLev(30, 0);
    const auto city = make<mainScene>();
    director().replace(city);
    steps(60);
    const Node& gift = *city->findDeep("zxjl");
    EXPECT_TRUE(gift.visibleInTree());
    EXPECT_LT(gift.y(), gift.parent()->height());
}

TEST_F(City, ALevelThatWasReachedInAStageIsCelebrated)
{
    gPLAYER.getFinishTaskInfo(1).set(cfg("commondata")["NewbieEndTask"]["value"].toText(), 1);
    gROLEDATA["DataBuff"].set("NewbieCards", 1);
    const auto city = make<mainScene>();
    director().replace(city);
    steps(60); // waits until the city has opened, before the player reaches a new level
    director().push(make<baseScene>());
    step();
    // The city compares the level with this old one when it is on top again. It then raises the
    // old level to 6, so that the same level is not celebrated twice.
    gPLAYER.setMainRoleOldLevel(5);
    gPLAYER.setRoleLev(6, cfg("roleLevel", 6)["exp"].number());
    director().pop();
    const auto isCelebrated = [&] {
        return std::ranges::any_of(city->children(),
            [](const auto& node) { return dynamic_cast<upLevelUI*>(node.get()); });
    };
    EXPECT_TRUE(until(isCelebrated, 3));
    EXPECT_EQ(gPLAYER.getMainRoleOldLevel(), 6);
}

// A level that is gained in a stage is celebrated in the city. Until then, the player may have used all dungeon runs.
TEST_F(City, ACelebratedLevelShowsNoNegativeAmounts)
{
    gROLEDATA["DataBuff"].ensureRecord("ShuaBen").set("ShuaXinCount", 0);
    const auto city = make<mainScene>();
    director().replace(city);
    step();
    city->add(make<upLevelUI>(city.get(), 6));
    steps(2);
    // Makes sure that the window shows the dungeon runs at all. Otherwise the absence of "-1"
    // would prove nothing.
    ASSERT_TRUE(isTextShown("地下城次数"));
    EXPECT_FALSE(isTextShown("-1"));
}

// The free card pack opens a moment after the player has entered the city. Some players leave it again before that.
TEST_F(City, TheFreeCardPackOpensOnceAfterAShortVisit)
{
    // NewbieCards is not set here, unlike in openAtLevel20, because it would mark the pack as
    // received.
    gPLAYER.getFinishTaskInfo(1).set(cfg("commondata")["NewbieEndTask"]["value"].toText(), 1);
    const auto city = make<mainScene>();
    director().replace(city);
    steps(30);
    director().push(make<baseScene>());
    step();
    director().pop();
    steps(60);
    // Exactly one: the visit to the other scene must neither cancel the pack nor make it open
    // again on the return.
    EXPECT_EQ(std::ranges::count_if(city->children(),
                  [](const auto& node) { return dynamic_cast<tuijiangoumaiUI*>(node.get()) != nullptr; }),
        1);
}

// The gifts of the first seven days open by themselves. The player may just be tapping a button of the city.
TEST_F(City, AScreenThatOpensTogetherWithTheDailyGiftCanBeUsed)
{
    const Ref<mainScene> city = openAtLevel20();
    const Vec2 bag = city->bottomNode->button(mainBottomUI::Bag).centreInScreenSpace();
    // Press and release are sent apart, so that the gift window can open while the button is held
    // down.
    director().sendPointer(Director::Pointer::Down, bag);
    step();
    city->dispatchEvent("showSevenDay", {});
    step();
    ASSERT_TRUE(city->leftNode->sevenDayUI);
    director().sendPointer(Director::Pointer::Up, bag);
    steps(60);
    ASSERT_EQ(director().top()->name(), "bagScene");
    EXPECT_FALSE(visibleNode("messageBlock")) << "the bag must receive touches";
}

TEST_F(City, ThePlayerIsRemindedOfTheWorldBossOnceForEachInterval)
{
    const Value opens = cfg("worldBossTime", 2)["ActivityOpen"]; // the second boss comes on Tuesdays
    // The number is 16:00 UTC on a Monday, which is midnight on Tuesday in UTC+8. Hour and minute
    // of the opening are added in seconds. The next line fails if the game's calendar does not see
    // a Tuesday.
    const double tuesday = 1'766'419'200, opening = tuesday + opens[0].number() * 3600 + opens[1].number() * 60;
    ASSERT_EQ(TimeUtil::dateOf(opening).wday, 2);
    double checked = 0;
    std::vector<int> reminders;
    // Starts 30.5 minutes before the opening, so that the mark at 30 minutes is still ahead. Steps
    // of 0.05 seconds give about 36,600 calls, and "checked" carries what has been looked at from
    // one call to the next, so each mark is reported once.
    for (double now = opening - 1830; now <= opening; now += 0.05)
        for (const int minutes : mainUI::bossReminders(now, checked))
            reminders.push_back(minutes);
    EXPECT_EQ(reminders, (std::vector<int>{30, 20, 10, 1}));
}

TEST_F(City, ProgressBarsAcceptALimitOfZero)
{
    // 59 of 120 is 49.17 percent, shown as 49. A limit of 0 would mean a division by zero and
    // counts as full.
    EXPECT_EQ(cityRolehead::staminaPercent(59, 120), 49);
    EXPECT_EQ(cityRolehead::staminaPercent(0, 0), 100);
    // Levels above the highest have no next level to fill the bar for, so it is full.
    EXPECT_EQ(playerInfoUI::progress(gPLAYER.getMaxLevel() + 100, 5).percent(), 100);
    EXPECT_EQ(playerInfoUI::progress(1, 0).percent(), 0);
}

TEST_F(City, EachSettingIsRemembered)
{
    // Opens the settings, changes all of them if `change` is true, and returns them by the names of their panels.
    const auto settings = [this](bool change) {
        director().replace(screens::scene("playerinfoscene"));
        steps(30);
        tap(*visibleNode("Button_setting"));
        steps(30);
        std::map<std::string, bool> all;
        // The callback returns false for each node, so the search never stops early and serves as
        // a walk through the whole visible tree. The state is read after the tap, so the map holds
        // the new one.
        firstVisible(director().top(), [&](Node& node) {
            if (const auto box = dynamic_cast<CheckBox*>(&node)) {
                if (change)
                    tap(*box);
                all[box->parent()->name()] = box->checked();
            }
            return false;
        });
        return all;
    };
    // The declarators are evaluated from left to right, so the first map is taken before anything
    // is changed.
    const auto before = settings(false), chosen = settings(true);
    ASSERT_FALSE(chosen.empty());
    for (const auto& [name, isOn] : chosen)
        EXPECT_NE(isOn, before.at(name)) << name;
    gLocal.open(); // as at the next start of the game
    EXPECT_EQ(settings(false), chosen);
}

TEST_F(City, TheProfileWarnsOfTheEndOfTheMonthlyCard)
{
    gPLAYER.setRoleLev(40, cfg("roleLevel", 40)["exp"].number());
    for (const int daysLeft : {10, 2}) {
        gROLEDATA["DataBuff"].set("MonthCard", gTime.getServerTime() + daysLeft * TimeUtil::day);
        director().replace(screens::scene("playerinfoscene"));
        steps(30);
        EXPECT_EQ(visibleNode("Text_ends") != nullptr, daysLeft == 2) << daysLeft << " days are left";
    }
}

TEST_F(City, UnreadMessagesStayOnTheDeviceAndNewOnesAreAdded)
{
    const auto receive = [](const char* text) {
        gFun.chat->processPrivateMess(Value::record({{"playerId", 7}, {"mess", text}}));
    };
    const auto unread = [] {
        std::string all;
        for (const Value& message : gNewChatData["7"].items())
            all += message["content"].text();
        return all;
    };
    chat_data_process.readNewMess();
    receive("a"), receive("b");
    EXPECT_EQ(unread(), "ba");
    chat_data_process = {}; // simulates that the game was closed in the middle of a fight
    gNewChatData = Value::record();
    // This message enters an empty record. The stored "a" and "b" must then be put behind it, and
    // reading a second time must not add them again.
    receive("c"); // this message comes before the role has entered the city
    chat_data_process.readNewMess();
    chat_data_process.readNewMess();
    EXPECT_EQ(unread(), "cba");
}

TEST_F(City, MessagesFromBlockedPlayersAreDropped)
{
    gLocal.setRoleParam(Value::list({Value::record({{"id", 7}})}), {"Message_Screen_Tab"});
    const auto world = [] { return gROLEDATA["messageData"][0].size(); };
    for (const int player : {7, 8})
        gFun.chat->processPublicMessage(Value::record({{"type", 1}, {"playerId", player}}));
    EXPECT_EQ(world(), 1u);
}

TEST_F(City, GiftsAreLaidOutFromTheMiddle)
{
    const auto places = [](int count) {
        std::vector<double> all;
        // An odd count puts the first gift at 0 and the others in turn to its left and right. An
        // even count has no middle gift, so the inner pair stands half a distance away: with 4
        // gifts 2 apart, at -1 and 1.
        for (int at = 0; at < count; ++at)
            all.push_back(zxjlItem::offsetFromMiddle(at, count, 2));
        return all;
    };
    EXPECT_EQ(places(5), (std::vector<double>{0, -2, 2, -4, 4}));
    EXPECT_EQ(places(4), (std::vector<double>{-1, 1, -3, 3}));
}

TEST_F(City, TheMallIsMarkedWhileAGiftWaitsThere)
{
    // Both names refer to the role's own data, not to copies, so what is set here is what the
    // mall's checks read.
    const Value buff = gROLEDATA["DataBuff"], vip = buff["Vip"];
    const double now = gTime.getServerTime();
    vip.set("Lev", 1);
    vip.set("EveryDay", now);
    vip.set("liBaoList", Value::record({{"0", 1}, {"1", 1}}));
    EXPECT_FALSE(mallModule::checkFanli());
    // Gifts 0 and 1 are marked as taken, which is all that level 1 offers. Level 2 adds one that
    // is not in the list.
    vip.set("Lev", 2);
    EXPECT_TRUE(mallModule::checkFanli());
    buff.set("MonthCard", now + 10);
    buff.set("MonthCardLingQuTime", gTime.getDayNum());
    EXPECT_FALSE(mallModule::checkMonthWeek());
    // A card that is still valid gives its gift once a day, so a last receipt on the day before
    // makes one available.
    buff.set("MonthCardLingQuTime", gTime.getDayNum() - 1);
    EXPECT_TRUE(mallModule::checkMonthWeek());
}

} // namespace
