// The skill levels of a fighter. A skill is unlocked when the fighter's level, quality and rarity are high enough. It
// then has level 1, until the player raises it.
#pragma once

#include "rules/basenames.h"

int learntLevel(const Value& fighter, const Value& skillId); // returns 0 if the skill is not unlocked yet

// Returns {skill id: level} for all unlocked skills of a fighter. `fighter` is the fighter's record, `row` its row of
// `rolelist`.
Value learntSkills(const Value& fighter, const Value& row);
