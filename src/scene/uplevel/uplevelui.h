// The screen that celebrates a new level of the main role. It shows the level, the features of the game that the level
// unlocks, and what else the player gains, such as stamina.
#pragma once

#include "scene/base/baseui.h"

class upLevelUI : public baseUI {
public:
    upLevelUI(Node* scene, const Value& level);
    void onEnter() override;

private:
    struct Icon {
        Node* node;
        int place; // number of its place from the left, from 0
        bool opensNow; // the new level unlocks this feature
    };
    void addIcon(int place, const Value& system, std::int64_t level);
    void centreIcons();
    void fillGains(const Value& row);
    void showAsOpen(const Icon& icon);
    void close() override;
    std::vector<Icon> icons_;
    bool canClose_ = false;
};
