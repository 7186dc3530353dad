// The boxes of the screen with the old gods: questions before a god is woken or grows, notices afterwards, and details
// about a gem.
#pragma once

#include "scene/gushen/gushenui.h"

struct gotPropsWaking : baseUI { // asks the player to confirm before a god is woken
    gotPropsWaking(Node* scene, const Value& god, std::function<void()> sure);
};

// Asks the player to confirm before a god grows, and shows the gains and the price. `times` is the number of runes that
// are lit at once; 0: the god gets a star instead.
struct godGrowthSure : baseUI {
    godGrowthSure(Node* scene, int times, const gushenUI::Gains& gains, const std::vector<oldgods::Price>& costs,
        std::function<void()> sure);
};

void showGodNotice(int type); // 1: the god is awake; 2: it has a new star; 3: it now takes part in battles

struct gushenExplain : baseUI {
    explicit gushenExplain(Node* scene);
};

// The box about a gem: what it gives, what the next level costs, and where to find the material. `upgrade` is called
// when the player taps the button for the next level.
class godGemUI : public baseUI {
public:
    godGemUI(Node* scene, std::int64_t god, int slot, std::function<void()> upgrade);

private:
    Node& info() const { return child(getChildByName("PanelBase"), "PanelBaseInfo"); }
    void addPriceIcons();
    void showAmounts();
    void showPrice();
    void showSources(const Value& item);
    void hideSources();

    std::int64_t god_;
    int slot_;
    std::int64_t level_;
    Value nextGem_; // the row of the next level's gem; missing if the player can't make this gem in this slot yet
    Vec2 infoPosition_, sourcesPosition_;
};
