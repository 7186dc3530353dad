// The main role in full, in what he wears or tries on.
#pragma once

#include "scene/base/baseui.h"

class roleBase;

class ChangePanel : public baseCustomWidget { // ModelPos, EffectPos
public:
    static constexpr const char* _name = "ChangePanel";

    void onAttach() override;
    void setModelInfo(const Value& roleData);

private:
    void tapped();
    Value row_;
    Weak<roleBase> model_;
};
