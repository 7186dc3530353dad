// Tutorials for the growth screen, where heroes become stronger. Each of them shows one way to do so. If the player
// can't use it yet, the tutorial says what it needs.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

class GrowthTutorial : public FairyTutorial {
protected:
    struct Tap {
        std::string control, text; // `text`: what the tutorial fairy says next to the control
        double delay = 0.5;
        // Before this tap, the tutorial waits until the screen has shown the result of the previous tap.
        bool waitsForResult = false;
    };
    struct Lesson {
        std::int64_t task;
        std::vector<const char*> lines; // texts that the tutorial fairy says at the start
        std::vector<Tap> taps; // the controls that the player has to tap, in this order
        bool endsWithBox = false; // the last tap opens a box with the result, which covers the screen
        bool endsWithAnimation = false; // the last tap starts an animation; the tutorial waits until it has ended
        // Before the player begins with the taps, reports to the server that the story was shown. The server then sends
        // the items that the taps need.
        bool reportsStoryFirst = false;
        // After the last tap, the player sees its result for this number of seconds. Then the tutorial points at the
        // back button.
        double viewSeconds = 1;
        bool givesLevel = true; // the task's reward brings a new level
    };
    Steps lessonSteps(const Lesson& lesson);
};

class HeroAdvance : public GrowthTutorial {
    Steps getStepList() override;
};

class HeroEvolution : public GrowthTutorial {
    Steps getStepList() override;
};

class HeroSkillUpgrade : public GrowthTutorial {
    Steps getStepList() override;
};

class PassiveSkill : public GrowthTutorial {
    Steps getStepList() override;
};

class ExpPotion : public GrowthTutorial {
    Steps getStepList() override;
};
