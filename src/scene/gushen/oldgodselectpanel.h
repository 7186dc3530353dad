// OldGodSelectPanel lets the player choose which old god fights along. Whoever hosts the line-up hands on the reply.
#pragma once

#include "scene/base/baseui.h"

#include <vector>

class OldGodHeadAndSkill;

class OldGodSelectPanel : public baseUI {
public:
    OldGodSelectPanel();
    static void open(); // above the current screen

    void setCurrHead(std::int64_t godId);

private:
    void setCurrSkill(std::int64_t skillId);
    Node& main() const { return getChildByName("Panel_main"); }
    std::vector<OldGodHeadAndSkill*> gods_;
    Weak<Node> description_;
    double attack_; // what the skill's numbers are counted from
    std::int64_t selectId_ = 0;
};
