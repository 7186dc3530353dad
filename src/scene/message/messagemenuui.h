// Asks whether somebody is not to be heard any more in the public channels.
#pragma once

#include "scene/base/baseui.h"

class messageMenuUI : public baseUI {
public:
    // Of a line of chat or of a player's card: {playerId, RoleName, RoleType, QualityLv, Lev}.
    messageMenuUI(Node* scene, const Value& who, std::function<void()> blocked);
};
