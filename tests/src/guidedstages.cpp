/*
 * Checks how the guided stages set up the player's team, take off and give back gear, and lead the
 * player on after a fight. Each test signs in, grants heroes on the server, and then works on the
 * client's global data, such as the line-up in sPVEEmbattle and the hero records in
 * sMercenaryData. The tests about tutorials set a result or a progress first, start the tutorial
 * through task_data, and read from the mask of plotEventFunc where the player is asked to tap. As
 * plotEventFunc is shared, a tutorial is ended before the next one starts.
 */
#include "tests/src/gametest.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "init.h"
#include "plotevent/base/ploteventbase.h"
#include "plotevent/tutorial/stageparty.h"
#include "progress/task.h"
#include "scene/eventui/guidemaskui.h"
#include "scene/task/task_data.h"

namespace {

constexpr std::int64_t guard = 31001, healer = 31002, scout = 31003, otherHero = 31005;

struct GuidedStages : GameTest {
    GuidedStages()
    {
        setUpGame();
        signIn();
    }
    // The heroes are granted on the server's role. uidOf and party read the client's
    // sMercenaryData, so a hero must be added here before either of them can find it.
    void addHeroes(std::initializer_list<std::int64_t> heroes)
    {
        changeRole([&](server::Player& player) {
            for (const std::int64_t hero : heroes)
                player.addHero(hero);
        });
    }
    // The line-up holds uids, which this turns into hero ids. The ids are sorted, so an expected
    // party must be written in ascending order, whatever the places of the heroes.
    static std::vector<std::int64_t> party()
    {
        std::vector<std::int64_t> ids;
        for (const Value& uid : sPVEEmbattle.items())
            ids.push_back(sMercenaryData.getItemByKey(uid)["id"].id());
        std::ranges::sort(ids);
        return ids;
    }
    static Value uidOf(std::int64_t hero) { return sMercenaryData.getItemByMember("id", hero)["uid"]; }
    // In the client's data, marks all tasks before `task` as finished. `won` says whether the player has won the stage
    // of `task`.
    void setProgress(std::int64_t task, bool won)
    {
        const Value finished = gPLAYER.getFinishTaskInfo(1), row = cfg("zhuxiantask", task);
        // Follows previousId back until it is 0. The walk starts at the predecessor, so `task`
        // itself stays unfinished and can become the current one.
        for (Value before = row["previousId"]; before.id() != 0; before = cfg("zhuxiantask", before)["previousId"])
            finished.set(before.toText(), 0);
        sMission.insertItemForKey(row["xiaoGuan"].toText(),
            Value::record({{"id", row["xiaoGuan"]}, {"getStarNum", won ? 3 : 0}}));
        // Must come last, so that the current task is worked out from the new list of finished
        // tasks and the new stars.
        gTask.updateCurTask();
    }
};

TEST_F(GuidedStages, NamedHeroesComeAlongAndANewOneWaits)
{
    addHeroes({otherHero, guard, scout});
    const struct {
        StageParty::Heroes named, newHeroes;
        std::vector<std::int64_t> expectedParty;
        std::int64_t expectedHero;
    } cases[] = {
        {{healer, guard, scout}, {scout}, {guard}, scout},
        {{healer, guard, scout}, {}, {guard, scout}, 0},
        // The player does not have the healer, so there is no hero to select.
        {{healer}, {healer}, {guard, otherHero}, 0},
        {{}, {scout}, {guard, otherHero}, 0}, // other heroes take both places of the team
    };
    for (const auto& testCase : cases) {
        // Each case starts again from a line-up of otherHero alone, which is also what
        // restorePrevious has to bring back.
        sPVEEmbattle = Value::list({uidOf(otherHero)});
        StageParty group;
        group.selectTeam(testCase.named, testCase.newHeroes);
        EXPECT_EQ(party(), testCase.expectedParty);
        EXPECT_EQ(group.heroToSelect(), testCase.expectedHero);
        group.restorePrevious();
        EXPECT_EQ(party(), std::vector{otherHero}) << "the line-up must be as before";
    }
}

TEST_F(GuidedStages, GearThatWasLeftAtHomeIsBackAfterTheFight)
{
    addHeroes({guard});
    const Value hero = sMercenaryData.getItemByMember("id", guard), mainRole = gROLEDATA["RoleData"];
    for (const Value& role : {hero, mainRole})
        role.set("UpStageEquip", Value::list({111001, 0, 0, 0, 0, 0, 0, 0}));
    StageParty group;
    group.selectTeam({}, {guard});
    group.takeOffEquipment({guard, gPLAYER.getRoleID()});
    // Keeps the gear off after the team is set up. From here on, only the change of scenes below
    // can bring it back.
    group.keepChanges();
    EXPECT_EQ(hero["UpStageEquip"][0].id(), 0);
    // The order is that of a real fight: loading, battle, city. The scenes are plain baseScene
    // objects that differ only in their names, so the gear has to return on the name "mainScene"
    // and not before.
    for (const auto& [name, worn] : {std::pair("battleLoadingScene", 0), {"sdtBattle", 0}, {"mainScene", 111001}}) {
        const auto scene = make<baseScene>();
        scene->setName(name);
        sceneFun.replaceScene(scene);
        steps(30);
        for (const Value& role : {hero, mainRole})
            EXPECT_EQ(role["UpStageEquip"][0].id(), worn) << name;
    }
}

TEST_F(GuidedStages, TheResultOfAFightDecidesWhereItsTutorialLeads)
{
    constexpr int won = BATTLE_RESULT::VICTORY, lost = BATTLE_RESULT::FAILURE;
    struct Result {
        int task, result;
        const char* control;
        bool isReported; // whether the client reports the result to the server
    };
    const Result cases[] = {
        {3, won, "ButtonGoMain", true}, {3, lost, "again", false}, {66, won, "ButtonGoMain", true}, {110, won, "ButtonGoMain", false}, {110, lost, "again", false},
        {88, won, "ButtonGoMain", false}, {88, lost, "again", false}, {130, won, "ButtonGoMain", false}, {130, lost, "again", false},
    };
    // Builds a plain screen with the three buttons a tutorial may point at. A failed ASSERT leaves
    // only this lambda, so the loop still goes on to the next case.
    const auto check = [this](const auto& testCase) {
        const auto screen = make<baseScene>();
        Node& base = screen->create<Panel>(canvasSize);
        base.setName("PanelBase");
        double x = 300;
        for (const char* name : {"ButtonGoMain", "again", "quit"}) {
            Panel& button = base.create<Panel>(Size{120, 60});
            button.setName(name);
            // x grows before it is used, so the buttons stand at 500, 700 and 900. With 200
            // between them, a tolerance of 2 cannot confuse two buttons.
            button.setPosition(x += 200, 300);
        }
        director().replace(screen);
        step();
        // Counted before the result is set, so that a report sent at any later point of the check
        // is noticed.
        const auto requestsBefore = gameServer->lastRequests.size();
        plotEventFunc.setBattleResult(testCase.result);
        task_data.guideBehindTaskPlot(cfg("zhuxiantask", testCase.task));
        ASSERT_TRUE(until([] { return plotEventFunc.getMaskUI() && plotEventFunc.getMaskUI()->tapTarget(); }, 4))
            << testCase.task;
        EXPECT_LT(
            (*plotEventFunc.getMaskUI()->tapTarget() - base.find(testCase.control)->centreInScreenSpace()).length(), 2)
            << testCase.task << (testCase.result == won ? " won" : " lost");
        until([] { return gNet.queuedRequests() == 0; });
        EXPECT_EQ(gameServer->lastRequests.size() > requestsBefore, testCase.isReported) << testCase.task;
        plotEventFunc.endPlot();
        steps(3);
    };
    for (const auto& testCase : cases)
        check(testCase);
    changeRole([](server::Player& player) {
        player.give(48, 20000);
        player.give(101, 20);
    });
    // The loop has already lost task 88 once. Clearing the count makes the next check the first
    // defeat and the call after it the second.
    gLocal.setRoleParam({}, {"guidedDefeats"});
    // The tutorial leads out of the stage, so that the player can improve the hero before the next try.
    check(Result{88, lost, "quit", false});
    task_data.guideBehindTaskPlot(cfg("zhuxiantask", 88));
    steps(60);
    EXPECT_FALSE(plotEventFunc.getMaskUI() && plotEventFunc.getMaskUI()->tapTarget())
        << "after two defeats, there is no tutorial any more";
}

// The tutorial about the fourth stage has no steps until the player has won this stage. An attempt to start the
// tutorial too early must not prevent that it starts after the victory.
TEST_F(GuidedStages, ATutorialWithoutStepsMayBeginLater)
{
    sceneFun.replaceScene(screens::scene("mainScene"));
    ASSERT_TRUE(until([] {
        return director().top()->name() == "mainScene" && !director().fading() && gNet.queuedRequests() == 0;
    }));
    task_data.tutorialsEnabled = true;
    setProgress(7, false);
    EXPECT_FALSE(task_data.guideTaskPlot());
    EXPECT_FALSE(plotEventFunc.isNewBie());
    // Replaces the stage's record under the same key, now with 3 stars instead of 0. Nothing else
    // differs from the attempt that was refused.
    setProgress(7, true);
    EXPECT_TRUE(task_data.guideTaskPlot());
    EXPECT_TRUE(until([] { return plotEventFunc.getMaskUI() && plotEventFunc.getMaskUI()->tapTarget(); }, 5))
        << "the tutorial must lead to the reward";
    plotEventFunc.endPlot();
    EXPECT_FALSE(task_data.guideTaskPlot()) << "a tutorial must not come again each time the player enters the city";
    setProgress(110, false);
    gLocal.setRoleParam(2, {"guidedDefeats", "110"});
    EXPECT_FALSE(task_data.guideTaskPlot()) << "no tutorial must lead into a fight that was lost twice";
}

} // namespace
