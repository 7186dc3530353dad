/*
 * Drives the client's user interface with simulated taps, keys and time steps, then checks what is
 * shown, closed, played or requested. The Screens fixture gives a test a fresh scene, and tests
 * that talk to the server call signIn() first, send through gNet and wait until its queue is
 * empty. Effects of a tap, fade or scene change appear only after enough calls of step(), steps()
 * or until(), so the number of steps is part of what is tested. CountingScreen stands in for a
 * real screen and reveals which screen received a touch or a reply. Much of the state is global,
 * such as sceneFun, gSound, BATTLE_SCENE and the platform, so tests that change it often put it
 * back at the end.
 */
#include "tests/src/temporaryscreen.h"
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/gotosw.h"
#include "common/richtext.h"
#include "common/screennames.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/globaldefine.h"
#include "init.h"
#include "scene/base/messageboxes.h"
#include "scene/base/promptbox.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/dropdown.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/listviewex.h"
#include "scene/common/notice.h"
#include "scene/common/sliderbar.h"
#include "scene/pvpscene/arena_fight_data.h"
#include "scene/union/unionsetting.h"
#include "scene/unionwar/sampleboxes.h"
#include "server/commands.h"
#include "tools/anitools.h"
#include "tools/soundfunc.h"
#include "tools/soundtools.h"

#include "base/json.h"
#include "base/log.h"
#include "engine/touch_order.h"
#include "engine/layout.h"
#include "native/device.h"
#include "rules/commands.h"

