// Guilds sign up for the war: their banners, what the champion wins, and the button for who may.
#pragma once

#include "scene/unionwar/warpage.h"

class sign;

class union_battle_baoming : public warPage {
public:
    static constexpr const char *_name = "union_battle_baoming", *_bindRes = "ui_union/l_union_baoming";
    union_battle_baoming(unionbattle& of, const Value& record) : warPage(of), record_(record) {}
    void onAttach() override;
    void updateRecord(const Value& record) override;

    enum class Door { Open, Signed, Full, NoRight, LowLevel, NextWar };
    static Door doorFor(const Value& record, const Value& guild, const Value& player); // guild and player: who asks

private:
    void signUp();
    Value guilds() const { return record_["data"].isList() ? record_["data"] : record_["data1"]; }
    static constexpr int slots = 14;
    Value record_;
    std::array<sign*, slots> signs_{};
};

// A guild as others see it.
class union_battle_baoming_info : public baseUI {
public:
    static void open(Node& asks, unionbattle& war, const Value& id);
    union_battle_baoming_info(unionbattle& war, const Value& about);
};

// What each place brings.
class reward_info : public baseUI {
public:
    explicit reward_info(unionbattle& war);
};
