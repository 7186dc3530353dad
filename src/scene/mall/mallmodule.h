// Whether something is waiting in the mall: a free pack, what the player's VIP level gives, what a card pays each day.
#pragma once

namespace mallModule {

bool checkTuijianFreeTime();
bool checkFanli();
bool checkMonthWeek();
bool checkMainSceneShow(); // any of these

} // namespace mallModule
