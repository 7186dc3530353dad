// What a harvest has brought, line by line; with the button all of it gathers once more and sparkles.
#pragma once

#include "scene/base/baseui.h"

#include <vector>

namespace shilian {

// Where things stand that are told from the middle outwards, by turns on both sides: the one of this number, from 1.
double placeFromMiddle(int number, int count, double middle, double step);

class lineItem : public baseCustomWidget { // up to five of them
public:
    static constexpr const char *_name = "lineItem", *_bindRes = "ui_shilian/n_lingquitems";
    void setProps(const std::vector<Value>& things); // {id, count}; hidden until playItem()
    void playItem();

private:
    int count_ = 0;
};

class missionMapRewardUI : public baseUI {
public:
    missionMapRewardUI(Node* scene, const Value& things);
    void close() override;

private:
    void addLines();
    void addGathering();
    Value things_; // of each kind one
};

} // namespace shilian
