// Measures how long the client needs to load a role after a month of play, to calculate the strength of its heroes, and
// to find all buttons that need a red dot. Also measures the steps of a fight between twelve heroes.
#include "common/glocal.h"
#include "common/userdata.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "init.h"
#include "refresh/refreshnode.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/battle/battlebase.h"

#include "base/json.h"
#include "engine/director.h"
#include "engine/files.h"
#include "engine/label.h"
#include "engine/skeleton.h"
#include "engine/sprite.h"
#include "engine/window.h"

#include <benchmark/benchmark.h>

namespace {

std::string monthOfPlay()
{
    const Value heroes = Value::record(), items = Value::record(), stages = Value::record(), skills = Value::record();
    for (int skill = 1; skill <= 5; ++skill)
        skills.set(std::to_string(31001000 + skill), 12);
    for (int at = 0; at < 300; ++at) {
        const std::string uid = std::to_string(100000000 + at);
        heroes.set(uid,
            Value::record({{"uid", uid}, {"id", 31001 + at % 20}, {"Lev", 40}, {"Exp", 9000}, {"QualityLv", 4},
                {"Stage", 2}, {"Star", 3}, {"StarStage", 4}, {"Rarity", 1},
                {"UpStageEquip", Value::list({111001, 111002, 0, 111004, 111005, 0, 0, 0})},
                {"FuMo", Value::list({0, 0, 0, 0, 0, 0, 0, 0})}, {"StudiedSkill", skills},
                {"StudiedTalent", Value::list({4011, 4012, 0, 0, 0, 0, 0})},
                {"StudiedPassiveSkill", Value::record()}}));
    }
    for (const Value& item : cfg("object").keysById())
        if (items.size() < 2000)
            items.set(item.toText(), Value::record({{"uid", item}, {"id", item.id()}, {"count", 3}}));
    for (int at = 0; at < 1500; ++at)
        stages.set(std::to_string(10101 + at),
            Value::record({{"id", 10101 + at}, {"getStarNum", 3}, {"count", 2}, {"baoXiang", 1}, {"boss", 0},
                {"VipBuyBossCount", 0}}));
    return writeJson(Value::record({{"UserID", 5}, {"DataBuff", Value::record()},
        {"RoleData", Value::record({{"RoleType", 400}, {"Lev", 40}, {"MercenaryData", heroes}, {"PropData", items}, {"MissionData", stages}})}}));
}

void initialise()
{
    static const bool once = [] {
        useShippedResources();
        files::setWritableFolder("/tmp/benchmark-client/");
        setUpGame();
        gLocal.readRole(readJson(R"({"IP": "1.1.1.1", "Port": 1, "AccountID": 1})").value, 5);
        return true;
    }();
    (void)once;
}

void roleArrives(benchmark::State& state)
{
    initialise();
    const std::string text = monthOfPlay();
    for (auto _ : state)
        gPLAYER.setRoleData(readJson(text, "a role"));
    state.SetLabel(std::to_string(text.size() / 1024) + " KiB");
}

void powerOf300Heroes(benchmark::State& state)
{
    initialise();
    gPLAYER.setRoleData(readJson(monthOfPlay(), "a role"));
    for (auto _ : state) {
        double power = 0;
        for (const Value& hero : sMercenaryData.value().items())
            power += RoleAttribute(hero["uid"], gCon.role_attributeCalculate_grow).getForceValue();
        benchmark::DoNotOptimize(power);
    }
}

void allRedPoints(benchmark::State& state)
{
    initialise();
    gPLAYER.setRoleData(readJson(monthOfPlay(), "a role"));
    for (auto _ : state)
        benchmark::DoNotOptimize(refreshRedPoint(ROOT));
}

// Returns a scene like a fight: twelve figures in front of a landscape, with effects, and with a rising number above
// each figure. Every second figure is half transparent.
Ref<Scene> fight()
{
    const auto scene = make<Scene>();
    for (const char* layer : {"map/sky-rift.png", "map/far-rift.png", "map/middle-rift.png", "map/ground-rift.png"})
        scene->create<Sprite>(layer).setPosition(640, 480);
    for (int at = 0; at < 12; ++at) {
        Skeleton& figure = scene->create<Skeleton>("role/" + std::to_string(31001 + at));
        figure.play(at % 3 == 0 ? "pugong1" : "daiji", true);
        figure.setPosition(120 + 90 * at, 300 + 40 * (at % 4));
        figure.setOpacity(at % 2 == 0 ? 128 : 255);
        Label& number = scene->create<Label>(std::to_string(1234 + at), 28);
        number.setOutline(3);
        number.setPosition(figure.position() + Vec2{0, 180});
        number.run(forever(sequence({moveBy(0.5, {0, 40}), moveBy(0, {0, -40})})));
    }
    for (int at = 0; at < 6; ++at) {
        Skeleton& effect = scene->create<Skeleton>("effect/" + std::to_string(100101 + at));
        effect.play("1", true);
        effect.setPosition(200 + 160 * at, 420);
    }
    return scene;
}

// The argument is the window's width. With 32 pixels, almost no time is spent on filling pixels.
void fightDrawn(benchmark::State& state)
{
    initialise();
    Window window({.title = "benchmark",
        .width = static_cast<int>(state.range(0)),
        .height = static_cast<int>(state.range(0)) * 9 / 16,
        .headless = true});
    director().replace(fight());
    for (int step = 0; step < 60; ++step) {
        director().step();
        window.draw();
    }
    for (auto _ : state) {
        director().step();
        window.draw();
    }
    director().clear();
}

// A fight between twelve heroes. It never ends, because step() restores the health of all of them.
struct Endless {
    explicit Endless(bool pictures)
        : battle((initialise(), battle::pictures = pictures, make<BattleBase>(7, "", BATTLE_TYPE::SINGLE_DT)))
    {
        battle::random.reseed(1);
        director().replace(battle);
        director().step();
        for (int at = 0; at < 12; ++at) {
            const int team = at % 2 == 0 ? SOILDER_TEAM::RED_TEAM : SOILDER_TEAM::BLUE_TEAM;
            battle->NBroleBeginFight(*battle->NBAddRoleToBattle(31001 + at, 10001, 500 + 30 * at, 300 + 20 * (at / 2), team));
        }
        battle->setState(GAME_STATE::FIGHT);
        battle->fullAuto = true;
    }
    ~Endless()
    {
        director().clear();
        battle::pictures = true;
    }
    void step()
    {
        director().step();
        for (const int team : {SOILDER_TEAM::RED_TEAM, SOILDER_TEAM::BLUE_TEAM})
            for (const auto& role : battle->getTeamList(team))
                role->hp = role->fullhp;
    }
    Ref<BattleBase> battle;
};

void twelveFight(benchmark::State& state)
{
    Endless fight(false);
    for (auto _ : state)
        fight.step();
}

void twelveFightSeen(benchmark::State& state)
{
    initialise();
    // The window is so small that almost no time is spent on filling pixels.
    Window window({.title = "benchmark", .width = 32, .height = 18, .headless = true});
    Endless fight(true);
    // Shows everything once before the measurement, because pictures are only created or loaded when they are first
    // shown.
    for (int step = 0; step < 1200; ++step) {
        fight.step();
        window.draw();
    }
    for (auto _ : state) {
        fight.step();
        window.draw();
    }
}

BENCHMARK(twelveFight)->Unit(benchmark::kMicrosecond);
BENCHMARK(twelveFightSeen)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
BENCHMARK(fightDrawn)->Arg(32)->Arg(1280)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(roleArrives)->Unit(benchmark::kMillisecond);
BENCHMARK(powerOf300Heroes)->Unit(benchmark::kMillisecond);
BENCHMARK(allRedPoints)->Unit(benchmark::kMillisecond);

} // namespace
