/*
 * Checks how nodes, actions, scene changes and touches behave when the game advances in fixed
 * steps. A test changes nodes or queues scene changes and pointer events, then runs steps, because
 * the director carries these out during a step and not at the call. Callbacks append short marks
 * to the fixture's `events`, so one comparison checks both what happened and in which order.
 * Expected values follow from the step length: 0.1 seconds are 3 steps, and a speed of 30 per
 * second is 1 unit per step.
 */
#include "base/log.h"
#include "base/worker.h"
#include "engine/director.h"
#include "engine/label.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

// Fixture with a new scene on the screen. steps() runs steps of the game, each of which lasts 1/30 second.
class NodeTest : public testing::Test {
protected:
    NodeTest()
    {
        director().replace(scene);
        // The scene enters during this step, so nodes that a test adds to it are running at once.
        director().step();
    }
    // Runs before the members are destroyed, so nodes that exit here can still write to `events`.
    ~NodeTest() override { director().clear(); }
    void steps(int count)
    {
        while (count-- > 0)
            director().step();
    }
    void tap(Vec2 at)
    {
        director().sendPointer(Director::Pointer::Down, at);
        director().sendPointer(Director::Pointer::Up, at);
        director().step();
    }

    Ref<Scene> scene = make<Scene>();
    std::string events;
    // The text is copied into the action, but `events` is reached through `this`, so the action
    // must not run after the fixture is gone.
    Action note(std::string text)
    {
        return [this, text] { events += text; };
    }
};

// Holds a reference to the log, which must therefore outlive the node.
struct LoggingNode : Node {
    explicit LoggingNode(std::string& log, std::string_view name) : events(log) { setName(name); }
    void onEnter() override { events += "+" + name(); }
    void onEnterFinished() override { events += "!" + name(); }
    void onExit() override { events += "-" + name(); }
    void onCleanup() override { events += "x" + name(); }
    std::string& events;
};

// The enter and exit marks come from a child, so they also show that the scene passes these events
// on. `p` carries no name: it tells that a scene was pumped, not which one.
struct LoggingScene : Scene {
    LoggingScene(std::string& log, std::string_view name) : events(log) { create<LoggingNode>(log, name); }
    void pump(double) override { events += "p"; }
    std::string& events;
};

} // namespace

TEST_F(NodeTest, ASequencePassesLeftoverTimeToItsNextAction)
{
    // Ten delays of 0.05 seconds are 0.5 seconds, or 15 steps. If a delay dropped its leftover
    // time, it would take 2 whole steps, and the sequence 20.
    std::vector<Action> delays;
    for (int i = 0; i < 10; ++i)
        delays.push_back(delay(0.05));
    delays.push_back(note("done"));
    scene->run(sequence(delays));
    steps(14);
    EXPECT_EQ(events, "");
    steps(1);
    EXPECT_EQ(events, "done");
    EXPECT_FALSE(scene->hasActions());
}

TEST_F(NodeTest, ActionsStartInTheStepAfterTheCall)
{
    scene->run(sequence({delay(0), [this] {
                             events += "a";
                             // Both calls happen while the first step is running actions, so their
                             // marks have to wait for the second step.
                             scene->run(note("b"));
                             scene->after(0, [this] { events += "c"; });
                         }}));
    EXPECT_EQ(events, "");
    steps(1);
    EXPECT_EQ(events, "a");
    steps(1);
    EXPECT_EQ(events, "abc");
    // A repeated action without a duration runs once per step. Otherwise, it would loop endlessly
    // within one step.
    scene->run(forever(note("r")));
    steps(3);
    EXPECT_EQ(events, "abcrrr");
}

