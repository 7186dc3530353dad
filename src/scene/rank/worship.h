// Bowing to who stands in the rankings, and what bows bring to whom they are made.
#pragma once

#include "scene/rank/rankscene.h"

class listViewEx;

class mobaiUI : public baseUI { // three ways to bow to somebody
public:
    mobaiUI(rankScene* scene, int type, const Value& player);

private:
    void bow(int way);
    rankScene& scene_;
    int type_;
    Value player_;
};

double getRankValue(const Value& entry, int type); // what somebody is ranked by

class myShengwangUI : public baseUI { // the player's own reputation
public:
    explicit myShengwangUI(rankScene* scene);

private:
    struct Goal {
        Value row;
        std::string num;
        int picture; // of pic1 to pic3
        bool taken, reached, daily;
    };
    void collect(); // gifts that can be taken before those that were
    void fill(Node& row, const Goal& goal);
    void take(const Goal& goal);

    rankScene& scene_;
    Value own_;
    std::vector<Goal> goals_;
    listViewEx* list_ = nullptr;
};

struct bowHistoryUI : baseUI {
    explicit bowHistoryUI(rankScene* scene);
};

struct rankExplain : baseUI {
    explicit rankExplain(Node* scene);
};