namespace {

// Fixture for tests that need a game and a current scene. The step after replace() lets the new
// scene run once before the body of a test starts.
struct Screens : GameTest {
    Screens()
    {
        setUpGame();
        director().replace(make<baseScene>());
        step();
    }
    // Presses and releases at one place without a step in between, so both events fall into the
    // same moment. Callers that want separate taps have to step between two calls. The tap goes to
    // a place and not to a node, so it hits whatever lies in front there.
    static void tap(Vec2 place)
    {
        director().sendPointer(Director::Pointer::Down, place);
        director().sendPointer(Director::Pointer::Up, place);
    }
};

// A screen that counts what reaches it. Two of them on the scene stack show whether a touch or a
// reply went to the right one, to both or to neither.
struct CountingScreen : baseScene {
    int taps = 0, replies = 0;
    explicit CountingScreen(std::string_view name)
    {
        setName(name);
        // The panel is as large as the canvas, so a tap is counted unless something in front of
        // the panel takes it.
        Panel& everything = create<Panel>(canvasSize);
        everything.onTap([this] { ++taps; });
    }
    // Counts updates during which a reply is present, not replies as such. A reply that stayed for
    // two updates would give 2, so an expected 1 also proves that it is taken away in time.
    void update(double) override { replies += gNet.pdata.missing() ? 0 : 1; }
};

TEST_F(Screens, ScreensCanOpenAndCloseDuringARequest)
{
    signIn();
    const auto below = make<CountingScreen>("below"), above = make<CountingScreen>("above");
    sceneFun.replaceScene(below);
    step();
    // The delay keeps the request open while toasts, a second screen and a box appear. Without it,
    // the reply could come before there is anything to lock.
    gameServer->simulatedFaults.delaySeconds = 2;
    gNet.SendPack(Value::record({{"cmd", CLI_SERVERTIME_UPDATE}}));
    sceneFun.toast("先说的");
    sceneFun.pushScene(above);
    steps(3);
    sceneFun.toast("后说的");
    EXPECT_TRUE(isTextShown("后说的") && !isTextShown("先说的"))
        << "only the last toast is visible, also on a screen that was created before it";
    sceneFun.showBox("好吗？", {});
    // This tap comes while the request is still waiting. It has to be swallowed although the
    // screen was pushed after the request had been sent.
    tap({640, 480});
    steps(2);
    EXPECT_EQ(above->taps, 0) << "the request must lock the new screen, too";
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // An empty queue alone does not show that a screen has handled the reply, so a few more steps
    // let update() see it.
    steps(3);
    EXPECT_EQ(above->replies, 1);
    // The covered screen must not see the reply, otherwise two screens would process the same
    // answer.
    EXPECT_EQ(below->replies, 0);
    sceneFun.popScene();
    // Waits longer than usual because a screen that has just come back ignores touches for a
    // moment. With fewer steps, the tap below could be dropped.
    steps(12);
    EXPECT_EQ(sceneFun.getCurScene(), below.get());
    tap({100, 300});
    steps(3);
    EXPECT_EQ(below->taps, 1) << "a screen that comes back must accept touches again";
    EXPECT_EQ(sceneFun.getSceneNameByIndex(sceneFun.getLastSceneIndex()), "below");
    EXPECT_FALSE(gNet.isLock());

    const auto coming = make<CountingScreen>("coming");
    // The change of screens takes longer than the wait for the reply may last: 5 against 4. The
    // reply therefore arrives while the old screen is still fading out and both screens exist.
    sceneFun.replaceScene(coming, 5);
    gNet.SendPack(Value::record({{"cmd", CLI_SERVERTIME_UPDATE}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }, 4));
    steps(3);
    EXPECT_EQ(coming->replies, 1);
    EXPECT_EQ(below->replies, 0) << "a screen that fades out must not handle the reply a second time";
}

TEST_F(Screens, ClosingBoxesTakeNoTouches)
{
    signIn();
    const auto below = make<CountingScreen>("below");
    sceneFun.replaceScene(below);
    step();
    screens::show("promptBoxBuySkillPointUI", Value::record({{"cost", 10}, {"bought", 0}}));
    steps(15);
    // Takes the place before the first tap, because the button can't be looked up once the box is
    // gone. The later taps then hit the same spot while the box closes.
    const Vec2 sure = visibleNode("Button_Sure")->centreInScreenSpace();
    // One step after each tap spreads the three taps over the closing animation, where a button
    // could otherwise be pressed a second time.
    for (int taps = 0; taps < 3; ++taps, step())
        tap(sure);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    EXPECT_EQ(requestCount(CLI_BUY_SKILLPOINTS), 1) << "the purchase must be requested only once";

    keZhuanNotEnough::open();
    steps(15);
    // Starts counting again, since the taps on the first box may have reached the screen after
    // that box had closed.
    below->taps = 0;
    // The first of these taps may start to close the box. The other two come while it is still
    // disappearing and must be swallowed as well.
    for (int taps = 0; taps < 3; ++taps, step())
        tap({100, 300});
    EXPECT_EQ(below->taps, 0) << "the second tap was meant for the box, not for the screen behind it";
    // Once the box has had time to vanish, the same place has to work again. This rules out that
    // the count stayed at 0 because the screen was locked for good.
    steps(20);
    tap({100, 300});
    step();
    EXPECT_EQ(below->taps, 1);
}

TEST_F(Screens, AListOfTenThousandRowsFillsOnlyAFew)
{
    // The view is 400 high and a row takes 90 plus a margin of 10, so at most five rows are
    // visible at once. Six row widgets are enough to show any number of entries, because a widget
    // that leaves the view is filled again for another entry.
    const auto list = make<ListView>(Size{400, 400});
    for (int row = 0; row < 6; ++row)
        list->push(make<Panel>(Size{400, 90}));
    list->setMargin(10);
    director().top()->add(list);
    listViewEx& rows = binding<listViewEx>(*list);
    std::vector<int> filled;
    // Records the entries in the order in which rows are filled. Entries count from 1, while
    // rowOf() counts from 0.
    rows.setDataChangeCallback([&](Node&, int entry) { filled.push_back(entry); });
    rows.setTotalNum(10000);
    rows.refresh();
    EXPECT_EQ(filled, (std::vector<int>{1, 2, 3, 4, 5, 6}));
    filled.clear();
    // After 250, rows 1 and 2 have left the view because they end at 90 and 190. Row 3 ends at 290
    // and is still partly visible. So exactly two widgets become free, and they take entries 7 and
    // 8.
    list->inner().shift({0, 250}); // scrolls like a finger
    steps(2);
    EXPECT_EQ(filled, (std::vector<int>{7, 8}));
    // A jump to the very end must still fill the last entry, although there are no further entries
    // after it to fill the view.
    rows.setBeginIndex(10000);
    rows.refresh();
    EXPECT_EQ(filled.back(), 10000);
    EXPECT_NE(list->rowOf(9999), nullptr);

    // Here the owner of the data gives it up. Steps after this call must not ask for entries,
    // since the callback could then read data that has been deleted.
    rows.reset();
    filled.clear();
    steps(2);
    EXPECT_TRUE(filled.empty()) << "after reset(), the entries may no longer exist";
    // Five entries leave one of the six row widgets unused, which prepares the next check.
    rows.setTotalNum(5);
    rows.refresh();
    filled.clear();
    // The list grows without refresh(). Only the spare sixth widget is filled, with entry 6;
    // entries 7 and 8 have no widget until the list scrolls. The five rows that are already shown
    // are not filled again.
    rows.setTotalNum(8);
    steps(1);
    EXPECT_EQ(filled, (std::vector<int>{6}));

    // The gap after a removed entry closes smoothly, at both ends of the list.
    for (const double percent : {0, 100}) {
        list->jumpTo(0, percent);
        steps(1);
        // The first round removes entry 2 of 8 at the start of the list. That leaves 7 entries, so
        // the second round removes the last one at the end of the list.
        const int removed = percent == 0 ? 2 : 7, total = rows.getTotalNum();
        const auto placeOf = [&](int entry) { return list->rowOf(static_cast<std::size_t>(entry - 1))->toScreen({}).y; };
        // The watched neighbour lies behind the gap in the first round and in front of it in the
        // second, because at the end of the list the rows have to move the other way to close it.
        const int near = percent == 0 ? 3 : 6;
        double last = placeOf(near), farthest = 0;
        rows.autoRemoveItem(removed);
        // The list is disabled while the gap closes. This also serves as the sign for the loop
        // below: once it is enabled again, the removal is complete.
        EXPECT_FALSE(list->enabled());
        ASSERT_TRUE(until([&] {
            // After the removal, the entries behind the gap move up by one number. In the first
            // round, entry 3 is then called 2. In the second round, entry 6 lies before removed
            // entry 7 and keeps its number. Following the old number would compare two different
            // rows and look like a jump.
            const double now = placeOf(near - (list->enabled() && near > removed));
            farthest = std::max(farthest, std::abs(now - last));
            last = now;
            return list->enabled();
        }, 10));
        EXPECT_EQ(rows.getTotalNum(), total - 1);
        // Rows are 100 apart, so closing the gap at once would give a difference of about 100.
        // More than 5 proves that the row moved at all, and less than 25 that it moved in small
        // parts.
        EXPECT_GT(farthest, 5);
        EXPECT_LT(farthest, 25) << "the rows must not jump";
    }
}

TEST_F(Screens, PagesCanShowMoreEntriesThanThereArePages)
{
    const auto view = make<PageView>(Size{300, 200});
    for (int page = 0; page < 3; ++page)
        view->push(make<Panel>(Size{300, 200}));
    director().top()->add(view);
    pageViewEx& pages = binding<pageViewEx>(*view);
    // Remembers for each page widget the entry it was last filled with, because three widgets take
    // turns in showing six entries.
    std::map<const Node*, int> shownEntries;
    pages.setDataChangeCallback([&](Node& page, int entry) { shownEntries[&page] = entry; });
    pages.setTotalNum(6);
    pages.refresh();
    // Returns the entry that the object regards as current together with the entry that the
    // visible page was filled with. Both have to agree, otherwise the player would see another
    // entry than the one in use.
    const auto turn = [&](int by) {
        pages.turn(by);
        steps(20);
        return std::pair{pages.current(), shownEntries[view->pages()[view->current()].get()]};
    };
    for (int entry = 2; entry <= 6; ++entry)
        EXPECT_EQ(turn(1), std::pair(entry, entry));
    // Turning beyond the last entry changes nothing: it neither wraps to entry 1 nor leaves an
    // empty page.
    EXPECT_EQ(turn(1), std::pair(6, 6));
    // If the list opens at an entry in the middle, the player can turn the pages in both directions. Two quick turns
    // move by two entries.
    pages.setBeginIndex(3);
    pages.refresh();
    // Shows the first page widget while entry 3 is current. The position of the widget must not
    // decide the entry, and turning back from the first widget must still work.
    view->showPage(0, 0);
    EXPECT_EQ(turn(-1), std::pair(2, 2));
    // No steps follow this turn, so the next one begins while the page is still moving. From entry
    // 2, both together have to end at 4.
    pages.turn(1);
    EXPECT_EQ(turn(1), std::pair(4, 4));
    EXPECT_EQ(turn(1), std::pair(5, 5));
    EXPECT_EQ(turn(1), std::pair(6, 6));
    // Goes back from entry 6 to 1, which crosses the three widgets more than once and fills them
    // in the opposite order.
    for (int entry = 5; entry >= 1; --entry)
        EXPECT_EQ(turn(-1), std::pair(entry, entry));
}

TEST_F(Screens, BoxesCloseWithTheirOwnButtons)
{
    // One button of one kind of box. If "where" is not empty, the button is searched inside the
    // child of that name, otherwise in the whole box.
    struct Case {
        Ref<PromptBox> (*make)(std::string_view);
        const char *pressed, *where;
        bool closes;
    };
    // Where "closes" is false, the box stays open after the press. For "Button_Sure" and "ok",
    // this means that the callback has run, but that removing the box is left to the caller.
    const Case cases[] = {{promptBoxS1, "Button_Sure", "Image_Bg", false}, {promptBoxS1, "Panel_Mask", "", true},
        {promptBoxSC, "ok", "Image_Bg", false}, {promptBoxSC, "cancel", "Image_Bg", true},
        {promptBoxSC, "Panel_Mask", "", false}, {promptBoxSC1, "Button_Close", "Image_Bg", false},
        {sure_and_cancel_box, "Button_Sure", "Image_Bg", true}, {sure_and_cancel_box, "Panel_Mask", "", true}};
    for (const Case& testCase : cases) {
        // This reference keeps the box alive after it has closed, so that its parent and its
        // button can still be examined.
        const Ref<PromptBox> box = testCase.make("文字");
        int called = 0;
        box->setSureCallback([&] { ++called; });
        director().top()->add(box);
        box->setVisible(true);
        Widget& pressed = box->getChildByName<Widget>(testCase.pressed,
            *testCase.where ? &box->getChildByName(testCase.where) : nullptr);
        // Some boxes may already close when the finger goes down. The end of the touch is then not
        // sent, since the button is no longer on the screen.
        pressed.touch(TouchPhase::Began);
        if (box->parent())
            pressed.touch(TouchPhase::Ended);
        EXPECT_EQ(box->parent() == nullptr, testCase.closes) << testCase.pressed;
        const std::string_view button = testCase.pressed;
        // Matches "Button_Sure" by its ending and the plain "ok". Such a button has to call the
        // callback exactly once, and the others not at all, because the bool is compared as 1 or
        // 0.
        const bool confirms = button.find("ure") != button.npos || button == "ok";
        EXPECT_EQ(called, confirms) << testCase.pressed;
        // Takes away the boxes that stayed open, so that they don't cover the box of the next
        // case.
        box->remove();
    }
}

TEST_F(Screens, BoxesThatNothingOpensCanBeClosed)
{
    Node* const scene = director().top();
    // The list holds references to the boxes, so parent() can still be asked after a box has
    // closed itself.
    for (const Ref<baseUI>& box : {Ref<baseUI>(make<union_battle_cur_zhankuang>(scene)),
             Ref<baseUI>(make<union_battle_pre_zhankuang_info>(scene)), Ref<baseUI>(make<now_mvp>(scene)),
             Ref<baseUI>(make<unionSetting>(scene)), Ref<baseUI>(make<Arena_fight_data>(scene))}) {
        scene->add(box).showScaleEffect();
        // The opening effect has to end first. A tap during it might be ignored, and the test
        // would then blame the close button.
        steps(20);
        ASSERT_TRUE(box->closeButton());
        box->closeButton()->tap();
        steps(20);
        EXPECT_FALSE(box->parent());
    }
}

TEST_F(Screens, EnterConfirmsOnlyTheFrontBox)
{
    std::string confirmed;
    // The second box is added later and therefore lies in front. The spaces in the names keep the
    // order readable when both names are joined.
    for (const std::string name : {"back ", "front "}) {
        const Ref<PromptBox> box = sure_and_cancel_box("文字");
        box->setSureCallback([&confirmed, name] { confirmed += name; });
        sceneFun.getCurScene()->add(box);
        box->setVisible(true);
    }
    // The first Enter reaches only the front box, the second one the box behind it. The third
    // finds no box to confirm, so the text stays the same.
    for (const char* expected : {"front ", "front back ", "front back "}) {
        director().sendKey(Key::Enter, true);
        director().sendKey(Key::Enter, false);
        steps(2);
        EXPECT_EQ(confirmed, expected);
    }
}

TEST_F(Screens, PanelsFillTheVisiblePartOfEveryScreen)
{
    struct Case {
        Size frame;
        double height, y;
    };
    // The expected numbers fit a canvas of 1280 by 960. A frame of 2000 by 1000 shows 1280 / 2 =
    // 640 of the height, which leaves (960 - 640) / 2 = 160 below the panel. A frame of 1024 by
    // 768 would show all 960, but the panel stays at 720 and begins at 120.
    for (const auto& [frame, height, y] :
        {Case{{1280, 720}, 720, 120}, {{2000, 1000}, 640, 160}, {{1024, 768}, 720, 120}}) {
        screen::setFrameSize(frame);
        const auto panel = make<baseUI>(Ref<Widget>(make<Panel>()));
        EXPECT_NEAR(panel->rootLayout()->height(), height, 0.01);
        EXPECT_NEAR(panel->y(), y, 0.01);
        // A new panel starts hidden, so whoever creates one has to show it.
        EXPECT_FALSE(panel->visible());
    }
}

TEST_F(Screens, ShakingMovesTheSceneButNotItsBlinds)
{
    const auto scene = make<baseScene>();
    director().replace(scene);
    step();
    // The blinds are children of the scene and would move with it. Their places on the screen are
    // stored before the shaking, so that each step can be compared with them.
    std::vector<std::pair<Node*, Vec2>> blinds;
    for (const Ref<Node>& part : scene->children())
        if (part->z() == LOCAL_ZORER_BLINDS)
            blinds.emplace_back(part.get(), part->centreInScreenSpace());
    // Without this check, the loop below would also pass if no blinds were found.
    ASSERT_EQ(blinds.size(), 2u);
    SHAKEING("shake1", *scene);
    double maxShift = 0;
    for (int left = 30; left > 0; --left) {
        step();
        // Keeps the largest shift of any step, because the scene swings back and may stand at its
        // old place when the loop ends. A value above 10 proves that the blinds were tested
        // against a real movement.
        maxShift = std::max(maxShift, scene->position().length());
        for (const auto& [blind, place] : blinds)
            EXPECT_LT((blind->centreInScreenSpace() - place).length(), 0.01);
    }
    EXPECT_GT(maxShift, 10);
}

// A misspelt field or style is only reported in the log, so this test reads the log.
TEST_F(Screens, LayoutsHaveNoFaults)
{
    files::setSupplier(nullptr); // pictures are not needed here
    // Has to exist before the first layout is loaded, because it collects the lines that are
    // logged from here on.
    LogCapture log;
    int count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(shippedFolder() + "res/layout"))
        if (file.path().extension() == ".json" && file.path().filename() != "theme.json"
           ) {
            // The loader is given the path relative to the layout folder. generic_string() writes
            // it with forward slashes on Windows, too.
            loadLayout(file.path().lexically_relative(shippedFolder() + "res/layout").generic_string());
            ++count;
        }
    // If the folder were missing files or looked up at a wrong place, no line would be logged and
    // the test would pass without having tested anything.
    EXPECT_GT(count, 50);
    for (const std::string& line : log.lines())
        EXPECT_EQ(line.find("layout/"), line.npos) << line;
    // Drops what was cached while there was no supplier before the usual resources return.
    // Otherwise, later tests could get entries without a picture.
    pictures().clearCache();
    useShippedResources();
}

