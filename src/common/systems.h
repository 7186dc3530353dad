// Says whether a feature of the game, such as the arena or the mall, is unlocked. The code calls these features
// systems. Each one unlocks at a level of the main role, which is in the table systemFunction:
//
//   if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA))
//       return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::ARENA));
//
// If the game has no screen for a feature, the feature stays locked at every level: it has no button and no red dot,
// and no new level announces it. It is unlocked as soon as a screen is registered under the name that screenOf()
// returns.
#pragma once

#include "data/datadefine.h"
#include "enginenames.h"

bool isOpenBySystemType(int id); // whether the feature's button is shown
bool isCanClickSystemByType(int id); // whether the player can open the feature
std::string getClickTextByType(int id); // says why the player can't open the feature
Value getSystemFunctionValue(int id); // returns the feature's row in the table
// Returns the ids of all features whose buttons are shown at this level, as {id: id}.
Value getOpenSysFunList(std::int64_t level);

// Returns the name of the feature's screen; empty if the feature is part of another feature's screen.
std::string_view screenOf(int id);
bool hasScreen(int id);
std::string_view mallPageName(int page); // `page` is one of MALL_PAGE_TYPE; empty for other numbers
bool hasMallPage(int page);
