// gamePause is the pause dialog of a battle. Nothing moves while it is open. The player can continue or leave the
// battle.
#pragma once

#include "scene/base/baseui.h"

class gamePause : public baseUI {
public:
    gamePause(Node* scene, const Value& text); // if `text` is missing, the layout's own text is shown
    void onEnter() override;
    void onExit() override;

private:
    void leave();
};
