// The box for bowing to a player in a ranking, and the page with the player's own reputation, which grows with the bows
// of others.
#pragma once

#include "scene/rank/rankscene.h"

class listViewEx;

// The box in which the player bows to another player; there are three kinds of bows with different rewards.
class mobaiUI : public baseUI {
public:
    mobaiUI(rankScene* scene, int type, const Value& player);

private:
    void bow(int kind);
    rankScene& scene_;
    int type_;
    Value player_;
};

double getRankValue(const Value& entry, int type); // the value by which the ranking `type` sorts its players

class myShengwangUI : public baseUI { // the page with the player's own reputation
public:
    explicit myShengwangUI(rankScene* scene);

private:
    struct Goal {
        Value row;
        std::string numberText;
        int picture; // number of the picture that the row shows (pic1 to pic3)
        bool taken, reached, daily;
    };
    void updateGoals(); // fills `goals_`, the list of rewards for bowing to others and for reputation
    void fill(Node& row, const Goal& goal);
    void claimReward(const Goal& goal);

    rankScene& scene_;
    Value reputation_;
    std::vector<Goal> goals_;
    listViewEx* list_ = nullptr;
};

struct bowHistoryUI : baseUI {
    explicit bowHistoryUI(rankScene* scene);
};

struct rankExplain : baseUI {
    explicit rankExplain(Node* scene);
};
