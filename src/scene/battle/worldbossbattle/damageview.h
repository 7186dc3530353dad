// DamageView shows the rewards of a fight against a shared boss, and ranks the player's team by damage.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class DamageView : public baseUI, public ResultScreen {
public:
    DamageView();
    void pressPageButton() override;
    void setProps(const Value& props); // a list of {id, count}; equal things are added up, and at most five are shown
};
