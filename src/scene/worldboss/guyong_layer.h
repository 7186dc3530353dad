// Who comes along against a boss: one hero, three strengths, three prices.
#pragma once

#include "scene/base/baseui.h"

class guyong_layer : public baseUI {
public:
    using Hires = std::function<void(baseUI& layer, int tier)>; // it stays open until that has worked
    guyong_layer(Node* scene, int boss, const Value& level, Hires hires); // of the boss, his row of `BOSSlevel`

private:
    void select(int tier);
    int tier_ = 1;
};

struct guyong_item_node : baseCustomWidget {
    static constexpr const char *_name = "guyong_item_node", *_bindRes = "ui_worldboss/n_guyong_item";
    void initData(int tier, const Value& level, int boss);
};
