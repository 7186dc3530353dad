// Not in use: no code creates this bar or this box.
// They are places for statistics of the player's fights in the arena. There are no such statistics yet.
#pragma once

#include "scene/base/baseui.h"

class arena_data_bar : public baseCustomWidget {
public:
    static constexpr const char *_name = "arena_data_bar", *_bindRes = "ui_pvp/n_arena_data_bar";
    Node& panel() const { return getChildByName("Panel_main"); }
};

class Arena_fight_data : public baseUI {
public:
    explicit Arena_fight_data(Node* scene) : baseUI("ui_pvp/l_arena_fight_data", scene)
    {
        closedBy(panel(), {"Panel_mask", "Button_close"});
    }
    Node& panel() const { return getChildByName("Panel_main"); }
};
