// worldBossOver ends a fight against a boss that many share, won or lost: the great word, and from
// there to the ranking with what the fight has brought.
#pragma once

#include "scene/base/baseui.h"

class worldBossOver : public baseUI {
public:
    worldBossOver(Node* scene, const Value& props); // {id, count}; the world boss gives none

private:
    void showDamage();
    Value props_;
};
