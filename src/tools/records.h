// Finds data in tables and in the role's record: heroes, glyphs, and the currencies of the goblin's shops.
#pragma once

#include "enginenames.h"

// Returns the data for a hero card: {jsonData: the row in `rolelist`, data: the hero, isGoBattble: 0}. `data` is a
// placeholder with level 0 if `owned` is false or the player doesn't have the hero. Screens set `isGoBattble` to 1 for
// heroes in the line-up.
Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned = false);
bool isMainRoleById(const Value& roleId);
Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage);
double getGoblinCurrencyByType(const Value& type);
bool isCurrPveEmbattle(const Value& uid);
