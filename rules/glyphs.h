// How far glyphs have come. The server grows them with the same rules.
//
// A role's `glyphsGroup` holds eight records: its six glyphs, the strengthen master and the carving master.
#pragma once

#include "base/value.h"

namespace glyphs {

using base::Value;

constexpr int slots = 6;
constexpr int strengthenMaster = 7, carvingMaster = 8; // their places, from 1
constexpr int mostCarved = 50;
constexpr std::int64_t inks[] = {1416136, 1416137, 1416138, 1416139}; // what glyphs are carved with

bool complete(const Value& group);
double stepPrice(const Value& prices, std::int64_t level, const Value& stage); // of the table StrengthenConsume
double carvedExp(const Value& levels, int level, const Value& stage);          // of the table CarvedExp
int carvedLevel(const Value& levels, double exp, const Value& stage);
// The lowest of the six glyphs says what a master has reached; `each` levels of theirs are one of his.
int masterLevel(const Value& group, int master, double each);

} // namespace glyphs
