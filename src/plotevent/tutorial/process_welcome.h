// The lamp spirit's first words in the main city. They lead to the task panel, and tell what tasks are for.
#pragma once

#include "plotevent/base/ploteventbase.h"

class welcomeGuide : public plotEventBase {
protected:
    welcomeGuide();
    PlotStepRecord line(std::string_view text, int type = UITOUCH_TRGGER, std::int64_t who = 2000);
    PlotStepRecord told(std::int64_t task); // the story's step counts as done
    // The story, unless it has been told, and then its task is handed in. With `levels`, the level that it brings is seen.
    Steps untilHandedIn(std::int64_t task, Steps story, bool levels, int type = DIRECT);
};

class welcome : public welcomeGuide {
    Steps getStepList() override;
};

class LvlUp : public welcomeGuide {
    Steps getStepList() override;
};
