// The experience that each level needs, and what a role gets for reaching it.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

namespace tables {

namespace {

// Returns the systems that the level-up popup announces at each level. First come small systems that are announced
// nowhere else (ids from 1000 on), then all others, and last the system that will open next. If the name of a system
// begins with the name of another system, it comes after that system: the guild war after the guild.
std::map<std::int64_t, std::vector<std::int64_t>> announcements()
{
    const auto systems = readTableFile("systemFunction");
    std::map<std::int64_t, std::vector<std::int64_t>> opening;
    for (const bool small : {true, false})
        for (const auto& key : systems.keysById())
            if (const auto system = systems[key]; (system["id"].integer() >= 1000) == small)
                opening[system["unLockLevel"].integer()].push_back(system["id"].integer());
    opening.erase(1); // every role begins at level 1, so there is no popup for it
    for (auto& [level, ids] : opening)
        std::ranges::stable_partition(ids, [&](std::int64_t id) {
            const auto name = systems[id]["name"].view();
            return std::ranges::none_of(ids, [&](std::int64_t other) { return other != id && name.starts_with(systems[other]["name"].view()); });
        });
    constexpr std::int64_t last = 60; // the highest level that players reach
    for (std::int64_t level = last - 1, next = opening[last].front(); level > 1; --level) {
        auto& here = opening[level];
        here.push_back(next);
        next = here.front();
    }
    return opening;
}

} // namespace

base::Value roleLevel()
{
    const Curve role({{1, 0}, {5, 1100}, {10, 6500}, {15, 17800}, {20, 35700}, {24, 55150}, {25, 61550}, {27, 77050},
        {30, 105500}, {40, 265500}, {50, 565500}, {60, 1055500}, {80, 2855500}, {100, 6055500}});
    const Curve hero({{1, 0}, {5, 500}, {10, 2700}, {15, 8600}, {20, 21450}, {24, 37450}, {25, 43050}, {27, 57650},
        {30, 84650}, {40, 244650}, {50, 544650}, {60, 1034650}, {80, 2834650}, {100, 6034650}});
    const auto tens = [](double n) { return std::round(n / 10) * 10; };
    const auto cents = [](double n) { return std::round(n * 100) / 100; };
    const auto opening = announcements();
    const auto rows = base::Value::record();
    for (int level = 1; level <= 100; ++level) {
        addRow(rows, level, base::Value::record({{"exp", tens(role.at(level))}, {"exp2", tens(hero.at(level))},
                {"critParam", cents(0.55 * (level + 2))}, {"hasteParam", cents(0.65 * (level + 2))},
                {"multistrikeParam", cents(0.44 * (level + 2))}, {"blockParam", cents(0.5 * (level + 2))},
                {"defParam", cents(0.5 * level)}, {"spellDefParam", cents(0.5 * level)},
                {"lifeParam", cents(5 + 0.23 * level)}, {"attackParam", 1}, {"spellParam", 1}, {"TrialsNumber", 150},
                {"gainTiLi", level > 1 ? 20 : 0}, {"gainFubenCount", level > 1 ? 1 : 0},
                {"gainKaoguCount", level >= 22 ? 2 : 0}, {"yueLi", 20 + 2 * level}})); // total insight for waking creatures
        if (const auto systems = opening.find(level); systems != opening.end())
            for (std::size_t at = 0; at < std::min<std::size_t>(4, systems->second.size()); ++at)
                rows[std::to_string(level)].set(base::format("showSysFun%d", at + 1), systems->second[at]);
    }
    return rows;
}

} // namespace tables
