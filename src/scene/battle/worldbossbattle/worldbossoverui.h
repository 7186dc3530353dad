// worldBossOver ends a fight against a boss that many share, won or lost: the great word, and from
// there to the ranking with what the fight has brought.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class worldBossOver : public baseUI, public ResultScreen {
public:
    worldBossOver(Node* scene, const Value& props); // {id, count}; the world boss gives none
    void goOn() override { showDamage(); }

private:
    void showDamage();
    Value props_;
};
