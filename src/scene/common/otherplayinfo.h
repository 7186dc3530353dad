// Another player as he stands, from the reply to CLI_GET_PLAYER_INFO.
//
//   binding<otherPlayInfo>(layoutNode).setPlayInfo(reply);
//
// Whoever shows players' names opens the whole card by its name:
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

// Players are round heads, in a node with a picture "head" and its "ring".
void showRoundHead(const Node& place, const Value& roleType, const Value& outfit = 1);
