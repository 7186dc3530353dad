// Finishes the quest of the day without its fight, or all that are left for today.
#pragma once

#include "scene/base/baseui.h"

class quickFinishiUI : public baseUI {
public:
    explicit quickFinishiUI(Node* scene);

private:
    void open(Widget& panel);
};
