// Box with the items that a harvest in the trials has given. They appear line by line. When the player closes the box,
// all of them are shown together for a moment.
#pragma once

#include "scene/base/baseui.h"

#include <vector>

namespace shilian {

// Returns the x of item `number` (from 1) in a row of `count` items. The items are placed from the middle outwards,
// alternately on both sides, with the distance `step`.
double itemX(int number, int count, double middle, double step);

class lineItem : public baseCustomWidget { // a line with up to five items
public:
    static constexpr const char *_name = "lineItem", *_bindRes = "ui_shilian/n_lingquitems";
    // `items` has up to five records {id, count}. The items are hidden until playItem() is called.
    void setProps(const std::vector<Value>& items);
    void playItem();

private:
    int count_ = 0;
};

class missionMapRewardUI : public baseUI {
public:
    missionMapRewardUI(Node* scene, const Value& items);
    void close() override;

private:
    void addLines();
    void addAllItems();
    Value items_; // each item once, with the sum of its counts
};

} // namespace shilian
