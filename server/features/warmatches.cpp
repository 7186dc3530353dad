/*
 * Decides the matches of a guild war and reports how they stand. updateMatch takes the duels from
 * real battles once these are ready, and decideMatch computes them from strength and chance. Both
 * store the duels in the match's lines first and then call winnerOf, which reads them through
 * lineStateAt. The times of duels count from the beginning of their match, so lineStateAt and
 * hasEnded expect such a time, while memberResults expects a time on the same clock as the match's
 * `begin`.
 */
#include "server/features/warmatches.h"

#include "server/duels.h"
#include "server/features/players.h"

#include "rules/guildwar.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace server {

namespace {

// Players who have set no line-up for the war fight with their arena line-up.
Value warLineUp(const Player& player)
{
    const Value lineUp = player.role()["UBEmabattleData"];
    return lineUp.empty() ? arenaLineUp(player) : lineUp;
}

// Returns a player and the player's heroes, in the form that battles need.
Value teamOf(Player& player)
{
    const Value team = publicRecord(player, false);
    team.set("unionembattle", fighters(player, warLineUp(player)));
    return team;
}

// Decides a duel by strength and chance, without a battle. This is enough for duels that nobody will watch.
Value decideByStrength(Realm& realm, const Value& duel, base::Random& random)
{
    constexpr double healthPerStrength = 0.5; // a team's health for each point of its strength, measured in battles
    double strength[2], health[2];
    for (const auto& [side, playerField] : {std::pair{0, "red"}, {1, "blue"}}) {
        health[side] = duel["hpdata"][side]["0"].number(1);
        // Health is a share from 0 to 1, and 1 if the duel gives none. The added 1 keeps the
        // strength above zero even for a player who isn't found, so that the ratio below never
        // divides by zero.
        strength[side] = strengthInWar(realm, duel[playerField].id()) * health[side] * random.between(0.75, 1.25) + 1;
    }
    const int winner = strength[0] >= strength[1] ? 0 : 1;
    const double strengthRatio = strength[1 - winner] / strength[winner];
    // The closer the duel, the less health the winner keeps. At a ratio of 0.6, a winner who began
    // with full health keeps 0.8 of it. At equal strength the formula gives 0, so the minimum of
    // 0.05 keeps the winner alive.
    const double healthLeft = std::max(0.05, health[winner] * std::sqrt(1 - strengthRatio * strengthRatio));
    const Value hpdata = Value::list({Value::record(), Value::record()});
    const Value kills = Value::list({0, 0}), damage = Value::list({0, 0});
    hpdata[winner].set("0", healthLeft);
    // Returns how many of a team's five fighters are alive if the team has this share of its health left.
    const auto fightersAlive = [](double healthShare) { return std::ceil(5 * healthShare); };
    // The winner defeats all fighters that the loser still had: three if the loser began with half
    // of its health. The loser defeats those that the winner lost: two if the winner's health
    // falls from 1 to 0.5.
    kills.set(winner, fightersAlive(health[1 - winner]));
    kills.set(1 - winner, fightersAlive(health[winner]) - fightersAlive(healthLeft));
    // The strengths already include the health at the start. With 1000 against 600, both at full
    // health, the winner deals 300 damage and the loser about 100.
    damage.set(winner, std::floor(strength[1 - winner] * healthPerStrength));
    damage.set(1 - winner, std::floor(strength[winner] * healthPerStrength * (1 - healthLeft / health[winner])));
    // An even duel lasts 40 seconds, and a very uneven one little more than 10. This function
    // never returns a `winIndex` of 0, which lineStateAt counts as a defeat of both sides.
    return Value::record({{"battleTime", 10 + 30 * strengthRatio}, {"hpdata", hpdata},
        {"winIndex", winner == 0 ? 1 : -1}, {"killNum", kills}, {"damage", damage}});
}

// Returns the winner of a match, 0 for red or 1 for blue. This is the guild that has won more of the match's three
// lines (series of duels). If both have won the same number, the number of members who are not defeated decides, and
// then the strength.
int winnerOf(Realm& realm, const Value& match)
{
    double points[2] = {0, 0};
    for (const Value& line : match["lines"].items()) {
        constexpr double pointsPerLine = 1000, pointsPerMember = 1;
        // The largest possible time makes lineStateAt count all duels of the line.
        const LineState end = lineStateAt(line, std::numeric_limits<double>::max());
        if (end.winner >= 0)
            points[end.winner] += pointsPerLine;
        // A line is worth far more than a member, so the members left matter only if the lines are
        // even, as long as there are fewer than 1000 of them.
        points[0] += pointsPerMember * static_cast<double>(line["reds"].size() - end.fallen[0]);
        points[1] += pointsPerMember * static_cast<double>(line["blues"].size() - end.fallen[1]);
    }
    if (points[0] != points[1])
        return points[0] > points[1] ? 0 : 1;
    double strength[2] = {0, 0};
    for (const Value& line : match["lines"].items())
        for (const auto& [side, members] : {std::pair{0, "reds"}, {1, "blues"}})
            for (const Value& id : line[members].items())
                strength[side] += strengthInWar(realm, id.id());
    return strength[0] >= strength[1] ? 0 : 1;
}

} // namespace

