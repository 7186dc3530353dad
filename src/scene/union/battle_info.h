// The box about one boss of a guild raid: the boss's health, the other enemies, and the rewards.
#pragma once

#include "scene/union/unionraid.h"

class listViewEx;

class union_battle_info : public baseUI {
public:
    union_battle_info(unionraid& page, const Value& map, int stage);
    void update(double dt) override;

private:
    void showEnemies();
    void changeReward(bool forLastBlow);
    void showState();
    void fight();
    Node& bg() const { return getChildByName("Image_Bg"); }

    unionraid& page_;
    Value map_, row_, rewards_ = Value::list();
    int stage_;
    listViewEx* list_ = nullptr;
};
