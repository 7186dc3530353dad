#include "engine/director.h"
#include "engine/scroll.h"

#include "base/log.h"
#include "base/utf8.h"
#include "engine/tapguard.h"
#include "engine/touch_order.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

class WidgetTest : public testing::Test {
protected:
    WidgetTest()
    {
        director().replace(scene);
        director().step();
    }
    ~WidgetTest() override { director().clear(); }

    void steps(int count)
    {
        while (count-- > 0)
            director().step();
    }
    void press(Vec2 at) { send(Director::Pointer::Down, at); }
    void move(Vec2 to) { send(Director::Pointer::Move, to); }
    void lift(Vec2 at) { send(Director::Pointer::Up, at); }
    void tap(Vec2 at)
    {
        press(at);
        lift(at);
    }
    // Presses at `from` and moves the finger to `to` in ten steps, without lifting it.
    void drag(Vec2 from, Vec2 to)
    {
        press(from);
        for (int part = 1; part <= 10; ++part)
            move(from + (to - from) * (part / 10.0));
    }
    ListView& list(int rows)
    {
        ListView& view = scene->create<ListView>(Size{200, 300});
        view.setPosition(100, 100);
        view.setItemTemplate(make<Panel>(Size{200, 50}));
        for (int row = 0; row < rows; ++row)
            view.pushNewItem().setName(std::to_string(row));
        return view;
    }
    Widget::Handler note(std::string name)
    {
        return [this, name](Widget&, TouchPhase phase) {
            if (phase != TouchPhase::Moved)
                events += name + "+.~"[phase == TouchPhase::Began ? 0 : phase == TouchPhase::Ended ? 1 : 2];
        };
    }

    Ref<Scene> scene = make<Scene>();
    std::string events;

private:
    void send(Director::Pointer phase, Vec2 at)
    {
        director().sendPointer(phase, at);
        director().step();
    }
};

} // namespace

TEST_F(WidgetTest, DisabledWidgetsStillBlockTouches)
{
    const auto add = [this](const char* name) -> Panel& {
        Panel& panel = scene->create<Panel>(Size{100, 100});
        panel.setPosition(100, 100);
        panel.setName(name);
        panel.onTouch(note(name));
        return panel;
    };
    add("behind");
    Panel& cover = add("cover");
    cover.setEnabled(false);
    tap({150, 150});
    EXPECT_EQ(events, "");
    EXPECT_EQ(touchableWidgetAt(*scene, {150, 150}), &cover);
}

TEST_F(WidgetTest, ButtonsDistinguishReleaseFromCancel)
{
    Panel& panel = scene->create<Panel>(Size{400, 400});
    panel.onTouch(note("p"));
    Button& button = panel.create<Button>();
    button.setSize(100, 50);
    button.setPosition(200, 200);
    button.onTouch(note("b"));
    tap({200, 200});
    press({200, 200});
    lift({300, 300});
    EXPECT_EQ(events, "b+b.b+b~");
    events.clear();
    button.setBright(false); // looks disabled, but still reacts
    tap({200, 200});
    button.setEnabled(false); // a disabled button blocks touches, also when it gets a new handler
    button.onTouch(note("b"));
    tap({200, 200});
    button.setEnabled(true);
    press({200, 200});
    button.setEnabled(false); // disabled while the finger is on it
    lift({200, 200});
    button.setEnabled(true);
    button.setSwallows(false);
    tap({200, 200});
    EXPECT_EQ(events, "b+b.b+b~b+p+b.p.");
    button.setZoom(-0.5); // the button shrinks while it is pressed, but still reacts on its full size
    tap({152, 200});
    EXPECT_EQ(events, "b+b.b+b~b+p+b.p.b+p+b.p.");
    button.onTap([&] { panel.remove(); });
    tap({200, 200});
    EXPECT_TRUE(scene->children().empty());
}

TEST_F(WidgetTest, SmallButtonsReactAlsoToTouchesBesideThem)
{
    Panel& page = scene->create<Panel>(Size{600, 300});
    page.setScale(0.8); // the scale on phones with a long screen
    Button& button = page.create<Button>();
    button.setSize(30, 90);
    button.setPosition(250, 125); // at 200, 100 on the screen
    button.onTouch(note("b"));
    for (const Vec2 near : {Vec2{177, 100}, Vec2{223, 135}})
        tap(near);
    EXPECT_EQ(events, "b+b.b+b.");
    for (const Vec2 far : {Vec2{174, 100}, Vec2{226, 100}, Vec2{200, 138}})
        tap(far);
    EXPECT_EQ(events, "b+b.b+b.");
}

