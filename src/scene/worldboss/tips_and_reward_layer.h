// Box with the rules of the fight against a world boss, and the rewards for each rank.
#pragma once

#include "scene/base/baseui.h"

class tips_and_reward : public baseUI {
public:
    tips_and_reward(Node* scene, int boss);

private:
    void showPage(bool rewards);
};

struct reward_node : baseCustomWidget { // a row with the rewards for a range of ranks
    static constexpr const char *_name = "reward_node", *_bindRes = "ui_worldboss/n_reward_item";
    void updateUIByData(const Value& band);
};
