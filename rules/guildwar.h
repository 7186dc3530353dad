// Rules of guild wars for the game and its server. The members of both guilds are divided into groups, the lines. On
// each line, the first fighters of both sides fight a duel. The winner continues with the next duel, but does not
// regain lost health. After a draw, both fighters leave. The line ends when one side has no fighters left.
#pragma once

#include "base/value.h"

#include <functional>

namespace guildwar {

using base::Value;

// The state of a guild member's reward for a guild war. The server sends it whenever it reports the current phase of
// the war, such as sign-up or fighting.
enum class Reward { NotParticipating, NotYet, Claimable, Claimed };

// A function that calculates a duel {red, blue, seed, begin, hpdata}. It returns a record with these fields:
// - battleTime: the duration in seconds
// - hpInfo: how the health of each side changes during the duel
// - hpdata: the survivors of each side, with the share of health that they have left
// - winIndex: 1: red has won, -1: blue has won, 0: the time ran out
// - killNum, damage: the kills and the damage of each side
using DuelFunction = std::function<Value(const Value& duel)>;

// Returns all duels between two groups of guild members (one line of a guild war), with their results. The field
// `begin` of a duel is the time from the start of the line, in seconds. `pauseSeconds` is the shortest pause between
// two duels, in seconds.
Value computeLine(const Value& reds, const Value& blues, double seed, double pauseSeconds, const DuelFunction& fight);

} // namespace guildwar
