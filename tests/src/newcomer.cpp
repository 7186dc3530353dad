/*
 * Plays through the tutorials of a new player by tapping the places to which they point, and then
 * checks the player's record. Both tests drive the client with play(), which advances the game
 * step by step and restarts the client in the middle of tutorials. The first test goes from an
 * untouched player to the last task of the first day. The second starts with a player who has
 * finished these tasks, and raises the level bit by bit so that further tutorials appear. Failures
 * are read from the captured log, so a LogCapture must exist before play() is called.
 */
#include "tests/src/gametest.h"

#include "common/ploteventfunc.h"
#include "demo/newcomer.h"
#include "init.h"
#include "plotevent/base/ploteventbase.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "scene/task/task_data.h"

#include "base/log.h"

#include <set>

namespace {

struct FirstDays : GameTest {
    FirstDays() { setUpGame(); }

    void begin()
    {
        task_data.tutorialsEnabled = true;
        signIn();
        sceneFun.replaceScene(screens::scene("mainScene"));
    }
    // Closes the client and starts it again.
    void restart()
    {
        // The old client is taken down before begin() signs in again. The server is left alone, so
        // the progress that it has recorded survives the restart.
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0);
        director().clear();
        gLocal.open();
        begin();
    }
    static std::string runningTutorial()
    {
        const plotEventBase* const script = plotEventFunc.getCurrentPlotEvent();
        return script ? script->getClassName() : "";
    }

    // Double-taps each place to which the tutorials point. Ends when `condition` returns true, or when no tutorial has
    // shown anything for 8 seconds. Restarts the client once during each tutorial, at its third to ninth tap.
    template <class F> bool play(F condition)
    {
        constexpr double maxIdleSeconds = 8;
        // The increment runs after the body has set `idle` to 0, so the time adds up only over
        // rounds without a place to tap, a running tutorial or a battle.
        for (double idle = 0; !condition() && idle < maxIdleSeconds; idle += stepTime) {
            step();
            // Read before the taps below, because they may end the tutorial, and the tap must be
            // counted for the tutorial that asked for it.
            const std::string tutorial = runningTutorial();
            const auto place = newcomer.tap();
            if (place || !tutorial.empty() || BATTLE_SCENE.get())
                idle = 0;
            if (!place)
                continue;
            for (const auto phase :
                {Director::Pointer::Down, Director::Pointer::Up, Director::Pointer::Down, Director::Pointer::Up}) {
                director().sendPointer(phase, *place);
                step();
            }
            // `taps` has one entry for each tutorial seen so far, so its size varies the moment of
            // the restart: with one entry it comes at place 4 (3 + 1 % 7), with six at place 9,
            // with seven at place 3.
            if (tutorial.find("process_") != tutorial.npos && ++taps[tutorial] == 3 + static_cast<int>(taps.size() % 7))
                restart();
        }
        return condition();
    }
    bool isTaskKnown(const Value& task)
    {
        const Value role = player().role();
        return !role["TrunkTaskFinished"][task["id"]].missing()
            || !role["CurTaskInfo"]["TrunkTask"][task["id"]].missing();
    }

    static void expectNoTutorialFailed(const LogCapture& log)
    {
        for (const std::string& line : log.lines())
            EXPECT_EQ(line.find("ends at step"), line.npos) << line;
    }

    static constexpr const char* lastTask = "130"; // the last task of the first day
    Newcomer newcomer{0.3};
    std::map<std::string, int> taps;
};

TEST_F(FirstDays, TutorialsLeadANewPlayerThroughSixStages)
{
    begin();
    LogCapture log;
    EXPECT_TRUE(play([this] {
        return player().role()["TrunkTaskFinished"].has(lastTask) && runningTutorial().empty();
    })) << runningTutorial();
    std::set<std::int64_t> heroIds;
    for (const Value& hero : player().role()["MercenaryData"].items())
        EXPECT_TRUE(heroIds.insert(hero["id"].id()).second) << hero["id"].id() << " joins twice";
    EXPECT_GE(heroIds.size(), 3u);
    expectNoTutorialFailed(log);
}

TEST_F(FirstDays, EachFeatureThatALevelUnlocksIsExplainedByOneTutorial)
{
    // The player finishes tasks of this `type` by watching a story in the city.
    constexpr int storyInCity = 4;
    signIn();
    std::set<std::int64_t> levels;
    changeRole([&levels](server::Player& role) {
        for (const Value& task : cfg("zhuxiantask").items())
            if (task["currTaskId"].id() != 0)
                levels.insert(task["limitLev"].integer());
        // Follows the chain of tasks from task 1 through `nextId`. After the last task of the
        // first day, an empty Value with the id 0 ends the loop.
        for (Value id = 1; id.id() != 0; id = id.toText() == lastTask ? Value() : cfg("zhuxiantask", id)["nextId"])
            role.role().ensureRecord("TrunkTaskFinished").set(id.toText(), 0);
        for (dungeon::Id stage = 10101; stage <= 10106; ++stage)
            role.role()
                .ensureRecord("MissionData")
                .set(std::to_string(stage), Value::record({{"id", stage}, {"getStarNum", 3}}));
        role.give(48, 1e6);
    });
    restart();
    LogCapture log;
    newcomer.betweenTutorials = Newcomer::ReturnToCity;
    // The set is sorted and has no duplicates, so the level only rises from round to round.
    for (const std::int64_t level : levels) {
        changeRole([level](server::Player& role) {
            for (const Value& task : role.role()["CurTaskInfo"]["TrunkTask"].keysById())
                // Marks the story task in the city as finished, because some tutorials begin only after it.
                if (cfg("zhuxiantask", task)["type"].integer() == storyInCity)
                    role.role().ensureRecord("TrunkTaskFinished").set(task.toText(), 0);
            // A player who already has more experience than the level needs gets 0, not a negative
            // amount.
            role.addExp(std::max(0.0, getExpByLevel(level) - role.role()["Exp"].number()));
        });
        sceneFun.popToSceneStackLevel(1);
        sceneFun.replaceScene(screens::scene("mainScene"));
        // The condition is never true, so this returns after 8 seconds in which nothing has
        // happened.
        play([] { return false; });
    }
    for (const Value& task : cfg("zhuxiantask").items())
        EXPECT_TRUE(task["currTaskId"].id() == 0 || task["type"].integer() != storyInCity || isTaskKnown(task))
            << task["id"].id();
    EXPECT_EQ(player().role()["glyphsGroup"][0]["Attributelevel"].integer(), 3);
    expectNoTutorialFailed(log);

    restart();
    EXPECT_FALSE(play([] { return !runningTutorial().empty(); })) << runningTutorial() << " must not come again";
}

} // namespace
