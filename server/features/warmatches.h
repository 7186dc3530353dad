// A match of two guilds: three lines, each with its duels. All is decided when it begins, and told by the clock.
//
// A match is {begin, red, blue, lines}, the guilds by their ids; each line {reds, blues, seed, duels} has members in the
// order in which they fight, and duels as in rules/guildwar.h.
#pragma once

#include "server/features/guild.h"

namespace server {

double strengthInWar(Realm& realm, std::int64_t userId); // of those whom he sends there

// `looks` says that somebody may look on: then they are real battles, whose fighters are kept in `teams`. Sets its winner:
// 0 for red, 1 for blue.
void fightMatch(Realm& realm, const Value& match, bool looks, const Value& teams, base::Random& dice);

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
