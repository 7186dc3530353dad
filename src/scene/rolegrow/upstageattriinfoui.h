// Not in use: no code opens this box.
// A box with the primary attributes that a role gains with its next star.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

class upStageAttriInfoUI : public baseUI {
public:
    upStageAttriInfoUI(Node* scene, const GrowRole& role);
};
