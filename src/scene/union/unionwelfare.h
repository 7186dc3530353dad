// The guild's second page: how far it has come, a gift to it each day, and what it gives back.
#pragma once

#include "scene/union/unionscene.h"

class unionWelfare : public unionPage {
public:
    explicit unionWelfare(Node* hall);
    void updateRecord() override;

private:
    void showLevel();
    void showOffers();
    void showReward();
    void donate(int offer);
    void takeReward();
    Node& offer(int kind) const { return child(getChildByName("juan"), "j" + std::to_string(kind)); }
    Node& reward() const { return child(getChildByName("welfare"), "bg1"); }
    Value me() const { return hall().unionData["myData"]; }
};

class everyDayReward : public baseUI { // of all levels
public:
    explicit everyDayReward(Node* scene);
};

// What is missing until the next level, and how much of that is there.
struct GuildProgress {
    double have = 0, need = 0;
    bool full() const { return have >= need; }
};
GuildProgress guildProgress(const Value& levels, double level, double active);
