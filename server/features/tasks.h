// Main and side tasks form chains. One task of each chain is open: the first that is not finished and whose conditions
// (level, stage) the role fulfils.
#pragma once

#include "server/player.h"

namespace server {

bool isOpenTask(Player& player, bool main, const Value& task); // `task` is the task's row
bool isDone(Player& player, bool main, const Value& task);     // whether the task can be handed in
// Counts the enemies of a sweep, [{monsterId}, ...], for the open tasks of this stage.
void countSweep(Player& player, const Value& stage, const Value& foes);

} // namespace server
