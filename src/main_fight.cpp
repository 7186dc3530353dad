// fight - plays battles without pictures, as fast as possible, and prints how they went
//
// fight shows how strong heroes, stages and bosses are with the current tables. All battles run automatically.
//
// USAGE
//   fight <place> [<option>] ...                   a party in a stage or against a boss
//   fight <heroes> <heroes> [<option>] ...         two parties in the arena
//   fight teams=<number> [<option>] ...            random teams: which heroes win most
//   fight growth=<level> [<option>] ... [<place>]  what each kind of growth is worth in battle
//   fight tries=<file> [<option>] ... [<stages>]   battles that build/month has saved, played again
//
// <place> is a stage (10101), a level of the dreamland (1001), a guild raid (1100101) or a world boss (1 or 2).
// <heroes> are ids: 31001,31002. Each party also has a main role.
//
// The first two forms print the result of each battle, and the damage and healing of each fighter (only the number of
// victories if there are more than 10 battles).
//
// OPTIONS
//   level=5             level of all fighters
//   levels=5,8          different levels for the two parties
//   heroes=31001,31002  heroes of the party in a stage
//   role=400            the main role
//   grown=1             the fighters also have the grades, skills, talents and glyphs that players have at their level
//   times=100           number of battles (default: 1). Each has another random seed.
//   seed=1              random seed of the first battle
//   apart=0             use the same seed for all battles, to check that they are all the same
//   auto=3              which skills are used automatically: none (1), the main role's (2), or also the ultimates of
//                       all heroes (3, the default)
//   harder=-2           make the enemies of a stage 2 levels weaker than the tables say; a positive number makes them
//                       stronger
//   log=1               log every trigger that fires, with the text in its column `discrip` (table `cflist`)
//   war=1               with two parties: play a duel of a guild war instead of an arena battle
//
// TEAMS: fight teams=200 [level=30] [heroes=31001,31002]
// Plays as many battles as 200 teams need to meet each other once. Both teams are chosen at random for each battle.
// Prints how often each hero and main role was in the winning team, and which pairs of them won most and least often.
// heroes= puts these heroes into the left team of every battle. If there are four, role= is the team's main role.
//
// GROWTH: fight growth=30 [heroes=31001,31002] [times=100] [10106]
// Takes each of these heroes with the growth that is usual at level 30. Prints what every further step of growth costs
// and changes: the hero's attributes, and how long the team needs for a stage and how much health it has left then. The
// default is a stage that players reach at this level.
//
// TRIES: fight tries=/tmp/month123/tries [harder=-2,3] [109]
// `build/month behind=4 keeps=1` simulates a player for a month, and saves the player's first battle in each stage.
// This plays these battles again with the current tables, and prints how many are won by players who have grown as far
// as their level allows, and by players who are 4 levels behind. harder=-2,3 repeats this for enemies from 2 levels
// weaker to 3 levels stronger. 109 selects the stages whose ids begin with 109.

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/battle/growthsteps.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/battle/firsttrycounts.h"
#include "tools/texts.h"

#include "base/log.h"
#include "base/number.h"
#include "base/random.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <map>
#include <set>

namespace {

struct Options {
    std::map<std::string, std::int64_t, std::less<>> numbers{{"level", 5}, {"role", 400}, {"seed", 1}, {"times", 1},
        {"apart", 1}, {"auto", 3}, {"log", 0}, {"war", 0}, {"grown", 0}, {"teams", 0}, {"growth", 0}};
    std::vector<std::string> parties;
    std::int64_t place = 0;
    std::string tries;
    std::string requiredHeroes; // the value of heroes=; empty if it was not given
    int minAddedLevels = 0, maxAddedLevels = 0; // the values of harder=: levels that are added to the enemies
    TrialBattle::Party party, against;
};

// Returns false, and prints the word, if one of the words is not an option.
bool readOptions(Options& options, int count, char** words)
{
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        const auto equals = word.find('=');
        if (const auto number = options.numbers.find(word.substr(0, equals));
            number != options.numbers.end() && equals != word.npos)
            number->second = parseInteger(word.substr(equals + 1)).value_or(number->second);
        else if (word.starts_with("heroes="))
            options.party.heroes = options.requiredHeroes = word.substr(7);
        else if (word.starts_with("tries="))
            options.tries = word.substr(6);
        else if (word.starts_with("harder=")) {
            const auto range = split(word.substr(7), ",");
            options.minAddedLevels = static_cast<int>(parseInteger(range.front()).value_or(0));
            options.maxAddedLevels = static_cast<int>(parseInteger(range.back()).value_or(0));
        } else if (word.starts_with("levels=")) {
            const auto range = split(word.substr(7), ",");
            if (range.size() == 2) {
                options.party.level = parseInteger(range[0]).value_or(5);
                options.against.level = parseInteger(range[1]).value_or(5);
            }
        } else if (word.starts_with("31") || word.find(',') != word.npos)
            options.parties.emplace_back(word);
        else if (const auto place = parseInteger(word))
            options.place = *place;
        else
            return std::fprintf(stderr, "unknown option: %s\n", words[i]), false;
    }
    for (TrialBattle::Party* party : {&options.party, &options.against}) {
        party->mainRole = options.numbers["role"];
        party->grown = options.numbers["grown"] != 0;
        if (party->level == TrialBattle::Party().level)
            party->level = options.numbers["level"];
    }
    if (options.parties.size() == 2)
        options.party.heroes = options.parties[0], options.against.heroes = options.parties[1];
    return true;
}

