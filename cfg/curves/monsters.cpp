// The strength of enemies. There is one curve for health and one for attack, by level, and each kind of enemy has
// factors for both.
#include "cfg/curves/calculatedtables.h"

#include <algorithm>
#include <cmath>

namespace tables {

namespace {

using base::Value;

// Returns the health of enemies by level. The values were measured in test battles, with heroes whose quality and gear
// are right for the level. They kill a common enemy within a few seconds. The enemy needs about thirty hits to kill a
// hero.
const Curve& life()
{
    static const Curve curve({{1, 170}, {5, 440}, {10, 1430}, {15, 2650}, {19, 4000}, {21, 5500}, {25, 8500},
        {30, 13800}, {40, 27500}, {43, 34800}, {50, 71800}, {60, 121000}, {80, 250000}, {100, 420000}});
    return curve;
}

// Returns the health of world bosses, raid bosses and all fighters in the scripted first battle, by level. From level
// 40 on, it rises more slowly than life().
const Curve& steadyLife()
{
    static const Curve curve({{1, 170}, {5, 440}, {10, 1430}, {15, 2650}, {19, 4000}, {21, 5500}, {25, 8500},
        {30, 13800}, {40, 27500}, {50, 52000}, {60, 85000}, {80, 190000}, {100, 360000}});
    return curve;
}

// Returns the attack of enemies by level. The values are chosen so that a healer can restore about half of the damage
// that the enemies of a common stage do. The curve rises faster from level 20 on, because players then have glyphs.
// From level 43 on, it rises faster again, because the players' heroes have stars.
const Curve& attack()
{
    static const Curve curve({{1, 115}, {3, 215}, {6, 285}, {10, 375}, {15, 500}, {18, 600}, {20, 720}, {21, 1180},
        {22, 1480}, {25, 2550}, {30, 3600}, {35, 4700}, {39, 5300}, {42, 6400}, {43, 7050}, {50, 14300}, {60, 21900},
        {80, 42500}, {100, 72500}});
    return curve;
}

// Returns the attack of the fighters on both sides of the scripted first battle, by level.
const Curve& firstBattleAttack()
{
    static const Curve curve({{1, 14}, {5, 24}, {10, 43}, {20, 105}, {30, 220}, {40, 415}, {60, 1100}, {80, 2300},
        {100, 4400}});
    return curve;
}

// Factors for the attributes of an enemy. `crit` to `block` are chances.
struct Strength {
    double life, attack, spell, crit = 0.05, haste = 0, splash = 0, block = 0, armour = 1;
};

void add(const Value& rows, int id, int level, const Strength& strength, const Curve& attackCurve = attack(),
    const Curve& lifeCurve = life())
{
    const int quality = std::clamp(level / 12 + 1, 1, 5);
    const double attackAtLevel = attackCurve.at(level);
    const double armour = std::round(8 * level * strength.armour);
    const Value row = Value::record({
        {"lvl", level}, {"quality", quality}, {"stage", std::min(quality, level % 12 / 3 + 1)}, {"star", level / 20},
        {"rarity", 1}, {"attribute100", rounded(lifeCurve.at(level) * strength.life)},
        {"attribute101", rounded(attackAtLevel * strength.attack)},
        {"attribute102", rounded(attackAtLevel * strength.spell)},
        {"attribute11", strength.crit}, {"attribute21", strength.haste}, {"attribute31", strength.splash},
        {"attribute51", strength.block}, {"attribute40", armour}, {"attribute60", armour}, {"BossExtraHP", 1},
    });
    addRow(rows, id, row, "ID");
}

// The strength of each `kind` of enemyProfile(): common enemy, caster, leader, strong leader, boss, great boss.
constexpr Strength kinds[] = {{1, 1, 0.8}, {0.7, 0.8, 1.15}, {2.5, 1, 1, 0.08, 0.05, 0, 0.05, 1.4},
    {4, 0.8, 0.8, 0.15, 0.1, 0.05, 0.05, 1.5}, {8, 0.7, 0.7, 0.1, 0.05, 0.05, 0.1, 1.6},
    {20, 1, 1, 0.1, 0.1, 0.1, 0.1, 1.8}};

// --- the first battle, which is scripted ---

constexpr std::pair<int, Strength> firstBattle[] = {{10001, {4, 9, 9, 0.3, 0.2}}, {12008, {8, 8, 8, 0.3, 0.1}},
    {12009, {8, 8, 8, 0.3, 0.1}}, {12010, {8, 8, 8, 0.3, 0.1}}, {12011, {8, 8, 8, 0.3, 0.1}},
    {12012, {1200, 5, 5, 0.1}}, {12014, {3, 6, 6, 0.2}}, {12015, {3, 6, 6, 0.2}}, {12016, {3, 6, 6, 0.2}},
    {12017, {3, 6, 6, 0.2}},
    // The fighters of an older version of the first battle, which only `build/walk opening` still shows: a guard, a
    // healer, a fire mage, and the spirit that saves them.
    {10002, {16, 5, 7, 0.1}}, {10003, {14, 6, 7, 0.2}}, {10005, {40, 9, 14, 0.3}}, {12005, {1200, 100, 100, 0.1}}};

} // namespace

int enemyProfile(int level, int kind) { return 1000011 + 1000 * std::clamp(level, 1, 100) + 100 * kind; }
int dreamLevel(int level) { return std::min(100, level < 20 ? level : level + level / 8); }

Value monsterAttributes()
{
    const auto rows = Value::record();
    for (int level = 1; level <= 100; ++level) {
        for (int kind = 1; kind <= 6; ++kind)
            add(rows, enemyProfile(level, kind), level, kinds[kind - 1]);
        // Enemies in the dreamland. The first row is for enemies with physical attacks, the second row for all others.
        add(rows, 200001 + 100 * level, dreamLevel(level), {1.1, 1.1, 0.6});
        add(rows, 200002 + 100 * level, dreamLevel(level), {0.9, 1, 1.1});
    }
    // The giant in the third dreamland. It opens a door, through which the enemies of each wave come.
    for (int level = 1; level <= 60; ++level)
        add(rows, 220000 + level, std::min(100, level + 10), {8, 0.1, 0.1, 0, 0, 0, 0, 4});
    for (int level = 1; level <= 50; ++level) {
        // All players of a server fight the world boss together. The faster they kill it, the higher its next level. A
        // higher level mainly gives it more health, because each player must still be able to survive its attack.
        add(rows, 13000 + level, std::min(100, 28 + level),
            {350 * std::pow(1.13, level), 0.3, 0.3, 0.1, 0.1, 0.1, 0.1, 2}, attack(), steadyLife());
        // Heroes that players can hire for the fight against the world boss. There are three offers, and the more
        // expensive ones are stronger. The values were measured with a team of level 60 whose ultimate skills are never
        // used.
        for (int offer = 1; offer <= 3; ++offer)
            add(rows, 13000 + 1000 * offer + level, std::min(60, 28 + level),
                {1.4 + 0.35 * offer, 1 + 0.12 * offer, 1 + 0.12 * offer, 0.2 + 0.1 * offer, 0.05 * offer}, attack());
    }
    for (const auto& [id, strength] : firstBattle)
        add(rows, id, 60, strength, firstBattleAttack(), steadyLife());
    // Bosses of the two guild raids. The raids have ten and nine stages, each with two difficulties. If a dozen members
    // fight a few times a day, they need half a week to win the first raid, and a week to win the second one.
    constexpr double raidLife[2][2] = {{400, 240}, {800, 400}};
    for (int difficulty = 0; difficulty < 2; ++difficulty)
        for (int raid = 0; raid < 2; ++raid)
            for (int stage = 1; stage <= 10 - raid; ++stage)
                add(rows, 1100100 + 100000 * difficulty + 100 * raid + stage, 30 + 25 * raid + 8 * difficulty + stage,
                    {raidLife[difficulty][raid] * (1 + 0.25 * stage), 0.3, 0.3, 0.1, 0.1, 0.1, 0.1, 2}, attack(), steadyLife());
    return rows;
}

// Calculates the table `inherit`, which says how strong summoned fighters are compared to their owner. With row 100 +
// N, they get N percent of the owner's health, attack and spell power, and all other attributes in full. Some summoned
// fighters have their own row instead. It is written by hand, and its id is their role id.
Value inheritance()
{
    const auto rows = Value::record();
    for (int percent = 1; percent <= 100; ++percent)
        addRow(rows, 100 + percent,
            Value::record({{"hprate", percent / 100.0}, {"atkrate", percent / 100.0}, {"spellrate", percent / 100.0},
                {"critrate", 1}, {"hasterate", 1}, {"multirate", 1}, {"blockrate", 1}, {"armorrate", 1},
                {"spellarmorrate", 1}, {"name", "继承" + std::to_string(percent) + "%"}}));
    return rows;
}

} // namespace tables
