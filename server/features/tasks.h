// Main and side tasks come in chains. Of each chain one is open: the first that the role has not finished and is
// far enough for.
#pragma once

#include "server/player.h"

namespace server {

bool isOpenTask(Player& player, bool main, const Value& task); // a row
bool isDone(Player& player, bool main, const Value& task);     // it only has to be handed in
void countSweep(Player& player, const Value& stage, const Value& foes); // {monsterId} of each, for the tasks that lead there

} // namespace server
