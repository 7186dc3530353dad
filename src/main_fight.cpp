// Fights a stage without pictures, as fast as the processor allows, and tells how it went:
//
//   fight 10101 [level=5] [heroes=31001,31002] [seed=1] [times=100]
//
// The party is the main role 400 and the heroes named, all of one level.

#include "common/glocal.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "init.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/scenefun.h"
#include "tools/trialparty.h"

#include "base/clock.h"
#include "base/number.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <unistd.h>

namespace {

struct Fight : sdtBattle {
    using sdtBattle::sdtBattle;
    void report(bool) override {} // to nobody
    bool over() const { return battleResult != 0; }
    bool won() const { return battleResult == BATTLE_RESULT::VICTORY; }
};

} // namespace

int main(int count, char** words)
{
    std::int64_t stage = 0, level = 5, seed = 1, times = 1;
    std::string heroes = "31001,31002";
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto value = [&](std::string_view name) { return word.starts_with(name) ? word.substr(name.size()) : std::string_view(); };
        if (!value("level=").empty())
            level = parseInteger(value("level=")).value_or(level);
        else if (!value("seed=").empty())
            seed = parseInteger(value("seed=")).value_or(seed);
        else if (!value("times=").empty())
            times = parseInteger(value("times=")).value_or(times);
        else if (word.starts_with("heroes="))
            heroes = value("heroes=");
        else
            stage = parseInteger(word).value_or(0);
    }
    useShippedResources();
    if (!cfg("mission", stage).isRecord())
        return std::fprintf(stderr, "fight <stage> [level=5] [heroes=31001,31002] [seed=1] [times=1]\n"), 2;
    const std::string folder = (std::filesystem::temp_directory_path() / ("fight" + std::to_string(::getpid()))).string() + "/";
    files::setWritableFolder(folder);
    sound::setSilent(true);
    clock::Held clock{1'766'400'000};
    gLocal.open();
    gFun.scene = &sceneFun;
    battle::pictures = false;

    const Value setUp = trialParty(stage, level, heroes);
    const auto begin = std::chrono::steady_clock::now();
    std::int64_t steps = 0, victories = 0;
    for (std::int64_t round = 0; round < times; ++round) {
        battle::random.reseed(static_cast<std::uint64_t>(seed + round));
        const auto fight = make<Fight>(setUp);
        director().replace(fight);
        director().step();
        std::int64_t taken = 0;
        for (; !fight->over() && taken < 30 * 600; ++taken) {
            clock.advance(stepTime);
            director().step();
        }
        steps += taken;
        victories += fight->won();
        if (times <= 10) {
            std::printf("%s after %.1f s\n", !fight->over() ? "no end" : fight->won() ? "won" : "lost", static_cast<double>(taken) * stepTime);
            for (const auto& [who, did] : fight->statistics)
                std::printf("  %s %-6lld damage %8.0f  healing %8.0f\n", who.first == SOILDER_TEAM::RED_TEAM ? "red " : "blue", static_cast<long long>(who.second), did.effectDamage, did.effectCure);
        }
    }
    const double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    std::printf("%lld of %lld won, %.1f s each; %.0f times faster than watched, %.1f us a step\n", static_cast<long long>(victories), static_cast<long long>(times),
        static_cast<double>(steps) * stepTime / static_cast<double>(times), static_cast<double>(steps) * stepTime / took, took / static_cast<double>(steps) * 1e6);
    director().clear();
    std::filesystem::remove_all(folder);
}
