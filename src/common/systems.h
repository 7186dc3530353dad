// Systems open with the main role's level, as the table systemFunction says:
//
//   if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA))
//       return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA));
#pragma once

#include "data/datadefine.h"
#include "house.h"

bool isOpenBySystemType(int id);        // its entry is shown
bool isCanClickSystemByType(int id);    // it may be entered
std::string getClickTextByType(int id); // why not
Value getSystemFunctionValue(int id);   // its row
