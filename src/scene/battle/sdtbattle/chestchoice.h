// ChestChoice is the rule of the chests after a victory: as many picks are free as stars were won,
// more can be paid for, and the n-th chest that opens holds the n-th prize, whichever it is.
#pragma once

#include "house.h"

#include <array>

class ChestChoice {
public:
    static constexpr int chests = 4;
    explicit ChestChoice(int stars) : stars_(stars) {}

    int freeLeft() const { return std::max(0, stars_ - picks_); }
    double cost() const; // of the next pick
    bool open(int chest) const { return open_[static_cast<std::size_t>(chest)] >= 0; }
    int opened() const { return opened_; }
    int picks() const { return picks_; }
    // Gives the prize's place in the list.
    int reveal(int chest, bool picked);

private:
    int stars_, picks_ = 0, opened_ = 0;
    std::array<int, chests> open_{-1, -1, -1, -1};
};
