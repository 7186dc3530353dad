// Players collect creatures, which make the main role stronger while they are awake. An awake creature takes up a part
// of the role's insight. The role's total insight depends on its level.
#pragma once

#include "base/value.h"

namespace creatures {

using base::Value;

// Parameters of these functions: `lives` are the role's creatures, {uid, id, State, IsNew}; `table` is hLife.
bool isActive(const Value& life);
double insightInUse(const Value& lives, const Value& table);
// Returns whether enough insight is left to wake one more creature. `row` is this creature's row of hLife. `level` is
// the row of roleLevel for the role's level.
bool canActivate(const Value& row, const Value& lives, const Value& table, const Value& level);
// Returns the id of the row of attribultSet with the attributes that a creature gives. The amounts are multiplied by
// attributeFactor().
std::int64_t attributeSetOf(const Value& row);
double attributeFactor(double level);             // the factor for the creatures' attributes at this level of the role

} // namespace creatures

class RoleAttributeCalc;
// Returns the attributes that the main role would have without its creatures.
RoleAttributeCalc withoutCreatures(RoleAttributeCalc mainRole);
