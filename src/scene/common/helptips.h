// Small boxes that explain a currency, or say which VIP level something needs.
#pragma once

#include "scene/base/messageboxes.h"

void openFenchenTips(); // explains dust, a currency
void openJinghuaTips(); // explains wisdom essence, a currency
void openBondTips();    // explains how heroes strengthen each other

// Says which VIP level a feature needs. Call setString("VIP2"), then add the box to the scene.
struct vip_fun_open_tips : rechargeBox {
    explicit vip_fun_open_tips(Node* scene = nullptr) : rechargeBox("ui_common/l_vip_fun_open_tips", scene) {}
};
