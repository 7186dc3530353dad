// The gift for time spent online: it counts down, and can be claimed when the time is up.
#pragma once

#include "scene/base/baseui.h"

class propIcon;

// A row of up to five rewards in the box of the gift for online time. They appear one after the other, from the middle
// outwards.
class zxjlItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "zxjlItem", *_bindRes = "ui_main/n_lingquzxjl";
    static constexpr int maxItems = 5;

    void setProps(const Value& props); // [{id, count}]
    void playItem();
    const std::vector<propIcon*>& getAllVisibleItem() const { return icons_; }
    // Returns how far an item is from the middle of its row, in points. Item 0 is nearest to the middle. The others
    // follow alternately on both sides.
    static double offsetFromMiddle(int index, int count, double itemDistance);

private:
    std::vector<propIcon*> icons_;
};

class zaixianjiangliUI : public baseUI {
public:
    explicit zaixianjiangliUI(Node* scene);
    void onEnter() override;
    void update(double dt) override;

private:
    Widget& base() const { return getChildByName<Widget>("PanelBase"); }
    void reveal(std::size_t row);
    void flyRewards(); // makes the claimed rewards fly to the money bars and to the bag
    Value rewards_; // [{id, count}], one entry for each item
    std::vector<zxjlItem*> rows_;
};

namespace mainSceneModule {
// Called each second on all screens: counts down until the gift for online time can be claimed.
void zaixianjiangli(double passed);
}
