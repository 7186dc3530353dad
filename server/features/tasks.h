// Main and side tasks form chains. One task of each chain is open: the first task that is not finished and whose
// conditions (level, stage) the role fulfils.
#pragma once

#include "server/player.h"

namespace server {

// In these functions, `task` is a row of `zhuxiantask` for a main task, and of `zhixiantask` for a side task.
bool isOpenTask(Player& player, bool isMainTask, const Value& task);
bool isDone(Player& player, bool isMainTask, const Value& task); // whether the player can finish the task now
// Counts the enemies of a sweep (several victories on a stage without fights) for the open tasks of this stage.
// `enemies` is [{monsterId}, ...].
void countSweep(Player& player, const Value& stage, const Value& enemies);

} // namespace server
