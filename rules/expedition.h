// What the client and the server both know of expeditions: which skill overcomes which obstacle.
#pragma once

#include "base/value.h"

namespace expedition {

using base::Value;

// `transform` is the table skilltransform.
bool counters(const Value& transform, const Value& heroSkill, const Value& obstacle);
// What a friend's main role brings along, by his id and class; `skills` is the table leaderrandomskill.
Value leaderSkill(const Value& skills, const Value& playerId, const Value& roleType);

} // namespace expedition
