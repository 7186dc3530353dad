// The boxes that say that something is short, or that the network is gone.
#pragma once

#include "scene/base/baseui.h"

struct rechargeBox : baseMessageBox { // its button leads to the recharge page
    rechargeBox(std::string_view layout, Node* scene);
};

struct keZhuanNotEnough : rechargeBox { // premium currency
    explicit keZhuanNotEnough(Node* scene = nullptr) : rechargeBox("ui_common/L_PrompTopUpGold", scene) {}
    static void open(std::string_view text = {}); // above the current screen; a text tells what a higher VIP level allows
};

struct golden_not_enough_box : baseMessageBox {
    explicit golden_not_enough_box(Node* scene = nullptr);
};

class netError : public baseMessageBox { // closes by its button alone
public:
    netError();
    void setSureCallback(std::function<void()> function) { sure_ = std::move(function); }

private:
    void onClickPanelMask() override {}
    std::function<void()> sure_;
};
