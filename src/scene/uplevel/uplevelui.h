// A new level of the main role: who, how far, what is new, what there is more of.
#pragma once

#include "scene/base/baseui.h"

class upLevelUI : public baseUI {
public:
    upLevelUI(Node* scene, const Value& level);
    void onEnter() override;

private:
    struct Icon {
        Node* node;
        int place; // from the left
        bool opensNow;
    };
    void addIcon(int place, const Value& system, std::int64_t level);
    void arrange();
    void fillGains(const Value& row);
    void light(const Icon& icon);
    void close() override;
    std::vector<Icon> icons_;
    bool done_ = false;
};
