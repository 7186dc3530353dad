// What a fighter knows. A skill that his level, quality and rarity open is his at level 1, before he has ever raised it.
#pragma once

#include "rules/house.h"

int learntLevel(const Value& who, const Value& skillId); // 0: not yet open to him

// All that his row of `rolelist` offers and his record tells: {skill id: level}.
Value learntSkills(const Value& who, const Value& row);
