// Tasks for which the player must kill certain enemies. After a fight, the server updates the player's progress, and
// the client makes the same changes immediately.
#pragma once

#include "base/value.h"

// Adds the enemies that were killed in a fight to the progress of a task. `role` is the record that contains
// CurTaskInfo. `clueType` is 1 for main tasks and 2 for side tasks. `enemies` is the server's list of the enemies in
// the fight. `killed` has the positions of the killed enemies in this list, counted from 1. If `killed` is missing, all
// enemies were killed.
void countKills(const base::Value& role, int clueType, const base::Value& task, const base::Value& enemies,
    const base::Value& killed, bool stageFinished);
