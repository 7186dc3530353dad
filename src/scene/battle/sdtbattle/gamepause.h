// gamePause holds a battle: nothing moves while it stands there. The player goes on or gives up.
#pragma once

#include "scene/base/baseui.h"

class gamePause : public baseUI {
public:
    explicit gamePause(Node* scene);
    void setString(std::string_view text);
    void onEnter() override;
    void onExit() override;

private:
    void leave();
};
