// Two questions before the fight against a world boss: a little stronger, and back on one's feet. Whoever says yes has
// closed them.
#pragma once

#include "scene/base/baseui.h"

struct add_damage_dialog : baseUI {
    add_damage_dialog(Node* scene, bool gold, const Value& price, std::function<void()> buys);
};

struct fuhuo_dialog : baseUI {
    fuhuo_dialog(Node* scene, const Value& price, std::function<void()> buys);
};
