// FairyTutorial is the base class of most tutorials, in which the tutorial fairy speaks. The first two in the main city
// are here, too: they show the list of tasks and say what tasks are for.
#pragma once

#include "plotevent/base/ploteventbase.h"

class FairyTutorial : public plotEventBase {
protected:
    FairyTutorial();
    PlotStepRecord line(std::string_view text, int type = UITOUCH_TRGGER, std::int64_t speaker = 2000);
    PlotStepRecord reportStory(std::int64_t task); // reports to the server that the story of this task has been shown
    // Returns the steps of a story, followed by steps in which the player gets the reward of the story's task. If the
    // task is already finished, the story is left out. `givesLevel`: the reward brings a new level.
    Steps storyWithHandIn(std::int64_t task, Steps story, bool givesLevel, int type = DIRECT);
};

class welcome : public FairyTutorial {
    Steps getStepList() override;
};

class LvlUp : public FairyTutorial {
    Steps getStepList() override;
};
