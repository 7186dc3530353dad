// Computes the fights of a guild war. The server has no battle code, so it starts the program `duels`, which uses the
// client's battle code. The server continues meanwhile. Players who watch a fight later see exactly the battle that was
// computed.
#pragma once

#include "base/value.h"

#include <chrono>
#include <list>
#include <memory>

namespace server {

using base::Value;

class Duels {
public:
    // A match of a guild war has several lines, on each of which two teams fight (see rules/guildwar.h). `lines` has
    // {reds, blues, seed} for each line. `reds` and `blues` are lists of player ids, and `teams` has a team for each
    // id. `pause` is the number of seconds between two fights of a line.
    Duels(const Value& lines, const Value& teams, double pause);
    ~Duels(); // stops fights that are still being computed

    // Returns a list of the computed fights for each line of the match, or a missing value while they are being
    // computed. The result is an empty list if the program `duels` does not exist, has failed or has taken too long.
    Value result();

private:
    struct TemporaryFolder;
    struct Program;
    std::chrono::steady_clock::time_point deadline_;
    std::unique_ptr<TemporaryFolder> folder_;
    // Each process computes one line of the guild war: a group of members from each guild, who fight duels one after
    // the other.
    std::list<Program> programs_;
    Value result_;
};

} // namespace server
