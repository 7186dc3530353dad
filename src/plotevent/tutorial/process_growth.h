// How a party grows stronger: each guide goes along into the growth screen, and one thing is done there.
// Whoever cannot do it yet is told when he can.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class growthGuide : public welcomeGuide {
protected:
    struct Tap {
        std::string control, text; // what is said there
        double delay = 0.5;
        bool waits = false; // for the tap before it: a screen says when all has been seen
    };
    struct Lesson {
        std::int64_t task;
        std::vector<const char*> lines; // before the way there
        std::vector<Tap> taps;          // in that order
        bool endsWithBox = false;       // the last tap has a result that covers the screen
        bool endsPlayed = false;        // it plays something that tells when it is over
        bool toldFirst = false;         // the lesson's gift is needed on the way
        double seen = 1;                // what the last tap brings, before the way back
        bool levels = true;             // its reward brings a level
    };
    Steps teach(const Lesson& lesson);
};

class HeroAdvance : public growthGuide {
    Steps getStepList() override;
};

class HeroEvolution : public growthGuide {
    Steps getStepList() override;
};

class HeroSkillUpgrade : public growthGuide {
    Steps getStepList() override;
};

class PassiveSkill : public growthGuide {
    Steps getStepList() override;
};

class ExpPotion : public growthGuide {
    Steps getStepList() override;
};
