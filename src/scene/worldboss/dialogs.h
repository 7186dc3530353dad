// Two boxes on the page of a world boss: one sells a bonus to the damage, the other sells another fight without the
// usual waiting time. The button that accepts the price calls `onBuy` and closes the box.
#pragma once

#include "scene/base/baseui.h"

struct add_damage_dialog : baseUI {
    add_damage_dialog(Node* scene, bool gold, const Value& price, std::function<void()> onBuy);
};

struct fuhuo_dialog : baseUI {
    fuhuo_dialog(Node* scene, const Value& price, std::function<void()> onBuy);
};
