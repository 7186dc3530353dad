// The main role in full, in what he wears or tries on.
#pragma once

#include "scene/base/baseui.h"

class ChangePanel : public baseCustomWidget { // ModelPos, EffectPos
public:
    static constexpr const char* _name = "ChangePanel";

    void setModelInfo(const Value& roleData);

private:
    Weak<Node> model_;
};
