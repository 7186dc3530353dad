// Fights between players that nobody plays: the server has no battles of its own, so the program `duels` beside it fights
// them as clients do, while the server goes on. Whoever watches them later sees the same.
#pragma once

#include "base/value.h"

#include <chrono>
#include <list>
#include <memory>

namespace server {

using base::Value;

class Duels {
public:
    // Lines of a guild war (rules/guildwar.h): {reds, blues, seed}, ids of `teams`.
    Duels(const Value& lines, const Value& teams, double pause);
    ~Duels(); // what is still being fought ends

    // The duels of each line; missing while they are fought, an empty list when the program is not there or has failed.
    Value result();

private:
    struct Folder;
    struct Program;
    std::chrono::steady_clock::time_point end_;
    std::unique_ptr<Folder> folder_;
    std::list<Program> programs_; // one for each line
    Value result_;
};

} // namespace server
