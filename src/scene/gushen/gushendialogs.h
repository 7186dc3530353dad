// Questions before an old god is woken or grows, and what is told afterwards.
#pragma once

#include "scene/gushen/gushenui.h"

struct gotPropsWaking : baseUI { // wakes him?
    gotPropsWaking(Node* scene, const Value& god, std::function<void()> sure);
};

// What a step adds and costs; `times` runes at once, or a star with 0.
struct godGrowthSure : baseUI {
    godGrowthSure(Node* scene, int times, const gushenUI::Gains& gains, const std::vector<oldgods::Price>& costs, std::function<void()> sure);
};

void showGodNotice(int type); // 1 he is awake, 2 a star higher, 3 he fights along

struct gushenExplain : baseUI {
    explicit gushenExplain(Node* scene);
};

// A gem, what the next one takes, and where that is found.
class godGemUI : public baseUI {
public:
    godGemUI(Node* scene, std::int64_t god, int slot, std::function<void()> cut);

private:
    Node& info() const { return child(getChildByName("PanelBase"), "PanelBaseInfo"); }
    void showPrice(const Value& next, std::int64_t level);
    void showWays(const Value& item);
    void hideWays();

    std::int64_t god_;
    int slot_;
    Vec2 infoAt_, waysAt_;
};
