// The bar of further systems that slides in above the main city.
#pragma once

#include "house.h"

class TopBarControl {
public:
    void showTopBar(int type = 0); // with one of TopBarFunctionType chosen
    void removeTopBarLayer();
    void OnRecvMess(const Value& reply); // for the pages that live in the bar
};
inline TopBarControl topbuttonbarcontrl;
