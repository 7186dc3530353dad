// The list of shops that the city's shop button opens.
#pragma once

#include "scene/base/baseui.h"

class shopUI : public baseUI {
public:
    explicit shopUI(Node* scene);
    void onEnter() override;
    static std::vector<Value> open(); // rows of the table shopSystem for the shops that the role can enter

private:
    void enter(const Value& shop);
    void showMarks(); // marks the shops whose goods can be refreshed for free
    Widget& bg() const { return getChildByName<Widget>("bg"); }

    std::vector<Value> shops_;
};
