// Tutorials about the features that a new level has unlocked, such as the arena. The tutorial fairy introduces the
// feature, leads the player to it and explains it. Each of these tutorials is shown once.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

struct SystemLesson {
    struct Tap {
        const char* control = ""; // the control to tap, by its name or path (see guidemaskui.h); "": the whole screen
        const char* text = ""; // the tutorial fairy says this next to the control
        bool opensScreen = false; // the tap opens another screen, on which the tutorial continues
        double delay = 0.4; // seconds before the tutorial points at the control
        // True: the lesson counts as finished when this tap is shown, even if the player closes the game before it
        // ends.
        bool reportsLesson = false;
        // Replaces `control` if the control depends on the situation. The tap is skipped if the function returns "".
        std::string (*place)() = nullptr;
    };
    const char* modulePath;
    std::int64_t task;
    std::vector<const char*> lines; // texts before the taps
    std::vector<Tap> taps;
    std::vector<const char*> closingLines; // texts after the taps
    // Whether and when this tutorial shows the player how to claim the task's reward. Never: not at all. NextTime: when
    // the tutorial is started a second time. AtOnce: at the end of the lesson.
    enum HandsIn { Never, NextTime, AtOnce } handsIn = Never;
    double pause = 0.6; // seconds before the first text in `closingLines`
    bool reportsAtEnd = true; // at the end, reports to the server that the lesson is finished
    std::vector<std::string> (*introduction)() = nullptr; // returns texts for the start that depend on the player
};

class SystemTutorial : public FairyTutorial {
public:
    explicit SystemTutorial(const SystemLesson& lesson) : lesson_(lesson) {}

private:
    Steps getStepList() override;
    // Points at the control that the player has to tap. `tap` is the tap's index in the lesson, and `next` the script's
    // step that follows it. If this tap is skipped, points at the control of the next tap instead.
    void pointFromTap(std::size_t tap, int next);
    // Points at the control of this tap; returns false if the tap is skipped.
    bool pointAtTap(const SystemLesson::Tap& tap);
    void reportLesson() const;
    const SystemLesson& lesson_;
};
