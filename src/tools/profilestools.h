// Named timers for looking into what takes long.
#pragma once

#include <string_view>

struct Profiles {
    void clean();
    void start(std::string_view name);
    void stop(std::string_view name); // throws for a name that never started
    void printlog() const;            // into the log
    struct Timer {
        int count = 0;
        double totalTime = 0, minTime = 99999999999, maxTime = 0, lastTime = 0; // of the processor
    };
    Timer timer(std::string_view name) const;
};

inline Profiles gProfiles;
