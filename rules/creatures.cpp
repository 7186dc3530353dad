#include "rules/creatures.h"

#include <cmath>

namespace creatures {

bool isActive(const Value& life) { return life["State"].integer() == 1; }

double insightInUse(const Value& lives, const Value& table)
{
    double taken = 0;
    for (const Value& life : lives.items())
        if (isActive(life))
            taken += table[life["id"].toText()]["cost_yueli"].number();
    return taken;
}

bool canActivate(const Value& row, const Value& lives, const Value& table, const Value& level)
{
    return row["cost_yueli"].number() + insightInUse(lives, table) <= level["yueLi"].number();
}

std::int64_t attributeSetOf(const Value& row) { return row["skill_param_id"].id() ? row["skill_param_id"].id() : row["add_attr_id"].id(); }

double attributeFactor(double level) { return level * std::sqrt(level / 25); }

} // namespace creatures
