// Creatures lend the main role their strength while they are awake. Each takes of his insight, which grows with his
// level.
#pragma once

#include "base/value.h"

namespace creatures {

using base::Value;

// `lives` are those of a role, {uid, id, State, IsNew}; `table` is hLife.
bool awake(const Value& life);
double insightTaken(const Value& lives, const Value& table);
bool canWake(const Value& row, const Value& lives, const Value& table, const Value& level); // with the level's row of roleLevel
std::int64_t setOf(const Value& row); // of attribultSet: what it gives, as often as `times` says
double times(double level);             // it grows as the role does

} // namespace creatures

class RoleAttributeCalc;
RoleAttributeCalc withoutCreatures(RoleAttributeCalc mainRole); // what it would be, were they all asleep
