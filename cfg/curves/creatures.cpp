// Creatures that are met on the way, as cards: while one is awake, the main role has what it gives.
#include "cfg/curves/made.h"

#include "base/format.h"

namespace tables {

namespace {

using base::Value;

struct Given {
    int attribute;
    double amount;
};
struct Creature {
    int enemy; // its row of `rolelist`: name, face, kind and story
    int rarity, position;
    const char* teaches; // none: it only lends its strength
    Given gives[3];
};
constexpr int firstSet = 201;
constexpr Creature creatures[] = {
    {10010, 1, 3, "", {{100, 50}}},
    {10012, 1, 2, "", {{20, 6}}},
    {10020, 1, 2, "", {{10, 6}}},
    {10030, 1, 1, "", {{40, 12}}},
    {10032, 1, 3, "", {{60, 12}}},
    {10042, 1, 2, "", {{30, 6}}},
    {10062, 1, 1, "", {{5, 3}}},
    {10072, 1, 2, "", {{70, 6}}},
    {10091, 1, 3, "", {{80, 6}}},
    {10040, 2, 1, "教你看住自己的门：", {{40, 18}, {100, 70}}},
    {10052, 2, 3, "教你听见看不见的东西：", {{100, 80}, {20, 8}}},
    {10061, 2, 2, "教你咬住就不松口：", {{10, 9}, {30, 6}}},
    {10070, 2, 2, "教你等对方先动：", {{70, 9}, {10, 6}}},
    {10083, 2, 2, "教你落地不出声：", {{30, 9}, {20, 6}}},
    {10093, 2, 3, "教你先看清小字再签名：", {{80, 9}, {60, 12}}},
    {10102, 2, 2, "教你不靠羽毛飞：", {{20, 9}, {80, 6}}},
    {10029, 3, 1, "把心分了一点热给你：", {{5, 7}, {40, 27}, {100, 90}}},
    {10039, 3, 3, "她的根替你记着脚下的路：", {{60, 27}, {100, 120}, {5, 6}}},
    {10069, 3, 1, "教你慢慢长，长得谁也推不倒：", {{100, 190}, {40, 22}}},
    {10079, 3, 2, "教你从底下过去：", {{10, 16}, {70, 14}, {30, 9}}},
    {10109, 3, 2, "它醒着的时候，夜里也有你一份：", {{10, 15}, {20, 15}, {30, 12}}},
};

} // namespace

Value creatureCards()
{
    constexpr int dust[] = {200, 600, 1800}, insight[] = {10, 20, 40};
    const Value rows = Value::record(), enemies = written("rolelist");
    int set = firstSet;
    for (const Creature& one : creatures) {
        const Value enemy = enemies[one.enemy];
        const bool teaches = *one.teaches != 0;
        put(rows, one.enemy, Value::record({{"name", enemy["name"]}, {"img", enemy["img1"]}, {"rarity", one.rarity}, {"quality", one.rarity + 1},
            {"life_type", enemy["livingType"]}, {"printType", one.position}, {"cost_stive", dust[one.rarity - 1]}, {"cost_yueli", insight[one.rarity - 1]},
            {"skill_param_id", teaches ? set : 0}, {"skill_desc", one.teaches}, {"add_attr_id", teaches ? 0 : set}, {"life_desc", enemy["role_desc"]}}));
        ++set;
    }
    return rows;
}

void addCreatureAttributes(const Value& sets)
{
    int set = firstSet;
    for (const Creature& one : creatures) {
        const Value row = Value::record();
        for (const Given& given : one.gives)
            if (given.attribute)
                row.set(base::format("attribute%d", given.attribute), given.amount);
        put(sets, set++, row);
    }
}

} // namespace tables
