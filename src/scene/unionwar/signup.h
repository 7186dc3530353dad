// The page on which guilds sign up for the war. It shows the banners of the guilds that have signed up, the champion's
// reward, and the button for the leader and the vice leaders.
#pragma once

#include "scene/unionwar/warpage.h"

class sign;

class union_battle_baoming : public warPage {
public:
    static constexpr const char *_name = "union_battle_baoming", *_bindRes = "ui_union/l_union_baoming";
    union_battle_baoming(unionbattle& battle, const Value& record) : warPage(battle), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

    enum class SignUpState { Open, Signed, Full, NoRight, LowLevel, NextWar };
    // Returns `Open` if the player can sign the guild up, otherwise the reason why not. `guild` is the player's guild,
    // and `player` the player's id.
    static SignUpState signUpStateFor(const Value& record, const Value& guild, const Value& player);

private:
    void signUp();
    Value guilds() const { return record_["data"].isList() ? record_["data"] : record_["data1"]; }
    static constexpr int slots = 14;
    Value record_;
    std::array<sign*, slots> signs_{};
};

// The dialog with information about another guild.
class union_battle_baoming_info : public baseUI {
public:
    static void open(Node& requester, unionbattle& war, const Value& id);
    union_battle_baoming_info(unionbattle& war, const Value& guild);
};

// The dialog that lists the rewards of a guild war: one row for each final rank of a guild.
class reward_info : public baseUI {
public:
    explicit reward_info(unionbattle& war);
};
