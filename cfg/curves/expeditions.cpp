// Expeditions and their enemies. There is one expedition for each combination of kind (hunt, escort or search), rarity
// (1 to 5) and level.
#include "cfg/curves/places.h"

#include "base/format.h"
#include "cfg/curves/calculatedtables.h"

#include <algorithm>
#include <cmath>

namespace tables {

namespace {

using base::Value;

struct Kind {
    const char *names[5], *progress; // `names`: one for each rarity
};
constexpr Kind kinds[] = {{{"清理%s", "扫荡%s", "夜袭%s", "围攻%s", "%s决战"}, "消灭%d/%d个怪物"},
    {{"护送菜车去%s", "护送商队过%s", "护送工匠过%s", "护送信使穿过%s", "护送灯芯穿过%s"}, "把他们平安送到"},
    {{"去%s拾柴", "去%s采药", "去%s采矿", "去%s寻宝", "去%s找灯芯"}, "收集%d/%d份材料"}};

constexpr int heroCounts[] = {1, 2, 3, 3, 4}; // number of heroes in the team, by the expedition's rarity

constexpr int idOf(int kind, int rarity, int level) { return 500 * kind + 100 * (rarity - 1) + level; }

// Returns to which of the ten dungeon places expeditions of this level lead, as an index in places().
int placeOf(int level)
{
    int at = 9;
    while (at > 0 && places()[static_cast<std::size_t>(at)].level > level)
        --at;
    return at;
}

// Returns a table with one row for each expedition. `make` returns the columns of a row.
template <class Make> Value forAll(const char* key, Make make)
{
    const auto rows = Value::record();
    for (int kind = 0; kind < 3; ++kind)
        for (int rarity = 1; rarity <= 5; ++rarity)
            for (int level = 1; level <= 100; ++level)
                if (idOf(kind, rarity, level) <= 1500)
                    addRow(rows, idOf(kind, rarity, level), make(kind, rarity, level), key);
    return rows;
}

// Returns the id of an expedition's rewards in `propsSet`. The rewards only change every twelve levels.
int rewardOf(int rarity, int level, int stars) { return 900000 + 1000 * (level / 12) + 10 * rarity + stars; }

} // namespace

Value expeditions()
{
    constexpr int minutes[] = {60, 120, 240, 480, 720};
    return forAll("ID", [&](int kind, int rarity, int level) {
        const int place = placeOf(level);
        const char* const placeName = places()[static_cast<std::size_t>(place)].name;
        return Value::record({{"name", base::format(kinds[kind].names[rarity - 1], placeName)}, {"type", kind + 1},
            {"rarity", rarity}, {"lvl", level}, {"chapter", 37 + place}, {"enemySet", idOf(kind, rarity, level)},
            {"heroNum", heroCounts[rarity - 1]}, {"time", minutes[rarity - 1]}, {"numRequire", 20 * rarity},
            {"spec", kinds[kind].progress}, {"rewardExp", 96 * level}, {"rewardSet2", rewardOf(rarity, level, 2)},
            {"rewardSet3", rewardOf(rarity, level, 3)}, {"friendlyRequire", 20 * rarity}, {"baseRate", 105},
            {"skillRate", 10}, {"triRate", 5}, {"friendlyReward", 4}, {"friendsGold", 1500 + 50 * level},
            {"require", 23}, {"weight", 100}});
    });
}

Value expeditionEnemies()
{
    // The power of a hero who has the right quality for the level. Expeditions with a higher rarity require more power,
    // so their heroes also need good skills and equipment.
    const Curve heroPower({{1, 2500}, {13, 9200}, {19, 14000}, {23, 26000}, {32, 46000}, {44, 90000}, {54, 150000},
        {60, 214000}, {100, 700000}});
    return forAll("ID", [&heroPower](int kind, int rarity, int level) {
        const Place& place = places()[static_cast<std::size_t>(placeOf(level))];
        const auto row = Value::record();
        for (int enemy = 1; enemy <= std::min(4, 1 + rarity / 2 + (rarity > 3)); ++enemy) {
            row.set(base::format("monster%dID", enemy),
                enemy == 1 && rarity == 5 ? place.boss : place.enemies[(enemy + level) % 4]);
            row.set(base::format("monster%dskill", enemy), 92001 + (3 * enemy + level + kind + rarity) % 11);
        }
        row.set("ability", rounded(heroPower.at(level) * heroCounts[rarity - 1] * (1.1 + 0.13 * rarity)));
        return row;
    });
}

void addExpeditionRewards(const Value& rows)
{
    for (int levelGroup = 0; levelGroup <= 8; ++levelGroup)
        for (int rarity = 1; rarity <= 5; ++rarity)
            for (int stars = 2; stars <= 3; ++stars) {
                const double factor = rarity * (levelGroup + 1) * (stars - 1);
                const int extra[] = {59, 101, 1311001 + std::min(2, levelGroup / 3), 53, 1332001};
                const Value items = Value::list({Value::list({48, 1000 * factor}),
                    Value::list({extra[rarity - 1], rarity == 5 ? stars - 1 : std::max(1.0, factor)})});
                addRow(rows, rewardOf(rarity, 12 * levelGroup, stars),
                    Value::record({{"name", base::format("远征奖励，%d稀有，%d星", rarity, stars)}, {"props", items}}));
            }
}

} // namespace tables
