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
        task_data.guidesEnabled = true;
        signIn();
        sceneFun.replaceScene(screens::scene("mainScene"));
    }
    // Closes the client and starts it again.
    void restart()
    {
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0);
        director().clear();
        gLocal.open();
        begin();
    }
    static std::string guide()
    {
        const plotEventBase* const script = plotEventFunc.getCurrentPlotEvent();
        return script ? script->getClassName() : "";
    }

    // Taps what the guides show until `so` returns true, or until they have shown nothing for 8 seconds. Every tap is
    // doubled. Once in the middle of each guide, at its third to ninth tap, the client is restarted.
    template <class F> bool play(F so)
    {
        constexpr double bored = 8;
        for (double idle = 0; !so() && idle < bored; idle += stepTime) {
            step();
            const std::string at = guide();
            const auto place = newcomer.tap();
            if (place || !at.empty() || BATTLE_SCENE.get())
                idle = 0;
            if (!place)
                continue;
            for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up, Director::Pointer::Down, Director::Pointer::Up}) {
                director().sendPointer(phase, *place);
                step();
            }
            if (at.find("process_") != at.npos && ++taps[at] == 3 + static_cast<int>(taps.size() % 7))
                restart();
        }
        return so();
    }
    bool isTaskKnown(const Value& task)
    {
        const Value role = player().role();
        return !role["TrunkTaskFinished"][task["id"]].missing() || !role["CurTaskInfo"]["TrunkTask"][task["id"]].missing();
    }

    static void expectNoGuideFailed(const LogCapture& log)
    {
        for (const std::string& line : log.lines())
            EXPECT_EQ(line.find("ends at step"), line.npos) << line;
    }

    static constexpr const char* lastTask = "130"; // the last task of the first day
    Newcomer newcomer{0.3};
    std::map<std::string, int> taps;
};

TEST_F(FirstDays, GuidesLeadANewPlayerThroughSixStages)
{
    begin();
    LogCapture log;
    EXPECT_TRUE(play([this] { return player().role()["TrunkTaskFinished"].has(lastTask) && guide().empty(); })) << guide();
    std::set<std::int64_t> joined;
    for (const Value& hero : player().role()["MercenaryData"].items())
        EXPECT_TRUE(joined.insert(hero["id"].id()).second) << hero["id"].id() << " joins twice";
    EXPECT_GE(joined.size(), 3u);
    expectNoGuideFailed(log);
}

TEST_F(FirstDays, EachSystemThatALevelOpensIsExplainedByOneGuide)
{
    constexpr int toldInTown = 4; // type of the tasks that are told in the city; other tasks wait for their stage
    signIn();
    std::set<std::int64_t> levels;
    changeRole([&levels](server::Player& who) {
        for (const Value& task : cfg("zhuxiantask").items())
            if (task["currTaskId"].id() != 0)
                levels.insert(task["limitLev"].integer());
        for (Value id = 1; id.id() != 0; id = id.toText() == lastTask ? Value() : cfg("zhuxiantask", id)["nextId"])
            who.role().ensureRecord("TrunkTaskFinished").set(id.toText(), 0);
        for (dungeon::Id stage = 10101; stage <= 10106; ++stage)
            who.role().ensureRecord("MissionData").set(std::to_string(stage), Value::record({{"id", stage}, {"getStarNum", 3}}));
        who.give(48, 1e6);
    });
    restart();
    LogCapture log;
    newcomer.betweenGuides = Newcomer::ReturnToCity;
    for (const std::int64_t level : levels) {
        changeRole([level](server::Player& who) {
            for (const Value& task : who.role()["CurTaskInfo"]["TrunkTask"].keysById())
                if (cfg("zhuxiantask", task)["type"].integer() == toldInTown) // some guides wait for this task
                    who.role().ensureRecord("TrunkTaskFinished").set(task.toText(), 0);
            who.addExp(std::max(0.0, getExpByLevel(level) - who.role()["Exp"].number()));
        });
        sceneFun.popToSceneStackLevel(1);
        sceneFun.replaceScene(screens::scene("mainScene"));
        play([] { return false; });
    }
    for (const Value& task : cfg("zhuxiantask").items())
        EXPECT_TRUE(task["currTaskId"].id() == 0 || task["type"].integer() != toldInTown || isTaskKnown(task)) << task["id"].id();
    EXPECT_EQ(player().role()["glyphsGroup"][0]["Attributelevel"].integer(), 3);
    expectNoGuideFailed(log);

    restart();
    EXPECT_FALSE(play([] { return !guide().empty(); })) << guide() << " must not come again";
}

} // namespace
