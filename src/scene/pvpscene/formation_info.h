// A box with another player's line-up. `player` is the reply to CLI_GET_PLAYER_INFO.
#pragma once

#include "scene/base/baseui.h"

class Formation_info : public baseUI {
public:
    explicit Formation_info(const Value& player);
};