TEST_F(WidgetTest, ListsWithTooFewRowsAreLogged)
{
    for (const int rows : {7, 6}) { // six rows fill the view, so a seventh is needed while the list scrolls
        const base::LogCapture log;
        ListView& view = list(rows);
        view.setName(std::to_string(rows));
        view.showEntries(20, [](Node&, std::size_t) {});
        steps(2);
        EXPECT_EQ(log.lines().size(), rows < 7 ? 1U : 0U) << rows << " rows";
    }
}

TEST_F(WidgetTest, StencilsClipTouchesToo)
{
    const auto circle = PolygonNode::circle({50, 50}, 50);
    ClipNode& clip = scene->add(make<ClipNode>(circle));
    clip.setPosition(300, 300);
    clip.setScale(2);
    Panel& panel = clip.create<Panel>(Size{100, 100});
    panel.onTap([this] { events += "x"; });
    tap({400, 400});
    tap({310, 310}); // a corner of the panel, outside the circle
    EXPECT_EQ(events, "x");
    clip.setInverted(true);
    tap({400, 400});
    tap({310, 310});
    EXPECT_EQ(events, "xx");
    clip.setStencil(make<Sprite>()); // an empty stencil cuts out nothing
    tap({400, 400});
    EXPECT_EQ(events, "xxx");
}

TEST_F(WidgetTest, DraggingAListCancelsTouchesOfItsCells)
{
    ListView& view = list(20);
    EXPECT_EQ(view.inner().y(), 300 - 1000);
    auto& swallowing = dynamic_cast<Panel&>(*view.item(0));
    auto& passing = dynamic_cast<Panel&>(*view.item(1));
    swallowing.onTouch(note("s"));
    passing.onTouch(note("n"));
    passing.setSwallows(false);
    drag({150, 380}, {150, 480});
    lift({150, 480});
    EXPECT_EQ(events, "s+s~");
    steps(60);
    view.jumpToTop();
    drag({150, 320}, {150, 325});
    lift({150, 325});
    EXPECT_EQ(events, "s+s~n+n.");
    drag({150, 320}, {150, 370});
    lift({150, 370});
    EXPECT_EQ(events, "s+s~n+n.n+n~"); // a drag is no tap, also on a cell that does not swallow touches
}

TEST_F(WidgetTest, ADoubleClickDoesNotCloseTheWindowItOpened)
{
    Panel& button = scene->create<Panel>(Size{100, 100});
    button.onTap([this] {
        events += "open ";
        Panel& mask = scene->create<Panel>(Size{1280, 960});
        mask.onTap([this, &mask] {
            events += "shut ";
            mask.remove();
        });
    });
    for (int taps = 0; taps < 3; ++taps)
        tap({50, 50});
    steps(3);
    tap({500, 500}); // a player who taps quickly may already tap another place
    EXPECT_EQ(events, "open ");
    steps(15);
    tap({50, 50});
    EXPECT_EQ(events, "open shut ");

    // A window that appears late is not closed by a tap that was meant for the screen before it.
    steps(30);
    scene->create<Panel>(Size{1280, 960}).onTap([this] { events += "late "; });
    steps(2);
    tap({50, 50});
    EXPECT_EQ(events, "open shut ");
    steps(15);
    tap({50, 50});
    EXPECT_EQ(events, "open shut late ");
}

