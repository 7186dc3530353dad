// worldBossOver is shown at the end of a fight against a shared boss, whether it was won or lost. Its button opens the
// ranking and the rewards (DamageView).
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class worldBossOver : public baseUI, public ResultScreen {
public:
    // `props`: the rewards as a list of {id, count}; empty for the world boss.
    worldBossOver(Node* scene, const Value& props);
    void pressPageButton() override { showDamage(); }

private:
    void showDamage();
    Value props_;
};
