// Shows line-ups on the arena's screens, as rows of portraits.
#pragma once

#include "scene/common/heroes/roleheadicon.h"

// Shows a line-up on the icons in `panel`: first the main role, with a crown, then the heroes. `names` is the format of
// the icons' names, such as "icon_%d", which count from 1. Icons that are not needed are hidden.
void showLineUp(const Node& panel, std::string_view names, const Value& mainRole, const Value& heroes);
Value ownArenaHeroes(); // returns the records of the heroes in the player's arena line-up, sorted as in the line-up
