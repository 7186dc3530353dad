// Not in use: nothing leads to it but startKaichang(), which nobody calls.
// An older opening: a line on a black screen, then a fight that a demo party loses and the guide sprite
// wins. Until jumpToMainScene() the player's record and heroes are those of the demo.
#pragma once

#include "house.h"

namespace kaichangdonghua {

void startKaichang();
Value prepareKaiChang(); // puts the demo in place; gives the battle's set-up
void resetRoleData();    // the player's own again
void jumpToMainScene();

} // namespace kaichangdonghua
