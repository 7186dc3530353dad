// How far the player is to his next VIP level: on a node that includes ui_mall/vipinfo.
#pragma once

#include "scene/base/baseui.h"

class vipInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "vipInfo", *_bindRes = "ui_mall/vipinfo";
    void updateInfo();
};
