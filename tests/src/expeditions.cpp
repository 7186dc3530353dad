/*
 * Plays expeditions from start to reward against a game server that the tests can reach directly.
 * The tests choose teams on the panel as a player would, while the server's record behind player()
 * is read and changed without the client being told. Such a change shows on the panel once the
 * client has sent a request and has received the reply, so the order is: change the record,
 * request the list, wait for the replies, run some steps, compare. The client's side of the state
 * is in dailytask_data, sMercenaryData and gROLEDATA. The last test needs no panel and sorts
 * achievements from the client's data.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "init.h"
#include "refresh/refreshnode.h"
#include "scene/achievement/achievementui.h"
#include "scene/dailytask/dailytask_data.h"
#include "scene/dailytask/selectrolelist.h"
#include "scene/maincity/mainscene.h"
#include "server/player.h"

#include "engine/controls.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"

#include <algorithm>

namespace {

struct Expeditions : GameTest {
    // Prepares a signed-in player with four heroes before each test. The server's record is filled
    // and saved before the main scene is made, and the last line waits until the client has
    // received it.
    Expeditions()
    {
        setUpGame();
        signIn();
        server::Player& role = player();
        role.addExp(role.tables("roleLevel", 40)["exp"].number());
        // The ids 31001 to 31004 make four heroes. The wait at the end of the constructor expects
        // exactly this number, so both must change together.
        for (int hero = 31001; hero <= 31004; ++hero)
            role.addHeroExp(role.addHero(hero)["uid"].view(), 30000);
        gameServer->realm.saveChanges();
        director().replace(make<mainScene>());
        EXPECT_TRUE(until([] { return sMercenaryData.getItemsNum() == 4 && gNet.queuedRequests() == 0; }));
    }
    // Opens the panel of expeditions. It offers only `offered`. By default, this is an easy task that needs one hero.
    void open(std::int64_t offered = task)
    {
        // Creates the record if the player has none yet, and replaces only its WaitList. Other
        // fields that a test has set before, such as FreeUsed, stay as they are.
        player().buff().ensureRecord("RiChang").set("WaitList", Value::list({offered}));
        screens::show("dailyTaskUI");
        // Waits for the selection as well as for the replies, because the tests use the selected
        // task at once. A failure here leaves only this function, and the test itself goes on.
        ASSERT_TRUE(until(
            [&] { return dailytask_data.CurSelectDailyTaskId == offered && gNet.queuedRequests() == 0; }));
    }
    static constexpr std::int64_t task = 1;
    // Returns a task that needs three heroes, and has the same type as `task`.
    static std::int64_t taskForThree()
    {
        // The loop does not stop at a match, so the last fitting row counts. The result is 0 if
        // there is none.
        std::int64_t found = 0;
        for (const Value& row : cfg("dailytask").items())
            if (row["heroNum"].integer() == 3 && row["type"] == DailyTaskData::row(task)["type"])
                found = row["ID"].id();
        return found;
    }
    // Taps the visible widget with this name by calling it directly, without sending a pointer to
    // its place on the screen. Returns false if no such node is visible or if it is not a widget.
    // True does not tell whether the tap had any effect.
    static bool press(std::string_view name)
    {
        const auto widget = dynamic_cast<Widget*>(visibleNode(name));
        if (widget)
            widget->tap();
        return widget;
    }
    bool waitForReplies() { return until([] { return gNet.queuedRequests() == 0; }); }
};

// Follows one expedition through its states: waiting, running, resolved and claimed. The hero must
// count as absent from the start until the claim, and not only while the expedition runs.
TEST_F(Expeditions, ATeamReturnsWhileThePlayerIsAwayAndIsRewarded)
{
    open();
    EXPECT_EQ(visibleNode("ButtonBegin"), nullptr) << "no hero has been chosen yet";
    ASSERT_TRUE(press("ButtonAotoSet"));
    ASSERT_TRUE(until([] { return visibleNode("ButtonBegin"); }));
    EXPECT_GE(dailytask_data.CurChengGongLv, 100);
    // Keeps the hero's uid now, because the team is emptied further below, and the checks after
    // that still need to know who went.
    const Value uid = dailytask_data.assembly(task)[0].uid;
    ASSERT_TRUE(press("ButtonBegin"));
    ASSERT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionRunning; }));
    EXPECT_TRUE(DailyTaskData::isOnExpedition(OwnHeroSlot, uid));

    clock.advance(24 * 3600); // past the end of the expedition, and past midnight
    ASSERT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionResolved; }));
    EXPECT_TRUE(DailyTaskData::isOnExpedition(OwnHeroSlot, uid))
        << "the hero is away until the reward is claimed, whatever the board says";
    // Simulates a new login, after which the client does not know the team of heroes on the expedition.
    dailytask_data.assembly(task) = {};
    dailytask_data.CurSelectDailyTaskId = task;
    dailytask_data.sendGetDailyTaskList();
    ASSERT_TRUE(waitForReplies());
    steps(100);
    EXPECT_GT(dailytask_data.CurZhanDouLi, 0);
    // Read before the box is tapped, so that the reward can be checked as a difference: the old
    // value plus rewardExp of the task's row.
    const double exp = sMercenaryData.getItemByKey(uid)["Exp"].number();
    ASSERT_TRUE(press("Box_3_Lock"));
    ASSERT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionClaimed; }));
    EXPECT_EQ(sMercenaryData.getItemByKey(uid)["Exp"].number(), exp + DailyTaskData::row(task)["rewardExp"].number());
    // The client must also agree with the server, so a reward that is merely added on the screen
    // does not pass.
    EXPECT_EQ(sMercenaryData.getItemByKey(uid)["Exp"].number(), player().hero(uid)["Exp"].number());
    EXPECT_FALSE(DailyTaskData::isOnExpedition(OwnHeroSlot, uid));

    gFun.dispose(); // the game calls this before it loads another role
    EXPECT_TRUE(dailytask_data.DailyTaskChackStatusTime.empty());
    EXPECT_FALSE(DailyTaskData::isOnExpedition(OwnHeroSlot, uid));
}

// At midnight, other tasks take the place of those that have not been started.
TEST_F(Expeditions, TheListOfHeroesClosesWhenItsTaskIsReplaced)
{
    // Starts with a task for three heroes, and later replaces it with the task for one hero while
    // the list of heroes is still open.
    open(taskForThree());
    dynamic_cast<Widget&>(*visibleNode("Self_3")->find("PanelBg")).tap();
    steps(30);
    ASSERT_TRUE(dailytask_data.selectrolelist);
    // Changes the offer on the server only. The client still shows the old task until it asks for
    // the list in the next line.
    player().buff()["RiChang"].set("WaitList", Value::list({task}));
    dailytask_data.sendGetDailyTaskList();
    ASSERT_TRUE(waitForReplies());
    steps(30);
    // The list may already have closed, and then there is nothing to tap. If a row is still
    // visible, a tap on it must not spoil the new task, which the lines below choose a team for
    // and start.
    if (const auto row = dynamic_cast<Widget*>(firstVisible(director().top(),
            [](const engine::Node& node) { return node.findAttachment<selectRoleItem>() != nullptr; })))
        row->tap();
    ASSERT_TRUE(waitForReplies());
    EXPECT_TRUE(press("ButtonAotoSet"));
    ASSERT_TRUE(until([] { return visibleNode("ButtonBegin"); }, 5));
    press("ButtonBegin");
    EXPECT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionRunning; }, 5));
}

TEST_F(Expeditions, AHeroTakesThePlaceThatThePlayerHasTapped)
{
    open(taskForThree());
    // Begins with the last place. A hero who is simply put into the first free place would land in
    // place 0 instead of 2, and the test would fail in the first round.
    for (const std::size_t place : {2, 0, 1}) {
        const std::string strengthBefore = labelText(*visibleNode("TextForceMy"));
        steps(30);
        // Places count from 0 and the nodes from 1, so place 2 is the node Self_3.
        tap(*visibleNode(format("Self_%d", place + 1))->find("PanelBg"));
        steps(30);
        const auto row = firstVisible(director().top(),
            [](const Node& node) { return node.findAttachment<selectRoleItem>() != nullptr; });
        ASSERT_TRUE(row);
        // Remembers the hero before the tap, because the row need not outlive the list that the
        // tap closes.
        const Value hero = row->findAttachment<selectRoleItem>()->ItemInfo;
        tap(*row);
        ASSERT_TRUE(waitForReplies());
        steps(5);
        EXPECT_EQ(dailytask_data.assembly(taskForThree())[place].uid, hero);
        EXPECT_NE(labelText(*visibleNode("TextForceMy")), strengthBefore)
            << "the screen must show how strong the team is with the new hero";
    }
}

// The button that starts the expedition takes the place of the one that chooses a team.
TEST_F(Expeditions, ADoubleTapOnTheChoiceOfATeamDoesNotSendItAway)
{
    open();
    steps(30);
    tapRepeatedly(visibleNode("ButtonAotoSet")->centreInScreenSpace());
    ASSERT_TRUE(waitForReplies());
    // The later taps hit the spot where the button for the start has appeared meanwhile. The task
    // must still be waiting after all of them.
    ASSERT_EQ(DailyTaskData::state(task), ExpeditionWaiting);
    const auto strength = [](const Value& uid) {
        return RoleAttribute(uid, gCon.role_attributeCalculate_grow).getForceValue();
    };
    // The chosen hero is compared with itself, too, and others can be equally strong, so the
    // comparison has to allow equal values.
    for (const Value& other : sMercenaryData.value().keysById())
        EXPECT_GE(strength(dailytask_data.assembly(task)[0].uid), strength(other)) << "the strongest hero must go";
    // After a short pause, a single tap on the same spot must start the expedition, so the button
    // may ignore taps only for a moment.
    steps(10);
    tap(*visibleNode("ButtonBegin"));
    EXPECT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionRunning; }, 5));
}

TEST_F(Expeditions, ATouchOnAnObstacleShowsWhoCanOvercomeIt)
{
    open();
    steps(60);
    const Node* enemy = visibleNode("Enemy_1");
    ASSERT_TRUE(enemy);
    const Vec2 obstacle = child(*enemy, "SkillIcon").centreInScreenSpace();
    // The finger stays down during the checks, because the tip is shown only until it is lifted.
    director().sendPointer(Director::Pointer::Down, obstacle);
    steps(2);
    // Follows the tables from the task to its set of enemies, from there to the skill of the first
    // monster, and then to the name of this skill.
    const std::string name
        = cfg("skill", cfg("enemyset", DailyTaskData::row(task)["enemySet"])["monster1skill"])["name"].text();
    EXPECT_TRUE(isTextShown(name)) << name;
    EXPECT_TRUE(isTextShown("需要会"));
    director().sendPointer(Director::Pointer::Up, obstacle);
    steps(2);
    EXPECT_FALSE(isTextShown("需要会")) << "the tip closes when the finger is lifted";
}

TEST_F(Expeditions, ThePanelOpensAtTheFightsAndMarksFinishedExpeditions)
{
    // Returns the first task of this type that needs one hero, or 0 if there is none.
    const auto ofType = [](int type) {
        for (const Value& row : cfg("dailytask").items())
            if (row["type"].integer() == type && row["heroNum"].integer() == 1)
                return row["ID"].id();
        return std::int64_t(0);
    };
    const std::int64_t fight = ofType(1), escort = ofType(2);
    player().buff().ensureRecord("RiChang").set("WaitList", Value::list({fight, escort}));
    const std::string uid = sMercenaryData.value().keysById()[0].text();
    // Sends the team by a direct request instead of through the panel. The panel is thus opened
    // for the first time when the expedition is already over.
    gNet.SendPack(Value::record({{"cmd", CLI_RICHANG_EXEC}, {"id", escort},
        {"list", Value::list({Value::record({{"uid", uid}})})}}));
    ASSERT_TRUE(waitForReplies());
    clock.advance(12 * 3600);
    screens::show("dailyTaskUI");
    const auto selectedType = [] { return DailyTaskData::row(dailytask_data.CurSelectDailyTaskId)["type"].integer(); };
    // The fight must be selected although the escort is the one with a reward to claim. The escort
    // is only marked by the red image.
    ASSERT_TRUE(until([&] { return selectedType() == 1 && visibleNode("Image_red_escort"); }, 5));
    ASSERT_TRUE(press("Image_escort_unselect"));
    ASSERT_TRUE(until([&] { return dailytask_data.CurSelectDailyTaskId == escort && gNet.queuedRequests() == 0; }));
    steps(100);
    EXPECT_GT(dailytask_data.CurZhanDouLi, 0) << "the strength of the team on the expedition must be shown";
    EXPECT_TRUE(refreshRedPoint(MOD_DAILYTASK)) << "the button in the city must be marked, too";
    // Tries the boxes one after the other and stops at the first visible one, so only one box is
    // tapped.
    ASSERT_TRUE(press("Box_1_Lock") || press("Box_2_Lock") || press("Box_3_Lock"));
    EXPECT_TRUE(until([&] { return DailyTaskData::state(escort) == ExpeditionClaimed; }));
    EXPECT_FALSE(refreshRedPoint(MOD_DAILYTASK));
}

TEST_F(Expeditions, ARefusedRefreshKeepsTheChosenTaskAndTheDiamonds)
{
    open();
    // Set after the panel has opened, unlike in the next test, so that the client offers a refresh
    // which the server has to refuse. Without diamonds on the server, it cannot be paid for
    // either.
    player().buff()["RiChang"].set("FreeUsed", 9);
    player().role().set("KeJin", 0);
    // This is the client's own count, which may differ from the 0 just set on the server. The
    // refused refresh must leave it untouched.
    const double diamonds = gPLAYER.getKeJin();
    ASSERT_TRUE(press("ButtonRefresh")); // the client does not know that the free refresh was used
    ASSERT_TRUE(waitForReplies());
    steps(100);
    EXPECT_EQ(dailytask_data.CurSelectDailyTaskId, task);
    EXPECT_EQ(gPLAYER.getKeJin(), diamonds);
}

TEST_F(Expeditions, ARefreshCountsAsSpentDiamonds)
{
    // Set before the panel opens, so that the client learns with the list that this refresh has a
    // price.
    player().buff().ensureRecord("RiChang").set("FreeUsed", 9);
    open();
    const double diamonds = gPLAYER.getKeJin();
    ASSERT_TRUE(press("ButtonRefresh"));
    ASSERT_TRUE(waitForReplies());
    steps(5);
    EXPECT_LT(gPLAYER.getKeJin(), diamonds);
    EXPECT_EQ(gPLAYER.getKeJin(), player().amountOf(server::Diamonds));
    // The record of spent diamonds must be the same on both sides after the refresh, not only the
    // amount that is left.
    EXPECT_EQ(gROLEDATA["DataBuff"]["meirixiaohao"][0][1], player().buff()["meirixiaohao"][0][1]);
}

TEST_F(Expeditions, HealingCostsWhatItsButtonSays)
{
    // Gives the price of one healing, which is enough for the second round. The first round is
    // free.
    changeRole([](server::Player& role) { role.give(server::Diamonds, role.tables.rule("trialHealCost")); });
    open();
    ASSERT_TRUE(press("ButtonAotoSet"));
    ASSERT_TRUE(until([] { return visibleNode("ButtonBegin"); }));
    ASSERT_TRUE(press("ButtonBegin"));
    ASSERT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionRunning; }));
    for (const bool isFree : {true, false}) {
        // This refers to the server's own record and is not a copy: the changes below reach the
        // server, and the check after the tap reads the healed value from it.
        const Value run = player().buff()["RiChang"]["CurrRun"][std::to_string(task)];
        run["MercenaryList"][0].set("hp", 1);
        run.set("LastAddHpTime", 0);
        // Lets the client fetch the wounded hero, so that the button and its price belong to the
        // changed state.
        dailytask_data.sendGetDailyTaskList();
        ASSERT_TRUE(waitForReplies());
        steps(5);
        const std::string price = labelText(*visibleNode("ButtonAddHp")->findDeep("TextCostNum"));
        const double before = player().amountOf(server::Diamonds);
        ASSERT_TRUE(press("ButtonAddHp"));
        ASSERT_TRUE(waitForReplies());
        EXPECT_GT(run["MercenaryList"][0]["hp"].integer(), 1);
        // What was really taken decides: in the first round this is 0 and the button must have
        // said so in words, in the second round the button must have shown exactly this number.
        const double paid = before - player().amountOf(server::Diamonds);
        EXPECT_EQ(price, isFree ? "免费" : Value(paid).toText());
        EXPECT_EQ(paid == 0, isFree);
    }
}

TEST_F(Expeditions, FriendsAreOfferedAlsoIfOneOfThemNoLongerExists)
{
    // Creates a second real player on the same server, who gets a name and a hero type by the same
    // request that a client would send.
    server::Player other(gameServer->realm, gameServer->accounts().create("other", "secret"));
    gameServer->realm.handleRequest(other,
        Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "老朋友"}, {"RoleType", 200}}));
    const Value friends = player().buff().ensureRecord("Friends");
    // The second id belongs to no player. The list must still show the friend who exists.
    for (const Value& id : {other.record["UserID"], Value(999999)})
        friends.set(id.toText(), Value::record({{"UserID", id}, {"State", 1}, {"HaoGanDu", 50}}));
    open();
    const auto slot = dynamic_cast<Widget*>(visibleNode("Self_1")->find("PanelBg"));
    slot->tap();
    steps(30);
    ASSERT_TRUE(press("Image_Friend_unselect"));
    ASSERT_TRUE(until([] { return isTextShown("老朋友"); }, 5));
    const auto row = dynamic_cast<Widget*>(firstVisible(director().top(),
        [](const engine::Node& node) { return node.findAttachment<selectRoleItem>() != nullptr; }));
    row->tap();
    ASSERT_TRUE(until([] { return visibleNode("ButtonBegin"); }));
    EXPECT_EQ(dailytask_data.assembly(task)[0].type, FriendSlot);
    ASSERT_TRUE(press("ButtonBegin"));
    ASSERT_TRUE(until([] { return DailyTaskData::state(task) == ExpeditionRunning; }));
    // A friend's hero is identified by the friend's UserID, and not by the uid of a hero as in an
    // own slot.
    EXPECT_TRUE(DailyTaskData::isOnExpedition(FriendSlot, other.record["UserID"]));
}

TEST_F(Expeditions, ATeamThatIsRefusedMustBeChosenAgain)
{
    open();
    ASSERT_TRUE(press("ButtonAotoSet"));
    ASSERT_TRUE(until([] { return visibleNode("ButtonBegin"); }));
    // Removes the chosen hero on the server, so that the server refuses the team. In the real game, this can happen if
    // a friend's hero has disappeared meanwhile.
    player().role()["MercenaryData"].clear();
    // The client still believes in its team and sends it. The refusal must take the button away,
    // so that the same team cannot be sent again.
    ASSERT_TRUE(press("ButtonBegin"));
    EXPECT_TRUE(until([] { return !visibleNode("ButtonBegin"); }, 5)) << "the button must disappear";
    EXPECT_TRUE(waitForReplies());
}

TEST_F(Expeditions, FinishedAchievementsComeFirstAndClaimedOnesLast)
{
    // Works on the client's data alone, so no request is needed between a change and the next call
    // of keysOf.
    const Value states = gROLEDATA.ensureRecord("DataBuff").ensureRecord("ChengJiu");
    // Resets what the player already has, so that only the achievements set below count as
    // finished or claimed.
    for (const auto& [id, state] : states.fields()) {
        state.set("Finish", 0);
        state.set("LingQu", 0);
    }
    const auto set = [&states](const char* id, int finished, int taken) {
        states.ensureRecord(id).set("Finish", finished);
        states.ensureRecord(id).set("LingQu", taken);
    };
    set("1101001", 1, 1), set("1101003", 1, 0);
    // The expected order is 1101003, which is finished but not claimed, then the unfinished ones
    // from 1101002 on, and at the end 1101001, which is claimed.
    const auto first = AchievementUI::keysOf(1, AchievementUI::All);
    EXPECT_EQ(first.front().id(), 1101003);
    EXPECT_EQ(first[1].id(), 1101002);
    EXPECT_EQ(first.back().id(), 1101001);
    // The claimed achievement also counts as finished, which makes two. The unfinished ones are
    // therefore all but these two.
    EXPECT_EQ(AchievementUI::keysOf(1, AchievementUI::Finished).size(), 2u);
    EXPECT_EQ(AchievementUI::keysOf(1, AchievementUI::Unfinished).size(), first.size() - 2);

    // A secret achievement is only listed among the finished ones.
    constexpr const char* secret = "5103002";
    const auto lists = [](AchievementUI::Filter filter) {
        return std::ranges::any_of(AchievementUI::keysOf(5, filter),
            [](const Value& key) { return key.toText() == secret; });
    };
    // Checked before and after it is finished: the full list leaves it out in both cases.
    EXPECT_FALSE(lists(AchievementUI::All));
    set(secret, 1, 0);
    EXPECT_FALSE(lists(AchievementUI::All));
    EXPECT_TRUE(lists(AchievementUI::Finished));
}

} // namespace
