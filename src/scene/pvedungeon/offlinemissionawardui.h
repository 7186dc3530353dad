// Not in use: nothing opens it.
// What a long sweep has brought: experience and gold in sums, and the things row by row, which fly to the player at
// the end. Short ones are told like any other reward.
#pragma once

#include "scene/base/baseui.h"

#include <vector>

class propIcon;

// The things of several victories, each kind once.
struct SweepAward {
    explicit SweepAward(const Value& things); // {id, count} each
    struct Thing {
        Value id;
        double count = 0;
    };
    double exp = 0, gold = 0;
    std::vector<Thing> things;
    static constexpr std::size_t perRow = 5;
    std::size_t rows() const { return (things.size() + perRow - 1) / perRow; }
};

class missionMapRewardUI : public baseUI {
public:
    missionMapRewardUI(Node* scene, const SweepAward& award);
    static void open(const SweepAward& award); // above the current screen

    // From the middle of a row to its thing `at` of `count`, in steps: the first stands in the middle.
    static double placeInRow(std::size_t at, std::size_t count);

private:
    void addRow(const SweepAward& award, std::size_t row);
    void reveal(std::size_t row);
    void prepareFlight(const SweepAward& award);
    void fly();
    std::vector<std::vector<propIcon*>> rows_;
    std::vector<propIcon*> flying_;
};
