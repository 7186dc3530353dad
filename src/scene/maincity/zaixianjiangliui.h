// The next gift for staying: it counts down, and can be taken when its time is up.
#pragma once

#include "scene/base/baseui.h"
#include "scene/maincity/citypanel.h"

class zaixianjiangliUI : public baseUI, public CityPanel {
public:
    explicit zaixianjiangliUI(Node* scene);
    void onEnter() override;
    void update(double dt) override;
    void receive(const Value& reply) override; // it was taken

private:
    Widget& base() const { return getChildByName<Widget>("PanelBase"); }
    Value rewards_; // [{id, count}]
};

namespace mainSceneModule {
void zaixianjiangli(); // each second: the gift comes nearer, whatever screen is open
}
