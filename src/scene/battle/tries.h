// Who wins where he fights for the first time, for programs that judge the tables: players who keep up with their level, and
// those who lag behind it.
#pragma once

#include "house.h"

#include <map>
#include <string>

class Tries {
public:
    void count(std::int64_t stage, bool grown, bool won);
    void tell() const; // place by place and mode by mode

    // What a program writes for each, on a line of its own, and another fights again.
    struct Kept {
        std::int64_t stage = 0;
        std::string mode;
        Value setUp, grown, behind; // the whole records of a player
    };
    static std::string write(const Kept& kept);
    static Kept read(const std::string& line);

private:
    struct Share {
        int won = 0, all = 0;
    };
    std::map<std::string, std::pair<Share, Share>> shares_; // grown and behind, by where it was
};
