#include "rules/creatures.h"

#include <cmath>

namespace creatures {

bool awake(const Value& life) { return life["State"].integer() == 1; }

double insightTaken(const Value& lives, const Value& table)
{
    double taken = 0;
    for (const Value& life : lives.items())
        if (awake(life))
            taken += table[life["id"].toText()]["cost_yueli"].number();
    return taken;
}

bool canWake(const Value& row, const Value& lives, const Value& table, const Value& level)
{
    return row["cost_yueli"].number() + insightTaken(lives, table) <= level["yueLi"].number();
}

std::int64_t setOf(const Value& row) { return row["skill_param_id"].id() ? row["skill_param_id"].id() : row["add_attr_id"].id(); }

double times(double level) { return level * std::sqrt(level / 25); }

} // namespace creatures