TEST_F(Screens, LinksToClosedOrMissingScreensDoNothing)
{
    signIn();
    LogCapture log;
    // A link that fails must leave no trace: the same number of scenes, no event that fires later
    // and no source that a later screen would return to.
    const std::size_t depth = director().depth();
    EXPECT_FALSE(gotodragonTower());
    EXPECT_FALSE(screens::push("nowhere"));
    EXPECT_FALSE(gotoPveDungeonById(99999));
    steps(2);
    EXPECT_EQ(director().depth(), depth);
    EXPECT_EQ(gTime.pendingEvents(), 0u);
    EXPECT_EQ(sceneFun.getFromType(), 0);
}

TEST_F(Screens, ASourceOpensItsStageIfThePlayerMayGoThere)
{
    // Replaces the real stage screen and stores the event it receives as one text, the name
    // followed by the data. This way, one comparison checks both.
    struct Stage : baseScene {
        Stage() { setName("mission_info_scene"); }
        void dispatchEvent(std::string_view name, const Value& data) override
        {
            received = std::string(name) + data.toText();
        }
        std::string received;
    };
    signIn();
    // The screen is registered through a local object, so it has to stay in scope for as long as
    // links are followed.
    const TemporaryScreen known("mission_info_scene", screens::MakeScene([](const Value&) { return make<Stage>(); }));
    // Returns null if the link did not lead to a stage, because the cast fails for the scene that
    // is then still on top.
    const auto stageAfter = [this](int source) {
        gotoSWWithPathId(source);
        steps(3);
        return dynamic_cast<Stage*>(director().top());
    };
    constexpr int firstStage = 1, heroesStage = 2, fromSource = 2;
    EXPECT_EQ(stageAfter(heroesStage), nullptr);
    EXPECT_TRUE(isTextShown("该地下城还没有解锁！"));
    // The source is set only when the stage really opens. If it were set after a refusal, the next
    // screen would believe that the player came from there.
    EXPECT_EQ(sceneFun.getFromType(), 0);
    const Stage* stage = stageAfter(firstStage);
    ASSERT_NE(stage, nullptr);
    EXPECT_EQ(stage->received, "openMissionUI" + cfg("path", firstStage)["get_id"].toText());
    EXPECT_EQ(sceneFun.getFromType(), fromSource);
}

