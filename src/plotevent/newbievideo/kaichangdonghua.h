// Not in use: the game never calls startKaichang(). Only `build/walk opening` does.
// An older opening of the game: a text on a black screen, then a battle that a demo team loses, until the tutorial
// fairy arrives and wins it. From prepareKaiChang() to resetRoleData(), the player's record and heroes are replaced by
// those of the demo.
#pragma once

#include "enginenames.h"

namespace kaichangdonghua {

void startKaichang();
Value prepareKaiChang(); // replaces the player's data with the demo's and returns the parameters of the battle
void resetRoleData();    // restores the player's data
void jumpToMainScene();

} // namespace kaichangdonghua
