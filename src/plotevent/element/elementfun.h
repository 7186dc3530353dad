// What the steps of many guides do to the game around them.
#pragma once

#include <cstdint>

namespace elementFun {

// Tells the server that a story's step is done, also while a guide answers requests itself. Main
// tasks are of type 1, side tasks of type 2; a fight that a guide led to is told with task 0.
void sendJuQingTaskFinish(int taskType, std::int64_t taskId, bool isFight = false);
int isTaskFinish(int taskType, std::int64_t taskId); // of PLOTEVENT_STATUS
// In the main city: what the last level has opened appears with a flourish.
void showFunOpenEffect();
void disableAutoOpenFun(); // new systems wait for the former

} // namespace elementFun
