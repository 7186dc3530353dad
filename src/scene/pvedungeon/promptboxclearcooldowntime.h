// Asks whether the player wants to pay diamonds for the next sweep (rewards without a fight) instead of waiting for it.
#pragma once

#include "scene/base/baseui.h"

class StageHost;

class promptBoxClearCoolDownTimeUI : public baseUI {
public:
    static void open(StageHost& scene, double cost);
    promptBoxClearCoolDownTimeUI(StageHost& scene, double cost);

private:
    Node& box() const { return getChildByName("Image_Bg"); }
};
