// Message boxes that report too little money or a lost connection.
#pragma once

#include "scene/base/baseui.h"

struct rechargeBox : baseMessageBox { // its button opens the recharge page
    rechargeBox(std::string_view layout, Node* scene);
};

struct keZhuanNotEnough : rechargeBox { // says that the player has too few diamonds
    explicit keZhuanNotEnough(Node* scene = nullptr) : rechargeBox("ui_common/L_PrompTopUpGold", scene) {}
    // Shows the box in front of the current screen. `text` replaces the message about diamonds. Callers use it to tell
    // the player what a higher VIP level allows.
    static void open(std::string_view text = {});
};

struct golden_not_enough_box : baseMessageBox {
    explicit golden_not_enough_box(Node* scene = nullptr);
};

class netError : public baseMessageBox { // a tap outside the box does not close it
public:
    netError();
    void setSureCallback(std::function<void()> function) { sure_ = std::move(function); }

private:
    void onClickPanelMask() override {}
    std::function<void()> sure_;
};
