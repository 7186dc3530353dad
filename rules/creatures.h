// Players collect creatures, and activate some of them. An active creature makes the main role stronger, but takes up
// some of its insight points. The main role gets more of these points at higher levels.
#pragma once

#include "base/value.h"

namespace creatures {

using base::Value;

// `collected` has the records of all creatures that the player has collected: {uid, id, State, IsNew}. `table` is the
// table `hLife`, and `row` a creature's row of it.
bool isActive(const Value& creature);
double insightInUse(const Value& collected, const Value& table);
// Returns whether the main role has enough insight points left to activate one more creature. `row` belongs to this
// creature, and `levelRow` is the row of `roleLevel` for the role's level.
bool canActivate(const Value& row, const Value& collected, const Value& table, const Value& levelRow);
// Returns the id of the row of `attribultSet` with the attributes that an active creature gives the main role. Multiply
// them by attributeFactor().
std::int64_t attributeSetOf(const Value& row);
double attributeFactor(double level); // `level` is the level of the main role

} // namespace creatures

class RoleAttributeCalc;
// Returns the attributes that the main role would have without its creatures.
RoleAttributeCalc withoutCreatures(RoleAttributeCalc mainRole);
