// ExpBar runs through the levels that a gain of experience fills, one after the other.
#pragma once

#include "house.h"

#include "engine/controls.h"
#include "engine/label.h"

#include <vector>

struct ExpStep {
    std::int64_t level = 0;
    double from = 0, to = 0, span = 0; // of the level's own experience; a span of 0 is the last level: full
};
// Every level that is touched, from where the experience stands now. Heroes have a column of their own.
std::vector<ExpStep> expSteps(double exp, double gain, bool hero);

class ExpBar {
public:
    // On a node with "Txt_AddExp", "max", "Txt_lev" and "LoadBg"; its head has been filled.
    ExpBar(Node& panel, double exp, double gain, bool hero);

    void update(double dt); // all of it takes two seconds
    void finish();
    bool done() const { return time_ >= duration; }
    bool levelsUp() const { return steps_.size() > 1; }
    void celebrate(); // a new level
    static constexpr double duration = 2;

private:
    void show();
    Node* panel_;
    std::vector<ExpStep> steps_;
    double gain_, time_ = 0;
    int shownGain_ = -1;
};
