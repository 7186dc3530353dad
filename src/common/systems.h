// Systems open with the main role's level, as the table systemFunction says:
//
//   if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA))
//       return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA));
//
// One whose screen is not there stays closed at every level: it has no button, no red point, and no new level
// celebrates it. It opens by itself as soon as its screen makes itself known under the name that screenOf() has.
#pragma once

#include "data/datadefine.h"
#include "house.h"

bool isOpenBySystemType(int id);        // its entry is shown
bool isCanClickSystemByType(int id);    // it may be entered
std::string getClickTextByType(int id); // why not
Value getSystemFunctionValue(int id);   // its row

std::string_view screenOf(int id); // empty for what belongs to another system's screen
bool hasScreen(int id);
std::string_view mallPageName(int page); // of one of MALL_PAGE_TYPE; empty for others
bool hasMallPage(int page);
