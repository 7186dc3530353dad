/*
 * Checks the player's tasks at two levels. The tests of the first fixture fill the client's global
 * records by hand and put questions straight to the task logic. The tests of the second create a
 * player, open the task panel in the city and tap through it. Both kinds work on globals such as
 * gPLAYER, gROLEDATA and task_data, so the player's state has to be prepared before the tasks are
 * computed or the panel is opened.
 */
#include "tests/src/citytest.h"
#include "tests/src/visibletext.h"

#include "common/ploteventfunc.h"
#include "demo/rolechanges.h"
#include "init.h"
#include "progress/task.h"
#include "scene/task/task_data.h"
#include "scene/task/taskfacts.h"

namespace {

struct TaskPanel : GameTest {
    TaskPanel()
    {
        setUpGame();
        gLocal.readRole(Value::record({{"AccountID", 1}, {"IP", "1"}, {"Port", 1}}), 1);
        gPLAYER.setRoleData(Value::record({{"RoleData", Value::record({{"Lev", 16}, {"CurTaskInfo", Value::record()}})},
            {"DataBuff", Value::record()}}));
        // Follows setRoleData, because the current tasks are worked out from the role. A test that
        // changes the finished tasks afterwards has to repeat both calls.
        gTask.init();
        gTask.updateCurTask();
    }
};

TEST_F(TaskPanel, ATaskIsFinishedByItsBattleButNotWithoutItsItems)
{
    enum { firstStage = 3, request = 60050 };
    const auto done = [](int clueType, std::int64_t task) { return TaskFacts(clueType, task).isFinished(); };
    EXPECT_FALSE(done(1, firstStage));
    // Enters the task that the last battle was fought for. The entry holds a single id, so storing
    // `request` there below makes the first stage unfinished again.
    gLocal.setRoleParam(firstStage, {"BATTLE", "taskId"});
    EXPECT_TRUE(done(1, firstStage)) << "the task's battle has just been won";
    gLocal.setRoleParam(request, {"BATTLE", "taskId"});
    EXPECT_FALSE(done(1, firstStage));
    EXPECT_FALSE(done(2, request)) << "this task needs five bags of salt";
}

TEST_F(TaskPanel, AClosedStageNamesTheStageThatMustBeWonBefore)
{
    // The first number is a task, the other two are stages: the one that the task is about, and
    // the one just before it.
    enum { dormitory = 151, itsStage = 10109, bats = 10108 };
    const auto before = [] { return TaskFacts(1, dormitory).requiredStage(); };
    // Three stars mark a stage as won. Stage 10108 has no entry yet, so it is not open, and the
    // first answer is 0.
    for (const int won : {10106, 10107})
        sMission.insertItemForKey(std::to_string(won), Value::record({{"id", won}, {"getStarNum", 3}}));
    sMissionMap.insertItemForKey("37", Value::record({{"id", 37}}));
    sChapter.insertItemForKey("1", Value::record({{"id", 1}}));
    EXPECT_EQ(before(), 0) << "there is no open stage left to win";
    // An entry with 0 stars stands for a stage that is open but not won, which makes it the
    // required one.
    sMission.insertItemForKey(std::to_string(bats), Value::record({{"id", bats}, {"getStarNum", 0}}));
    EXPECT_EQ(before(), bats);
    // Now the task's own stage is open. Nothing has to be won before it any more, although stage
    // 10108 still has 0 stars.
    sMission.insertItemForKey(std::to_string(itsStage), Value::record({{"id", itsStage}, {"getStarNum", 0}}));
    EXPECT_EQ(before(), 0);
}

TEST_F(TaskPanel, AStageIsFinishedAsSoonAsItIsWon)
{
    enum { itsTask = 3, stage = 10101 };
    // With tasks 1 and 2 finished, task 3 becomes the current one. The fixture has already
    // computed the tasks without these entries, hence the second init and update.
    for (const int before : {1, 2})
        gPLAYER.getFinishTaskInfo(1).set(std::to_string(before), 1);
    gTask.init();
    gTask.updateCurTask();
    ASSERT_EQ(gTask.getMissionTask(stage).id, itsTask);
    EXPECT_FALSE(gTask.isClosed(stage));
    // Between the two calls of isClosed, only this entry changes.
    sMission.insertItemForKey(std::to_string(stage), Value::record({{"id", stage}, {"getStarNum", 3}}));
    EXPECT_TRUE(gTask.isClosed(stage)) << "this must not need an update of the tasks";
}

TEST_F(TaskPanel, RewardsOfQuestsThatAreFinishedTogetherAreSummedUp)
{
    enum { entrance = 200030, cart = 200031 }; // both quests give two potions and ten diamonds
    const Value all = rewardsOf(Value::list({entrance, cart}));
    // Returns the count of the first entry with this id. If the rewards were merely joined into
    // one list, item 49 would give 10 from the first quest instead of 10 + 10 = 20, and the test
    // would fail.
    const auto count = [&all](std::int64_t id) {
        for (const Value& reward : all.items())
            if (reward["id"].id() == id)
                return reward["count"].number();
        return 0.0;
    };
    EXPECT_EQ(all[0]["id"].id(), 50);
    EXPECT_EQ(count(50), 20);
    EXPECT_EQ(count(48), 2900);
    EXPECT_EQ(count(1311001), 4);
    EXPECT_EQ(count(49), 20);
}

struct TasksInTheCity : CityTest {
    // Unfolds the groups of the task list again, because some tests fold them.
    ~TasksInTheCity() override { task_data.TrunkListUnfold = task_data.BranchListUnfold = true; }
    // Looks the node up after the 20 steps, because a panel that has just been opened or updated
    // may still be replacing its nodes. A missing node ends only this helper, and the calling test
    // goes on.
    void tapAndWait(std::string_view name)
    {
        steps(20);
        const Node* const node = visibleNode(name);
        ASSERT_TRUE(node) << name;
        tap(*node);
        waitUntilQuiet();
    }
};

TEST_F(TasksInTheCity, ARoleThatComesWithAFinishedTaskReplacesTheOldOne)
{
    createPlayer(10);
    returnToCity();
    // The change is made in a clone, so the new amount of gold can reach gPLAYER only through the
    // message.
    const Value role = gROLEDATA.clone();
    role["RoleData"].set("Gold", 12345);
    task_data.messageUpdata(
        Value::record({{"cmd", CLI_TASK_FINISH}, {"result", 0}, {"taskType", 1}, {"taskId", 1}, {"data", role}}),
        dynamic_cast<mainScene&>(*city_));
    EXPECT_EQ(gPLAYER.getGold(), 12345);
}

// This player has seen no tutorial about any feature yet, so each return to the city can start one. If the player has
// gained a level, the tutorial follows the celebration.
TEST_F(TasksInTheCity, ATutorialStartsAfterEachReturnToTheCity)
{
    createPlayer(23);
    task_data.tutorialsEnabled = true;
    // Adds exactly the experience that is missing for the next level. If 1000 points are needed
    // and the player has 300, it adds 700.
    const auto gainLevel = [this] {
        changeRole([](server::Player& player) {
            player.addExp(getExpByLevel(player.level() + 1) - player.role()["Exp"].number());
        });
    };
    const auto visit = [this](std::string_view screen, const Value& argument = {}) {
        screens::push(screen, argument);
        waitUntilQuiet();
    };
    // The ways run in this order with the same player, so each one starts from what the previous
    // one has left behind. The last way gains no level itself, but follows one that did.
    const struct {
        const char* description;
        std::function<void()> comeBack;
    } ways[] = {
        {"after signing in", [this] { returnToCity(); }},
        {"from the excavation", [&] { visit("digScene", 1), tapAndWait("back"); }},
        {"from the excavation with a new level", [&] { visit("digScene", 1), gainLevel(), tapAndWait("back"); }},
        {"from another screen", [&] { visit("bagScene"), sceneFun.popScene(); }},
        {"from another screen with a new level", [&] { visit("bagScene"), gainLevel(), sceneFun.popScene(); }},
        {"from another screen after a celebration", [&] { visit("bagScene"), sceneFun.popScene(); }},
    };
    for (const auto& [description, comeBack] : ways) {
        comeBack();
        // Each attempt first closes a celebration that is in the way, since the tutorial starts
        // only after it.
        EXPECT_TRUE(until([] {
            if (visibleNode("AtlasLabelLevel")) // the celebration of a new level
                tapOn("ButtonClose");
            return plotEventFunc.isNewBie();
        }, 10)) << description;
        // Ends the tutorial, so that the next way has to start one of its own to pass.
        plotEventFunc.endPlot();
        steps(10);
    }
}

TEST_F(TasksInTheCity, ADailyQuestIsFinishedForDiamondsAndTheNextOneComes)
{
    createPlayer(40);
    changeRole([](server::Player& player) {
        // At this VIP level, players can finish one quest for diamonds, or all of them together.
        roleChanges.at("vip")(player, "5");
        player.give(49, 1000);
    });
    returnToCity();
    task_data.TrunkListUnfold = task_data.BranchListUnfold = false; // these lists would leave no room for the quest
    // Shows the panel and waits for a quest. An id of 0 means that none has arrived, and the empty
    // queue makes sure that no reply can still change the panel under the taps. It reads `city_`
    // at each call, so it also works after a second return to the city.
    const auto openPanel = [this] {
        task_data.showTaskUI(dynamic_cast<mainScene&>(*city_));
        return until([] { return DailyQuest().id != 0 && gNet.queuedRequests() == 0; }, 5);
    };
    ASSERT_TRUE(openPanel());
    const std::int64_t first = DailyQuest().id;
    const int receivedToday = DailyQuest().receivedToday;
    tapAndWait(format("task_%d", first));
    tapAndWait("quickfinish");
    ASSERT_TRUE(visibleNode("redbg1"));
    // Reads the number on the strip for one quest (redbg) or for all that are left (redbg1). With
    // 4 quests left, the second must be four times the first.
    const auto price = [](std::string_view strip) {
        return std::stoi(labelText(*visibleNode(strip)->findDeep("cost")));
    };
    EXPECT_EQ(price("redbg1"), price("redbg") * DailyQuest().questsLeft()) << "the price of all quests";
    tapAndWait("onetime");
    EXPECT_EQ(DailyQuest().receivedToday, receivedToday) << "the day's other quests must not be paid for, too";
    // Sets the count to one below the daily maximum, both on the server and in the client, so that
    // exactly one more quest is due today.
    for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]})
        buff["NewDaliyTask"].set("Count", DailyQuest().maxPerDay - 1);
    returnToCity();
    ASSERT_TRUE(openPanel());
    EXPECT_NE(DailyQuest().id, first) << "the day's last quest must come, too";
}

