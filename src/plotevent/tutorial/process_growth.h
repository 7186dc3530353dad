// How a party grows stronger: each guide goes along into the growth screen, and one thing is done there.
// Whoever cannot do it yet is told when he can.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class growthGuide : public welcomeGuide {
protected:
    struct Tap {
        const char *control, *text;
        double delay = 0.5;
    };
    struct Lesson {
        std::int64_t task;
        std::vector<const char*> lines; // before the way there
        std::vector<Tap> taps;          // in that order, with what is said there
        bool endsWithBox = false; // the last tap has a result that covers the screen
    };
    Steps teach(const Lesson& lesson);
};

class HeroAdvance : public growthGuide {
    Steps getStepList() override;
};

class HeroSkillUpgrade : public growthGuide {
    Steps getStepList() override;
};

class ExpPotion : public growthGuide {
    Steps getStepList() override;
};
