// ExpBar animates a gain of experience. Its bar is filled once for each level that is reached.
#pragma once

#include "enginenames.h"

#include "engine/controls.h"
#include "engine/label.h"

#include <vector>

struct ExpStep {
    std::int64_t level = 0;
    // `from` and `to` are the experience since the start of the level, before and after the gain. `span` is the
    // experience that the whole level needs, or 0 for the highest level.
    double from = 0, to = 0, span = 0;
};
// Splits a gain of experience into its parts for each level, beginning with the current level. `hero` selects the
// heroes' column of the level table.
std::vector<ExpStep> expSteps(double exp, double gain, bool hero);

class ExpBar {
public:
    // `panel` has the nodes "Txt_AddExp", "max", "Txt_lev" and "LoadBg". The caller sets the portrait on it.
    ExpBar(Node& panel, double exp, double gain, bool hero);

    void update(double dt); // the whole animation takes two seconds
    void finish();
    bool done() const { return time_ >= duration; }
    bool levelsUp() const { return steps_.size() > 1; }
    void showLevelUp(); // shows the effects of a new level
    static constexpr double duration = 2;

private:
    void show();
    Node* panel_;
    std::vector<ExpStep> steps_;
    double gain_, time_ = 0;
    int shownGain_ = -1;
};
