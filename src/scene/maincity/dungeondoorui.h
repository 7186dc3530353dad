// Where the player chooses which of the dungeons to enter.
#pragma once

#include "scene/base/baseui.h"

class dungeonDoorUI : public baseUI {
public:
    explicit dungeonDoorUI(Node* scene = nullptr);
    void onEnter() override;

private:
    Widget& door(std::string_view name) const { return getChildByName<Widget>(name); }
    void unlockOnce(Widget& door, std::string_view seenKey);
    void enter(int type);
};
