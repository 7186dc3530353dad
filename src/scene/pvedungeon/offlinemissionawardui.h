// This box is not in use: no code opens it.
//
// Shows the rewards of a long sweep, that is, of many victories that were granted without a fight. It shows the sums of
// experience and gold, and the items row by row. At the end, all items appear in the middle and fade out. Short sweeps
// use the normal box for rewards.
#pragma once

#include "scene/base/baseui.h"

#include <vector>

class propIcon;

// The rewards of several victories, added up for each item.
struct SweepRewards {
    explicit SweepRewards(const Value& rewards); // a list of {id, count}
    struct Item {
        Value id;
        double count = 0;
    };
    double exp = 0, gold = 0;
    std::vector<Item> items;
    static constexpr std::size_t perRow = 5;
    std::size_t rows() const { return (items.size() + perRow - 1) / perRow; }
};

class missionMapRewardUI : public baseUI {
public:
    missionMapRewardUI(Node* scene, const SweepRewards& rewards);
    static void open(const SweepRewards& rewards); // opens the box on the current screen

    // Returns how far an item is from the middle of its row. The unit is the distance between two items. The first item
    // is nearest to the middle.
    static double stepsFromMiddle(std::size_t at, std::size_t count);

private:
    void addRow(const SweepRewards& rewards, std::size_t row);
    void reveal(std::size_t row);
    void prepareFlight(const SweepRewards& rewards);
    void fly();
    std::vector<std::vector<propIcon*>> rows_;
    std::vector<propIcon*> flyingIcons_;
};
