// The next gift for staying: it counts down, and can be taken when its time is up.
#pragma once

#include "scene/base/baseui.h"

class propIcon;

// Up to five things side by side, which appear one after the other, from the middle outwards.
class zxjlItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "zxjlItem", *_bindRes = "ui_main/n_lingquzxjl";
    static constexpr int most = 5;

    void setProps(const Value& props); // [{id, count}]
    void playItem();
    const std::vector<propIcon*>& getAllVisibleItem() const { return icons_; }
    static double slot(int index, int count, double apart); // from the middle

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
    void flyHome(); // it was taken
    Value rewards_; // [{id, count}], each thing once
    std::vector<zxjlItem*> rows_;
};

namespace mainSceneModule {
void zaixianjiangli(double passed); // each second: the gift comes nearer, whatever screen is open
}
