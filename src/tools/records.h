// What the tables and the role's record say about heroes, glyphs and what the goblin's shops take.
#pragma once

#include "house.h"

// What hero cards show: {jsonData: the role's row, data: the hero or a stub at level 0, isGoBattble}.
Value GET_CALL_ROLE_DATA(const Value& roleId, bool owned = false);
bool isMainRoleById(const Value& roleId);
Value getGlyphsDataByIdAndStage(const Value& idNum, const Value& stage);
double getGoblinCurrencyByType(const Value& type);
bool isCurrPveEmbattle(const Value& uid);
