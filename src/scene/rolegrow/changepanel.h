// The full figure of the main role in the outfit that it wears or tries on.
#pragma once

#include "scene/base/baseui.h"

class ChangePanel : public baseCustomWidget { // needs a node with the children ModelPos and EffectPos
public:
    static constexpr const char* _name = "ChangePanel";

    void setModelInfo(const Value& roleData);

private:
    Weak<Node> model_;
};
