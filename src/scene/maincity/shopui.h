// The list of shops behind the city's shop button.
#pragma once

#include "scene/base/baseui.h"

class shopUI : public baseUI {
public:
    explicit shopUI(Node* scene);
    void onEnter() override;
    static std::vector<Value> open(); // rows of shopSystem that the role may enter

private:
    void enter(const Value& shop);
    Widget& bg() const { return getChildByName<Widget>("bg"); }
};
