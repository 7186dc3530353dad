// Tells of a star that has just been lit: the hero before and after, his power and his strengths.
#pragma once

#include "progress/goals.h"
#include "scene/base/baseui.h"

#include <array>

class roleGrowMainUI;

class evolve_Box : public baseUI {
public:
    // The growth screen has reckoned already what he is now.
    evolve_Box(Node* scene, const roleGrowMainUI& screen, const std::array<double, 5>& before);
    void onEnter() override;

private:
    void showHead(int place, const Value& record, StarStage at);
    void showRow(std::string_view name, double before, double after);
    void reveal();
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
};
