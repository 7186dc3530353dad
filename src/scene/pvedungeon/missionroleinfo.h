// A box about an enemy in a stage: make<missionRoleInfoUI>(scene, roleId)->open(). A tap anywhere closes it.
#pragma once

#include "scene/base/baseui.h"

class missionRoleInfoUI : public baseUI {
public:
    missionRoleInfoUI(Node* scene, const Value& roleId);
    void open();
};
