// Rules of expeditions for client and server: which skills of heroes overcome which obstacles.
#pragma once

#include "base/value.h"

namespace expedition {

using base::Value;

// Returns whether a hero's skill overcomes an obstacle. `obstacle` is the id of the skill that the obstacle requires.
// `transform` is the table `skilltransform`, which lists the heroes' skills that count as this skill.
bool overcomes(const Value& transform, const Value& heroSkill, const Value& obstacle);
// Returns the skill that the main role of a friend contributes to an expedition. It depends on the friend's id and
// class. `skills` is the table `leaderrandomskill`.
Value leaderSkill(const Value& skills, const Value& playerId, const Value& roleType);

} // namespace expedition
