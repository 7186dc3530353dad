#include "server/features/warmatches.h"

#include "server/duels.h"
#include "server/features/players.h"

#include "rules/guildwar.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace server {

namespace {

Value warLineUp(const Player& player)
{
    const Value own = player.role()["UBEmabattleData"];
    return own.empty() ? arenaLineUp(player) : own;
}

// Returns a player and the player's heroes, in the form that battles need.
Value teamOf(Player& player)
{
    const Value team = publicRecord(player, false);
    team.set("unionembattle", fighters(player, warLineUp(player)));
    return team;
}

// Decides a duel by strength and chance, without a battle. This is enough for duels that nobody will watch.
Value decideByStrength(Realm& realm, const Value& duel, base::Random& dice)
{
    double strength[2], life[2];
    for (const auto& [side, who] : {std::pair{0, "red"}, {1, "blue"}}) {
        life[side] = duel["hpdata"][side]["0"].number(1);
        strength[side] = strengthInWar(realm, duel[who].id()) * life[side] * dice.between(0.75, 1.25) + 1;
    }
    const int winner = strength[0] >= strength[1] ? 0 : 1;
    const double even = strength[1 - winner] / strength[winner], left = std::max(0.05, life[winner] * std::sqrt(1 - even * even));
    const Value hpdata = Value::list({Value::record(), Value::record()}), kills = Value::list({0, 0}), damage = Value::list({0, 0});
    hpdata[winner].set("0", left);
    kills.set(winner, 5);
    kills.set(1 - winner, std::floor(4 * even));
    for (const int side : {0, 1})
        damage.set(side, std::floor(strength[1 - side] * (side == winner ? 8 : 8 * even)));
    return Value::record({{"battleTime", 10 + 30 * even}, {"hpdata", hpdata}, {"winIndex", winner == 0 ? 1 : -1}, {"killNum", kills}, {"damage", damage}});
}

// Returns the winner of a match, 0 for red or 1 for blue. This is the guild that has won more lines. If both have won
// equally many, the number of members who are not beaten decides, and then the strength.
int winnerOf(Realm& realm, const Value& match)
{
    double points[2] = {0, 0};
    for (const Value& line : match["lines"].items()) {
        constexpr double forLine = 1000, forOne = 1;
        const LineState end = lineStateAt(line, std::numeric_limits<double>::max());
        if (end.winner >= 0)
            points[end.winner] += forLine;
        points[0] += forOne * static_cast<double>(line["reds"].size() - end.fallen[0]);
        points[1] += forOne * static_cast<double>(line["blues"].size() - end.fallen[1]);
    }
    if (points[0] != points[1])
        return points[0] > points[1] ? 0 : 1;
    double strength[2] = {0, 0};
    for (const Value& line : match["lines"].items())
        for (const auto& [side, who] : {std::pair{0, "reds"}, {1, "blues"}})
            for (const Value& id : line[who].items())
                strength[side] += strengthInWar(realm, id.id());
    return strength[0] >= strength[1] ? 0 : 1;
}

} // namespace

double strengthInWar(Realm& realm, std::int64_t userId)
{
    if (Population::isSimulated(userId))
        return realm.population.strengthOf(userId);
    const Player* const player = realm.find(userId);
    return player ? strengthOfLineUp(*player, warLineUp(*player)) : 0;
}

LineState lineStateAt(const Value& line, double time)
{
    LineState now;
    for (const Value& duel : line["duels"].items()) {
        now.duel = duel;
        now.hasEnded = time >= duel["begin"].number() + duel["battleTime"].number();
        if (!now.hasEnded)
            break;
        now.fallen[0] += duel["winIndex"].integer() <= 0;
        now.fallen[1] += duel["winIndex"].integer() >= 0;
    }
    const std::size_t left[2] = {line["reds"].size() - now.fallen[0], line["blues"].size() - now.fallen[1]};
    now.hasEnded = now.hasEnded && (left[0] == 0 || left[1] == 0);
    if (now.hasEnded && left[0] + left[1] > 0)
        now.winner = left[0] > 0 ? 0 : 1;
    return now;
}

bool isOver(const Value& match, double time)
{
    return match.has("winner") && std::ranges::all_of(std::vector{0, 1, 2}, [&](int line) { return lineStateAt(match["lines"][line], time).hasEnded; });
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
    if (!battles)
        battles = std::make_shared<Duels>(lines, teams, guildRule(realm, "gildewarbattleintervaltime"));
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
        base::Random dice(static_cast<std::uint64_t>(line["seed"].integer()));
        line.set("duels", guildwar::computeLine(line["reds"], line["blues"], line["seed"].number(), guildRule(realm, "gildewarbattleintervaltime"),
                              [&](const Value& duel) { return decideByStrength(realm, duel, dice); }));
    }
    match.set("winner", winnerOf(realm, match));
}

Value memberResults(const Value& matches, std::int64_t guild, const Value& members, double time)
{
    const Value deeds = Value::record();
    for (const Value& id : members.items())
        deeds.set(id.toText(), Value::record({{"id", id}, {"killNum", 0}, {"damage", 0}}));
    for (const Value& match : matches.items())
        for (const auto& [side, own, who] : {std::tuple{0, "red", "red"}, {1, "blue", "blue"}})
            if (match[own].id() == guild)
                for (const Value& line : match["lines"].items())
                    for (const Value& duel : line["duels"].items())
                        if (const Value deed = deeds[duel[who].toText()]; deed.isRecord() && match["begin"].number() + duel["begin"].number() + duel["battleTime"].number() <= time) {
                            deed.add("killNum", duel["killNum"][side].number());
                            deed.add("damage", std::floor(duel["damage"][side].number()));
                        }
    const Value list = Value::list();
    for (const Value& deed : deeds.items())
        list.push(deed);
    list.sort([](const Value& a, const Value& b) { return a["damage"].number() > b["damage"].number(); });
    return list;
}

} // namespace server
