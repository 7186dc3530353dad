// Says whether a feature of the game, such as the arena or the mall, is unlocked. The code calls these features
// systems. Each one unlocks at a level of the main role, which is in the table systemFunction:
//
//   if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA))
//       return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA));
#pragma once

#include "data/datadefine.h"
#include "enginenames.h"

bool isOpenBySystemType(int id); // whether the feature's button is shown
bool isCanClickSystemByType(int id); // whether the player can open the feature
std::string getClickTextByType(int id); // says why the player can't open the feature
Value getSystemFunctionValue(int id); // returns the feature's row in the table
// Returns the ids of all features whose buttons are shown at this level, as {id: id}.
Value getOpenSysFunList(std::int64_t level);
