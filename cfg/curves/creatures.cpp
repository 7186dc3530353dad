// Creatures that players meet in the dungeons and collect as cards. While a creature is awake, it makes the main role
// stronger.
#include "cfg/curves/calculatedtables.h"

#include "base/format.h"

#include <cmath>

namespace tables {

namespace {

using base::Value;

struct Creature {
    int enemy; // the creature's row of `rolelist`, with its name, picture, kind and story
    int rarity, position;
    const char* skillText; // the text that tells what the creature teaches; "" if it only gives attributes
    int rating; // id of a rating that the creature also raises; 0: none
};
constexpr int firstSet = 201;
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

// A role can wake only as many creatures as its insight allows. All of them together raise the role's life and attack
// by about 6 %, at every level.
constexpr int insightCosts[] = {10, 20, 40}; // insight that a creature takes up while it is awake, by rarity
constexpr double strengthPerInsight = 0.034;         // strength that a creature gives for each point of the insight that it takes up
constexpr struct {
    double life, attack;
} positionFactors[] = {{1.4, 0.6}, {0.6, 1.4}, {1, 1}}; // factors for life and attack, by the creature's position

double roundedToHundredths(double amount) { return std::round(amount * 100) / 100; }

} // namespace

Value creatureCards()
{
    constexpr int dust[] = {200, 600, 1800};
    const Value rows = Value::record(), enemies = readTableFile("rolelist");
    int set = firstSet;
    for (const Creature& one : creatures) {
        const Value enemy = enemies[one.enemy];
        const bool teaches = *one.skillText != 0;
        addRow(rows, one.enemy, Value::record({{"name", enemy["name"]}, {"img", enemy["img1"]}, {"rarity", one.rarity}, {"quality", one.rarity + 1},
            {"life_type", enemy["livingType"]}, {"printType", one.position}, {"cost_stive", dust[one.rarity - 1]}, {"cost_yueli", insightCosts[one.rarity - 1]},
            {"skill_param_id", teaches ? set : 0}, {"skill_desc", one.skillText}, {"add_attr_id", teaches ? 0 : set}, {"life_desc", enemy["role_desc"]}}));
        ++set;
    }
    return rows;
}

void addCreatureAttributes(const Value& sets)
{
    int set = firstSet;
    for (const Creature& one : creatures) {
        const double amount = strengthPerInsight * insightCosts[one.rarity - 1];
        const auto& leans = positionFactors[one.position - 1];
        const Value row = Value::record({{"attribute5", roundedToHundredths(amount * leans.life)}, {"attribute101", roundedToHundredths(amount * leans.attack)}, {"attribute102", roundedToHundredths(amount * leans.attack)}});
        if (one.rating)
            row.set(base::format("attribute%d", one.rating), roundedToHundredths(amount));
        addRow(sets, set++, row);
    }
}

} // namespace tables
