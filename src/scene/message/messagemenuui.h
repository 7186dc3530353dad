// Box that asks whether to hide another player's messages in the public channels.
#pragma once

#include "scene/base/baseui.h"

class messageMenuUI : public baseUI {
public:
    // `player` is a record of the other player: {playerId, RoleName, RoleType, QualityLv, Lev}. `blocked` is called
    // after the player has been blocked.
    messageMenuUI(Node* scene, const Value& player, std::function<void()> blocked);
};