TEST_F(Screens, TwoFilesCannotRegisterTheSameName)
{
    // The name and the command are already registered when the tests run. A second registration
    // throws instead of silently replacing the first, which would make the result depend on the
    // order in which files are initialised.
    EXPECT_THROW(screens::addPanel("bagScene", [](const Value&) { return make<Node>(); }), std::logic_error);
    EXPECT_THROW(onReceive(CLI_AUTH, [](const Value&) {}), std::logic_error);
}

TEST_F(Screens, EqualSoundsAtOneMomentArePlayedOnce)
{
    int started = 0;
    // Counts only this sound, so other sounds that start during the test don't matter.
    sound::onPlay([&](std::string_view file, double) { started += file.ends_with("/hurt.ogg"); });
    const auto first = gSound.playBattleEffect("hurt");
    // The caller gets the handle of the sound that is already playing, so stopping it works as if
    // it had been started anew.
    EXPECT_EQ(gSound.playBattleEffect("hurt"), first);
    // If the same sound is played twice at the same moment, the second one is not started. A looping sound is always
    // started, because its caller must be able to stop it separately.
    gSound.stop(gSound.playBattleEffect("hurt", true));
    // Two starts for three calls: the first one and the looping one.
    EXPECT_EQ(started, 2);
    // Time has moved on, so an equal sound no longer falls into the same moment and starts again.
    steps(3);
    gSound.playBattleEffect("hurt");
    EXPECT_EQ(started, 3);
    // Removes the callback, which refers to a local variable that ends with this test.
    sound::onPlay({});
}

