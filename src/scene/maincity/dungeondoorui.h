// The panel on which the player chooses a dungeon: normal, hero or elite.
#pragma once

#include "scene/base/baseui.h"

class dungeonDoorUI : public baseUI {
public:
    explicit dungeonDoorUI(Node* scene = nullptr);
    void onEnter() override;

private:
    Widget& door(std::string_view name) const { return getChildByName<Widget>(name); }
    struct Lights { // names of the skeleton animations that make up a door's light effect
        const char *below, *flash, *above, *lock;
        double afterLock; // the other lights start this many seconds after the lock has begun to break
    };
    static void lightNormal(Widget& door);
    static void light(Widget& door, const Lights& lights, std::string_view seenKey);
    void showRunsLeft();
    void enter(int type);
};