TEST_F(WidgetTest, ADoubleTapActsOnOneWidgetOnly)
{
    const Vec2 place{50, 50};
    const auto tapQuickly = [&](int times) {
        for (events.clear(); times > 0; --times, steps(4))
            tap(place);
        steps(30);
        return events;
    };
    Panel& button = scene->create<Panel>(Size{100, 100});
    button.onTap([this] { events += "button "; });
    EXPECT_EQ(tapQuickly(3), "button button button ");

    // The first tap opens a box with a button in the same place.
    button.onTap([this] {
        events += "button ";
        Panel& box = scene->create<Panel>(Size{100, 100});
        box.onTap([this, &box] {
            events += "box ";
            box.remove();
        });
    });
    EXPECT_EQ(tapQuickly(3), "button ");
    // The next tap closes the box, and leaves the button behind it.
    EXPECT_EQ(tapQuickly(2), "box ");

    // The player means a button in another place, even if it has just appeared.
    button.onTap([this, &button] {
        events += "button ";
        button.setVisible(false);
        scene->create<Panel>(Size{100, 100}).onTap([this] { events += "near "; });
        Panel& far = scene->create<Panel>(Size{100, 100});
        far.setPosition(200, 0);
        far.onTap([this] { events += "far "; });
    });
    events.clear();
    tap(place);
    steps(4);
    tap({250, 50});
    EXPECT_EQ(events, "button far ");
}

// Fingers never touch exactly the same point twice.
TEST_F(WidgetTest, ADoubleTapDoesNotReachANewButtonBesideItsFirstTouch)
{
    scene->create<Panel>(Size{100, 100}).onTap([this] {
        Panel& box = scene->create<Panel>(Size{100, 100});
        box.setPosition(60, 0);
        box.onTap([this] { events += "box "; });
    });
    tap({50, 50});
    steps(4);
    tap({65, 55});
    EXPECT_EQ(events, "");
}

// A tab is often hidden when it is chosen, because another picture takes its place.
TEST_F(WidgetTest, AQuickTapOnTheNextTabReachesItAlthoughTheFirstTabIsHidden)
{
    scene->create<Panel>(Size{100, 100}).onTap([this] { events += "left "; });
    Panel& right = scene->create<Panel>(Size{100, 100});
    right.setPosition(100, 0);
    right.onTap([this, &right] {
        events += "right ";
        right.setVisible(false);
    });
    tap({110, 50});
    steps(4);
    tap({50, 50});
    EXPECT_EQ(events, "right left ");
}

TEST_F(WidgetTest, SteadyTapsCloseOneBoxAfterTheOther)
{
    for (const char* name : {"third ", "second ", "first "}) {
        Panel& box = scene->create<Panel>(Size{100, 100});
        box.onTap([this, &box, name] {
            events += name;
            box.remove();
        });
    }
    for (int taps = 0; taps < 5; ++taps, steps(8)) // three taps a second
        tap({50, 50});
    EXPECT_EQ(events, "first second third ");
}

TEST_F(WidgetTest, AnAnnouncementThatLetsTouchesPassDoesNotInterruptQuickTaps)
{
    scene->create<Panel>(Size{100, 100}).onTap([this] { events += "upgrade "; });
    Panel& announcement = scene->create<Panel>(Size{100, 100});
    announcement.setSwallows(false);
    announcement.onTap([&announcement] { announcement.remove(); });
    for (int taps = 0; taps < 3; ++taps, steps(4))
        tap({50, 50});
    EXPECT_EQ(events, "upgrade upgrade upgrade ");
}

TEST_F(WidgetTest, ADoubleTapWithinOneGameStepDoesNotReachANewBox) // happens on a slow machine
{
    scene->create<Panel>(Size{100, 100}).onTap([this] {
        events += "button ";
        scene->create<Panel>(Size{100, 100}).onTap([this] { events += "box "; });
    });
    for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up, Director::Pointer::Down})
        director().sendPointer(phase, {50, 50});
    lift({50, 50});
    EXPECT_EQ(events, "button ");
}

TEST_F(WidgetTest, AQuickTapAfterALongTouchDoesNotReachANewBox)
{
    const Vec2 place{50, 50};
    scene->create<Panel>(Size{100, 100}).onTap([this] {
        scene->create<Panel>(Size{100, 100}).onTap([this] { events += "box "; });
    });
    press(place);
    steps(150);
    lift(place);
    steps(8);
    tap(place);
    EXPECT_EQ(events, "");
    steps(15);
    tap(place);
    EXPECT_EQ(events, "box ");
}

