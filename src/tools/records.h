// Finds data in tables and in the role's record: heroes, glyphs, achievements, and the currencies of the goblin's
// shops.
#pragma once

#include "enginenames.h"

// Returns the data for a hero card: {jsonData: the row in `rolelist`, data: the hero, isGoBattble: 0}. `data` is a
// placeholder with level 0 if `owned` is false or the player doesn't have the hero. Screens set `isGoBattble` to 1 for
// heroes in the line-up.
Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned = false);
bool isMainRoleById(const Value& roleId);
Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage);
Value getStageGrowItem(const Value& roleId, const Value& rarity); // returns the row of `newstagegrow` for this hero
// Returns the ids of five skills of a hero: `skill1` to `skill4`, then `skill5` if `fiveSkills` is true, otherwise
// `coreskill`.
Value getSkillInfo(const Value& roleId, bool fiveSkills = false);
Value getAchDataByKey(const Value& id); // returns the player's progress in an achievement
double getGoblinCurrencyByType(const Value& type);
bool isCurrPveEmbattle(const Value& uid);
