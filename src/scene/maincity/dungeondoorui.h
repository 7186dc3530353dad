// Where the player chooses which of the dungeons to enter.
#pragma once

#include "scene/base/baseui.h"

class dungeonDoorUI : public baseUI {
public:
    explicit dungeonDoorUI(Node* scene = nullptr);
    void onEnter() override;

private:
    Widget& door(std::string_view name) const { return getChildByName<Widget>(name); }
    struct Lights { // skeletons
        const char *below, *flash, *above, *lock;
        double afterLock; // how long the lock has the door to itself
    };
    static void lightNormal(Widget& door);
    static void light(Widget& door, const Lights& lights, std::string_view seenKey);
    void enter(int type);
};