double strengthInWar(Realm& realm, std::int64_t userId)
{
    if (Population::isSimulated(userId))
        return realm.population.strengthOf(userId);
    const Player* const player = realm.find(userId);
    // A player who isn't found counts as having no strength, which isn't an error.
    return player ? strengthOfLineUp(*player, warLineUp(*player)) : 0;
}

// Replays the duels up to `time`. They must be in order of time, because the loop stops at the
// first one that hasn't ended. `duel` is then that duel, or the last one if all have ended.
LineState lineStateAt(const Value& line, double time)
{
    LineState state;
    for (const Value& duel : line["duels"].items()) {
        state.duel = duel;
        state.hasEnded = time >= duel["begin"].number() + duel["battleTime"].number();
        if (!state.hasEnded)
            break;
        // A `winIndex` above 0 means that red won, and below 0 that blue won. At 0, both members
        // fall.
        state.fallen[0] += duel["winIndex"].integer() <= 0;
        state.fallen[1] += duel["winIndex"].integer() >= 0;
    }
    const std::size_t membersLeft[2] = {line["reds"].size() - state.fallen[0], line["blues"].size() - state.fallen[1]};
    // The end of the latest duel isn't enough: one side must also have no members left. With three
    // reds, two blues and the results 1 and 0, two reds and no blues remain, so red wins. If
    // nobody remains on either side, the line ends without a winner.
    state.hasEnded = state.hasEnded && (membersLeft[0] == 0 || membersLeft[1] == 0);
    if (state.hasEnded && membersLeft[0] + membersLeft[1] > 0)
        state.winner = membersLeft[0] > 0 ? 0 : 1;
    return state;
}

// A match without a `winner` hasn't been decided, so its lines aren't looked at.
bool hasEnded(const Value& match, double time)
{
    return match.has("winner")
        && std::ranges::all_of(std::vector{0, 1, 2},
            [&](int line) { return lineStateAt(match["lines"][line], time).hasEnded; });
}

void addTeams(Realm& realm, const Value& match, const Value& teams)
{
    for (const Value& line : match["lines"].items())
        for (const char* side : {"reds", "blues"})
            for (const Value& id : line[side].items())
                if (Player* const player = realm.find(id.id()))
                    teams.set(id.toText(), teamOf(*player));
}

void updateMatch(Realm& realm, const Value& match, const Value& teams)
{
    const Value lines = match["lines"];
    // The key of a match in `realm.duels` is the seed of its first line, which no other match has.
    std::shared_ptr<Duels>& battles = realm.duels[lines[0]["seed"].integer()];
    // The battles are created only once, and `battles` refers to the entry in `realm.duels`, so
    // later calls find them there. The `teams` of later calls have no effect.
    if (!battles)
        battles = std::make_shared<Duels>(lines, teams, guildRule(realm, "gildewarbattleintervaltime"));
    // A missing result leaves the match as it is, so that a later call can try again. An empty
    // result means that strength has to decide.
    const Value duels = battles->result();
    if (duels.missing())
        return;
    if (duels.empty())
        return decideMatch(realm, match);
    for (std::size_t at = 0; at < lines.size(); ++at)
        lines[at].set("duels", duels[at].clone());
    match.set("watched", true);
    match.set("winner", winnerOf(realm, match));
}

void decideMatch(Realm& realm, const Value& match)
{
    for (const Value& line : match["lines"].items()) {
        // Each line has its own generator, started from its seed and shared by its duels. Deciding
        // the line again with the same strengths gives the same result.
        base::Random random(static_cast<std::uint64_t>(line["seed"].integer()));
        line.set("duels",
            guildwar::computeLine(line["reds"], line["blues"], line["seed"].number(),
                guildRule(realm, "gildewarbattleintervaltime"),
                [&](const Value& duel) { return decideByStrength(realm, duel, random); }));
    }
    match.set("winner", winnerOf(realm, match));
}

Value memberResults(const Value& matches, std::int64_t guild, const Value& members, double time)
{
    const Value results = Value::record();
    // All members start with zeros, so those who haven't fought are in the list too.
    for (const Value& id : members.items())
        results.set(id.toText(), Value::record({{"id", id}, {"killNum", 0}, {"damage", 0}}));
    // The guild can be red in one match and blue in another. `side` selects its half of `killNum`
    // and `damage`. Duels that haven't ended by `time` don't count: in a match that begins at
    // 1000, a duel with `begin` 40 and `battleTime` 25 counts from 1065.
    for (const Value& match : matches.items())
        for (const auto& [side, guildField, playerField] : {std::tuple{0, "red", "red"}, {1, "blue", "blue"}})
            if (match[guildField].id() == guild)
                for (const Value& line : match["lines"].items())
                    for (const Value& duel : line["duels"].items())
                        if (const Value result = results[duel[playerField].toText()]; result.isRecord()
                            && match["begin"].number() + duel["begin"].number() + duel["battleTime"].number() <= time) {
                            result.add("killNum", duel["killNum"][side].number());
                            result.add("damage", std::floor(duel["damage"][side].number()));
                        }
    const Value list = Value::list();
    for (const Value& result : results.items())
        list.push(result);
    list.sort([](const Value& a, const Value& b) { return a["damage"].number() > b["damage"].number(); });
    return list;
}

} // namespace server
