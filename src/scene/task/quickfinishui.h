// Finishes the quest of the day without its fight, or all that are left for today.
#pragma once

#include "scene/base/baseui.h"

struct quickFinishiUI : baseUI {
    explicit quickFinishiUI(Node* scene);
};
