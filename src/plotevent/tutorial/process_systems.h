// What a new level opens, shown once: the spirit says what it is, the player taps his way there, and it says what can
// be done. Whoever has been told before is not told again.
#pragma once

#include "plotevent/tutorial/process_welcome.h"

struct SystemLesson {
    struct Tap {
        const char* control = ""; // as guidemaskui.h names it; "" is the whole screen
        const char* text = "";    // said beside it
        bool opensScreen = false; // the next one lies on another screen
        double delay = 0.4;       // before it is pointed at
        bool tells = false;       // the lesson counts as told from here on
        std::string (*place)() = nullptr; // where the control stands now; "" leaves the tap out
    };
    const char* modulePath;
    std::int64_t task;
    std::vector<const char*> lines; // before the way there
    std::vector<Tap> taps;
    std::vector<const char*> there; // said at the end of the way
    enum HandsIn { Alone, NextTime, AtOnce } handsIn = Alone; // the way to the reward
    double pause = 0.6;             // before the first of them
    bool endTells = true;           // it counts as told at its end
    std::vector<std::string> (*first)() = nullptr; // lines before all others, when they depend on the player
};

class systemGuide : public welcomeGuide {
public:
    explicit systemGuide(const SystemLesson& lesson) : lesson_(lesson) {}

private:
    Steps getStepList() override;
    void pointFrom(std::size_t tap, int next); // the step after it
    bool pointFor(const SystemLesson::Tap& tap); // false: it is left out
    void told() const;
    const SystemLesson& lesson_;
};
