// duels - fights the battles of a guild war for the server, without pictures
//
// Usage: duels <task.json> <result.json>
//
// The server starts this program, because the server itself cannot run battles (see server/duels.h). In a guild war,
// members of two guilds fight each other in several lines. A line is a series of duels.
//
//   <task.json>     {lines, teams, pause}: the lines; the teams, by the ids in the lines; seconds between two duels
//   <result.json>   will contain a list with the duels of each line, and what happened in them
//
// The same seed and teams always give the same fight, so a client needs only the seed and the teams to show a duel
// later.

#include "common/screens.h"
#include "rules/guildwar.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/gonghuizhanbattle/scene.h"
#include "scene/battle/trialbattle.h"

#include "base/file.h"
#include "base/json.h"

#include <cstdio>

#include <sys/resource.h>

namespace {

Value fight(clock::ManualClock& clock, const Value& teams, const Value& duel)
{
    constexpr int maxSteps = 30 * 600;
    const Value setUp = duel.clone();
    setUp.set("redData", teams[duel["red"].toText()].clone());
    setUp.set("blueData", teams[duel["blue"].toText()].clone());
    const Ref<Scene> scene = screens::scene(battleMode::guildWar, setUp);
    auto& battle = dynamic_cast<gonghuizhan::spvpBattle&>(*scene);
    director().replace(scene);
    for (int steps = 0; battle.battleResult == 0 && steps < maxSteps; ++steps) {
        clock.advance(stepTime);
        director().step();
    }
    const Value result = battle.result(), damage = result["damage"];
    // The battle puts the blue side's damage first, but the server expects the red side's first.
    result.set("damage", Value::list({damage[1], damage[0]}));
    return result;
}

} // namespace

int main(int count, char** words)
{
    if (count != 3)
        return std::fprintf(stderr, "usage: duels <task.json> <result.json>\n"), 2;
    base::JsonResult read;
    try {
        read = base::readJson(base::readRequiredFile(words[1]));
    } catch (const std::exception& error) {
        return std::fprintf(stderr, "%s\n", error.what()), 2;
    }
    const Value& task = read.value;
    if (!task["lines"].isList()) {
        const char* const fault = read ? "it has no list \"lines\"" : read.error.c_str();
        return std::fprintf(stderr, "cannot read %s: %s\n", words[1], fault), 2;
    }
    ::setpriority(PRIO_PROCESS, 0, 10); // low priority, so that the game stays smooth for players on this computer
    HeadlessSetup program;
    const Value all = Value::list();
    for (const Value& line : task["lines"].items())
        all.push(guildwar::computeLine(line["reds"], line["blues"], line["seed"].number(), task["pause"].number(),
            [&](const Value& duel) { return fight(program.clock, task["teams"], duel); }));
    return base::writeFile(words[2], base::writeJson(all), true) ? 0 : 1;
}
