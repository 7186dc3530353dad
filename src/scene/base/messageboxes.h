// The boxes that say that something is short, or that the network is gone.
#pragma once

#include "scene/base/baseui.h"

struct keZhuanNotEnough : baseMessageBox { // premium currency: leads to the recharge page
    explicit keZhuanNotEnough(Node* scene = nullptr);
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
