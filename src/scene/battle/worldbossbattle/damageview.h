// DamageView ranks the player's own team after a fight against a shared boss, beside the rewards.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class DamageView : public baseUI, public ResultScreen {
public:
    DamageView();
    void goOn() override;
    void setProps(const Value& props); // {id, count}: each thing once, at most five
};