std::string damage(const BattleBase& battle)
{
    std::string text;
    for (const auto& [fighter, totals] : battle.statistics)
        text += base::format("  %s %s %d: damage %d, healing %d\n",
            fighter.first == SOILDER_TEAM::RED_TEAM ? "red " : "blue", cfg("rolelist", fighter.second)["name"],
            fighter.second, std::floor(totals.effectDamage), std::floor(totals.effectCure));
    return text;
}

struct Duel {
    int result;
    double seconds;
};

// Plays a duel of a guild war, in which all skills are used automatically. `result` is 0 if nobody has won in time.
Duel duel(clock::ManualClock& clock, const TrialBattle& trial)
{
    const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
    modeBattle& fight = dynamic_cast<modeBattle&>(*scene);
    setAutoFight(fight, 3);
    director().replace(scene);
    int steps = 0;
    for (; fight.battleResult == 0 && steps < 30 * 300; ++steps) {
        clock.advance(stepTime);
        director().step();
    }
    return {fight.battleResult, steps * stepTime};
}

void compareHeroes(clock::ManualClock& clock, const Options& options)
{
    const auto number = [&options](const char* name) { return options.numbers.find(name)->second; };
    base::Random random;
    random.reseed(static_cast<std::uint64_t>(number("seed")));
    std::vector<std::int64_t> heroes;
    for (const Value& row : cfg("rolelist").items())
        if (row["isCall"].integer() == 1)
            heroes.push_back(row["id"].integer());
    constexpr std::array<std::int64_t, 3> mainRoles{200, 400, 500};
    const auto pickRandom = [&random](const auto& list) {
        return list[static_cast<std::size_t>(random.integer(0, static_cast<std::int64_t>(list.size()) - 1))];
    };
    // Returns a team that contains these heroes. The main role comes first. The rest of the team is chosen at random.
    const auto randomTeam = [&](const std::vector<std::int64_t>& fixedHeroes) {
        std::vector<std::int64_t> team{fixedHeroes.size() == 4 ? number("role") : pickRandom(mainRoles)};
        team.insert(team.end(), fixedHeroes.begin(), fixedHeroes.end());
        while (team.size() < 5)
            if (const auto next = pickRandom(heroes); std::ranges::find(team, next) == team.end())
                team.push_back(next);
        return team;
    };
    const auto party = [&](const std::vector<std::int64_t>& team) {
        return TrialBattle::Party{.mainRole = team[0],
            .level = number("level"),
            .heroes = base::format("%d,%d,%d,%d", team[1], team[2], team[3], team[4]),
            .grown = true};
    };
    std::vector<std::int64_t> fixedHeroes; // heroes who are in the left team of every battle
    if (!options.requiredHeroes.empty())
        for (const std::string_view hero : split(options.requiredHeroes, ","))
            fixedHeroes.push_back(parseInteger(hero).value_or(0));
    std::map<std::int64_t, std::pair<int, int>> record; // for each hero: battles won, battles fought
    std::map<std::pair<std::int64_t, std::int64_t>, std::pair<int, int>> pairs;
    double seconds = 0;
    int leftVictories = 0;
    const auto fights = number("teams") * (number("teams") - 1) / 2;
    for (std::int64_t fight = 0; fight < fights; ++fight) {
        const auto leftTeam = randomTeam(fixedHeroes), rightTeam = randomTeam({});
        const Duel outcome = duel(clock,
            TrialBattle::replay(random.integer(1, 1000000), party(leftTeam), party(rightTeam)));
        seconds += outcome.seconds;
        if (outcome.result == 0)
            continue;
        const bool won = outcome.result == BATTLE_RESULT::VICTORY;
        leftVictories += won;
        for (const auto& [team, victory] : {std::pair(leftTeam, won), std::pair(rightTeam, !won)})
            for (const std::int64_t hero : team) {
                record[hero].first += victory;
                ++record[hero].second;
                for (const std::int64_t other : team)
                    if (hero < other) {
                        pairs[{hero, other}].first += victory;
                        ++pairs[{hero, other}].second;
                    }
            }
    }
    for (const auto& [hero, counts] : record)
        std::printf("%lld %s: %d of %d, %.0f %%\n", static_cast<long long>(hero),
            cfg("rolelist", hero)["name"].toText().c_str(), counts.first, counts.second,
            100.0 * counts.first / counts.second);
    constexpr std::size_t shownPairs = 8;
    constexpr int minBattles = 100;
    std::vector<std::pair<double, std::pair<std::int64_t, std::int64_t>>> ranked;
    for (const auto& [pair, counts] : pairs)
        if (counts.second >= minBattles)
            ranked.emplace_back(100.0 * counts.first / counts.second, pair);
    std::ranges::sort(ranked, std::greater<>());
    for (std::size_t at = 0; at < ranked.size(); ++at)
        if (at < shownPairs || at + shownPairs >= ranked.size())
            std::printf("%s and %s: %.0f %%\n", cfg("rolelist", ranked[at].second.first)["name"].toText().c_str(),
                cfg("rolelist", ranked[at].second.second)["name"].toText().c_str(), ranked[at].first);
    std::printf("%lld battles, %.0f s each, %.0f %% won by the left team\n", static_cast<long long>(fights),
        seconds / static_cast<double>(fights), 100.0 * leftVictories / static_cast<double>(fights));
}