TEST_F(Screens, MusicOfAScreenContinuesAndThatOfAFightStartsAgain)
{
    std::vector<double> startSeconds;
    sound::onPlay([&](std::string_view, double seconds) { startSeconds.push_back(std::round(seconds)); });
    const auto screen = [&](const char* track) { gSound.playBgMusicByDirectStatus(track, true, false), steps(60); };
    const auto fight = [&](const char* track) { gSound.playBgMusicDirect(track), steps(60); };
    screen("town"), fight("fight"), screen("town"), fight("fight"), screen("town");
    // Each track plays for 60 steps, about two seconds. The town's music therefore goes on at 2
    // and then at 4, while the fight's music begins at 0 both times.
    EXPECT_EQ(startSeconds, (std::vector<double>{0, 0, 2, 0, 4}));
    // The volume has returned to its full background level of about 0.3, so the many changes have
    // not left a fade unfinished.
    EXPECT_EQ(std::round(gSound.musicVolume() * 10), 3);
    sound::onPlay({});
    gSound.stopBgMusic();
}

TEST_F(Screens, ARareHerosMusicEndsOnlyTheOneBefore)
{
    // Starts the animation and returns its sound. The same sound is not started twice at one moment. Therefore,
    // playAniEffect() does not start another sound here, but returns the one that effectPlay() has started.
    const auto start = [](const char* animation, int row) {
        effectPlay(animation);
        return gSound.playAniEffect(cfg("uieffect", row)["res"].text());
    };
    // Loads the animations first. Otherwise, they would start later than their sounds.
    for (const char* animation : {"ui_0180_1_1", "ui_0315_1_9", "ui_0315_1_4"})
        effectPlay(animation);
    // Ends the sounds of the first loading. If they went on, the calls below could return their
    // handles instead of starting new sounds.
    sound::stopAll();
    const sound::Handle cards = start("ui_0180_1_1", 9), tune = start("ui_0315_1_9", 6);
    steps(5);
    const sound::Handle next = start("ui_0315_1_4", 6);
    // Starts the sound of the cards a second time. Neither this nor the new tune may end the first
    // one, because only tunes of this kind replace each other.
    start("ui_0180_1_1", 9);
    EXPECT_FALSE(sound::playing(tune));
    EXPECT_TRUE(sound::playing(next) && sound::playing(cards));
    sound::stopAll();
}

TEST_F(Screens, MusicFadesFromOneTrackToTheNext)
{
    gSound.playBgMusicDirect("a");
    // Track names are given without an ending or with another one, and both lead to the .ogg file.
    EXPECT_EQ(gSound.currentTrack(), "a.ogg");
    gSound.playBgMusic("b.mp3");
    steps(12);
    gSound.playBgMusic("a"); // before the first track has faded out
    EXPECT_EQ(gSound.currentTrack(), "a.ogg");
    steps(12);
    // The first track returns from its unfinished fade and is nearly at its full 0.3 again. Twelve
    // steps are enough because it does not have to start from silence.
    EXPECT_GT(gSound.musicVolume(), 0.25);
    gSound.playBgMusic("b");
    std::vector<double> volumes;
    // Takes a sample after every nine steps, 63 in all, because the volume at the end alone would
    // not show how the tracks were exchanged.
    for (int part = 0; part < 7; ++part) {
        steps(9);
        clock.advance(0);
        volumes.push_back(std::round(gSound.musicVolume() * 10));
    }
    EXPECT_EQ(gSound.currentTrack(), "b.ogg");
    EXPECT_EQ(volumes.back(), 3);
    // One sample near 0 and a last one at 3 show that the old track becomes silent before the new
    // one rises.
    EXPECT_EQ(*std::min_element(volumes.begin(), volumes.end()), 0);
    gSound.fadeOutMusic(3);
    steps(12);
    gSound.playBgMusic("b");
    steps(60);
    EXPECT_EQ(std::round(gSound.musicVolume() * 10), 3) << "the track was requested again before it had faded out";
    gSound.playBgMusic("d");
    steps(12);
    // Pausing in the middle of the exchange must not lose the waiting track or leave the volume
    // low.
    gSound.pause(); // the app goes to the background while one track replaces the other
    gSound.resume();
    steps(60);
    EXPECT_EQ(gSound.currentTrack(), "d.ogg");
    EXPECT_EQ(std::round(gSound.musicVolume() * 10), 3);
    gLocal.setSystemConfigParam("config_music_bg", false);
    gSound.switchMusic(false);
    // Music is off, so nothing plays, but the request is remembered. Switching the music on then
    // starts this track and not the one that played before.
    gSound.playBgMusic("c");
    EXPECT_EQ(gSound.currentTrack(), "");
    gLocal.setSystemConfigParam("config_music_bg", true);
    gSound.switchMusic(true);
    EXPECT_EQ(gSound.currentTrack(), "c.ogg") << "the track that was requested last";
    gSound.stopBgMusic();
}

