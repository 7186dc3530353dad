// The box in which the player chooses the old god that takes part in battles. The screen that opens it sends the choice
// to the server.
#pragma once

#include "scene/base/baseui.h"

#include <functional>
#include <vector>

class OldGodHeadAndSkill;

class OldGodSelectPanel : public baseUI {
public:
    using ChoiceHandler = std::function<void(std::int64_t godId)>;
    explicit OldGodSelectPanel(ChoiceHandler chosen);
    static void open(ChoiceHandler chosen); // opens the box on the current screen

    void setCurrHead(std::int64_t godId);

private:
    void setCurrSkill(std::int64_t skillId);
    Node& main() const { return getChildByName("Panel_main"); }
    std::vector<OldGodHeadAndSkill*> gods_;
    Weak<Node> description_;
    double attack_; // the attack value from which the numbers in the skill's description are calculated
    std::int64_t selectId_ = 0;
};
