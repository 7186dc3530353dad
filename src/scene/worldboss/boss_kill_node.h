// Not in use: no code creates this widget. The fifth row of the damage ranking (rank_node.h) shows the same player.
#pragma once

#include "scene/base/baseui.h"

// A plate with the name of the player who dealt the last blow to a world boss.
class boss_kill_node : public baseCustomWidget {
public:
    static constexpr const char *_name = "boss_kill_node", *_bindRes = "ui_worldboss/Boss_Kill_node";

    void updateUIByData(std::string_view name);
    static void requestPlayer(const Value& entry); // `entry` is a row of the damage ranking
};
