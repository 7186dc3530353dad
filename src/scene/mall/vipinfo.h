// Shows how many diamonds the player has to buy to reach the next VIP level. It is bound to a node that includes the
// layout ui_mall/vipinfo.
#pragma once

#include "scene/base/baseui.h"

class vipInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "vipInfo", *_bindRes = "ui_mall/vipinfo";
    void updateInfo();
};