TEST_F(TasksInTheCity, ATaskIsFinishedOnceItsLastItemIsCraftedInTheBoxThatItHasOpened)
{
    enum { request = 60220, ink = 1416138, silverDiamond = 1416170 };
    createPlayer(60);
    changeRole([](server::Player& player) {
        // Marks all other side tasks as finished on both sides, which leaves `request` as the one
        // to be shown.
        for (const auto& [task, row] : cfg("zhixiantask").fields())
            if (task.id() != request) {
                player.role().ensureRecord("BranchTaskFinished").set(task, 0);
                gPLAYER.getFinishTaskInfo(2).set(task, 0);
            }
        player.give(ink, 2);
        player.give(silverDiamond, 1);
        player.give(48, 500);
    });
    // Has to follow the changes above, so that the tasks are computed with the new finished
    // entries.
    gTask.init();
    returnToCity();
    task_data.TrunkListUnfold = false; // the list of main tasks would leave no room for this side task
    task_data.showTaskUI(dynamic_cast<mainScene&>(*city_));
    tapAndWait(format("task_%d", request));
    ASSERT_TRUE(isTextShown("(2/3)"));
    for (const char* button : {"ButtonGo", "Button_com", "ButtonSure"})
        tapAndWait(button);
    // The panel has not been opened again since the crafting, so it must have updated itself.
    EXPECT_FALSE(isTextShown("(2/3)"));
    EXPECT_TRUE(visibleNode("ButtonFinish"));
}

} // namespace
