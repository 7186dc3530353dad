// Counts how often players win a stage at their first try, for programs that check the balance of the tables. Players
// who keep up with their level ("grown") and players who lag behind it are counted separately.
#pragma once

#include "enginenames.h"

#include <map>
#include <string>

class FirstTryCounts {
public:
    void count(std::int64_t stage, bool grown, bool won);
    void print() const; // prints the counts of each region

    // A saved fight. One program writes it as a line of text, and another program reads it and repeats the fight.
    struct SavedFight {
        std::int64_t stage = 0;
        std::string mode;
        // Complete records of two players whose first tries at this stage are compared: `grown` has made all upgrades
        // that are normal for the level, and `behind` has not.
        Value setUp, grown, behind;
    };
    static std::string write(const SavedFight& fight);
    static SavedFight read(const std::string& line);

private:
    struct WinCount {
        int won = 0, all = 0;
    };
    // For each region: how often players with all normal upgrades have won, and how often players who lag behind.
    std::map<std::string, std::pair<WinCount, WinCount>> countsByRegion_;
};