// While the player waits for the server, a layer blocks all touches.
TEST_F(WidgetTest, QuickTapsDuringALongWaitDoNotReachTheBoxThatOpensAfterIt)
{
    const Vec2 place{50, 50};
    const auto tapQuickly = [&](int times) {
        for (; times > 0; --times, steps(4))
            tap(place);
    };
    scene->create<Panel>(Size{100, 100}).onTap([this] { events += "button "; });
    tapQuickly(1);
    Panel& layer = scene->create<Panel>(Size{100, 100});
    layer.setTouchable(true);
    tapQuickly(10); // lasts two seconds
    layer.remove();
    scene->create<Panel>(Size{100, 100}).onTap([this] { events += "box "; });
    tapQuickly(1);
    EXPECT_EQ(events, "button ");
}

TEST_F(WidgetTest, QuickTapsAreIgnoredAfterTheirWidgetHasChanged)
{
    scene->create<Panel>(Size{100, 100}).onTap([this] {
        events += "bought ";
        tapGuard().ignoreQuickTaps();
    });
    const auto tapQuickly = [&](int times) {
        for (; times > 0; --times, steps(5))
            tap({50, 50});
    };
    tapQuickly(3);
    EXPECT_EQ(events, "bought ");
    steps(10);
    tapQuickly(5); // lasts almost a second
    EXPECT_EQ(events, "bought bought bought ");
}

TEST_F(WidgetTest, RowsOfAListThatIsFilledAgainCanBeTappedQuickly)
{
    Panel& panel = scene->create<Panel>(Size{300, 300});
    const std::function<void()> fill = [&] {
        panel.removeChildren();
        panel.create<Panel>(Size{100, 100}).onTap([&] {
            events += "claimed ";
            fill();
        });
    };
    fill();
    for (int taps = 0; taps < 3; ++taps, steps(4))
        tap({50, 50});
    EXPECT_EQ(events, "claimed claimed claimed ");
}

TEST_F(WidgetTest, ThrownListsSlowDownAndBounceAtTheirEnds)
{
    ListView& view = list(40);
    std::string edges;
    view.onScroll([&](ScrollView::Event event) {
        if (event == ScrollView::Event::Bottom) {
            edges += "b";
            view.pushNewItem();
            view.jumpToBottom(); // does not send the event again
        }
    });
    drag({150, 150}, {150, 250});
    lift({150, 250});
    const double thrown = view.inner().y();
    steps(60);
    EXPECT_GT(view.inner().y(), thrown + 100);
    EXPECT_FALSE(view.moving());
    view.jumpTo(0, 99.9);
    drag({150, 150}, {150, 350});
    EXPECT_EQ(edges, "b");
    lift({150, 350});
    steps(60);
    EXPECT_NEAR(view.inner().y(), 0, 1e-6);
    view.jumpTo(0, 250);
    EXPECT_EQ(view.inner().y(), 0);
}

TEST_F(WidgetTest, AShortFlickThrowsAListAndATouchStopsIt)
{
    ListView& view = list(40);
    for (Node* row : view.items())
        dynamic_cast<Panel&>(*row).onTap([this] { events += "tap "; });
    view.onSelect([this](std::size_t) { events += "select "; });
    // The finger moves 90 points and is lifted before the next step of the game loop. The list must continue to move
    // after such a short flick, too. So it must have moved by more than 120 points a few steps later.
    director().sendPointer(Director::Pointer::Down, {150, 150});
    for (const double y : {180, 210, 240})
        director().sendPointer(Director::Pointer::Move, {150, y});
    lift({150, 240});
    steps(5);
    EXPECT_GT(view.inner().y(), 300 - 2000 + 120);
    tap({150, 150});
    const double caught = view.inner().y();
    steps(5);
    EXPECT_EQ(view.inner().y(), caught);
    EXPECT_EQ(events, "") << "the tap only stops the list";
    tap({150, 150});
    EXPECT_EQ(events, "tap select ");
}

TEST_F(WidgetTest, ATapDoesNotStopAListBeyondItsEnd)
{
    ListView& view = list(20);
    drag({150, 300}, {150, 150}); // drags the list down, beyond its top
    lift({150, 150});
    steps(3);
    ASSERT_LT(view.inner().y(), 300 - 1000 - 5);
    tap({150, 150});
    steps(30);
    EXPECT_NEAR(view.inner().y(), 300 - 1000, 1e-6);

    view.scrollTo(0, 100, 0.5);
    steps(5);
    view.scrollTo(0, 50, 0.5); // replaces the scrolling that is not finished yet
    steps(5);
    for (int row = 0; row < 15; ++row)
        view.removeItem(0);
    steps(60);
    EXPECT_NEAR(view.inner().y(), 0, 1e-6);
}

