// Main and side tasks form chains. One task of each chain is open: the first task that is not finished and whose
// conditions (level, stage) the role fulfils.
#pragma once

#include "server/player.h"

namespace server {

bool isOpenTask(Player& player, bool isMainTask, const Value& task); // `task` is a row of the table
bool isDone(Player& player, bool isMainTask, const Value& task); // whether the player can finish the task now
// Counts the enemies of a sweep (several victories without fights), [{monsterId}, ...], for the open tasks of this
// stage.
void countSweep(Player& player, const Value& stage, const Value& enemies);

} // namespace server
