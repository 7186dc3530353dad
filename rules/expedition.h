// Rules of expeditions for client and server: which skills of heroes overcome which obstacles.
#pragma once

#include "base/value.h"

namespace expedition {

using base::Value;

// Returns whether a hero's skill overcomes an obstacle. Both are skill ids. `transform` is the table `skilltransform`.
bool overcomes(const Value& transform, const Value& heroSkill, const Value& obstacle);
// Returns the skill that the main role of a friend contributes to an expedition. It depends on the friend's id and
// class. `skills` is the table `leaderrandomskill`.
Value leaderSkill(const Value& skills, const Value& playerId, const Value& roleType);

} // namespace expedition
