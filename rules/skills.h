// The skill levels of a fighter. A skill is unlocked when the fighter's level, quality and rarity are high enough. It
// then has level 1, until the player raises it.
#pragma once

#include "rules/basenames.h"

int learntLevel(const Value& who, const Value& skillId); // the level of a skill; 0 if the skill is not unlocked yet

// Returns {skill id: level} for all unlocked skills of a fighter. `who` is the fighter's record, `row` its row of
// `rolelist`.
Value learntSkills(const Value& who, const Value& row);
