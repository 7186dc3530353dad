/*
 * Tests the scripts that run tutorials and stories, from single steps up to whole tutorials of the
 * game. Most of the short tests hand a list of steps to Plots::run(), which starts it under the
 * name "test", and then tap on a bare screen with one button and a background that counts stray
 * taps. The longer ones sign in, begin a real task's tutorial and let follow() tap wherever its
 * mask points. Tests about simulated fights and card packs compare the client's data with the
 * server's. Tutorials that give up are recognised by "ends at step" in the log.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "init.h"
#include "plotevent/base/ploteventbase.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/simulate/simnetdata.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/packs.h"
#include "rules/rewards.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/missionend.h"
#include "scene/eventui/eventscene.h"
#include "scene/eventui/loadingui.h"
#include "scene/eventui/plotrole.h"
#include "scene/task/task_data.h"
#include "server/fights.h"
#include "tools/formulatools.h"

#include "base/log.h"
#include "engine/touch_order.h"

#include <algorithm>

namespace {

using Script = plotEventBase;

// A tutorial whose steps are defined by the test.
struct TestScript : Script {
    static inline Steps steps; // the steps of the next script that starts
    Steps getStepList() override { return steps; }
};
// Registers the name before any test runs, so that execPlotScriptByFile("test", ...) finds
// TestScript.
const RegisteredScript<TestScript> registered("test");

struct Plots : GameTest {
    Plots()
    {
        setUpGame();
        const auto screen = make<baseScene>();
        // Fills the screen and is created before the button, so it receives the taps that miss the
        // button. A tap that a tutorial should have held back therefore shows up in
        // `tapsElsewhere`.
        Panel& everything = screen->create<Panel>(canvasSize);
        everything.onTap([this] { ++tapsElsewhere; });
        button = &screen->create<Panel>(Size{120, 80});
        button->setName("Button_bag");
        button->setPosition(900, 300);
        button->onTap([this] { ++bagTaps; });
        director().replace(screen);
        step();
    }
    // Ends a running script before this object is destroyed, because the script's functions use it.
    ~Plots() override { plotEventFunc.endPlot(); }

    // Starts a script with these steps and counts its end in `finished`. The script must still be
    // running when execPlotScriptByFile() returns, because the current script is dereferenced
    // here. Lists whose steps could all be over at once need a direct call instead.
    Script& run(Script::Steps steps)
    {
        TestScript::steps = std::move(steps);
        gFun.plotEvent->execPlotScriptByFile("test", [this] { ++finished; });
        return *plotEventFunc.getCurrentPlotEvent();
    }
    void tap(Vec2 place)
    {
        director().sendPointer(Director::Pointer::Down, place);
        director().sendPointer(Director::Pointer::Up, place);
        steps(3);
    }
    void tapButton() { tap(button->centreInScreenSpace()); }
    // Returns whether touches reach the screen again, and no tutorial is active.
    bool isFree()
    {
        steps(9); // the screen ignores touches for a moment after a dialogue has closed
        // Reset first, so that exactly one tap on the background is expected, whatever the test
        // did before. This also means that `tapsElsewhere` must be checked before isFree() is
        // called.
        tapsElsewhere = 0;
        tap({100, 400});
        return tapsElsewhere == 1 && !plotEventFunc.isNewBie() && !plotEventFunc.getMaskUI()
            && !plotEventFunc.getCurrentPlotEvent();
    }

    void goToCity()
    {
        sceneFun.replaceScene(screens::scene("mainScene"));
        ASSERT_TRUE(until([] {
            return director().top()->name() == "mainScene" && !director().fading() && gNet.queuedRequests() == 0;
        }));
    }
    void finishTask(const Value& task)
    {
        // The task is entered on the server and on the client, because no message is sent that
        // would carry it from one to the other.
        for (const Value& tasks : {player().role().ensureRecord("TrunkTaskFinished"), gPLAYER.getFinishTaskInfo(1)})
            tasks.set(task.toText(), 0);
    }
    // Follows a tutorial until it has ended, and returns whether it has. Double-taps each button to which the tutorial
    // points, after passing its place to `check`.
    bool follow(const std::function<void(Vec2)>& check = [](Vec2) {})
    {
        return until([&] {
            // The place is read once per round, before any tap, because the first tap can already
            // move or remove the mask. Both taps of the double tap go to the same spot.
            const auto target = plotEventFunc.getMaskUI() ? plotEventFunc.getMaskUI()->tapTarget() : std::nullopt;
            if (target)
                check(*target);
            // The arrow means that a dialogue waits for a tap, so it goes before the mask's
            // target. Tapping the button first could be refused by the dialogue.
            if (visibleNode("arrowNode"))
                tap({640, 300});
            else if (target) {
                tap(*target);
                tap(*target);
            }
            return !plotEventFunc.getCurrentPlotEvent();
        }, 90);
    }

    Panel* button = nullptr;
    int bagTaps = 0, tapsElsewhere = 0, finished = 0;
};

TEST(PlotScripts, TwoFilesCannotRegisterTheSameName)
{
    // The name "test" is already taken by `registered` above, so a second registration must throw
    // instead of replacing the first script.
    EXPECT_THROW(PlotEventFunc::addScript("test", {}), std::logic_error);
}

TEST_F(Plots, ASecondTapContinuesADialogueAndADoubleTapSkipsNoLine)
{
    int lines = 0;
    const auto line = [&] {
        ++lines;
        plotEventFunc.getCurrentPlotEvent()->createDialogueLayer(2008).setLeftText(
            "灯灭的那天晚上，城门是从里面打开的。", {{"城门", Colour(255, 200, 58)}});
    };
    // The first line waits for 0.5 seconds, so no line may have been created when run() returns.
    // The empty last step gives the second line something to continue to, and the script ends with
    // it.
    run({{.callFun = line, .type = Script::DIRECT, .delayTime = 0.5}, {.callFun = line, .type = Script::UITOUCH_TRGGER},
        {.callFun = [] {}, .type = Script::UITOUCH_TRGGER}});
    EXPECT_EQ(lines, 0);
    steps(25);
    EXPECT_EQ(lines, 1);
    tap({640, 300}); // the first tap only ends the opening animation of the dialogue box
    tap({640, 300}); // the second tap only completes the text, which appears gradually
    EXPECT_EQ(lines, 1);
    tap({640, 300});
    EXPECT_EQ(lines, 2);
    // The box is already open for the second line, so two taps are enough here: one completes the
    // text and the other continues.
    tap({640, 300});
    tap({640, 300});
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(tapsElsewhere, 0) << "touches must not reach the screen behind the dialogue";
    EXPECT_TRUE(isFree());
}

// Players finish some tasks by reading a story in a tutorial. They must not be stuck if this tutorial fails each time.
TEST_F(Plots, TheStoryOfATutorialThatFailsTwiceCountsAsRead)
{
    enum { firstCompanion = 44, ticket = 1332001 };
    const Value task = cfg("zhuxiantask", firstCompanion);
    signIn();
    for (const int before : {1, 2, 3})
        finishTask(before);
    changeRole([](server::Player& player) { player.give(ticket, 900); });
    for (const bool isSecond : {false, true}) {
        task_data.beginTutorial(task);
        ASSERT_TRUE(until([&] {
            if (visibleNode("arrowNode"))
                tap({640, 300});
            return !plotEventFunc.getCurrentPlotEvent();
        })) << "there is no city, so the tutorial must fail";
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
        // After the first failure the task must not yet be among the current ones, and after the
        // second it must be. The waiting above matters, because the report has to reach the server
        // before its record is read.
        EXPECT_EQ(player().role()["CurTaskInfo"]["TrunkTask"].has(task["id"].toText()), isSecond);
    }
}

TEST_F(Plots, TheTutorialFollowsItsButtonAndRefusesEveryOtherTap)
{
    int guideSteps = 0;
    run({{.callFun = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); }, .type = Script::DIRECT},
        {.callFun = [&] { ++guideSteps; }, .type = Script::UITOUCH_MASKUI, .delayTime = 0.3}, {.callFun = [] {}, .type = Script::DIRECT, .delayTime = 0.2}});
    // The button is moved after the tutorial has pointed at it, so the hole in the mask must
    // follow. The tap at {960, 340} hits the old centre (900 + 120 / 2, 300 + 80 / 2) and has to
    // be refused.
    button->setPosition(300, 500);
    button->onTouch([this](Widget& pressed, TouchPhase phase) {
        // The button grows while it is pressed, so the area to which the tutorial points changes
        // between the press and the release. The tap must count all the same.
        pressed.setScale(phase == TouchPhase::Began ? 1.1 : 1);
        bagTaps += phase == TouchPhase::Ended;
    });
    steps(2);
    tap({960, 340});
    EXPECT_TRUE(isTextShown("亲，请按照引导指示点击"));
    EXPECT_EQ(bagTaps + tapsElsewhere + guideSteps, 0);
    director().sendPointer(Director::Pointer::Down, button->centreInScreenSpace());
    steps(3); // a real tap takes longer than one step
    director().sendPointer(Director::Pointer::Up, button->centreInScreenSpace());
    steps(3);
    // Falls into the 0.3 seconds before the next step. The mask must still hold it back, otherwise
    // the button would be pressed twice.
    tapButton(); // a second tap, before the tutorial's next step
    EXPECT_EQ(bagTaps, 1);
    steps(30);
    EXPECT_EQ(guideSteps, 1);
    EXPECT_EQ(finished, 1);
    EXPECT_TRUE(isFree());
}

TEST_F(Plots, ATapAtTheEdgeOfTheHolePressesItsButton)
{
    run({{.callFun = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); }, .type = Script::DIRECT},
        {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
    // The button reaches only 12 units from its centre now, so a tap 26 units to the side misses
    // it by 14 but must still press it. The tap 200 units above is too far away and must do
    // nothing.
    button->setSize(24, 24);
    steps(3);
    for (const Vec2 beside : {Vec2{0, 200}, Vec2{26, 0}}) {
        // Checked at the start of each round, so the second round proves that the far tap has had
        // no effect.
        EXPECT_EQ(bagTaps + finished, 0);
        tap(button->centreInScreenSpace() + beside);
    }
    EXPECT_EQ(bagTaps, 1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(tapsElsewhere, 0);
}

TEST_F(Plots, ATapThatOnlyClosesAPanelOverTheButtonDoesNotContinueTheTutorial)
{
    // Runs once with a panel that closes when it is tapped and once with one that stays. In the
    // first round the second tap reaches the button, so `bagTaps` is 1. In the second round the
    // button is never reached and `bagTaps` stays 0, but the tutorial must go on after the second
    // tap anyway.
    for (const bool closes : {true, false}) {
        bagTaps = finished = 0;
        const Ref<Widget> background = make<Panel>(canvasSize);
        baseUI& panel = director().top()->add(make<baseUI>(background));
        panel.setVisible(true);
        background->onTap([&] {
            if (closes)
                panel.close();
        });
        run({{.callFun = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); }, .type = Script::DIRECT},
            {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
        steps(3);
        director().sendPointer(Director::Pointer::Down, button->centreInScreenSpace());
        director().sendPointer(Director::Pointer::Up, {100, 400}); // the finger leaves the hole, so this is not a tap
        tapButton();
        EXPECT_EQ(finished, 0);
        tapButton();
        EXPECT_EQ(bagTaps, closes);
        EXPECT_EQ(finished, 1) << "a panel that stays open must not trap the player";
    }
}

// A screen that was just entered ignores touches for a moment, and buttons may still slide in.
TEST_F(Plots, ATapThatComesTooEarlyDoesNotContinueTheTutorial)
{
    run({{.callFun = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); }, .type = Script::DIRECT},
        {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
    steps(3);
    auto& screen = dynamic_cast<baseScene&>(*director().top());
    // While the screen is locked, the tap passes the mask but presses nothing. The tutorial must
    // notice this and wait, or it would go on without the button's screen having opened.
    screen.lock();
    tapButton();
    EXPECT_EQ(bagTaps + finished, 0);
    screen.unlock();
    tapButton();
    EXPECT_EQ(bagTaps, 1);
    EXPECT_EQ(finished, 1);
}

TEST_F(Plots, ATapThroughAnAnnouncementContinuesTheTutorial)
{
    constexpr int achievement = 1101001;
    run({{.callFun = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); }, .type = Script::DIRECT},
        {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
    // The announcement is shown after the tutorial has begun, so it lies over the button. One tap
    // must be enough to press the button and continue.
    ASSERT_TRUE(screens::show("ach_get_ach_layer", achievement));
    steps(3);
    tapButton();
    EXPECT_EQ(bagTaps, 1);
    EXPECT_EQ(finished, 1);
}

TEST_F(Plots, TheSpeakerIsShownAlsoWhenEveryPlaceCanBeTapped)
{
    const auto pointAtButton = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); };
    const auto allowEveryPlace = [] {
        Script& running = *plotEventFunc.getCurrentPlotEvent();
        // The area covers the whole canvas, so the next tap may go anywhere. The test uses {100,
        // 400}, far away from the button.
        running.createGuildUI().setRectangleArea(0, 0, 1280, 720);
        running.showHint("哪儿都能点。");
    };
    Script& script = run({{.callFun = pointAtButton, .type = Script::DIRECT},
        {.callFun = allowEveryPlace, .type = Script::UITOUCH_MASKUI, .delayTime = 0.1},
        {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
    steps(10);
    tapButton();
    steps(10);
    EXPECT_GT(script.getJingling()->x(), 100);
    EXPECT_FALSE(script.getCacheNode("jiantou")->visible())
        << "no arrow must be shown, because there is nothing to point at";
    tap({100, 400});
    EXPECT_EQ(finished, 1);
}

// If a tutorial waits for something that will never happen, it must end, write this to the log, and unlock the screen.
TEST_F(Plots, NoTutorialTrapsThePlayer)
{
    const auto doNothing = [] {};
    const auto pointAtButton = [] { plotEventFunc.getCurrentPlotEvent()->pointAt("Button_bag"); };
    // In each case `steps` leads into a dead end, and `meanwhile` runs straight after the start to
    // bring about what the script cannot foresee. A new kind of waiting step should get a case
    // here.
    const struct {
        const char* description;
        Script::Steps steps;
        std::function<void()> meanwhile;
    } cases[] = {
        {"a step throws", {{.callFun = [] { throw std::runtime_error("broken"); }, .type = Script::DIRECT}}, doNothing},
        {"a screen never reports", {{.callFun = doNothing, .type = Script::OPERATION_OVER}}, doNothing},
        {"another function receives the screen's report", {{.callFun = doNothing, .type = Script::OPERATION_OVER}}, [] { plotEventFunc.setUICallbackFun({}); }},
        {"there is no battle", {{.callFun = doNothing, .type = Script::BATTLLE_SKILLFINISH}}, doNothing},
        {"there is no mask to tap", {{.callFun = doNothing, .type = Script::UITOUCH_MASKUI}}, doNothing},
        {"the connection ends", {{.callFun = doNothing, .type = Script::NET_WAIT, .netID = CLI_TUIJIAN_BUY}}, [] { gNet.dispose(); }},
        {"a request is refused", {{.callFun = doNothing, .type = Script::NET_WAIT, .netID = CLI_TUIJIAN_BUY}}, [] { gNet.SendToThis(Value::record({{"cmd", CLI_TUIJIAN_BUY}, {"result", 1}})); }},
        {"the button disappears", {{.callFun = pointAtButton, .type = Script::DIRECT}, {.callFun = doNothing, .type = Script::UITOUCH_MASKUI}}, [this] { button->setVisible(false); }},
    };
    for (const auto& testCase : cases) {
        LogCapture log;
        finished = 0;
        // The last case hides the button. Showing it in each round keeps the cases independent of
        // their order.
        button->setVisible(true);
        TestScript::steps = testCase.steps;
        // run() is avoided here, because it dereferences the current script, and a script whose
        // first step throws may already be gone.
        gFun.plotEvent->execPlotScriptByFile("test", [this] { ++finished; });
        testCase.meanwhile();
        // Long enough for a waiting script to give up by itself. Nothing is tapped meanwhile, so
        // the end must come from the script's own time limit or from the failure.
        steps(15 * 30);
        EXPECT_EQ(finished, 1) << testCase.description;
        EXPECT_TRUE(isFree()) << testCase.description;
        EXPECT_TRUE(log.contains("test ends at step")) << testCase.description;
    }
}

TEST_F(Plots, TheLoadingBarRunsOneFunctionInEachStepAndCloses)
{
    int done = 0;
    loadingUI& bar = sceneFun.getCurScene()->add(make<loadingUI>(sceneFun.getCurScene()));
    for (int load = 0; load < 3; ++load)
        bar.addLoadFun([&done] { ++done; });
    bar.beginLoad();
    // Added after beginLoad(), so it must be ignored: `done` stays at 3 and never becomes 100. The
    // function for the end is still accepted at this point.
    bar.addLoadFun([&done] { done = 100; });
    bar.setLoadEndFun([this] { ++finished; });
    step();
    EXPECT_EQ(done, 1);
    steps(10);
    EXPECT_EQ(done, 3);
    // All functions have run by now, but the bar stays for a moment. It must be gone 15 steps
    // later, after calling the function for the end once.
    EXPECT_TRUE(visibleNode("LoadingBar"));
    steps(15);
    EXPECT_FALSE(visibleNode("LoadingBar"));
    EXPECT_EQ(finished, 1);
}

TEST_F(Plots, AFigureInAStorySaysItsLineForAWhile)
{
    plotRole& figure = sceneFun.getCurScene()->add(make<plotRole>(2008));
    figure.setSpeakText("站住！");
    steps(30);
    EXPECT_TRUE(isTextShown("站住！"));
    steps(45);
    EXPECT_FALSE(isTextShown("站住！"));
}

TEST_F(Plots, AFigureCastsASkillAndReportsItsEnd)
{
    constexpr int knight = 31001, strike = 3100101;
    plotRole& figure = sceneFun.getCurScene()->add(make<plotRole>(knight));
    plotRole& other = sceneFun.getCurScene()->add(make<plotRole>(knight));
    other.placeRole({300, 0});
    // The callback adds to `finished`, so a skill that reports its end twice would go past 1.
    figure.useSkill(strike, other, [this] { ++finished; });
    step();
    EXPECT_EQ(finished, 0) << "casting must take some time";
    EXPECT_TRUE(until([this] { return finished == 1; }, 5));
}

TEST_F(Plots, AStoryHasItsOwnSceneWithMovingNodes)
{
    elementFun::pushPlotScene(elementFun::createPlotScene());
    steps(60);
    EXPECT_TRUE(isTextShown("灯长")) << "the speaker's name must be shown";
    eventUI& layer = elementFun::addBaseLayer();
    // The test holds its own reference, so the text stays alive while it moves from the story's
    // layer to the scene.
    const Ref<Label> text = elementFun::createText("天亮了");
    elementFun::addElement(layer.Base, text);
    // The function is the second part of the sequence, so `finished` becomes 1 only after the
    // movement of 0.1 seconds has ended.
    elementFun::setElementAction(text.get(),
        elementFun::createSequenceAction({elementFun::createMoveTo(0.1, 300, 200),
            elementFun::createCallFun([this] { ++finished; })}));
    steps(10);
    EXPECT_EQ(finished, 1);
    elementFun::addElementToScene(*elementFun::getCurScene(), text);
    EXPECT_EQ(text->position(), Vec2(300, 200)) << "the text must keep its position";
    elementFun::popPlotScene();
    steps(2);
    EXPECT_FALSE(isTextShown("天亮了"));
}

TEST_F(Plots, TheBackButtonIsFoundOnTheScreen)
{
    // The mask is created without a target, which lets the test set the hole itself once the back
    // button has a place.
    run({{.callFun = [] { plotEventFunc.createGuildUI(); }, .type = Script::DIRECT},
        {.callFun = [] {}, .type = Script::UITOUCH_MASKUI}});
    EXPECT_EQ(plotEventFunc.getBackButtonPos(), Vec2(1217, 653))
        << "the usual place, because this screen has no back button yet";
    // The name alone makes the button the back button. The rectangle is asked for afterwards, so
    // it must now be the button's area and not the usual place.
    button->setName("ButtonBack");
    plotEventFunc.getMaskUI()->setRectangleArea(plotEventFunc.getBackButtonRect());
    tapButton();
    EXPECT_EQ(bagTaps, 1);
    EXPECT_EQ(finished, 1);
}

TEST_F(Plots, CallersAreNotifiedAlsoWhenAScriptIsMissing)
{
    LogCapture log;
    // One script is missing by name and one by number. A caller that waits for the callback would
    // otherwise hang, so both callbacks must run, and the log must name both scripts.
    gFun.plotEvent->execPlotScriptByFile("plotevent/nowhere", [this] { ++finished; });
    gFun.plotEvent->execPlotScriptByID(99999999, [this] { ++finished; });
    EXPECT_EQ(finished, 2);
    EXPECT_TRUE(log.contains("plotevent/nowhere") && log.contains("99999999"));
}

TEST_F(Plots, ATutorialContinuesOnTheNextScreenAndCanBeEnded)
{
    int entered = 0;
    const auto speak = [] { plotEventFunc.getCurrentPlotEvent()->createDialogueLayer().setLeftText("走吧。"); };
    // The second step waits for a new scene. The third waits for a tap that never comes, so the
    // script and its dialogue are still there when endPlot() is called.
    run({{.callFun = speak, .type = Script::DIRECT},
        {.callFun = [&] { ++entered; }, .type = Script::SCENE_ENTER, .delayTime = 0.2},
        {.callFun = [] {}, .type = Script::UITOUCH_TRGGER}});
    const auto next = make<baseScene>();
    sceneFun.replaceScene(next);
    steps(15);
    EXPECT_EQ(entered, 1);
    EXPECT_TRUE(visibleNode("SpriteTextBg")) << "the dialogue's box must move to the new screen";
    gFun.plotEvent->endPlot();
    // Ending twice must be harmless: `finished` stays at 1.
    gFun.plotEvent->endPlot();
    steps(2);
    EXPECT_EQ(finished, 1);
    EXPECT_FALSE(visibleNode("SpriteTextBg"));
}

// The first fight is simulated in the client, and then reported to the server. Nothing must be lost or counted twice.
TEST_F(Plots, ASimulatedFightIsRecordedByTheServer)
{
    signIn();
    // Sends a request and returns two answers: whether the client got a reply, and whether the
    // server received the request. A simulated request gets a reply without reaching the server,
    // and a swallowed one does neither.
    const auto requests = [this](int command, double seconds = 30) {
        const std::size_t before = gameServer->lastRequests.size();
        gNet.SendPack(Value::record({{"cmd", command}, {"missionId", 10101}, {"win", 1}}));
        const bool answered = until([command] { return gNet.pdata["cmd"].integer() == command; }, seconds);
        return std::pair(answered, gameServer->lastRequests.size() > before);
    };
    const auto simulated = std::pair(true, false), real = std::pair(true, true), swallowed = std::pair(false, false);
    constexpr std::int64_t ore = 1220371, stone = 101;
    const auto ores = [](const Value& items) {
        double count = 0;
        for (const Value& entry : items.items())
            count += entry["id"].id() == ore ? entry["count"].number() : 0;
        return count;
    };
    // This step waits until runUICallbackFun() is called, so the simulation lasts as long as the
    // test needs it.
    run({{.callFun = [] {}, .type = Script::OPERATION_OVER, .isLock = false}});
    plotEventFunc.setTaskID(3);
    EXPECT_EQ(requests(CLI_SERVERTIME_UPDATE), real);
    // Waits for only 1 second, because no reply is expected and the default would cost 30.
    EXPECT_EQ(requests(CLI_LOAD_MAIL_LIST, 1), swallowed);
    EXPECT_EQ(requests(CLI_MISSION_START), simulated);
    // Only the reply is checked. The end of the fight is also reported to the server, so the
    // number of requests that it has received says nothing here.
    EXPECT_TRUE(requests(CLI_MISSION_END).first);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    EXPECT_EQ(player().role()["MissionData"]["10101"]["getStarNum"].integer(), 3);
    EXPECT_EQ(ores(player().role()["PropData"]), 1);
    EXPECT_EQ(player().amountOf(stone), 6);
    EXPECT_EQ(ores(gROLEDATA["RoleData"]["PropData"]), 1) << "temporary items must be gone";
    gNet.SendPack(Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", 1}, {"taskId", 0}, {"TiaoZhanCount", 1}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // The first report has already paid the 6 stones. The repeated one must leave this number
    // alone, as a client may send it again after a lost connection.
    EXPECT_EQ(player().amountOf(stone), 6) << "the second report must not count";

    gFun.plotEvent->runUICallbackFun();
    EXPECT_EQ(finished, 1);
    ASSERT_TRUE(until([] { return !gFun.plotEvent->isSim(); }));
    EXPECT_EQ(requests(CLI_LOAD_MAIL_LIST), real) << "the simulation must end with the tutorial";
}

TEST_F(Plots, StoryFightsPayTheGoldThatTheirResultLists)
{
    signIn();
    for (const std::int64_t task : {3, 66, 101}) {
        // Gives the last reply that the simulation makes for a command, which is the one that
        // lists the awards.
        const auto reply = [task](int command) {
            return simNetData(task, Value::record({{"cmd", command}, {"win", 1}})).value().back();
        };
        double listed = 0;
        // The awards are worked out from the replies to the start and the end of the fight
        // together, and only the gold among them is added up.
        for (const Value& prop : awardProps(reply(CLI_MISSION_START), reply(CLI_MISSION_END), 0).items())
            listed += prop["id"].id() == OBJID::GOLD ? prop["num"].number() : 0;
        const double before = player().role()["Gold"].number();
        server::winStoryFight(player());
        EXPECT_EQ(player().role()["Gold"].number() - before, listed) << "task " << task;
        // winStoryFight() is given the player but not the task, so finishing this task is how the
        // loop moves on to the next fight.
        player().role().ensureRecord("TrunkTaskFinished").set(std::to_string(task), 0);
    }
}

TEST_F(Plots, ALostStoryFightIsNotReportedAsWon)
{
    signIn();
    for (const std::int64_t task : {3, 66, 101}) {
        const Value report = Value::record({{"cmd", CLI_MISSION_END}, {"win", BATTLE_RESULT::FAILURE}});
        const std::vector<Value> replies = simNetData(task, report).value();
        // Must stop the test if it fails, because the first reply is read right below.
        ASSERT_EQ(replies.size(), 1u) << "there must be no rewards for task " << task;
        EXPECT_FALSE(replies[0].has("Star")) << "task " << task;
    }
}

TEST_F(Plots, TheRealHeroReplacesTheTemporaryOneAlsoInTheLineUp)
{
    signIn(); // as a warrior, who gets hero 31001 in this tutorial
    for (const char* before : {"1", "2", "3"})
        player().role().ensureRecord("TrunkTaskFinished").set(before, 0);
    run({{.callFun = [] {}, .type = Script::OPERATION_OVER, .isLock = false}});
    // From here on, requests that belong to this task's tutorial are answered in the client, so
    // the purchase below yields a temporary hero.
    plotEventFunc.setTaskID(44);
    gNet.SendPack(Value::record({{"cmd", CLI_TUIJIAN_BUY}, {"id", 4}}));
    steps(10);
    const Value temporaryHero = sMercenaryData.getItemByMember("id", 31001);
    ASSERT_TRUE(temporaryHero.isRecord());
    // Puts the temporary hero into the line-up. When the server's hero takes its place, the
    // line-up must get the new uid, or it would name a hero who does not exist.
    sPVEEmbattle = Value::list({temporaryHero["uid"]});
    gNet.SendPack(Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", 1}, {"taskId", 44}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    const Value heroes = player().role()["MercenaryData"];
    // Exactly one hero means that the temporary one has been removed and not kept beside the real
    // one.
    EXPECT_EQ(sMercenaryData.value().size(), 1);
    EXPECT_TRUE(heroes.has(sPVEEmbattle[0].toText()));
}

// Follows the tutorial from its first dialogue in the city into the first fight. At each button to which the tutorial
// points, the server restarts, and the test first taps a wrong place and then double-taps the button.
TEST_F(Plots, ATutorialContinuesWhateverHappensAtItsSteps)
{
    signIn();
    task_data.tutorialsEnabled = true;
    sceneFun.replaceScene(screens::scene("mainScene"));
    LogCapture log;
    // Remembered, because the new server must listen where the client tries to connect again.
    const int port = gameServer->port();
    int taps = 0;
    const auto isFighting = [] { return director().top()->name() == "sdtBattle"; };
    const auto isPointing = [] { return plotEventFunc.getMaskUI() && plotEventFunc.getMaskUI()->tapTarget(); };
    const auto hasNextStep = [&] {
        if (visibleNode("arrowNode")) // this arrow shows that the line of the dialogue is complete
            tap({640, 300});
        return isFighting() || isPointing();
    };
    // Limits the number of taps. Otherwise, this loop would never end if another program took the server's port while
    // the server restarts.
    for (int remainingTaps = 100; remainingTaps > 0 && !isFighting() && until(hasNextStep, 20) && isPointing();
        --remainingTaps) {
        // The server is gone while the wrong tap is made, and comes back only afterwards. The
        // tutorial must neither continue nor fail in the meantime.
        gameServer.reset();
        steps(10);
        tap({640, 470}); // has no effect, unless the tutorial points there
        startServer(port);
        steps(10);
        until([] { return gNet.queuedRequests() == 0; }, 10); // requests that were not answered are sent again
        // The tap at {640, 470} may have hit the right place, or the tutorial may have moved on by
        // itself. Then there is nothing to tap in this round.
        if (!isPointing())
            continue;
        // Read again after the restart, because the target may have moved in the meantime.
        const Vec2 place = *plotEventFunc.getMaskUI()->tapTarget();
        tap(place);
        tap(place);
        ++taps;
    }
    EXPECT_TRUE(isFighting());
    EXPECT_GE(taps, 12);
    // The reference keeps the lost fight alive. Without it, the next fight could be created at the
    // same address, and isFightingAgain() would take it for the old one.
    const Ref<Scene> fight = director().top();
    dynamic_cast<BattleBase&>(*fight).setState(GAME_STATE::LOSE);
    const auto isFightingAgain = [&] { return isFighting() && director().top() != fight.get(); };
    EXPECT_TRUE(until([&] {
        if (isPointing())
            tap(*plotEventFunc.getMaskUI()->tapTarget());
        return isFightingAgain();
    }, 60)) << "after a defeat, the tutorial must lead into the fight again";
    EXPECT_FALSE(log.contains("ends at step"));
    EXPECT_TRUE(until([] { return !plotEventFunc.getCurrentPlotEvent() && !plotEventFunc.getMaskUI(); }, 5));
}

// In a tutorial, the client opens a card pack without the server, and reports it afterwards. In the end, the client and
// the server must have the same items. The hero also joins a player who has already used the ticket for the pack.
struct FirstHero : Plots, testing::WithParamInterface<int> {};
// With 0 the player has no tickets, and with 1 exactly the price of the pack. Either way, none may
// be left at the end.
INSTANTIATE_TEST_SUITE_P(WithTickets, FirstHero, testing::Values(0, 1));

TEST_P(FirstHero, Joins)
{
    enum { task = 44, ticket = 1332001, hero = 31001 };
    signIn();
    for (const int before : {1, 2, 3})
        finishTask(before);
    changeRole([](server::Player& player) {
        player.give(ticket, GetParam() * cfg("recommend", packs::ticketPackOffer)["cost"].number());
    });
    goToCity();
    LogCapture log;
    ASSERT_TRUE(task_data.beginTutorial(cfg("zhuxiantask", task)));
    EXPECT_TRUE(follow());
    EXPECT_FALSE(log.contains("ends at step"));
    until([] { return gNet.queuedRequests() == 0; });
    EXPECT_TRUE(player().role()["TrunkTaskFinished"].has(std::to_string(task)));
    EXPECT_EQ(player().amountOf(ticket), 0);
    EXPECT_TRUE(sMercenaryData.getItemByKey(player().findHero(hero)["uid"]).isRecord());
    EXPECT_EQ(sMercenaryData.value().size(), 1);
    // Compares the amounts for the items that the server knows. The sizes are compared afterwards
    // to catch items that exist only on the client.
    for (const Value& item : player().role()["PropData"].items())
        EXPECT_EQ(getHavePropNum(item["id"]), player().amountOf(item["id"].id())) << item["id"].toText();
    EXPECT_EQ(sProps.value().size(), player().role()["PropData"].size());
}

// Follows the tutorials that introduce features of the game, one after another. Double-taps each button to which they
// point. A rich player can do everything that they teach. A poor player and all their heroes have just reached
// the tutorial's level, without gold or items.
struct Tutorials : Plots, testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(For, Tutorials, testing::Bool(),
    [](const auto& test) { return test.param ? "ARichPlayer" : "APoorPlayer"; });

TEST_P(Tutorials, LeadToTheirEnd)
{
    constexpr int firstAfterCompanions = 6; // the first task after the tutorials in which two heroes join the player
    constexpr std::int64_t richLevel = 41; // one level below the last tutorial
    // Decides the rich or the poor run. The rich player gets items once, before the loop, while
    // the poor one loses everything again before each tutorial, because the tutorials themselves
    // give rewards.
    const bool isRich = GetParam();
    signIn();
    changeRole([isRich](server::Player& player) {
        for (const std::int64_t hero : {31001, 31002})
            player.addHero(hero);
        if (isRich)
            for (const auto& [item, count] : {std::pair{48, 1e6}, {49, 1e4}, {101, 500}, {1311001, 9}})
                player.give(item, count);
    });
    for (int stage = 10101; stage <= 10115; ++stage) {
        const Value won = Value::record({{"id", stage}, {"getStarNum", 3}});
        // The server gets a clone, so the two sides do not share one record.
        player().role().ensureRecord("MissionData").set(std::to_string(stage), won.clone());
        sMission.insertItemForKey(std::to_string(stage), won);
    }
    // Returns the tasks that must be finished before this one.
    const auto tasksBefore = [](const Value& task) {
        // Walks back through `previousId` until it is 0. The length of the list is therefore the
        // task's place in its chain, which the sorting below uses.
        std::vector<Value> all;
        for (Value before = task["previousId"]; before.id() != 0; before = cfg("zhuxiantask", before)["previousId"])
            all.push_back(before);
        return all;
    };
    for (const Value& before : tasksBefore(cfg("zhuxiantask", firstAfterCompanions)))
        finishTask(before);
    std::vector<Value> tasks;
    // Runs after the tasks before `firstAfterCompanions` have been finished, so those are left out
    // here.
    for (const Value& task : cfg("zhuxiantask").items())
        if (task["type"].integer() == gCon.TaskType_plot && gPLAYER.getFinishTaskInfo(1)[task["id"]].missing())
            tasks.push_back(task);
    std::ranges::stable_sort(tasks, {},
        [&](const Value& task) { return std::pair(task["limitLev"].integer(), tasksBefore(task).size()); });
    for (const Value& task : tasks) {
        for (const Value& before : tasksBefore(task))
            finishTask(before);
        changeRole([&](server::Player& player) {
            // The rich player is always at least at level 41, while the poor one gets just the
            // level that the task asks for. A difference below 0 is cut off, because experience is
            // only added here.
            const std::int64_t level = std::max(task["limitLev"].integer(), isRich ? richLevel : 1);
            player.addExp(std::max(0.0, getExpByLevel(level) - player.role()["Exp"].number()));
            if (isRich)
                return;
            for (const Value& hero : player.role()["MercenaryData"].items())
                player.addHeroExp(hero["uid"].text(), getExpByLevel(level));
            player.pay(ItemId::Gold, player.amountOf(ItemId::Gold));
            // The payment removes items from the record that it would be reading, so it is given a
            // clone.
            player.pay(player.role()["PropData"].clone());
        });
        goToCity();
        LogCapture log;
        EXPECT_TRUE(task_data.beginTutorial(task)) << task["name"].text();
        EXPECT_TRUE(follow([&task](Vec2 target) {
            // Looks below the mask for the widget that the tap will reach. A disabled one would
            // mean that the tutorial asks for something that this player cannot do. Places without
            // a widget are accepted.
            const Widget* const control = touchableWidgetAt(*director().top(), target, plotEventFunc.getMaskUI());
            EXPECT_TRUE(!control || control->enabled()) << task["name"].text() << " points at " << control->name();
        })) << task["name"].text();
        EXPECT_FALSE(log.contains("ends at step")) << task["name"].text();
        until([] { return gNet.queuedRequests() == 0; });
        EXPECT_TRUE(player().role()["TrunkTaskFinished"].has(task["id"].toText())
            || player().role()["CurTaskInfo"]["TrunkTask"].has(task["id"].toText()))
            << task["name"].text();
    }
}

// The lesson about bonds first gives the player shards. A player who closes the game then can turn them into dust
// before the lesson comes again.
TEST_F(Plots, TheLessonAboutBondsSummonsNobodyWithoutShards)
{
    constexpr int task = 160;
    signIn();
    changeRole([](server::Player& player) {
        player.addExp(getExpByLevel(cfg("zhuxiantask", task)["limitLev"].integer()));
    });
    // Reporting the task is what makes the server hand out the shards, and the assertion below
    // makes sure that there is something to turn into dust.
    gNet.SendPack(Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", 1}, {"taskId", task}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // A clone, because the record itself shrinks while the requests in the loop are handled.
    const Value shards = player().role()["PropData"].clone();
    ASSERT_FALSE(shards.empty());
    for (const Value& item : shards.items())
        gNet.SendPack(Value::record({{"cmd", CLI_RESOLVE_SINGLE_CALL_STONE}, {"uid", item["uid"]},
            {"count", item["count"]}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    goToCity();
    LogCapture log;
    ASSERT_TRUE(task_data.beginTutorial(cfg("zhuxiantask", task)));
    EXPECT_TRUE(follow());
    EXPECT_FALSE(log.contains("ends at step"));
    EXPECT_TRUE(player().role()["TrunkTaskFinished"].has(std::to_string(task)));
}

// The button that chooses an opponent is disabled until the server has sent the possible opponents.
TEST_F(Plots, TheLessonAboutTheArenaWaitsForASlowServer)
{
    constexpr int task = 210;
    signIn();
    changeRole([](server::Player& player) { player.addExp(getExpByLevel(36)); });
    goToCity();
    ASSERT_TRUE(task_data.beginTutorial(cfg("zhuxiantask", task)));
    std::string controls; // the controls at which the lesson has pointed
    EXPECT_TRUE(follow([&](Vec2 target) {
        const Widget* const control = touchableWidgetAt(*director().top(), target, plotEventFunc.getMaskUI());
        controls += control ? control->name() + " " : "";
        // The names are joined with a space after each, so this matches only when the latest
        // control is Panel_1.
        if (!controls.ends_with("Panel_1 "))
            return;
        // Moves the server out of `gameServer` without destroying it, so its state survives,
        // unlike after a reset(). It is put back after 60 steps, and the lesson has to wait that
        // long for its answer. follow() still makes its own double tap at the same place
        // afterwards.
        auto slowServer = std::move(gameServer);
        tap(target);
        steps(60);
        gameServer = std::move(slowServer);
    }));
    // Shows that the lesson really got as far as the button that depends on the late answer, and
    // did not end before it.
    EXPECT_NE(controls.find("pipei"), std::string::npos) << controls;
}

} // namespace
