#include "rules/guildwar.h"

#include <algorithm>

namespace guildwar {

namespace {

// Returns the fighters of a side that continue with the next duel. The main role always takes part. If it has fallen,
// but its heroes have won, it starts the next duel with 1 % of its life.
Value survivorsForNextDuel(const Value& left)
{
    constexpr double minHealth = 0.01;
    const Value next = left.clone();
    if (next["0"].number() < minHealth)
        next.set("0", minHealth);
    return next;
}

} // namespace

Value computeLine(const Value& reds, const Value& blues, double seed, double pauseSeconds, const DuelFunction& fight)
{
    // Seconds from the start of one duel to the start of the next, unless a duel takes longer. This is the same on all
    // lines, so that the next duels start at the same time, and spectators have time to watch.
    constexpr double secondsBetweenDuels = 60;
    const Value duels = Value::list();
    Value redLeft = nullptr, blueLeft = nullptr;
    double time = 0;
    for (std::size_t red = 0, blue = 0; red < reds.size() && blue < blues.size();) {
        const Value duel = Value::record({{"red", reds[red]}, {"blue", blues[blue]}, {"seed", seed + static_cast<double>(duels.size())}, {"begin", time}, {"hpdata", Value::list({redLeft, blueLeft})}});
        const Value was = fight(duel);
        for (const char* field : {"battleTime", "hpInfo", "winIndex", "killNum", "damage"})
            duel.set(field, was[field]);
        duels.push(duel);
        time += std::max(secondsBetweenDuels, was["battleTime"].number() + pauseSeconds);
        const auto won = was["winIndex"].integer();
        redLeft = won > 0 ? survivorsForNextDuel(was["hpdata"][0]) : Value(nullptr);
        blueLeft = won < 0 ? survivorsForNextDuel(was["hpdata"][1]) : Value(nullptr);
        red += won <= 0;
        blue += won >= 0;
    }
    return duels;
}

} // namespace guildwar
