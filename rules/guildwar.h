// What the game and its server both know of a guild war. How a line is fought: those in front meet, the winner stays with
// the life that he has left, a draw removes both, until one side has nobody.
#pragma once

#include "base/value.h"

#include <functional>

namespace guildwar {

using base::Value;

// What a member has of a war: the server tells it with each stage, buttons show it.
enum class Reward { NotInIt, NotYet, Due, Taken };

// Gives what a battle tells of itself: battleTime, hpInfo, hpdata (who stands, with which share of life), winIndex (1 for
// red, -1 for blue, 0 when the time was over), killNum and damage. It gets {red, blue, seed, begin, hpdata}.
using Fight = std::function<Value(const Value& duel)>;

// The duels, each with what its fight has told; `begin` counts from that of the line.
Value fightLine(const Value& reds, const Value& blues, double seed, double pause, const Fight& fight);

} // namespace guildwar