// Returns a text with a fighter's attributes in battle: health, attack and spell power; the chances of critical hits,
// extra hits and blocks; haste; and how much of physical and magical damage the fighter takes.
std::string numbersOf(const Value& record)
{
    const auto fighter = roleBase::create(record["id"].id(), record);
    const RoleAttributeCalc& attributes = fighter->attributes;
    return base::format("%d health, %d attack, %d spell power, "
                        "%.1f%% crit, %.1f%% extra, %.1f%% block, %.3f haste, "
                        "takes %.1f%% of physical and %.1f%% of magical damage",
        std::floor(fighter->fullhp), std::floor(fighter->atk), std::floor(fighter->magic),
        attributes.battle_getCritInfo() * 100, attributes.battle_getMultistrikeInfo() * 100,
        attributes.battle_getBlockInfo() * 100, attributes.battle_getHasteInfo(),
        attributes.battle_getArmorInfo(*fighter) * 100, attributes.battle_getspellarmorInfo(*fighter) * 100);
}

struct StageAverage {
    double seconds = 0, health = 0; // `health`: the part of the team's health that is left, from 0 to 1
};

// Plays a stage `times` times and returns the averages. `member` is the record of one of the party's members, for
// example with one more star. It replaces this member's usual record.
StageAverage average(clock::ManualClock& clock, std::int64_t stage, std::int64_t times, const TrialBattle::Party& party,
    const Value& member)
{
    StageAverage all;
    for (std::int64_t round = 1; round <= times; ++round) {
        const TrialBattle trial = TrialBattle::at(stage, party, {});
        if (member["id"].id() == party.mainRole)
            gROLEDATA.set("RoleData", member.clone());
        else
            for (const Value& hero : sMercenaryData.value().items())
                if (hero["id"].id() == member["id"].id())
                    for (const auto& [field, value] : member.clone().fields())
                        if (field.view() != "uid")
                            hero.set(field.view(), value);
        battle::random.reseed(static_cast<std::uint64_t>(round));
        const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
        modeBattle& fight = dynamic_cast<modeBattle&>(*scene);
        setAutoFight(fight, 3);
        director().replace(scene);
        director().step();
        double full = 0;
        for (const auto& role : fight.redTeamList)
            full += role->fullhp;
        int steps = 0;
        double remaining = 0;
        for (; fight.battleResult == 0 && steps < 30 * 300; ++steps) {
            remaining = 0;
            for (const auto& role : fight.redTeamList)
                remaining += role->isSummon() ? 0 : role->hp;
            clock.advance(stepTime);
            director().step();
        }
        all.seconds += steps * stepTime / static_cast<double>(times);
        all.health += remaining / full / static_cast<double>(times);
    }
    return all;
}