TEST_F(NodeTest, RelativeMovesAddUpAndReturnExactly)
{
    Node& node = scene->create<Node>();
    node.setPosition(0.1, 0.7);
    // The three sequences overlap, and the first move of each is shorter than a step. Their sums
    // are zero, so only the 10 units of the last sequence remain. The result is compared with ==,
    // so rounding errors must not pile up.
    for (const double distance : {92.3, 161.7, 0.1})
        node.run(sequence({moveBy(0.017, {distance, 1}).ease(backOut), moveBy(0.23, {-distance, -1}).ease(sineIn)}));
    node.run(jumpBy(0.3, {}, 50, 2));
    node.run(sequence({delay(0.1), moveBy(0.2, {10, 0})}));
    steps(2);
    EXPECT_FALSE(node.position() == (Vec2{0.1, 0.7}));
    steps(20);
    EXPECT_TRUE(node.position() == (Vec2{10.1, 0.7}));
    node.run(moveTo(0.1, {3.3, 4.4}));
    // The short way from 0 to 356 degrees is 4 degrees backwards, hence the negative rotation in
    // between.
    node.run(rotateTo(0.1, 356));
    steps(2);
    EXPECT_LT(node.rotation(), 0);
    steps(2);
    EXPECT_TRUE(node.position() == (Vec2{3.3, 4.4}));
    node.run(moveTo(0.3, {103.3, 4.4}));
    steps(3);
    node.shift({20, 0});
    steps(10);
    EXPECT_NEAR(node.x(), 123.3, 1e-3) << "a shift during a move is added to the move";
}

TEST_F(NodeTest, AnActionMayRemoveItsNodeOrStopActions)
{
    Node& node = scene->create<Node>();
    // Does not keep the node alive, so it shows whether the node is deleted. After the first step,
    // `node` must not be used.
    const Weak<Node> weak = &node;
    node.run(sequence({[&] { node.remove(); }, note("never")}));
    node.run(note("other"));
    scene->run(sequence({delay(0.1), [this] { scene->stopActions(); }, note("never")}));
    steps(1);
    EXPECT_FALSE(weak);
    steps(5);
    EXPECT_EQ(events, "");
    base::LogCapture log;
    // Three steps give one log line: the exception does not escape from the step, and the error is
    // not logged again in each round.
    scene->run(forever(sequence({[] { throw std::runtime_error("broken"); }})));
    steps(3);
    EXPECT_EQ(log.lines().size(), 1u);
}

TEST_F(NodeTest, PausesStopOneNodeOrAWholeTree)
{
    Node& outer = scene->create<Node>();
    Node& inner = outer.create<Node>();
    for (Node* node : {&outer, &inner})
        node->run(forever(moveBy(1, {30, 0})));
    // A plain pause leaves the children running, so `inner` moves 1 unit. Its position is relative
    // to `outer`, so moves of `outer` would not show in it.
    outer.setPaused(true);
    steps(1);
    EXPECT_NEAR(inner.x(), 1, 1e-5);
    outer.setPaused(false);
    outer.setPausedWithChildren(true);
    steps(5);
    EXPECT_NEAR(inner.x(), 1, 1e-5);
    EXPECT_EQ(outer.x(), 0);
    outer.setPausedWithChildren(false);
    // One step now counts as 2/30 second, which moves `inner` from 1 to 3.
    director().setTimeScale(2);
    steps(1);
    EXPECT_NEAR(inner.x(), 3, 1e-5);
}

TEST_F(NodeTest, ScenesReceiveTheirEventsInOrder)
{
    const auto first = make<LoggingScene>(events, "a"), second = make<LoggingScene>(events, "b");
    director().replace(first);
    steps(1);
    EXPECT_EQ(events, "+a!a");
    first->findDeep("a")->run(sequence({delay(0.1), note("late")}));
    events.clear();
    director().push(second);
    steps(1);
    // The old scene is still pumped in this step, and the change follows. A covered scene exits
    // but gets no cleanup, because it will return.
    EXPECT_EQ(events, "p-a+b!b");
    steps(9);
    events.clear();
    director().setPaused(true);
    // A paused director still changes scenes, but does not pump them: there is no `p` in the next
    // two steps.
    director().pop();
    steps(2);
    EXPECT_EQ(events, "-bxb+a!a");
    director().setPaused(false);
    steps(3);
    // The delay of 3 steps used one step before "a" was covered and stood still below "b". It
    // therefore ends in the second step after the pause, after that step's `p`.
    EXPECT_EQ(events, "-bxb+a!applatep");
}

