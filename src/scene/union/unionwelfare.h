// The guild's second page: its level, a daily donation to it, and the daily reward for members.
#pragma once

#include "scene/union/unionscene.h"

class unionWelfare : public unionPage {
public:
    explicit unionWelfare(Node* scene);
    void updateRecord() override;

private:
    void showLevel();
    void showOffers();
    void showReward();
    void donate(int offer);
    void claimReward();
    Node& offerPanel(int kind) const { return child(getChildByName("juan"), "j" + std::to_string(kind)); }
    Node& rewardPanel() const { return child(getChildByName("welfare"), "bg1"); }
    Value ownMember() const { return guildScene().unionData["myData"]; }
};

class everyDayReward : public baseUI { // a list of the daily rewards that members get at each guild level
public:
    explicit everyDayReward(Node* scene);
};

// The guild's progress to its next level. have: activity points since the last level. need: points from the last level
// to the next.
struct GuildProgress {
    double have = 0, need = 0;
    bool isMaxLevel() const { return have >= need; }
};
GuildProgress guildProgress(const Value& levels, double level, double active);
