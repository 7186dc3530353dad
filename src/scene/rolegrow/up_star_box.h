// The box that shows a new star: the role before and after, and how its power and primary attributes have changed.
#pragma once

#include "progress/stars.h"
#include "scene/base/baseui.h"

#include <array>

class roleGrowMainUI;

class evolve_Box : public baseUI {
public:
    // `before` contains the primary attributes that the role had before the new star. `screen` must already have the
    // power and the attributes that the role has now.
    evolve_Box(Node* scene, const roleGrowMainUI& screen, const std::array<double, 5>& before);
    void onEnter() override;

private:
    void showHead(int place, const Value& record, StarStage stage);
    void showRow(std::string_view name, double before, double after);
    void reveal();
    Widget& panel() const { return getChildByName<Widget>("Panel_main"); }
};