TEST_F(NodeTest, InAFadeTheNewSceneEntersBeforeTheOldOneExits)
{
    const auto first = make<LoggingScene>(events, "a");
    director().replace(first);
    steps(1);
    events.clear();
    director().replace(make<LoggingScene>(events, "b"), 0.1);
    steps(1);
    EXPECT_EQ(events, "p+b");
    EXPECT_EQ(director().visibleScenes()[0].scene, first.get());
    // The fade lasts 3 steps. After two of them, 0.067 of 0.1 seconds have passed, which is more
    // than half, so the new scene is the one shown.
    steps(2);
    EXPECT_NE(director().visibleScenes()[0].scene, first.get());
    steps(2);
    EXPECT_EQ(events, "p+bppp-axa!bp");
}

TEST_F(NodeTest, OnlyTheSceneThatIsOnTopInTheEndEnters)
{
    director().replace(make<LoggingScene>(events, "a"));
    steps(1);
    director().push(make<LoggingScene>(events, "b"));
    steps(1);
    events.clear();
    const Scene* topBefore = director().top();
    // Both changes are requested before a step, so they are carried out together: "a" is cleaned
    // up without entering, and "b" stays visible until the fade ends.
    director().popToRoot();
    director().replace(make<LoggingScene>(events, "c"), 0.05);
    steps(1);
    EXPECT_EQ(events, "pxa+c") << "scene \"a\" was not visible in between, so it must not enter";
    EXPECT_EQ(director().visibleScenes()[0].scene, topBefore);
    steps(2);
    EXPECT_EQ(events, "pxa+cpp-bxb!c");
    events.clear();
    director().push(make<LoggingScene>(events, "d"));
    director().pop();
    steps(1);
    // "d" is gone before the step, so it is cleaned up without having entered. "c" nevertheless
    // exits and enters again.
    EXPECT_EQ(events, "p-cxd+c!c");
    EXPECT_EQ(director().depth(), 1U);
}

TEST_F(NodeTest, TouchesGoFrontToBackUntilSwallowed)
{
    const auto listenTo = [this](Node& node, std::string name, bool swallow) {
        return node.listen({.began = [=, this](const Touch&) { events += name; return true; },
            .ended = [=, this](const Touch&) { events += name + "."; },
            .cancelled = [=, this](const Touch&) { events += name + "~"; },
            .swallow = swallow});
    };
    listenTo(scene->create<Node>(), "back", false);
    Node& front = scene->create<Node>();
    const auto listener = listenTo(front, "front", false);
    Node& first = scene->add(make<Node>(), -5);
    // The global order outweighs the local order of -5, so this node is asked first.
    first.setGlobalZ(10);
    listenTo(first, "scene", false);
    tap({100, 100});
    EXPECT_EQ(events, "scenefrontbackscene.front.back.");
    events.clear();
    // Swallowing takes effect for the touch that is just being handled, so "back" no longer
    // receives it. The captured raw pointer does not own the listener.
    listener->began = [&, swallowing = listener.get()](const Touch&) { return swallowing->swallow = true; };
    tap({100, 100});
    EXPECT_EQ(events, "scenescene.front.");

    events.clear();
    Node& list = scene->create<Node>();
    // "cell" swallows the touch, but a listener that watches its children receives it all the
    // same. When `list` claims the touch, "cell" is cancelled and gets no end, while "scene" keeps
    // its touch.
    listenTo(list, "list", false)->watchesChildren = true;
    listenTo(list.create<Node>(), "cell", true);
    director().sendPointer(Director::Pointer::Down, {});
    director().step();
    director().claimTouch(list);
    director().sendPointer(Director::Pointer::Up, {});
    director().step();
    EXPECT_EQ(events, "scenecelllistcell~scene.list.");
}

