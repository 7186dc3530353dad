// flyobject shows loot that flies from the ground to the loot counter in the battle's controls.
#pragma once

#include "enginenames.h"

class flyobject : public Node {
public:
    explicit flyobject(Vec2 target) : dstPos(target) {}
    // `target` is the place of the loot counter, in the coordinates of the controls.
    static Ref<flyobject> create(Vec2 target) { return make<flyobject>(target); }

    void setObjectInfo(std::int64_t itemId, int count);
    void setCoinInfo(int count); // 0 for a coin that is only decoration
    void beginFly();

    void update(double dt) override;

private:
    void arrive();

    Vec2 dstPos, from;
    int objNum = 0, coinNum = 0;
    double flyTime = 0, curflyTime = 0;
};