TEST_F(Screens, ADoubleClickOrASwipeDoesNotCloseABox)
{
    const auto below = make<CountingScreen>("below"), above = make<CountingScreen>("above");
    sceneFun.replaceScene(below);
    step();
    sceneFun.pushScene(above);
    // The new screen has to be ready for touches, otherwise the first click would not count as
    // part of a double click.
    steps(12);
    tap({60, 200});
    step();
    // A weak reference does not keep the box alive, so the test can see that the box is gone after
    // it has closed.
    const Weak<Node> box(screens::show("unionDesc"));
    const auto open = [&] { return box && box->running(); };
    step();
    tap({60, 200}); // the second click of a double click must not close the box
    steps(12);
    EXPECT_TRUE(open());
    // The finger moves by 100 between pressing and releasing, so this is a swipe and not a tap
    // outside the box.
    director().sendPointer(Director::Pointer::Down, {60, 200});
    director().sendPointer(Director::Pointer::Move, {160, 200});
    director().sendPointer(Director::Pointer::Up, {160, 200});
    steps(2);
    EXPECT_TRUE(open());
    // A single, still tap at the same place closes the box. This shows that the earlier taps were
    // ignored on purpose and not because the place was wrong.
    tap({60, 200});
    steps(2);
    EXPECT_FALSE(open());
    sceneFun.popScene();
    // The first round taps one step after the screen has come back and expects 0. Its twelve steps
    // then use up the moment in which touches are ignored, so the tap of the second round counts.
    for (const int taps : {0, 1}) { // the first tap is ignored: it was meant for the closed screen
        step();
        tap({60, 200});
        steps(12);
        EXPECT_EQ(below->taps, taps);
    }
}

// The Escape key must only press buttons that a finger could reach.
TEST_F(Screens, EscapeDoesNotPressButtonsBehindAPanel)
{
    signIn();
    int backTaps = 0, covered = 0;
    for (const std::string& name : screens::panelNames()) {
        const auto screen = make<CountingScreen>("screen");
        // This button lies on the screen below each panel. Whether a panel covers it depends on
        // the panel's size and mask, and this decides what Escape may do.
        Panel& back = screen->create<Panel>(Size{80, 60});
        back.setName("Button_back");
        back.setPosition(1190, 770);
        back.onTap([&backTaps] { ++backTaps; });
        // Removes the screen of the round before, together with its panel. Otherwise, the stack
        // would grow with each panel, and old panels could answer the key.
        sceneFun.popToSceneStackLevel(1);
        sceneFun.pushScene(screen);
        step();
        try {
            screens::show(name);
        } catch (const std::exception&) { // this panel can't be shown without data
            continue;
        }
        // A panel may send a request when it opens, and Escape waits for replies. Pressing it
        // earlier would prove nothing.
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; })) << name;
        steps(15);
        const auto nodes = visibleNodesFrontToBack(*director().top());
        // Looks from front to back for the first node that stops a touch at the button's centre.
        // If it is the button itself, a finger could reach it.
        const auto coversBack = [&](const Node* node) { return node->blocksTouchAt(back.centreInScreenSpace()); };
        const bool isReachable = *std::ranges::find_if(nodes, coversBack) == &back;
        covered += !isReachable;
        backTaps = 0;
        director().sendKey(Key::Escape, true);
        director().sendKey(Key::Escape, false);
        steps(3);
        // A covered button must not be pressed. One that can be reached is pressed at most once;
        // zero is also allowed, because the panel may use the key for itself.
        EXPECT_LE(backTaps, int(isReachable)) << name;
    }
    // Makes sure that enough panels really covered the button, since the check above says little
    // for the others.
    EXPECT_GT(covered, 30);
}

