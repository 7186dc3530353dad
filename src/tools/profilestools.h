// Named timers that show which code takes long.
#pragma once

#include <string_view>

struct Profiles {
    void clean();
    void start(std::string_view name);
    void stop(std::string_view name); // throws if the timer was never started
    void printlog() const;            // writes all timers into the log
    struct Timer {
        int count = 0;
        double totalTime = 0, minTime = 99999999999, maxTime = 0, lastTime = 0; // in seconds of processor time
    };
    Timer timer(std::string_view name) const;
};

inline Profiles gProfiles;
