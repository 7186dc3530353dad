// Box in which the player hires a hero for the fight against a world boss. There is one hero each day, with a choice of
// three strengths at three prices.
#pragma once

#include "scene/base/baseui.h"

class guyong_layer : public baseUI {
public:
    // Called when the player hires the hero. The box stays open until this function closes it, which it does if the
    // request succeeds.
    using HireCallback = std::function<void(baseUI& layer, int tier)>;
    // `level` is the boss's level, an id in the table `BOSSlevel`.
    guyong_layer(Node* scene, int boss, const Value& level, HireCallback onHire);

private:
    void select(int tier);
    int tier_ = 1;
};

struct guyong_item_node : baseCustomWidget {
    static constexpr const char *_name = "guyong_item_node", *_bindRes = "ui_worldboss/n_guyong_item";
    void initData(int tier, const Value& level, int boss);
};
