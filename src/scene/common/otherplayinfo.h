// Shows the data of another player, from the reply to CLI_GET_PLAYER_INFO:
//
//   binding<otherPlayInfo>(layoutNode).setPlayInfo(reply);
//
// Screens that show players' names open a box with the player's complete profile like this:
//
//   screens::show("chatWithInfo", playerId);
#pragma once

#include "scene/base/baseui.h"

class otherPlayInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "otherPlayInfo", *_bindRes = "ui_common/n_otherplayinfo";

    void onAttach() override;
    void setPlayInfo(const Value& record);
    void setHaoGaoDu(const Value& affinity);
    const Value& PlayInfo() const { return record_; }

private:
    Node& part(std::string_view name) const;
    void showHeroes();
    void showAchievements();
    Value record_;
};

// Shows a player's round portrait. `place` must contain a picture "head" and a picture "ring".
void showRoundHead(const Node& place, const Value& roleType, const Value& outfit = 1);
