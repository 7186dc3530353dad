// The box that finishes the current daily quest without its fight, or all daily quests that are left today.
#pragma once

#include "scene/base/baseui.h"

struct quickFinishiUI : baseUI {
    explicit quickFinishiUI(Node* scene);

private:
    Node& showOffer(); // returns the panel that fits the player's VIP level; the other panels are hidden
};
