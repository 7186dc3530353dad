/*
 * Adds up the insight of the active creatures and checks whether one more fits into the main
 * role's limit.
 */
#include "rules/creatures.h"

#include <cmath>

namespace creatures {

bool isActive(const Value& creature) { return creature["State"].integer() == 1; }

double insightInUse(const Value& collected, const Value& table)
{
    double sum = 0;
    for (const Value& creature : collected.items())
        if (isActive(creature))
            sum += table[creature["id"].toText()]["cost_yueli"].number();
    return sum;
}

bool canActivate(const Value& row, const Value& collected, const Value& table, const Value& levelRow)
{
    // An exact fit is allowed.
    return row["cost_yueli"].number() + insightInUse(collected, table) <= levelRow["yueLi"].number();
}

std::int64_t attributeSetOf(const Value& row)
{
    // `add_attr_id` only counts if `skill_param_id` is 0.
    return row["skill_param_id"].id() ? row["skill_param_id"].id() : row["add_attr_id"].id();
}

// Level 25 gives 25, but level 100 gives 200.
double attributeFactor(double level) { return level * std::sqrt(level / 25); }

} // namespace creatures
