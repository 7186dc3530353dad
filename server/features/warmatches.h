// A match between two guilds has three lines, each with a series of duels. All results are computed when the match
// begins. Clients then show each duel when its time has come.
//
// A match is {begin, red, blue, lines, winner}. `red` and `blue` are the guilds' ids, and `winner` is 0 for red or 1
// for blue. Each line is {reds, blues, seed, duels}: the members in the order in which they fight, and duels as in
// rules/guildwar.h. If real players can watch a match, its duels are real battles, which take a while to compute. Until
// they are finished, there are no duels and no winner.
#pragma once

#include "server/features/guild.h"

namespace server {

double strengthInWar(Realm& realm, std::int64_t userId); // the strength of the line-up that the player uses in the war

// Adds all players of a match to `teams`, in the form that battles need.
void addTeams(Realm& realm, const Value& match, const Value& teams);
// Starts the battles of a match. When they are finished, a further call stores their results in the match. If the
// server ends before that, the next call starts the battles again, with the same results.
void updateMatch(Realm& realm, const Value& match, const Value& teams);
void decideMatch(Realm& realm, const Value& match); // decides a match at once, by strength

// The state of one of a match's three lines (series of duels) at a certain time since the match began.
struct LineState {
    Value duel; // the current or next duel; the last duel if the line has ended
    bool hasEnded = true;
    std::size_t fallen[2] = {0, 0}; // the number of defeated members: of the red guild, and of the blue one
    int winner = -1; // 0 for red, 1 for blue, -1 if there is no winner (yet)
};
LineState lineStateAt(const Value& line, double time);
bool hasEnded(const Value& match, double time);

// Returns the results of each member of a guild in these matches up to a certain time: [{id, killNum, damage}, ...],
// sorted by damage.
Value memberResults(const Value& matches, std::int64_t guild, const Value& members, double time);

} // namespace server
