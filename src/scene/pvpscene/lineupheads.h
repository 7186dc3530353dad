// A party as its heads, wherever line-ups are looked at in the arena.
#pragma once

#include "scene/common/heroes/roleheadicon.h"

// The main role first, with his crown, and then his heroes, into icons whose names count from 1: "icon_%d". Those that
// nobody needs are hidden.
void showLineUp(const Node& panel, std::string_view names, const Value& mainRole, const Value& heroes);
Value ownArenaHeroes(); // their records, in the order of the arena's line-up
