/*
 * Plays small skeletons that the fixture writes as JSON files into a temporary folder. Tests
 * advance the game in steps of 1/30 second, then compare bone positions and a string of recorded
 * events with values that follow from the files. Loaded skeletons are cached beyond a single test,
 * so the fixture clears the cache and the folder after each one.
 */
#include "engine/director.h"
#include "engine/files.h"
#include "engine/skeleton.h"

#include "base/file.h"
#include "base/log.h"

#include <filesystem>

#include <gtest/gtest.h>
#include <unistd.h>

using namespace engine;

namespace {

class SkeletonTest : public testing::Test {
protected:
    SkeletonTest()
    {
        files::setSearchPaths({folder});
        // In the rest pose, the hand is at 10 + 20 = 30 on the x axis. "hit" turns the arm by 90
        // degrees within 0.2 seconds, which brings the hand to (10, 20), and holds it there until
        // 0.3.
        base::writeFile(folder + "/spine/a.json", R"({
            "bones": [{"name": "root"}, {"name": "arm", "parent": "root", "x": 10, "y": 0}, {"name": "hand", "parent": "arm", "x": 20, "y": 0}],
            "animations": {
                "hit": {"duration": 0.3, "bones": {"arm": {"rotate": [[0, 0], [0.2, 90], [0.3, 90]]}}, "events": [[0, "begin"], [0.1, "action"], [0.1, "second"]]},
                "rest": {"duration": 0.1}
            }})");
        base::writeFile(folder + "/spine/b.json", R"({"like": "a", "default": "rest", "box": [0, 0, 10, 10]})");
        base::writeFile(folder + "/spine/worn.json",
            R"({"like": "a", "slots": [{"name": "hat", "bone": "hand", "picture": "hat.png"}]})");
        base::writeFile(folder + "/spine/bad.json", "{");
        director().replace(scene);
        director().step();
    }
    ~SkeletonTest() override
    {
        // The scenes go first, so that no skeleton is on the screen when the cache and the files
        // disappear.
        director().clear();
        Skeleton::clearCache();
        files::setSearchPaths({});
        std::filesystem::remove_all(folder);
    }
    Skeleton& show(std::string_view name)
    {
        Skeleton& skeleton = scene->create<Skeleton>(name);
        recordEvents(skeleton);
        return skeleton;
    }
    void recordEvents(Skeleton& skeleton)
    {
        skeleton.onEvent([this](const Skeleton::EventInfo& info) {
            if (info.event == Skeleton::Event::Custom)
                events += info.name + " ";
            else
                events += "+?!-"[static_cast<int>(info.event)] + info.animation + " ";
        });
    }
    void steps(int count)
    {
        while (count-- > 0)
            director().step();
    }

    // The process number keeps test programs that run at the same time out of each other's
    // folders.
    const std::string folder = std::filesystem::temp_directory_path() / ("skeleton-" + std::to_string(::getpid()));
    Ref<Scene> scene = make<Scene>();
    std::string events;
};

} // namespace

TEST_F(SkeletonTest, ReportsEventsInOrder)
{
    Skeleton& skeleton = scene->create<Skeleton>("a");
    skeleton.play("hit");
    skeleton.queue("rest", true);
    // Handlers added after `play` still receive the start, because it is reported in the first
    // step.
    recordEvents(skeleton);
    EXPECT_EQ(skeleton.current(), "hit");
    steps(8);
    EXPECT_NEAR(skeleton.bonePosition("hand").y, 20, 1e-6);
    steps(1);
    // Step 9 reaches 0.3 seconds. Events with the same time, like "action" and "second", keep
    // their order in the file.
    EXPECT_EQ(events, "+hit begin action second !hit -hit ");
    events.clear();
    steps(7);
    // A round of "rest" takes 3 steps, so 7 steps complete two. A loop reports no end between its
    // rounds.
    EXPECT_EQ(events, "+rest !rest !rest ");
}

