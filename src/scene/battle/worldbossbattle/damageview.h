// DamageView shows the rewards of a fight against a shared boss, and ranks the player's team by damage.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class DamageView : public baseUI, public ResultScreen {
public:
    DamageView();
    void pressPageButton() override;
    // A list of {id, count}; counts of the same item are added up, and at most five items are shown.
    void setProps(const Value& props);
};
