// What is said during the first evening, and the four ultimates that the player is shown. Which scene
// begins which script is in entrance.h.
#pragma once

#include "plotevent/base/ploteventbase.h"

class newBieBattle;
class secondMainScene;

class eveningScript : public plotEventBase {
public:
    eveningScript();
    bool isGuide() const override { return false; }

protected:
    void say(std::int64_t who, std::string_view text, std::string_view pose = "daiji");
    // Steps that say a line: when the last one has been tapped away, after so many seconds.
    PlotStepRecord line(std::int64_t who, std::string_view text, double delay = 0, std::string_view pose = "daiji");
    PlotStepRecord tapped(StepFun act, double delay = 0) { return {.callFun = std::move(act), .type = UITOUCH_TRGGER, .delayTime = delay, .isLock = false}; }
    PlotStepRecord first(StepFun act, double delay = 0) { return {.callFun = std::move(act), .type = DIRECT, .delayTime = delay, .isLock = false}; }
};

class bossTalk : public eveningScript {
    Steps getStepList() override;
};

class niutouTalk : public eveningScript {
    Steps getStepList() override;
};

// The guided fight: it holds its breath whenever somebody has something to say.
class newbieBattle : public eveningScript {
    Steps getStepList() override;
    PlotStepRecord later(double seconds, StepFun act) { return {.callFun = std::move(act), .type = DIRECT, .delayTime = seconds}; }
    PlotStepRecord hold(std::int64_t who, std::string_view text); // the fight, for a line
    PlotStepRecord point(std::int64_t hero);
    PlotStepRecord unleash(std::int64_t hero, std::int64_t skill, double lifeLeft, std::string_view bossSays = {}, double after = 0);
    void begin();
    void freeze(std::int64_t who, std::string_view text, std::string_view pose = "daiji");
    void goOn();
    newBieBattle& fight() const;
    std::int64_t own() const;
};

class gameEndScript : public eveningScript {
    Steps getStepList() override;
};

class secondMainSceneScript : public eveningScript {
    Steps getStepList() override;
    void farewell();
    secondMainScene& town() const;
};
