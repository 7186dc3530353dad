// The cards of creatures. Players fight these creatures in the dungeons and collect their cards. An active creature
// makes the main role stronger.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <cmath>

namespace tables {

namespace {

using base::Value;

struct Creature {
    int enemy; // the creature's row of `rolelist`, with its name, picture, kind and story
    int rarity, position; // `position`: 1 defends, 2 attacks, 3 heals
    const char* skillText; // describes what the creature teaches the role; "" if it only gives attributes
    int rating; // id of a rating that the creature also raises, e.g. 10 for crits; 0: none
};
constexpr int firstSet = 201; // id of the first row of `attribultSet` that belongs to a creature
constexpr Creature creatures[] = {
    {10010, 1, 3, "", 0},
    {10012, 1, 2, "", 20},
    {10020, 1, 2, "", 10},
    {10030, 1, 1, "", 40},
    {10032, 1, 3, "", 60},
    {10042, 1, 2, "", 30},
    {10062, 1, 1, "", 0},
    {10072, 1, 2, "", 10},
    {10091, 1, 3, "", 60},
    {10040, 2, 1, "教你看住自己的门：", 40},
    {10052, 2, 3, "教你听见看不见的东西：", 20},
    {10061, 2, 2, "教你咬住就不松口：", 10},
    {10070, 2, 2, "教你等对方先动：", 30},
    {10083, 2, 2, "教你落地不出声：", 30},
    {10093, 2, 3, "教你先看清小字再签名：", 60},
    {10102, 2, 2, "教你不靠羽毛飞：", 20},
    {10029, 3, 1, "把心分了一点热给你：", 40},
    {10039, 3, 3, "她的根替你记着脚下的路：", 60},
    {10069, 3, 1, "教你慢慢长，长得谁也推不倒：", 40},
    {10079, 3, 2, "教你从底下过去：", 10},
    {10109, 3, 2, "它醒着的时候，夜里也有你一份：", 10},
};

// The main role has a number of insight points, which limits how many creatures can be active. An active creature takes
// up some of them, depending on its rarity. The more points it takes up, the stronger it makes the role. If all points
// are in use, the creatures together raise the role's health and attack by about 6 %, at every level.
constexpr int insightCosts[] = {10, 20, 40};
constexpr double strengthPerInsight = 0.034;
constexpr struct {
    double life, attack;
} positionFactors[] = {{1.4, 0.6}, {0.6, 1.4}, {1, 1}}; // factors for creatures that defend, attack and heal

double roundedToHundredths(double amount) { return std::round(amount * 100) / 100; }

} // namespace

Value creatureCards()
{
    constexpr int dust[] = {200, 600, 1800};
    const Value rows = Value::record(), enemies = readTableFile("rolelist");
    int set = firstSet;
    for (const Creature& creature : creatures) {
        const Value enemy = enemies[creature.enemy];
        const bool teaches = *creature.skillText != 0;
        addRow(rows, creature.enemy,
            Value::record({{"name", enemy["name"]}, {"img", enemy["img1"]}, {"rarity", creature.rarity},
                {"quality", creature.rarity + 1}, {"life_type", enemy["livingType"]}, {"printType", creature.position},
                {"cost_stive", dust[creature.rarity - 1]}, {"cost_yueli", insightCosts[creature.rarity - 1]},
                {"skill_param_id", teaches ? set : 0}, {"skill_desc", creature.skillText},
                {"add_attr_id", teaches ? 0 : set}, {"life_desc", enemy["role_desc"]}}));
        ++set;
    }
    return rows;
}

void addCreatureAttributes(const Value& sets)
{
    int set = firstSet;
    for (const Creature& creature : creatures) {
        const double amount = strengthPerInsight * insightCosts[creature.rarity - 1];
        const auto& factors = positionFactors[creature.position - 1];
        const Value row = Value::record({{"attribute5", roundedToHundredths(amount * factors.life)},
            {"attribute101", roundedToHundredths(amount * factors.attack)},
            {"attribute102", roundedToHundredths(amount * factors.attack)}});
        if (creature.rating)
            row.set(base::format("attribute%d", creature.rating), roundedToHundredths(amount));
        addRow(sets, set++, row);
    }
}

} // namespace tables
