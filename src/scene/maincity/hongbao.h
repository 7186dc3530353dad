// Four dialogs for red packets. A red packet is money that one player gives away, and other players can grab a part of
// it. One dialog each: to send a packet, to grab a part, to show the amount that the player got, and to say that
// nothing is left.
#pragma once

#include "scene/base/baseui.h"

class hongbaoBox : public baseUI {
public:
    hongbaoBox(std::string_view layout, Node* scene);
    void onEnter() override;

protected:
    Widget& bg() const { return getChildByName<Widget>("bg"); }
    // `kind` is a row of the table `red`, which lists the kinds of red packets. `texts` are the labels that get the
    // colour of the packet's currency.
    void showCurrency(const Value& kind, std::initializer_list<std::string_view> texts);
};

struct hongbaoInfo : hongbaoBox {
    hongbaoInfo(Node* scene, const Value& itemId);
};
struct hongbaoQiang : hongbaoBox {
    hongbaoQiang(Node* scene, const Value& notice);
};
struct hongbaoGet : hongbaoBox {
    // The argument is {notice: the red packet, Num: the amount that the player got}.
    hongbaoGet(Node* scene, const Value& noticeAndAmount);
};
struct hongbaoOver : hongbaoBox {
    explicit hongbaoOver(Node* scene) : hongbaoBox("ui_main/l_hongbaoOver", scene) {}
};