TEST_F(WidgetTest, BouncesEndAtTheEdgeOfResizedContent)
{
    ListView& view = list(20);
    drag({150, 350}, {150, 150}); // drags the list down, beyond its top
    lift({150, 150});
    steps(4);
    for (int row = 0; row < 12; ++row)
        view.item(static_cast<std::size_t>(row))->setSize(200, 20);
    steps(60);
    EXPECT_NEAR(view.inner().y(), 300 - view.inner().height(), 1e-6);
}

TEST_F(WidgetTest, PullingAListBeyondAnEdgeSendsItsEvent)
{
    for (const int rows : {3, 20}) {
        events.clear();
        ListView& view = list(rows);
        view.onScroll([&](ScrollView::Event event) {
            events += event == ScrollView::Event::Top ? "t" : event == ScrollView::Event::Bottom ? "b" : "";
        });
        view.jumpToBottom();
        steps(1);
        EXPECT_EQ(events, "");
        drag({150, 150}, {150, 250});
        lift({150, 250});
        steps(60);
        EXPECT_EQ(events, "b") << rows;
        view.jumpToTop();
        drag({150, 350}, {150, 250});
        lift({150, 250});
        steps(60);
        EXPECT_EQ(events, "bt") << rows;
        view.remove();
    }
}

TEST_F(WidgetTest, ListsCanBeLockedSwitchedOffAndResized)
{
    Panel& behind = scene->create<Panel>(Size{1280, 960});
    behind.onTouch(note("p"));
    ListView& view = list(20);
    dynamic_cast<Panel&>(*view.item(0)).onTouch(note("c"));
    view.removeItem(5);
    steps(20); // new widgets ignore touches for a moment, because the player has not seen them yet
    tap({150, 150}); // a row without a handler
    EXPECT_EQ(events, "");
    view.setTouchable(false);
    tap({150, 150});
    tap({150, 380});
    EXPECT_EQ(events, "p+p.c+c.");
    view.setEnabled(false);
    steps(10); // the panel behind the list ignores touches for a moment, too
    tap({150, 380});
    EXPECT_EQ(events, "p+p.c+c.p+p.");
    view.setSize(200, 200); // still scrolled to the top
    EXPECT_EQ(view.inner().y(), 200 - 19 * 50);

    const auto horizontal = make<ListView>(Size{200, 50}, ScrollView::Direction::Horizontal);
    horizontal->push(make<Panel>(Size{80, 50}));
    horizontal->push(make<Panel>(Size{80, 50}));
    horizontal->setDirection(ScrollView::Direction::None);
    horizontal->placeItems();
    EXPECT_EQ(horizontal->item(1)->x(), 80);
}

TEST_F(WidgetTest, TheWheelScrollsTheListInFront)
{
    ListView& view = list(20);
    dynamic_cast<Panel&>(*view.item(1)).onTouch(note("c"));
    const double start = view.inner().y();
    director().sendWheel({150, 320}, -1); // turns the wheel over a row that has a touch handler
    steps(60);
    const double turned = view.inner().y();
    EXPECT_GT(turned, start + 50);
    scene->create<Panel>(Size{1280, 960}).setTouchable(true);
    director().sendWheel({150, 320}, -1);
    steps(60);
    EXPECT_EQ(view.inner().y(), turned);
    EXPECT_EQ(events, "");
}

