// The four boxes of red packets: hand one out, grab one, what was in it, and too late.
#pragma once

#include "scene/base/baseui.h"

class hongbaoBox : public baseUI {
public:
    hongbaoBox(std::string_view layout, Node* scene);
    void onEnter() override;

protected:
    Widget& bg() const { return getChildByName<Widget>("bg"); }
    void showCurrency(const Value& kind, std::initializer_list<std::string_view> texts); // a row of `red`
};

struct hongbaoInfo : hongbaoBox {
    hongbaoInfo(Node* scene, const Value& itemId);
};
struct hongbaoQiang : hongbaoBox {
    hongbaoQiang(Node* scene, const Value& notice);
};
struct hongbaoGet : hongbaoBox {
    hongbaoGet(Node* scene, const Value& noticeAndAmount); // {notice, Num}
};
struct hongbaoOver : hongbaoBox {
    explicit hongbaoOver(Node* scene) : hongbaoBox("ui_main/l_hongbaoOver", scene) {}
};
