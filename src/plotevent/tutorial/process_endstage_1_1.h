// Tutorials after a battle. They lead to the reward after a victory, and back into the battle after a defeat.
#pragma once

#include "plotevent/base/ploteventbase.h"

struct EndStageOptions {
    bool reportsVictory = true; // reports to the server that the player has won a tutorial battle
    // Shows the buttons of newly unlocked features at once; otherwise they stay hidden until a later tutorial shows
    // them.
    bool showsNewSystemsAtOnce = true;
    bool withoutAnimation = false; // shows the buttons of newly unlocked features without an animation
    bool advises = false; // after a defeat, the tutorial fairy gives advice
};

class EndStage_1_1 : public plotEventBase {
public:
    explicit EndStage_1_1(EndStageOptions options = {.showsNewSystemsAtOnce = false}) : options_(options) {}
    // The steps after a defeat; `advises`: with advice about ultimate skills.
    static Steps retrySteps(bool advises = false);

protected:
    Steps getStepList() override;

private:
    EndStageOptions options_;
};

// A tutorial after a battle. If the player has won, it also leads to the map of stages, where a chest can now be
// opened.
class EndStage_1_3_2 : public EndStage_1_1 {
    Steps getStepList() override;
};
