// Shows line-ups as heads on the arena's screens.
#pragma once

#include "scene/common/heroes/roleheadicon.h"

// Shows the main role, with a crown, and the heroes on the icons of a panel. `names` is the pattern of the icons'
// names, such as "icon_%d", which count from 1. Icons that are not needed are hidden.
void showLineUp(const Node& panel, std::string_view names, const Value& mainRole, const Value& heroes);
Value ownArenaHeroes(); // returns the records of the heroes in the player's arena line-up, sorted as in the line-up
