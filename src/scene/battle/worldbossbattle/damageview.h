// DamageView ranks the player's own team after a fight against a shared boss, beside the rewards.
#pragma once

#include "scene/base/baseui.h"

class DamageView : public baseUI {
public:
    DamageView();
    void setProps(const Value& props); // {id, count}: each thing once, at most five
};
