// These functions return whether the player can take something for free in the mall: a card pack, the gifts of the VIP
// level, or the daily diamonds of a monthly or lifelong card.
#pragma once

namespace mallModule {

bool checkTuijianFreeTime();
bool checkFanli();
bool checkMonthWeek();
bool checkMainSceneShow(); // whether something in the mall is free, so that its button needs a red dot

} // namespace mallModule
