// Small boxes that explain a currency, or say which VIP level something needs.
#pragma once

#include "scene/base/baseui.h"

void openFenchenTips(); // dust
void openJinghuaTips(); // wisdom essence

struct vip_fun_open_tips : baseMessageBox {
    explicit vip_fun_open_tips(Node* scene = nullptr); // setString("VIP2"), and add it to the scene
};
