#include "rules/guildwar.h"

#include <algorithm>

namespace guildwar {

namespace {

// Returns the fighters of a side that continue with the next duel. The main role always takes part. If it has fallen,
// but its heroes have won, it starts the next duel with 1 % of its health.
Value survivorsForNextDuel(const Value& survivors)
{
    constexpr double minHealth = 0.01;
    const Value fighters = survivors.clone();
    if (fighters["0"].number() < minHealth)
        fighters.set("0", minHealth);
    return fighters;
}

} // namespace

Value computeLine(const Value& reds, const Value& blues, double seed, double pauseSeconds, const DuelFunction& fight)
{
    // Seconds from the start of one duel to the start of the next, unless a duel takes longer. The interval is the same
    // on all lines, so that their duels start together, and spectators have time to watch.
    constexpr double secondsBetweenDuels = 60;
    const Value duels = Value::list();
    Value redLeft = nullptr, blueLeft = nullptr;
    double time = 0;
    for (std::size_t red = 0, blue = 0; red < reds.size() && blue < blues.size();) {
        const Value duel = Value::record({{"red", reds[red]}, {"blue", blues[blue]},
            {"seed", seed + static_cast<double>(duels.size())}, {"begin", time},
            {"hpdata", Value::list({redLeft, blueLeft})}});
        const Value result = fight(duel);
        for (const char* field : {"battleTime", "hpInfo", "winIndex", "killNum", "damage"})
            duel.set(field, result[field]);
        duels.push(duel);
        time += std::max(secondsBetweenDuels, result["battleTime"].number() + pauseSeconds);
        const auto winner = result["winIndex"].integer();
        redLeft = winner > 0 ? survivorsForNextDuel(result["hpdata"][0]) : Value(nullptr);
        blueLeft = winner < 0 ? survivorsForNextDuel(result["hpdata"][1]) : Value(nullptr);
        red += winner <= 0;
        blue += winner >= 0;
    }
    return duels;
}

} // namespace guildwar
