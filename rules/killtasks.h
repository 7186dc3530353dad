// What a fight has done for the task that it was fought for. The server counts it, and the client
// does the same at once.
#pragma once

#include "base/value.h"

// `role` is the record with CurTaskInfo; `clueType` 1 for main tasks, 2 for side tasks; `plan` what the
// server had planned for each enemy. `killed` are their places in it, from 1, or missing for all.
void countKills(const base::Value& role, int clueType, const base::Value& task, const base::Value& plan, const base::Value& killed, bool stageFinished);
