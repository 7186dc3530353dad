/*
 * Plays the world boss screens the way a player would, by finding nodes and texts, tapping buttons
 * and running steps, and then compares the display, the client's data and the server's records.
 * Every test goes through visitAt first, which moves the clock, signs in, gives the role fixed
 * amounts of money and opens the page. A test that changes the server's records afterwards calls
 * visit again if the page must show them. The rules for the line-up are also checked directly, by
 * calls of worldBossLineUp with small teams.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/glocal.h"
#include "init.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "rules/timeutil.h"
#include "scene/embattle/lineup.h"
#include "scene/worldboss/boss_kill_node.h"
#include "scene/worldboss/scene.h"

namespace {

// Tests of the world boss on a Monday evening, when the first of the two bosses comes.
struct WorldBosses : GameTest {
    WorldBosses() { setUpGame(); }
    // Sets the clock to a time of the current day, and resets experience and money on each call.
    // The default of 5 seconds puts visitAt(21, 0) just after the boss has come, not on the
    // boundary itself.
    void visitAt(int hour, int minute, int second = 5)
    {
        // The clock is advanced by a difference, so the present time is subtracted from the wanted
        // one. For 20:47:23, the wanted time is 72000 + 2820 + 23 = 74843 seconds after midnight.
        clock.advance(TimeUtil::midnight(clock::wall()) + hour * 3600 + minute * 60 + second - clock::wall());
        if (!gNet.IsConnect())
            signIn();
        // These calls add to what the role has, so each argument is the target minus the present
        // value. The role ends with exactly 1000000 gold and 1000 diamonds, and the checks of
        // prices depend on these totals.
        changeRole([](server::Player& player) {
            player.addExp(player.tables("roleLevel", 45)["exp"].number() - player.role()["Exp"].number());
            player.give(server::Gold, 1e6 - player.amountOf(server::Gold));
            player.give(server::Diamonds, 1000 - player.amountOf(server::Diamonds));
        });
        visit();
    }
    // Builds a new scene each time, so a test can call it again to show records that it has
    // changed since the last visit.
    void visit()
    {
        scene = screens::scene("worldBossScene");
        director().replace(scene);
        steps(30);
    }
    // The cast to a reference throws std::bad_cast if the scene has another type, so a wrong scene
    // cannot pass unnoticed.
    worldBossScene& bosses() { return dynamic_cast<worldBossScene&>(*scene); }
    // Runs 20 steps even if nothing was tapped. The result tells whether the tap succeeded, and
    // some callers ignore it because a later check would fail anyway.
    bool tap(std::string_view name)
    {
        const bool tapped = tapOn(name);
        steps(20);
        return tapped;
    }
    Ref<Scene> scene;
};

TEST_F(WorldBosses, OneBossHasACountdownAndTheOtherIsClosed)
{
    // The boss comes at 21:00, so 12 minutes and 37 seconds remain. The expected text leaves out
    // the seconds because they change while the page runs.
    visitAt(20, 47, 23);
    EXPECT_TRUE(isTextShown("00:12:"));
    EXPECT_TRUE(isTextShown("未开放"));
    EXPECT_TRUE(tap("Button_shengguang"));
    EXPECT_FALSE(visibleNode("challange_btn")) << "this boss comes on another day";
    EXPECT_TRUE(tap("Button_shendian"));
    EXPECT_TRUE(isTextShown("活动开启倒计时："));
    EXPECT_TRUE(tap("challange_btn"));
    EXPECT_TRUE(isTextShown("活动未开始！"));
    // Goes from shortly after 20:47:23 to shortly after 21:00:23, past the start. The expected
    // text then matches any remaining time from 50 to 59 minutes.
    clock.advance(13 * 60);
    EXPECT_TRUE(until([] { return isTextShown("活动剩余时间：00:5"); }, 5))
        << "the boss's time must also begin while the page is open";
}

TEST_F(WorldBosses, TodaysDoorIsLockedUntilTheCountdownBegins)
{
    // Looks the node up on each call, so the wait below sees its current state.
    const auto isLocked = [] { return find("Panel_bingfeng_shendian")->findDeep("lock_Node")->visibleInTree(); };
    // Half a minute before 20:30, when the countdown of 30 minutes to 21:00 begins.
    visitAt(20, 29, 30);
    EXPECT_TRUE(isLocked());
    clock.advance(30);
    EXPECT_TRUE(until([&] { return !isLocked(); }, 3));
    EXPECT_TRUE(isTextShown("00:29:"));
}

TEST_F(WorldBosses, PurchasesCountForTheBossOfThePage)
{
    visitAt(21, 0);
    tap("Button_shendian");
    ASSERT_TRUE(tap("gold_add_damage_btn"));
    ASSERT_TRUE(tap("Button_GouMai"));
    ASSERT_TRUE(until([] { return isTextShown("5%"); }, 3));
    // visitAt has set the gold to 1e6, so the price in the table must be the whole difference.
    EXPECT_EQ(gPLAYER.getGold(), 1e6 - cfg("JinbiHurt", 1)["Price"].number());
    tap("gold_add_damage_btn");
    EXPECT_TRUE(isTextShown("加成冷却中！"));
    tap("guyong_btn");
    tap("guyong_btn"); // the button with the same name in the dialogue that has opened
    // The rate of 5 is the 5% shown on the page. Neither the purchase nor the hire may leave a
    // record for boss 2.
    EXPECT_EQ(worldBossScene::playerRecord(1)["BuyShangHaiRate"].integer(), 5);
    EXPECT_TRUE(worldBossScene::playerRecord(2).empty());
}

// The buttons for purchases are in the same place as the button that opens their page.
TEST_F(WorldBosses, ADoubleTapOnADoorBuysNothingBehindIt)
{
    visitAt(21, 0);
    gLocal.setCommParam(true, {"SystemBaseConfig", "config_GouMai"}); // purchases do not ask for confirmation
    // The position is read while the door is visible, because the first tap may already bring up
    // the page behind it.
    const Vec2 place = visibleNode("enter")->centreInScreenSpace();
    tapRepeatedly(place);
    steps(30);
    EXPECT_EQ(player().amountOf(server::Diamonds), 1000);
    // A deliberate tap on the purchase button does cost diamonds. Without this check, the test
    // would also pass if purchases did not work at all.
    tap("kejin_add_damage_btn");
    EXPECT_LT(player().amountOf(server::Diamonds), 1000);
}

// The buttons "挑战" of both screens are in the same place.
TEST_F(WorldBosses, ADoubleTapOnTheChallengeOpensTheLineUpAndStartsNoFight)
{
    visitAt(21, 0);
    tap("Button_shendian");
    const Vec2 place = visibleNode("challange_btn")->centreInScreenSpace();
    tapRepeatedly(place, 2, 6);
    // Gives a wrongly accepted second tap time to send its request before the requests are
    // counted.
    steps(60);
    EXPECT_EQ(requestCount(CLI_WORLDBOSS_START), 0);
    // One tap here must send exactly one request, which also proves that the line-up was open.
    tap("Button_Go");
    EXPECT_EQ(requestCount(CLI_WORLDBOSS_START), 1);
}

TEST_F(WorldBosses, AHiredHeroReplacesTheWeakestAndIsReplacedByTheStrongest)
{
    visitAt(21, 0);
    changeRole([](server::Player& player) {
        for (const int hero : {31004, 31006, 31007, 31009, 31010})
            player.addHero(hero);
    });
    std::vector<Value> all;
    for (const Value& hero : sMercenaryData.value().items())
        all.push_back(hero["uid"]);
    ASSERT_GE(all.size(), 5u);
    // Sorts by strength in descending order, so all[0] is the strongest hero and all[4] is no
    // stronger than the four before it.
    std::ranges::sort(all, std::greater(),
        [](const Value& uid) { return RoleAttribute(uid, gCon.role_attributeCalculate_grow).getForceValue(); });
    // The weakest of the four stands first, so the expected teams also show that a new hero takes
    // over the place of the one who leaves.
    const Value full = Value::list({all[3], all[0], all[1], all[2]}), hired = 31019;
    // all[3] gives up its place. The hired hero appears in the team as the text of its id, the
    // player's own heroes as their uids.
    EXPECT_EQ(worldBossLineUp(full, hired, true), Value::list({"31019", all[0], all[1], all[2]}));
    EXPECT_EQ(worldBossLineUp(full, hired, false), full) << "the hired hero was removed from the team";
    // Without a hired hero, "31019" must go, and all[0] is the strongest who is not yet in the
    // team. all[4] keeps its place although all[3] is free.
    EXPECT_EQ(worldBossLineUp(Value::list({all[4], all[1], all[2], "31019"}), 0, false),
        Value::list({all[4], all[1], all[2], all[0]}));
    EXPECT_EQ(worldBossLineUp(Value::list({all[1]}), 0, false), Value::list({all[1]}))
        << "a small team must not be filled up";
}

TEST_F(WorldBosses, NoHeroIsInTheTeamTwiceAndHealersAreNotReplaced)
{
    visitAt(21, 0);
    changeRole([](server::Player& player) {
        for (const int hero : {31001, 31002, 31005, 31006})
            player.addHero(hero);
    });
    std::map<std::int64_t, Value> uids;
    for (const Value& hero : sMercenaryData.value().items()) {
        // Teams name the player's own heroes by uid, but the test knows only their ids, so the map
        // leads from one to the other.
        uids[hero["id"].id()] = hero["uid"];
        // Makes the healer (31002) the weakest hero, and the attacker (31006) the second weakest.
        hero.set("QualityLv", hero["id"] == 31002 ? 1 : hero["id"] == 31006 ? 2 : 3);
    }
    const Value guard = uids[31001], healer = uids[31002], sameHero = uids[31005];
    const Value lastTeam = Value::list({guard, healer, sameHero, uids[31006]});
    // The player's own 31005 leaves although the attacker is weaker: a hero who is the same as the
    // hired one goes first.
    EXPECT_EQ(worldBossLineUp(lastTeam, 31005, true), Value::list({guard, healer, "31005", uids[31006]}));
    // Here another hired hero, 31012, is in the team already, and the player's own 31005 must
    // still go.
    EXPECT_EQ(worldBossLineUp(Value::list({guard, healer, sameHero, "31012"}), 31005, true).indexOf(sameHero), -1)
        << "the player's own hero must not stay beside the same hired one";
    // The healer would be the one to go if strength alone decided.
    EXPECT_GE(worldBossLineUp(lastTeam, 31003, true).indexOf(healer), 0);
    for (const int hired : {31003, 31012})
        EXPECT_GE(worldBossLineUp(lastTeam, hired, true).indexOf(uids[31006]), 0)
            << "a second guard is replaced before the attacker";
}

TEST_F(WorldBosses, WithoutGoldForAHiredHeroItsSourcesAreShown)
{
    visitAt(21, 0);
    // The difference is negative here and lowers the gold from 1000000 to 100, which is too little
    // for the hire.
    changeRole([](server::Player& player) { player.give(server::Gold, 100 - player.amountOf(server::Gold)); });
    tap("Button_shendian");
    tap("guyong_btn");
    ASSERT_TRUE(visibleNode("armour"));
    // The page and the dialogue both have a guyong_btn, so the search starts from a node of the
    // dialogue, two levels above "armour".
    child<Widget>(*visibleNode("armour")->parent()->parent(), "guyong_btn").tap();
    steps(20);
    EXPECT_TRUE(isTextShown("或使用点金手"));
}

TEST_F(WorldBosses, AHiredHeroIsAsStrongAsOffered)
{
    visitAt(21, 0);
    tap("Button_shendian");
    tap("guyong_btn");
    ASSERT_TRUE(tap("Panel_1_3")); // the strongest of the three offers
    const double offered = std::stod(labelText(*visibleNode("Panel_3")->findDeep("AtlasLabelForceNum")));
    child<Widget>(*visibleNode("armour")->parent()->parent(), "guyong_btn").tap();
    steps(20);
    tap("challange_btn");
    ASSERT_TRUE(visibleNode("yb"));
    const auto teamsPower = [] {
        return std::stod(child<AtlasLabel>(*visibleNode("PanelForce"), "AtlasLabelForceNum").text());
    };
    const double withHero = teamsPower();
    tap("Icon_2"); // takes the hired hero out of the team
    // The team must lose as much power as the offer promised. Both figures come from labels, so a
    // difference of up to 1 is accepted.
    EXPECT_NEAR(withHero - teamsPower(), offered, 1);
}

TEST_F(WorldBosses, AHiredHeroStaysInTheLineUpWhenTheRoleIsLoadedAgain)
{
    visitAt(21, 0);
    tap("Button_shendian");
    tap("guyong_btn");
    ASSERT_TRUE(visibleNode("armour"));
    child<Widget>(*visibleNode("armour")->parent()->parent(), "guyong_btn").tap();
    steps(20);
    tap("challange_btn");
    ASSERT_TRUE(visibleNode("yb"));
    // The first round loads the role while the line-up is on the screen. The second covers the
    // line-up with another scene until no request is queued, so the line-up meets the new data
    // only when it returns.
    for (const bool isCovered : {false, true}) {
        if (isCovered)
            sceneFun.pushScene(make<baseScene>());
        steps(5);
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        if (isCovered)
            sceneFun.popScene();
        steps(20);
        EXPECT_TRUE(visibleNode("yb")) << (isCovered ? "after a return from another screen" : "");
    }
}

TEST_F(WorldBosses, TheWaitAfterAFightContinuesOnOtherScreens)
{
    visitAt(21, 0);
    changeRole([](server::Player& player) {
        // A time 40 seconds in the past puts the page in the middle of the wait, so the text that
        // allows a purchase must appear within the short time limit below.
        const Value record = player.buff()["WorldBoss"]["data"].ensureRecord("1");
        record.set("FuHuoTime", player.clock.now() - 40);
    });
    visit();
    tap("Button_shendian");
    EXPECT_FALSE(visibleNode("challange_btn"));
    EXPECT_TRUE(isTextShown("秒后可以复活"));
    tap("fuhuo_btn");
    EXPECT_FALSE(visibleNode("Button_GouMai")) << "the last fight could not have ended yet";
    ASSERT_TRUE(until([] { return isTextShown("或者再歇"); }, 10));
    ASSERT_TRUE(tap("fuhuo_btn"));
    ASSERT_TRUE(tap("Button_GouMai"));
    EXPECT_TRUE(until([] { return visibleNode("challange_btn") != nullptr; }, 3));
    // Only one revival may be paid for, so the tap that came too early must have cost nothing.
    EXPECT_EQ(gPLAYER.getKeJin(), 1000 - cfg("resurrection", 1)["resurrectionPrice"].number());
}

TEST_F(WorldBosses, ADefeatOfTheBossIsReportedOnlyOnTheSameDay)
{
    visitAt(21, 0);
    const double defeatTime = gTime.getServerTime();
    // Sends the same event with the same defeatTime on each call, so only the clock differs
    // between the two reports.
    const auto isReported = [&] {
        bosses().dispatchEvent("worldBossDie", Value::record({{"id", 1}, {"time", defeatTime}}));
        return isTextShown("本轮世界BOSS已被击杀");
    };
    // The boss must be open before the report and closed after it, so these three checks depend on
    // their order.
    EXPECT_TRUE(bosses().activity_open(1));
    EXPECT_TRUE(isReported());
    EXPECT_FALSE(bosses().activity_open(1));
    clock.advance(2 * TimeUtil::day);
    // The message of the first report must have left the screen by now, or isTextShown would take
    // it for a second one.
    steps(150);
    EXPECT_FALSE(isReported()) << "two days later, the defeat is no news";
}

TEST_F(WorldBosses, ThePlayerWithTheMostDamageIsTheFirstInTheRanking)
{
    visitAt(21, 0);
    changeRole([](server::Player& player) {
        // The damage is stored under the user's id in a record that the realm shares, and the page
        // must be opened again to show it.
        player.realm.sharedRecord("worldBoss")["1"].ensureRecord("hurt").set(player.record["UserID"].toText(), 1e9);
    });
    visit();
    tap("Button_shendian");
    EXPECT_EQ(labelText(*visibleNode("rank_1")->findDeep("name_txt")), gROLEDATA["RoleData"]["RoleName"].text());
}

TEST_F(WorldBosses, APlateShowsWhoDealtTheLastBlow)
{
    visitAt(21, 0);
    boss_kill_node& plate = createWidget<boss_kill_node>(*scene);
    // One plate gets two names in turn, so the second must replace the first.
    for (const char* name : {"第一刀", "最后一刀"})
        plate.updateUIByData(name);
    EXPECT_TRUE(isTextShown("最后一刀"));
    EXPECT_FALSE(isTextShown("第一刀"));
    // Asks for the player's own id, which is known to the server.
    boss_kill_node::requestPlayer(Value::record({{"PlayerId", gROLEDATA["UserID"]}}));
    EXPECT_TRUE(until([] { return hasReceived(CLI_GET_PLAYER_INFO) && isSuccess(gNet.pdata); }, 5));
}

} // namespace