TEST_F(WidgetTest, RowsMayChangeDuringADrag)
{
    ListView& view = list(20);
    view.jumpTo(0, 50);
    drag({150, 150}, {150, 200});
    const double before = view.item(10)->toScreen({}).y;
    view.removeItem(15);
    view.item(12)->setSize(200, 80);
    view.insertNewItem(18);
    view.placeItems();
    EXPECT_NEAR(view.item(10)->toScreen({}).y, before, 1e-6);
    move({150, 210});
    EXPECT_NEAR(view.item(10)->toScreen({}).y, before + 10, 1e-6);
    Node& touched = *view.item(12); // the row under the finger
    const double place = touched.toScreen({}).y;
    view.removeItem(1);
    view.item(3)->setSize(200, 90);
    view.insertNewItem(2);
    view.insertNewItem(2);
    steps(1);
    EXPECT_NEAR(touched.toScreen({}).y, place, 1e-6)
        << "the row under the finger stays there, although the rows before it have grown";
    while (view.items().size() > 8)
        view.removeItem(0);
    steps(1);
    EXPECT_NEAR(view.inner().y(), 300 - view.inner().height(), 1e-6)
        << "the list is not scrolled beyond its remaining rows";
    while (view.items().size() < 20)
        view.pushNewItem();
    view.jumpTo(0, 50);
    EXPECT_EQ(view.indexOf(*view.item(7)), 7);
    // A row that has left the view at one end can be used again at the other end.
    const Ref<Node> row = view.item(0)->detach();
    view.insert(row, 19);
    EXPECT_EQ(view.items().size(), 20u);
    EXPECT_EQ(view.indexOf(*row), 19);
    EXPECT_NEAR(row->y(), 0, 1e-6);
}

TEST_F(WidgetTest, OnlyTheFirstOfNestedListsToMoveScrolls)
{
    ListView& outer = list(10);
    const auto inner = make<ListView>(Size{200, 50}, ScrollView::Direction::Horizontal);
    for (int cell = 0; cell < 10; ++cell)
        inner->push(make<Panel>(Size{80, 50}));
    outer.insert(inner, 0);
    drag({150, 380}, {90, 384});
    move({90, 500});
    EXPECT_LT(inner->inner().x(), -30);
    EXPECT_EQ(outer.inner().y(), 300 - 550);
    lift({90, 500});
    drag({150, 380}, {152, 440});
    EXPECT_GT(outer.inner().y(), 300 - 550);
}

TEST_F(WidgetTest, ADragTurnsOnePage)
{
    PageView& view = scene->create<PageView>(Size{200, 100});
    for (int page = 0; page < 3; ++page)
        view.push(make<Panel>(Size{200, 100}));
    view.onTurn([&] { events += std::to_string(view.current()); });
    drag({180, 50}, {60, 50});
    lift({60, 50});
    steps(20);
    EXPECT_EQ(events, "1");
    drag({100, 50}, {90, 50}); // too short to turn the page
    lift({90, 50});
    steps(20);
    EXPECT_EQ(events, "1");
    drag({100, 50}, {60, 50});
    view.insert(make<Panel>(Size{200, 100}), 0); // inserts a page before all others; the shown page must not move
    EXPECT_EQ(view.current(), 2u);
    EXPECT_NEAR(view.pages()[2]->toScreen({}).x, -28, 1);
    lift({60, 50});
    view.setSwipeEnabled(false);
    view.showPage(0, 0);
    EXPECT_EQ(events, "10");
    drag({180, 50}, {20, 50});
    lift({20, 50});
    EXPECT_EQ(view.current(), 0u);
    view.setSwipeEnabled(true);
    view.showPage(1);
    steps(4);
    tap({100, 50}); // a tap while the page is turning
    steps(20);
    EXPECT_NEAR(view.inner().x(), -200.0 * static_cast<double>(view.current()), 1e-6);
    view.showPage(1, 0);
    drag({180, 50}, {60, 50});
    move({110, 50}); // the page is dragged more than half of the way, and then flicked back
    lift({110, 50});
    steps(20);
    EXPECT_EQ(view.current(), 1u);
    view.showPage(3, 0);
    const Ref<Node> last = view.pages()[3]->detach();
    EXPECT_EQ(view.current(), 2u);
    view.insert(last, 0);
    EXPECT_EQ(view.pages().size(), 4u);
    EXPECT_NEAR(view.pages()[view.current()]->toScreen({}).x, 0, 1e-6);
    view.showPage(3);
    steps(2);
    view.pages()[0]->detach(); // lowers the index of the page to which the view is turning
    steps(20);
    EXPECT_EQ(view.current(), 2u);
    EXPECT_NEAR(view.pages()[2]->toScreen({}).x, 0, 1e-6);
    PageView().showPage(4);
}

