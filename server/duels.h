// Fights between players that nobody plays: the server has no battles of its own, so it asks the program `duels` beside
// it, which fights them as clients do. Whoever watches them later sees the same.
#pragma once

#include "base/value.h"

#include <vector>

namespace server {

using base::Value;

// Lines of a guild war (rules/guildwar.h): {reds, blues, seed}, ids of `teams`. Gives the duels of each line; empty when the
// program is not there or has failed.
std::vector<Value> computeLines(const Value& lines, const Value& teams, double pause);

} // namespace server
