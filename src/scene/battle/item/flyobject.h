// flyobject is loot on its way from the ground to its counter in the battle's controls.
#pragma once

#include "house.h"

class flyobject : public Node {
public:
    explicit flyobject(Vec2 target) : dstPos(target) {}
    static Ref<flyobject> create(Vec2 target) { return make<flyobject>(target); } // in the controls' own space

    void setObjectInfo(std::int64_t itemId, int count);
    void setCoinInfo(int count); // 0 for a coin that is mere show
    void beginFly();

    void update(double dt) override;

private:
    void arrive();

    Vec2 dstPos, from;
    int objNum = 0, coinNum = 0;
    double flyTime = 0, curflyTime = 0;
};