TEST_F(SkeletonTest, PosesDoNotDependOnWhetherTheyAreRead)
{
    std::vector<Vec2> places;
    for (const bool watched : {false, true}) {
        Skeleton& skeleton = scene->create<Skeleton>("a");
        skeleton.onEvent([&places, &skeleton](const Skeleton::EventInfo& info) {
            if (info.name == "action")
                places.push_back(skeleton.bonePosition("hand"));
        });
        skeleton.setMix("rest", "hit", 0.2);
        skeleton.play("rest", true);
        for (int step = 0; step < 9; ++step) {
            if (step == 3)
                skeleton.play("hit");
            // Reading a pose in the middle of a mix must not change later poses. The second round
            // does so in each step, and its two places must equal those of the first.
            if (watched)
                skeleton.bonePosition("arm");
            steps(1);
        }
        places.push_back(skeleton.bonePosition("hand"));
    }
    EXPECT_EQ(places, (std::vector{places[0], places[1], places[0], places[1]}));
    // Makes sure that the hand moved at all. Otherwise, the comparison above would prove little.
    EXPECT_NE(places[0], places[1]);
}

TEST_F(SkeletonTest, KeepsTheLastPoseAfterAnAnimation)
{
    Skeleton& skeleton = show("a");
    skeleton.play("hit");
    steps(20);
    EXPECT_EQ(skeleton.current(), "");
    EXPECT_NEAR(skeleton.bonePosition("hand").x, 10, 1e-6);
    // The mix also starts from the pose that a finished animation left behind. After 3 steps, half
    // of it is done and the hand is still raised. After 13 steps, the hand is back at 30.
    skeleton.setMix("hit", "rest", 0.2);
    skeleton.queue("rest", true); // starts at once, because no animation is playing
    steps(3);
    EXPECT_GT(skeleton.bonePosition("hand").y, 1);
    steps(10);
    EXPECT_NEAR(skeleton.bonePosition("hand").x, 30, 1e-6);
    EXPECT_EQ(skeleton.current(), "rest");
}

TEST_F(SkeletonTest, HandlersMayFreezeOrRemoveTheSkeleton)
{
    Skeleton& skeleton = show("a");
    skeleton.onEvent([&](const Skeleton::EventInfo& info) {
        if (info.name == "action")
            skeleton.setFrozen(true);
    });
    skeleton.play("hit");
    steps(10);
    EXPECT_EQ(events, "+hit begin action ");
    skeleton.setFrozen(false);
    // Without this, the recording handler would add its own marks and the first handler would stay
    // active.
    skeleton.clearHandlers();
    skeleton.onEvent([&](const Skeleton::EventInfo& info) {
        events += info.name;
        if (info.event == Skeleton::Event::Complete)
            skeleton.remove();
    });
    steps(10);
    EXPECT_TRUE(scene->children().empty());
    EXPECT_EQ(events, "+hit begin action second");
}

TEST_F(SkeletonTest, MissingAnimationsStillEnd)
{
    base::LogCapture log;
    Skeleton& missing = show("no/such");
    missing.play("dance");
    steps(11);
    // The events arrive even without a file, so code that waits for the end of an animation goes
    // on.
    EXPECT_EQ(events, "+dance !dance -dance ");
    EXPECT_TRUE(log.contains("spine/no/such.json"));
    EXPECT_EQ(missing.bonePosition("hand"), Vec2{});
    events.clear();
    Skeleton& withDefault = show("b");
    withDefault.play("dance"); // a missing animation lasts as long as the default animation, which is played instead
    steps(3);
    EXPECT_EQ(events, "+dance !dance -dance ");
    EXPECT_EQ(withDefault.bounds().width, 10);
    show("bad").play("x");
    EXPECT_TRUE(log.contains("spine/bad.json"));
}

TEST_F(SkeletonTest, LoadsInTheBackgroundInTheOrderOfTheRequests)
{
    std::string order;
    // "worn" must be reported first, although it has to wait for a picture.
    for (const char* name : {"worn", "a", "none"})
        Skeleton::loadAsync(name, [&order](const Ref<Skeleton>& skeleton) { order += skeleton->name() + " "; });
    base::LogCapture log;
    // One round is not enough, because a step can hand over a loaded file and thereby request more
    // work, such as the picture of "worn".
    for (int tries = 0; tries < 10; ++tries) {
        director().waitForWorkers();
        director().step();
    }
    // "none" has no file, but its handler is called with a skeleton all the same.
    EXPECT_EQ(order, "worn a none ");
}