TEST_F(NodeTest, TwoQuickTapsCloseOnlyOneScene)
{
    const auto above = make<Scene>();
    director().push(above);
    director().step();
    // If the second tap reached this listener too, it would pop a second time and take away the
    // scene below.
    above->listen({.began = [](const Touch&) { return true; }, .ended = [](const Touch&) { director().pop(); }});
    director().sendPointer(Director::Pointer::Down, {});
    director().sendPointer(Director::Pointer::Up, {});
    tap({}); // both taps arrive in the same step, as in a game that runs slowly
    EXPECT_EQ(director().top(), scene.get());
}

TEST_F(NodeTest, WhatATapLoadsArrivesInTheNextStepHoweverFastItIs)
{
    static base::Worker worker;
    director().deliverEachStep(worker);
    Node& node = scene->create<Node>();
    node.listen({.began = [this](const Touch&) {
        // The outer function runs on the worker, the one it returns during a step of the game.
        // Waiting here makes the result ready before the tap's step ends, yet it must not arrive
        // in that step.
        worker.run([this] { return [this] { events += "loaded"; }; });
        worker.wait();
        return true;
    }});
    tap({100, 100});
    EXPECT_EQ(events, "");
    steps(1);
    EXPECT_EQ(events, "loaded");
}

TEST_F(NodeTest, PositionsConvertBetweenNodeAndScreen)
{
    Node& panel = scene->create<Node>();
    panel.setPosition(100, 50);
    panel.setMirrored(true);
    Node& icon = panel.create<Node>();
    icon.setSize(20, 10);
    icon.setAnchor(0.5, 0.5);
    icon.setPosition(30, 0);
    icon.setRotation(90);
    icon.setScale(2);
    // `corner` is the icon's upper right corner, which the rotation has turned to the lower right.
    const Vec2 corner = icon.toScreen({20, 10});
    EXPECT_NEAR(corner.x, 100 - 40, 1e-9);
    EXPECT_NEAR(corner.y, 50 - 20, 1e-9);
    EXPECT_NEAR(icon.fromScreen(corner).x, 20, 1e-9);
    Node& other = scene->create<Node>();
    // `true` keeps the place on the screen: the icon's anchor is at 100 - 30 = 70, and `other`
    // lies at the origin.
    icon.moveInto(other, true);
    EXPECT_NEAR(icon.x(), 70, 1e-9);
    EXPECT_TRUE(icon.running());
}

TEST_F(NodeTest, ChildrenAreFoundByNameAndErrorsNameMissingOnes)
{
    Node& panel = scene->create<Node>();
    panel.setLayout("panel.json");
    panel.create<Node>().setName("bg");
    panel.find("bg")->create<Node>().setName("bg");
    // Both nodes have the same name, so this also shows that `find` returns the nearer one.
    EXPECT_EQ(panel.findPath("bg/bg"), panel.find("bg")->children()[0].get());
    EXPECT_EQ(childOrNull(panel, "none"), nullptr);
    try {
        child(panel, "Button_ok");
        FAIL();
    } catch (const MissingChild& missing) {
        EXPECT_NE(std::string(missing.what()).find("panel.json"), std::string::npos);
        EXPECT_NE(std::string(missing.what()).find("Button_ok"), std::string::npos);
    }
    try {
        child<Label>(panel, "bg");
        FAIL();
    } catch (const MissingChild& missing) {
        EXPECT_NE(std::string(missing.what()).find("is a Node, not a Label"), std::string::npos) << missing.what();
    }
    const Ref<Node> copy = panel.clone();
    EXPECT_NE(copy->findPath("bg/bg"), nullptr);
    // A node must not become a child of its own descendant, because the tree would then contain a
    // cycle.
    EXPECT_THROW(panel.find("bg")->add(Ref<Node>(&panel)), std::logic_error);
}
