// The first tutorials in the main city: the tutorial fairy shows the list of tasks and says what tasks are for.
// welcomeGuide is also the base class of most later tutorials.
#pragma once

#include "plotevent/base/ploteventbase.h"

class welcomeGuide : public plotEventBase {
protected:
    welcomeGuide();
    PlotStepRecord line(std::string_view text, int type = UITOUCH_TRGGER, std::int64_t speaker = 2000);
    PlotStepRecord reportStory(std::int64_t task); // reports to the server that the story of this task has been shown
    // Returns the steps of a story, followed by steps in which the player gets the reward of the story's task. If the
    // task is already finished, the story is left out. `givesLevel`: the reward brings a new level.
    Steps storyWithHandIn(std::int64_t task, Steps story, bool givesLevel, int type = DIRECT);
};

class welcome : public welcomeGuide {
    Steps getStepList() override;
};

class LvlUp : public welcomeGuide {
    Steps getStepList() override;
};
