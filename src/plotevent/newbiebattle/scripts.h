// The dialogues of the opening story, and the tutorial that shows the player four ultimate skills. entrance.h shows
// which scene starts which script.
#pragma once

#include "plotevent/base/ploteventbase.h"

class newBieBattle;
class secondMainScene;

class introScript : public plotEventBase {
public:
    introScript();
    bool isTutorial() const override { return false; }

protected:
    void say(std::int64_t speaker, std::string_view text, std::string_view pose = "daiji");
    // line() and afterTap() wait for a tap on the dialogue box, first() doesn't. All of them then wait `delay` seconds.
    PlotStepRecord line(std::int64_t speaker, std::string_view text, double delay = 0, std::string_view pose = "daiji");
    PlotStepRecord afterTap(StepFun act, double delay = 0)
    {
        return {.callFun = std::move(act), .type = UITOUCH_TRGGER, .delayTime = delay, .isLock = false};
    }
    PlotStepRecord first(StepFun act, double delay = 0)
    {
        return {.callFun = std::move(act), .type = DIRECT, .delayTime = delay, .isLock = false};
    }
};

class bossTalk : public introScript {
    Steps getStepList() override;
};

class niutouTalk : public introScript {
    Steps getStepList() override;
};

// The tutorial battle. It is paused during each dialogue.
class newbieBattle : public introScript {
    Steps getStepList() override;
    PlotStepRecord afterDelay(double seconds, StepFun act)
    {
        return {.callFun = std::move(act), .type = DIRECT, .delayTime = seconds};
    }
    PlotStepRecord pauseStep(std::int64_t speaker, std::string_view text); // pauses the battle and shows a text
    PlotStepRecord pointAtHero(std::int64_t hero);
    PlotStepRecord ultimateStep(std::int64_t hero, std::int64_t skill, double bossPercentLeft,
        std::string_view bossText = {}, double textDelay = 0);
    void begin();
    void pauseAndSay(std::int64_t speaker, std::string_view text, std::string_view pose = "daiji");
    void resumeBattle();
    newBieBattle& fight() const;
    std::int64_t playerRole() const;
};

class gameEndScript : public introScript {
    Steps getStepList() override;
};

class secondMainSceneScript : public introScript {
    Steps getStepList() override;
    void farewell();
    secondMainScene& town() const;
};