// Returns a stage on the last map that is open at this level.
std::int64_t usualStage(std::int64_t level)
{
    Value last;
    for (const Value& map : cfg("chapterMap").items())
        if (map["id"].id() < 100 && map["unLockLevel"].integer() <= level
            && (last.missing() || map["unLockLevel"].integer() > last["unLockLevel"].integer()))
            last = map;
    return last["MissionId6"].id();
}

void printGrowth(clock::ManualClock& clock, const Options& options)
{
    const auto number = [&options](const char* name) { return options.numbers.find(name)->second; };
    const std::int64_t times = std::max<std::int64_t>(10, number("times")), level = number("growth");
    const std::int64_t stage = options.place != 0 ? options.place : usualStage(level);
    std::printf("averages of %lld battles in stage %lld\n", static_cast<long long>(times),
        static_cast<long long>(stage));
    for (const std::string& id : split(options.party.heroes, ",")) {
        const auto hero = parseInteger(id).value_or(31001);
        const Value record = TrialBattle::fighter(hero, level);
        const TrialBattle::Party party{.mainRole = hero < 1000 ? hero : 400,
            .level = level,
            .heroes = (hero < 1000 ? "31001," : id + ",") + (hero == 31003 ? "31002,31004" : "31003,31002"),
            .grown = true};
        const StageAverage usual = average(clock, stage, times, party, record);
        std::printf("%s %s: %s; %.1f s, %.1f %% health left\n", id.c_str(),
            cfg("rolelist", hero)["name"].toText().c_str(), numbersOf(record).c_str(), usual.seconds,
            usual.health * 100);
        for (const GrowthStep& step : growthSteps(record)) {
            const StageAverage before = step.before.isSameObject(record)
                ? usual
                : average(clock, stage, times, party, step.before);
            const StageAverage after = average(clock, stage, times, party, step.after);
            std::printf("  %-12s %-16s %9.0f gold, %+5.1f %% time, %+5.1f %% health: %s\n", nameOf(step.kind),
                step.name.c_str(), step.gold, (after.seconds / before.seconds - 1) * 100,
                (after.health - before.health) * 100, numbersOf(step.after).c_str());
        }
    }
}

// Makes a stage's enemies stronger by this number of levels, or weaker if it is negative. A battle finds an enemy's
// attributes by an id that contains the enemy's level: adding `idsPerLevel` to the id raises the level by one. The
// tables have attributes for 100 levels.
void addEnemyLevels(std::int64_t stage, int levels)
{
    constexpr std::int64_t first = 1000011, idsPerLevel = 1000, last = first + 101 * idsPerLevel;
    for (int wave = 1; wave <= 5; ++wave)
        if (const Value row = cfg("enemyWave", cfg("mission", stage)[base::format("wave%d", wave)]); row.isRecord())
            for (int slot = 1; slot <= 9; ++slot)
                if (const std::string column = base::format("enemy%d_content", slot);
                    row[column].id() > first && row[column].id() < last)
                    row.set(column, row[column].id() + levels * idsPerLevel);
}

bool winsSavedFight(clock::ManualClock& clock, const FirstTryCounts::SavedFight& saved, const Value& player)
{
    gPLAYER.setRoleData(player.clone());
    sPVEEmbattle = saved.setUp["mercenaryList"].clone();
    sDTEmbattle = sPVEEmbattle.clone();
    const Ref<Scene> scene = screens::scene(saved.mode, saved.setUp.clone());
    modeBattle& fight = dynamic_cast<modeBattle&>(*scene);
    setAutoFight(fight, 3);
    director().replace(scene);
    for (int steps = 0; fight.battleResult == 0 && steps < 30 * 900; ++steps) {
        clock.advance(stepTime);
        director().step();
    }
    return fight.battleResult == BATTLE_RESULT::VICTORY;
}