TEST_F(Screens, EscapeLeadsFromTheCityToTheLogin)
{
    signIn();
    // The name makes this screen count as the city, where Escape asks about returning to the login
    // instead of closing a screen.
    const auto city = make<CountingScreen>("mainScene"), above = make<CountingScreen>("above");
    sceneFun.replaceScene(city);
    step();
    sceneFun.pushScene(above);
    step();
    sceneFun.setUnionData(Value::record({{"id", 5}}));
    const auto escape = [this] {
        director().sendKey(Key::Escape, true);
        director().sendKey(Key::Escape, false);
        steps(12); // a screen that becomes visible again ignores touches for a moment
    };
    // While this request is open, Escape must not close a screen, because the reply might belong
    // to it.
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    escape();
    EXPECT_EQ(director().top(), above.get()) << "the key must wait for the reply";
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    escape();
    EXPECT_EQ(director().top(), city.get());
    EXPECT_TRUE(gNet.IsConnect() && !gNet.isLock());
    EXPECT_EQ(sceneFun.getUnionData()["id"].integer(), 5) << "the role's data must stay";
    // The mail, the timed event and the callback below belong to the role that is signed in.
    // Returning to the login has to clear them, or the next role would inherit them.
    gMailList.push(1);
    gTime.registerEvent("left for the next", "nowhere");
    sceneFun.setNewSceneCallback([] { ADD_FAILURE() << "this function was meant for a screen of the last role"; });
    Panel &box = city->create<Panel>(canvasSize), &closeButton = box.create<Panel>(Size{10, 10});
    closeButton.setName("Button_close");
    closeButton.onTap([&box] { box.remove(); });
    escape();
    EXPECT_EQ(director().top(), city.get()) << "the box in front must close first";
    const Ref<PromptBox> news = suer_cancel_box("已进入下个阶段，请点击确定刷新当前界面！");
    bool read = false;
    news->changeBtn(true);
    news->noClose();
    // Takes the plain pointer instead of the reference. A box that held a reference to itself
    // through its own callback would never be freed.
    news->setSureCallback([&, box = news.get()] {
        read = true;
        box->remove();
    });
    city->add(news).setVisible(true);
    escape();
    EXPECT_TRUE(read) << "the key must press the box's only button";
    // Held weakly, so that the end of the reward can be noticed even if closing it destroys the
    // object.
    const Weak<Node> reward(&NewGetPropsUI::open(Value::list({Value::record({{"id", 48}, {"count", 5}})})));
    steps(30);
    escape();
    EXPECT_TRUE(until([&] { return !reward || !reward->running(); }, 3))
        << "the key must close a reward, although it has only a confirm button";
    // Nothing lies in front of the city any more, so only now does the key lead to the question.
    escape();
    EXPECT_TRUE(isTextShown("您确定要返回登录界面吗？"));
    // Confirms the question through the panel in front, which also shows that the question is the
    // frontmost box.
    dynamic_cast<PromptBox&>(*sceneFun.frontPanel()).pressSure();
    ASSERT_TRUE(until([] { return director().top()->name() == "loginScene"; }));
    EXPECT_TRUE(gMailList.empty() && sceneFun.getUnionData().missing());
    EXPECT_EQ(gTime.pendingEvents(), 0U);

    // On this platform, Escape in the city asks whether to leave the game, not whether to return
    // to the login.
    native::setPlatform("android");
    director().replace(make<CountingScreen>("mainScene"));
    steps(2);
    escape();
    EXPECT_TRUE(isTextShown("您确定要退出游戏吗"));
    escape();
    EXPECT_FALSE(isTextShown("您确定要退出游戏吗"));
    // Opens the question for a second time and leaves it unanswered while another scene covers the
    // city.
    escape();
    sceneFun.pushScene(make<CountingScreen>("a fight that has begun"));
    steps(2);
    sceneFun.popScene();
    steps(2);
    EXPECT_FALSE(isTextShown("您确定要退出游戏吗")) << "the question must not come back after a fight";
    // The platform is global, so later tests would behave as on a phone without this line.
    native::setPlatform("windows");
}

TEST_F(Screens, NewsContinueDuringEveryChangeOfScene)
{
    gFun.scene = &sceneFun;
    gGuangBoList = readJson(R"([{"type": 1, "mess": "一"}, {"type": 1, "mess": "二"}])").value;
    // Makes a condition for until(), which asks it again while time passes, since a line of news
    // appears only after a while.
    const auto isShown = [](const char* text) { return [text] { return isTextShown(text); }; };
    ASSERT_TRUE(until(isShown("一"), 5));
    for (int change = 0; change < 3; ++change) {
        steps(60);
        // The middle round pushes a scene and the two others replace the current one, so both ways
        // of changing are tested while the news are running.
        if (change == 1)
            sceneFun.pushScene(make<baseScene>());
        else
            sceneFun.replaceScene(make<baseScene>());
    }
    EXPECT_TRUE(until(isShown("二"), 10));

    const auto fight = make<baseScene>();
    // Marks the scene as the current fight. This is a plain pointer, so it has to be reset before
    // the scene is released at the end of the test.
    BATTLE_SCENE = fight.get();
    sceneFun.pushScene(fight);
    step();
    gGuangBoList.push(readJson(R"({"type": 1, "mess": "三"})").value);
    EXPECT_TRUE(until(isShown("三"), 20)) << "news must also be shown in a fight";
    sceneFun.popScene();
    BATTLE_SCENE = nullptr;
    gGuangBoList = Value::list();
}

TEST_F(Screens, TextsOfABoxAppearOneAfterTheOther)
{
    const auto text = richText::create(24, {}, {600, 150});
    director().top()->add(text);
    int ended = 0;
    text->showOneByOne(0.05, [&] { ++ended; });
    steps(5);
    EXPECT_EQ(ended, 0) << "there is no text yet";
    // One keyword is the beginning of the other, so the longer one has to be recognised although
    // the shorter one also fits.
    text->setStringWithKeyword("造成@点火焰伤害", {{"火焰", {}}, {"火焰伤害", {255, 120, 0}}});
    // The placeholder is replaced after the keywords have been marked, and the text around it must
    // stay complete.
    text->replace("@", "12");
    EXPECT_EQ(text->text(), "造成12点火焰伤害");
    // The finished text has nine characters. The checks after 17 and 19 steps enclose 18, which is
    // two steps for each character.
    steps(17);
    EXPECT_EQ(ended, 0);
    steps(2);
    EXPECT_EQ(ended, 1);
    text->setStringWithKeyword("然后");
    // Asking has a side effect: if the text is still appearing, the call shows all of it, runs the
    // end callback and returns false. Only the next call returns true, so a caller must not ask
    // twice for one tap.
    EXPECT_FALSE(text->isFinish()) << "the first tap completes the text";
    EXPECT_TRUE(text->isFinish());
    EXPECT_EQ(ended, 2);
}

