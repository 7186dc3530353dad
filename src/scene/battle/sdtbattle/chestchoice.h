// ChestChoice contains the rules for the chests after a victory. There is one free pick for each star, and further
// picks cost diamonds. The n-th chest that is opened contains the n-th reward, no matter which chest it is.
#pragma once

#include "enginenames.h"

#include <array>

class ChestChoice {
public:
    static constexpr int chests = 4;
    explicit ChestChoice(int stars) : stars_(stars) {}

    int freePicksLeft() const { return std::max(0, stars_ - picks_); }
    double cost() const; // price of the next pick; 0 if it is free
    bool open(int chest) const { return open_[static_cast<std::size_t>(chest)] >= 0; }
    int opened() const { return opened_; }
    int picks() const { return picks_; }
    bool isPicked(int chest) const { return picked_[static_cast<std::size_t>(chest)]; }
    // Opens a chest and returns the index of its reward. `picked` is false if the chest is only opened to show its
    // content.
    int reveal(int chest, bool picked);

private:
    int stars_, picks_ = 0, opened_ = 0;
    std::array<int, chests> open_{-1, -1, -1, -1};
    std::array<bool, chests> picked_{};
};