void replayTries(clock::ManualClock& clock, const Options& options)
{
    gLocal.readRole(Value::record({{"AccountID", "tries"}, {"IP", "127.0.0.1"}, {"Port", 1}}), 1);
    const std::string stages = options.place != 0 ? std::to_string(options.place) : "";
    for (int harder = options.minAddedLevels; harder <= options.maxAddedLevels; ++harder) {
        FirstTryCounts all;
        std::ifstream file(options.tries);
        for (std::string line; std::getline(file, line);) {
            const FirstTryCounts::SavedFight saved = FirstTryCounts::read(line);
            if (!std::to_string(saved.stage).starts_with(stages))
                continue;
            addEnemyLevels(saved.stage, harder);
            for (const bool grown : {true, false})
                all.count(saved.stage, grown, winsSavedFight(clock, saved, grown ? saved.grown : saved.behind));
            addEnemyLevels(saved.stage, -harder);
        }
        std::printf("%+d levels\n", harder);
        all.print();
    }
}

} // namespace

int main(int count, char** words)
{
    HeadlessSetup program;
    clock::ManualClock& clock = program.clock;
    Options options;
    const auto printUsage = [] {
        std::fprintf(stderr,
            "usage: fight <stage> [<option>] ...\n"
            "       fight <heroes> <heroes> [<option>] ...\n"
            "The top of src/main_fight.cpp explains the options and the other forms.\n");
    };
    if (!readOptions(options, count, words))
        return printUsage(), 2;
    base::setLogChannelEnabled("battle", options.numbers["log"] != 0);
    if (options.numbers["teams"] > 1 || options.numbers["growth"] > 0) {
        options.numbers["growth"] > 0 ? printGrowth(clock, options) : compareHeroes(clock, options);
        return 0;
    }
    if (!options.tries.empty()) {
        replayTries(clock, options);
        return 0;
    }
    if (options.parties.size() != 2 && options.place == 0)
        return printUsage(), 2;
    addEnemyLevels(options.place, options.minAddedLevels);
    const TrialBattle trial = options.numbers["war"] != 0
        ? TrialBattle::replay(options.numbers["seed"], options.party, options.against)
        : TrialBattle::at(options.place, options.party, options.against);
    if (trial.mode.empty())
        return std::fprintf(stderr, "there is no stage or boss %lld\n", static_cast<long long>(options.place)), 2;

    const auto begin = std::chrono::steady_clock::now();
    const std::int64_t times = options.numbers["times"];
    std::int64_t steps = 0, victories = 0;
    std::set<std::string> outcomes;
    for (std::int64_t round = 0; round < times; ++round) {
        const std::int64_t seed = options.numbers["seed"] + round * options.numbers["apart"];
        battle::random.reseed(static_cast<std::uint64_t>(seed));
        if (options.numbers["war"] != 0)
            trial.setUp.set("seed", seed); // a duel of a guild war sets its seed by itself when it begins
        const Ref<Scene> scene = screens::scene(trial.mode, trial.setUp);
        modeBattle& fight = dynamic_cast<modeBattle&>(*scene);
        if (options.numbers["war"] == 0)
            setAutoFight(fight, static_cast<int>(options.numbers["auto"]));
        director().replace(scene);
        director().step();
        std::int64_t battleSteps = 0;
        for (; fight.battleResult == 0 && battleSteps < 30 * 900; ++battleSteps) {
            clock.advance(stepTime);
            director().step();
        }
        const bool won = fight.battleResult == BATTLE_RESULT::VICTORY;
        steps += battleSteps;
        victories += won;
        const char* outcome = fight.battleResult == 0 ? "no end" : won ? "won" : "lost";
        const std::string report
            = base::format("%s after %.1f s\n", outcome, static_cast<double>(battleSteps) * stepTime) + damage(fight);
        outcomes.insert(report);
        if (times <= 10)
            std::printf("%s", report.c_str());
    }
    const double realSeconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    std::printf(
        "won %lld of %lld battles with %zu different results, %.1f s each; %.0f times as fast as in the game, %.1f us for each step\n",
        static_cast<long long>(victories), static_cast<long long>(times), outcomes.size(),
        static_cast<double>(steps) * stepTime / static_cast<double>(times),
        static_cast<double>(steps) * stepTime / realSeconds, realSeconds / static_cast<double>(steps) * 1e6);
}
