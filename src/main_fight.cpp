// Fights without pictures, as fast as the processor allows, and tells how it went:
//
//   fight 10101 [level=5] [heroes=31001,31002] [role=400] [seed=1] [times=100] [apart=1] [auto=3]
//   fight 31001,31002 31005,31006 [levels=5,8]
//
// The first form is a stage, a level of the dreamland (1001), a guild's raid (1100101) or a world boss (1
// or 2); the second is two parties in the arena, each with a main role; with war=1 as in a guild's war. Nobody
// taps, so the main role uses its skills by itself (auto=2), and everybody their ultimates (auto=3).
// Each time has a seed of its own, but with apart=0: then all fights must be the same.

#include "common/glocal.h"
#include "common/screens.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "init.h"
#include "scene/allscreens.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"
#include "tools/commontools.h"

#include "base/clock.h"
#include "base/number.h"
#include "engine/files.h"
#include "engine/sound.h"

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <map>
#include <set>
#include <unistd.h>

namespace {

// Nobody hears how a fight has ended.
struct Alone : PlotEngine, SimulatedServer {
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }
} alone;

struct Wish {
    std::map<std::string, std::int64_t, std::less<>> numbers{{"level", 5}, {"role", 400}, {"seed", 1}, {"times", 1}, {"apart", 1}, {"auto", 3}, {"war", 0}};
    std::vector<std::string> parties;
    std::int64_t place = 0;
    TrialBattle::Party party, against;
};

bool understand(Wish& wish, int count, char** words)
{
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto equals = word.find('=');
        if (const auto known = wish.numbers.find(word.substr(0, equals)); known != wish.numbers.end() && equals != word.npos)
            known->second = parseInteger(word.substr(equals + 1)).value_or(known->second);
        else if (word.starts_with("heroes="))
            wish.party.heroes = word.substr(7);
        else if (word.starts_with("levels=")) {
            const auto both = split(word.substr(7), ",");
            if (both.size() == 2)
                wish.party.level = parseInteger(both[0]).value_or(5), wish.against.level = parseInteger(both[1]).value_or(5);
        } else if (word.starts_with("31") || word.find(',') != word.npos)
            wish.parties.emplace_back(word);
        else if (const auto place = parseInteger(word))
            wish.place = *place;
        else
            return false;
    }
    for (TrialBattle::Party* party : {&wish.party, &wish.against}) {
        party->mainRole = wish.numbers["role"];
        if (party->level == TrialBattle::Party().level)
            party->level = wish.numbers["level"];
    }
    if (wish.parties.size() == 2)
        wish.party.heroes = wish.parties[0], wish.against.heroes = wish.parties[1];
    return wish.parties.size() == 2 || wish.place != 0;
}

std::string damage(const BattleBase& battle)
{
    std::string told;
    for (const auto& [who, did] : battle.statistics)
        told += base::format("  %s %s %d: damage %d, healing %d\n", who.first == SOILDER_TEAM::RED_TEAM ? "red " : "blue", cfg("rolelist", who.second)["name"], who.second,
            std::floor(did.effectDamage), std::floor(did.effectCure));
    return told;
}

} // namespace

int main(int count, char** words)
{
    Wish wish;
    useShippedResources();
    const std::string folder = (std::filesystem::temp_directory_path() / ("fight" + std::to_string(::getpid()))).string() + "/";
    files::setWritableFolder(folder);
    sound::setSilent(true);
    clock::Held clock{1'766'400'000};
    gLocal.open();
    gFun.scene = &sceneFun;
    gFun.plotEvent = &alone;
    gFun.simNet = &alone;
    registerScreens();
    battle::pictures = false;

    TrialBattle trial;
    if (understand(wish, count, words))
        trial = wish.numbers["war"] != 0 ? TrialBattle::replay(wish.numbers["seed"], wish.party, wish.against) : TrialBattle::at(wish.place, wish.party, wish.against);
    if (trial.mode.empty())
        return std::fprintf(stderr, "fight <stage> or fight <heroes> <heroes>; see the top of main_fight.cpp\n"), 2;

    const auto begin = std::chrono::steady_clock::now();
    const std::int64_t times = wish.numbers["times"];
    std::int64_t steps = 0, victories = 0;
    std::set<std::string> outcomes;
    for (std::int64_t round = 0; round < times; ++round) {
        battle::random.reseed(static_cast<std::uint64_t>(wish.numbers["seed"] + round * wish.numbers["apart"]));
        const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
        modeBattle& fight = dynamic_cast<modeBattle&>(*scene);
        if (wish.numbers["war"] == 0)
            fightByItself(fight, static_cast<int>(wish.numbers["auto"]));
        director().replace(scene);
        director().step();
        std::int64_t taken = 0;
        for (; fight.battleResult == 0 && taken < 30 * 900; ++taken) {
            clock.advance(stepTime);
            director().step();
        }
        const bool won = fight.battleResult == BATTLE_RESULT::VICTORY;
        steps += taken;
        victories += won;
        const std::string told = base::format("%s after %.1f s\n", fight.battleResult == 0 ? "no end" : won ? "won" : "lost", static_cast<double>(taken) * stepTime) + damage(fight);
        outcomes.insert(told);
        if (times <= 10)
            std::printf("%s", told.c_str());
    }
    const double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    std::printf("%lld of %lld won, %zu different fights, %.1f s each; %.0f times faster than watched, %.1f us a step\n", static_cast<long long>(victories),
        static_cast<long long>(times), outcomes.size(),
        static_cast<double>(steps) * stepTime / static_cast<double>(times), static_cast<double>(steps) * stepTime / took, took / static_cast<double>(steps) * 1e6);
    director().clear();
    std::filesystem::remove_all(folder);
}
