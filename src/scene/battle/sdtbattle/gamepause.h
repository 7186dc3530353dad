// gamePause holds a battle: nothing moves while it stands there. The player goes on or gives up.
#pragma once

#include "scene/base/baseui.h"

class gamePause : public baseUI {
public:
    gamePause(Node* scene, const Value& text); // missing: the usual question
    void onEnter() override;
    void onExit() override;

private:
    void leave();
};
