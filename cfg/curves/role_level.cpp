// The table of levels: the experience that each level needs, and what a role gets when it reaches the level.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace tables {

namespace {

// Returns the ids of the systems that the level-up popup announces at each level. Systems are parts of the game, such
// as the arena, that unlock at a certain level. Their order is:
// - systems that no other screen announces (ids from 1000 on)
// - all other systems that unlock at this level. If a system's name begins with the name of another one, it comes after
//   that one, e.g. the guild war after the guild.
// - the system that will unlock next, at a higher level
std::map<std::int64_t, std::vector<std::int64_t>> announcements()
{
    const auto systems = readTableFile("systemFunction");
    std::map<std::int64_t, std::vector<std::int64_t>> announced;
    for (const bool isUnannounced : {true, false})
        for (const auto& key : systems.keysById())
            if (const auto system = systems[key]; (system["id"].integer() >= 1000) == isUnannounced)
                announced[system["unLockLevel"].integer()].push_back(system["id"].integer());
    announced.erase(1); // level 1 needs no level-up popup, because every role begins at this level
    for (auto& [level, ids] : announced)
        std::ranges::stable_partition(ids, [&](std::int64_t id) {
            const auto name = systems[id]["name"].view();
            return std::ranges::none_of(ids,
                [&](std::int64_t other) { return other != id && name.starts_with(systems[other]["name"].view()); });
        });
    constexpr std::int64_t last = 60; // the highest level that players reach
    for (std::int64_t level = last - 1, next = announced[last].front(); level > 1; --level) {
        auto& current = announced[level];
        current.push_back(next);
        next = current.front();
    }
    return announced;
}

} // namespace

base::Value roleLevel()
{
    const Curve role({{1, 0}, {5, 1100}, {10, 6500}, {15, 17800}, {20, 35700}, {24, 55150}, {25, 61550}, {27, 77050},
        {30, 105500}, {40, 265500}, {50, 565500}, {60, 1055500}, {80, 2855500}, {100, 6055500}});
    const Curve hero({{1, 0}, {5, 500}, {10, 2700}, {15, 8600}, {20, 21450}, {24, 37450}, {25, 43050}, {27, 57650},
        {30, 84650}, {40, 244650}, {50, 544650}, {60, 1034650}, {80, 2834650}, {100, 6034650}});
    const auto roundedToTens = [](double n) { return std::round(n / 10) * 10; };
    const auto roundedToHundredths = [](double n) { return std::round(n * 100) / 100; };
    const auto announced = announcements();
    const auto digLevel = readTableFile("systemFunction")["38"]["clickLevel"].integer(); // unlocks archaeology
    const auto rows = base::Value::record();
    for (int level = 1; level <= 100; ++level) {
        // `yueLi` is the number of the role's insight points, which limits how many creatures can be active.
        addRow(rows, level,
            base::Value::record({{"exp", roundedToTens(role.at(level))}, {"exp2", roundedToTens(hero.at(level))},
                {"critParam", roundedToHundredths(0.55 * (level + 2))},
                {"hasteParam", roundedToHundredths(0.65 * (level + 2))},
                {"multistrikeParam", roundedToHundredths(0.44 * (level + 2))},
                {"blockParam", roundedToHundredths(0.5 * (level + 2))}, {"defParam", roundedToHundredths(0.5 * level)},
                {"spellDefParam", roundedToHundredths(0.5 * level)},
                {"lifeParam", roundedToHundredths(5 + 0.23 * level)}, {"attackParam", 1}, {"spellParam", 1},
                {"TrialsNumber", 150}, {"gainTiLi", level > 1 ? 20 : 0}, {"gainFubenCount", level > 1 ? 1 : 0},
                {"gainKaoguCount", level >= digLevel ? 2 : 0}, {"yueLi", 20 + 2 * level}}));
        if (const auto systems = announced.find(level); systems != announced.end())
            for (std::size_t at = 0; at < std::min<std::size_t>(4, systems->second.size()); ++at)
                rows[std::to_string(level)].set(base::format("showSysFun%d", at + 1), systems->second[at]);
    }
    return rows;
}

} // namespace tables
