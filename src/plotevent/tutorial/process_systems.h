// Guides to the systems that a new level has unlocked. The guide sprite introduces the system, leads the player to it
// and explains it. Each of these guides is shown once.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

struct SystemLesson {
    struct Tap {
        const char* control = ""; // named as guidemaskui.h describes; "": the whole screen
        const char* text = ""; // said next to the control
        bool opensScreen = false; // the next tap is on another screen
        double delay = 0.4; // seconds before the guide points at the control
        bool reportsLesson = false; // the lesson is reported as done when this tap begins
        std::string (*place)() = nullptr; // returns the control if it depends on the situation; "" skips the tap
    };
    const char* modulePath;
    std::int64_t task;
    std::vector<const char*> lines; // said before the taps
    std::vector<Tap> taps;
    std::vector<const char*> closingLines; // said after the taps
    // Never: no guide leads the player to the task's reward. NextTime: this guide does so when it is started again.
    // AtOnce: it does so at its end.
    enum HandsIn { Never, NextTime, AtOnce } handsIn = Never;
    double pause = 0.6; // seconds before the first text in `closingLines`
    bool reportsAtEnd = true; // the lesson is reported as done at its end
    std::vector<std::string> (*introduction)() = nullptr; // returns texts for the start that depend on the player
};

class systemGuide : public welcomeGuide {
public:
    explicit systemGuide(const SystemLesson& lesson) : lesson_(lesson) {}

private:
    Steps getStepList() override;
    // Points at the control of this tap or, if the tap is skipped, of the next one. Then continues with the step after
    // the tap. `next` is the number of this step if no tap is skipped.
    void pointFromTap(std::size_t tap, int next);
    // Points at the control of this tap; returns false if the tap is skipped.
    bool pointAtTap(const SystemLesson::Tap& tap);
    void reportLesson() const;
    const SystemLesson& lesson_;
};