TEST_F(Screens, ADropDownListTakesTheChosenOption)
{
    Drop_down_list& list = createWidget<Drop_down_list>(*director().top());
    for (const char* title : {"全部", "战士", "法师"}) {
        const Ref<Widget> item = widgetLayout("ui_common/n_drop_down_item");
        child<Label>(child(*item, "Panel_item"), "Text_title").setText(title);
        list.setItem(item);
    }
    const auto tapItem = [](Widget& item) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended})
            child<Widget>(item, "Panel_item").touch(phase);
    };
    list.setSelect(true);
    steps(10);
    const double first = list.getItemById(1)->y(), second = list.getItemById(2)->y();
    // The options lie directly below each other, one item's height apart. The first has the larger
    // y, because y grows upwards.
    EXPECT_NEAR(first - second, child(*list.getItemById(2), "Panel_item").height(), 0.1);
    tapItem(*list.getItemById(2));
    steps(2);
    // The list is still closing after two steps. The option chosen first has to win, and ids count
    // from 0, so id 2 is the third title.
    tapItem(*list.getItemById(1)); // the second tap of a double tap hits another option, while the list closes
    steps(10);
    EXPECT_FALSE(list.getItemById(2)->visible() || list.isShow());
    EXPECT_TRUE(isTextShown("法师"));
}

TEST(Notices, UrgentNoticesComeFirst)
{
    const Value list = readJson(R"([{"type": 1}, {"type": 102}, {"type": 108}, {"type": 999}])").value;
    std::vector<std::int64_t> order;
    // Takes the entry that should come next and removes it after it has been noted, until next()
    // returns a negative number for the empty list. The result is the full order of display.
    for (int place; (place = noticeModule::next(list)) >= 0; list.removeAt(static_cast<std::size_t>(place)))
        order.push_back(list[place]["type"].integer());
    EXPECT_EQ(order, (std::vector<std::int64_t>{999, 108, 1, 102}));
    std::string text;
    // The news come back as separate segments, so their texts are joined to compare the whole
    // sentence.
    for (const auto& segment : noticeModule::AnalyGuangBo(
             readJson(R"({"type": 115, "name": "晨", "ZhuJue": 1, "NewQualityLv": 3, "NewStage": 3})").value))
        text += segment.text;
    EXPECT_EQ(text, "恭喜玩家晨进阶成蓝色+2");
}

TEST(Notices, NewsOfManyHoursAreNotShownOneAfterAnother)
{
    const Value list = readJson(R"([{"type": 999}])").value;
    for (int line = 1; line <= 60; ++line)
        list.push(Value::record({{"type", 1}, {"mess", line}}));
    // Shortens the list in place. Of 61 entries at most 10 may remain, and they are not simply the
    // last ones, because the urgent notice at the front has to survive.
    noticeModule::removeOutdated(list);
    EXPECT_LE(list.size(), 10u);
    EXPECT_EQ(list[0]["type"], 999) << "urgent notices stay";
    EXPECT_EQ(list[list.size() - 1]["mess"], 60) << "the newest lines stay";
}

TEST(Scrollbar, TheBlockFollowsTheContent)
{
    const auto block = [](double view, double content, double scrolled) {
        const auto [length, begin] = sliderBar::blockOf(view, content, scrolled);
        return std::pair{length, begin};
    };
    // Both results are fractions of the bar: 100 of 400 gives a block of 0.25, and scrolling by
    // 300 puts its beginning at 300 / 400 = 0.75, so that it ends exactly at 1.
    EXPECT_EQ(block(100, 400, 0), std::pair(0.25, 0.0));
    EXPECT_EQ(block(100, 400, 300), std::pair(0.25, 0.75));
    // The content can scroll by 300 at most, so 100 are beyond the end and count as extra content.
    // The block shrinks to 100 / 500 = 0.2 and begins at 400 / 500 = 0.8, which keeps it inside
    // the bar.
    EXPECT_EQ(block(100, 400, 400), std::pair(0.2, 0.8)) << "the content is pulled beyond its end";
    EXPECT_EQ(block(100, 60, 0), std::pair(1.0, 0.0));
}

TEST(Scrollbar, TheBarIsVisibleOnlyIfThereIsSomethingToScroll)
{
    const auto scene = make<Scene>();
    const auto list = make<ListView>(Size{100, 100});
    const auto bar = make<sliderBarUI>("theme/bar.png", "theme/bar.png", Size{6, 100});
    scene->add(list);
    scene->add(bar);
    director().replace(scene);
    // One row of 50 fits into the view of 100, so the bar stays invisible. Four rows need 200 and
    // make it appear.
    for (const int rows : {1, 4}) {
        while (static_cast<int>(list->items().size()) < rows) {
            const auto row = make<Widget>();
            row->setSize({100, 50});
            list->push(row);
        }
        bar->upDateSliderBar(*list);
        director().step();
        director().step();
        EXPECT_EQ(bar->children()[0]->opacity(), rows == 1 ? 0 : 255);
    }
    // Half of the content is visible (100 of 200), so the block takes half of the bar's 100.
    EXPECT_NEAR(child(*bar->children()[0], "ImageBlock").height(), 50, 1);
    // This test has no fixture that sets up a scene, so it also removes its own.
    director().clear();
}

TEST(AttributeLines, ChangesAreFormattedForPlayers)
{
    // Plain values lose their fraction instead of being rounded: 12.7 becomes 12. Attribute 11 is
    // a share, so it is multiplied by 100 and keeps one decimal.
    EXPECT_EQ(attributeChange(1, 12.7), "+12");
    EXPECT_EQ(attributeChange(11, 0.015), "+1.5%");
    EXPECT_EQ(attributeChange(11, -0.02), "-2.0%");
}

} // namespace