TEST_F(WidgetTest, TextFieldsSendEventsForTypingButNotForCode)
{
    TextField& field = scene->create<TextField>("名字");
    field.setPosition(200, 200);
    field.setMaxLength(4);
    field.onEvent([&](TextField::Event event) {
        events += "ocide"[static_cast<int>(event)];
        if (event == TextField::Event::Insert)
            field.setText(field.text()); // setting the text in the handler sends no further event
    });
    tap({200, 200});
    director().sendText("雪ab");
    director().sendText("cd\n");
    director().sendText("👍🏽❤️✨⭐");
    director().sendKey(Key::Backspace, true);
    director().sendKey(Key::Enter, true);
    steps(1);
    EXPECT_EQ(field.text(), "雪ab");
    EXPECT_EQ(events, "oiidce");
    EXPECT_FALSE(director().onText);

    // The game does not receive the release of the key that has closed the field.
    scene->onKey([&](Key, bool pressed) { events += pressed ? "v" : "^"; });
    director().sendKey(Key::Enter, false);
    director().sendKey(Key::Escape, true);
    director().sendKey(Key::Escape, false);
    tap({200, 200});
    EXPECT_TRUE(field.isOpen());
    press({600, 600});
    EXPECT_FALSE(field.isOpen());
    EXPECT_EQ(events, "oiidcev^oc");
}

TEST_F(WidgetTest, TypingErrorsCanBeCorrectedWhereTheyAre)
{
    TextField& field = scene->create<TextField>();
    field.setSize(300, 40);
    field.setPosition(200, 200);
    field.open();
    const auto press = [&](std::initializer_list<Key> keys) {
        for (const Key key : keys)
            director().sendKey(key, true);
        steps(1);
        return field.text();
    };
    director().sendText("今天天黑得晚");
    EXPECT_EQ(press({Key::Left, Key::Backspace}), "今天天黑晚");
    director().sendText("得真");
    EXPECT_EQ(press({}), "今天天黑得真晚");
    EXPECT_EQ(press({Key::Home, Key::Left, Key::Delete, Key::Right, Key::Delete}), "天黑得真晚");
    EXPECT_EQ(press({Key::Home, Key::Backspace, Key::End, Key::Delete, Key::Right}), "天黑得真晚");
    tap({56, 200}); // the beginning of the text
    director().sendText("嘿");
    EXPECT_EQ(press({}), "嘿天黑得真晚");
    tap({340, 200}); // behind the end of the text
    EXPECT_EQ(press({Key::Backspace}), "嘿天黑得真");

    EXPECT_EQ(press({Key::SelectAll, Key::Control}), "嘿天黑得真");
    director().sendText("早上");
    EXPECT_EQ(press({}), "早上");
    EXPECT_EQ(press({Key::SelectAll, Key::Left, Key::Delete}), "上") << "the cursor goes to the beginning";
    EXPECT_EQ(press({Key::SelectAll, Key::Backspace}), "");

    field.close();
    field.setText("这段话比输入框长，所以只能看见它的开头部分");
    tap({56, 200});
    EXPECT_EQ(press({Key::Delete}), "段话比输入框长，所以只能看见它的开头部分") << "the field must not scroll before the tap";

    field.setText("");
    field.onEvent([&](TextField::Event) { field.setText(base::utf8::substring(field.text(), 0, 4)); });
    director().sendText("东南西北");
    press({Key::Home});
    for (const char* text : {"春", "夏"}) {
        director().sendText(text);
        steps(1);
    }
    EXPECT_EQ(field.text(), "春夏东南") << "the cursor must stay in its place if the game shortens the text";
}

TEST_F(WidgetTest, ClonesKeepLooksButNotHandlers)
{
    Button& button = scene->create<Button>();
    button.setSize(100, 50);
    button.setName("go");
    button.setCaption("进入");
    button.onTouch(note("b"));
    const Ref<Node> copy = button.clone();
    scene->add(copy).setPosition(500, 500);
    EXPECT_EQ(copy->children().size(), 1u);
    EXPECT_EQ(dynamic_cast<Button&>(*copy).caption().text(), "进入");
    tap({500, 500});
    EXPECT_EQ(events, "");
    ListView& view = list(3);
    const Ref<Node> second = view.clone();
    EXPECT_EQ(dynamic_cast<ListView&>(*second).items().size(), 3u);
}
