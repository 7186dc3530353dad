// Players collect creatures, and activate some of them. An active creature makes the main role stronger, but takes up
// some of its insight points. The main role gets more of these points at higher levels.
#pragma once

#include "base/value.h"

namespace creatures {

using base::Value;

// Parameters of these functions:
//
//   creature   a creature that the player owns: {uid, id, State, IsNew}
//   collected  all creatures that the player owns
//   table      the table `hLife`. It has a row for each kind of creature, with the insight points that it takes up.
//   row        the row of `hLife` for one kind of creature
//   levelRow   the row of the table `roleLevel` for the main role's level, with the role's insight points
bool isActive(const Value& creature);
// Returns the insight points that all active creatures take up together.
double insightInUse(const Value& collected, const Value& table);
// Returns whether the main role has enough insight points left to activate a creature of the kind `row`.
bool canActivate(const Value& row, const Value& collected, const Value& table, const Value& levelRow);
// Returns the id of the row of `attribultSet` with the attributes that an active creature gives the main role. Multiply
// them by attributeFactor().
std::int64_t attributeSetOf(const Value& row);
double attributeFactor(double level); // `level` is the level of the main role

} // namespace creatures

class RoleAttributeCalc;
// Returns the attributes that the main role would have without its creatures.
RoleAttributeCalc withoutCreatures(RoleAttributeCalc mainRole);
