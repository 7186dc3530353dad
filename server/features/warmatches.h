// A match of two guilds: three lines, each with its duels. All is decided when it begins, and told by the clock.
//
// A match is {begin, red, blue, lines, winner}, the guilds by their ids, the winner 0 for red or 1 for blue; each line {reds,
// blues, seed, duels} has members in the order in which they fight, and duels as in rules/guildwar.h. Where somebody may look
// on, these are real battles, which take a while: until then there are no duels and no winner.
#pragma once

#include "server/features/guild.h"

namespace server {

double strengthInWar(Realm& realm, std::int64_t userId); // of those whom he sends there

void addTeams(Realm& realm, const Value& match, const Value& teams); // who fights there, as battles want them
// Begins the battles, or takes over what they have brought. Their program may be ended with the server at any time: whoever
// asks next begins them anew, and they end the same.
void fightMatch(Realm& realm, const Value& match, const Value& teams);
void decideMatch(Realm& realm, const Value& match); // at once, by strength

// How far a line has come at some time since it began.
struct LineNow {
    Value duel; // the one that runs or comes next, in the end the last
    bool over = true;
    std::size_t fallen[2] = {0, 0}; // of reds and blues
    int winner = -1;                // 0 red, 1 blue; -1 for nobody, or not yet
};
LineNow lineAt(const Value& line, double time);
bool isOver(const Value& match, double time);

// What each of a guild's members has done in these matches up to a moment, {id, killNum, damage}, the hardest hitters first.
Value deedsOf(const Value& matches, std::int64_t guild, const Value& members, double time);

} // namespace server
