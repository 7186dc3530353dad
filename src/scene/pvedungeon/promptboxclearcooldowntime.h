// Asks whether diamonds are to end the rest between two sweeps.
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
