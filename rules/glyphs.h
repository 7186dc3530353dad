// Rules of glyph levels for client and server.
//
// The field `glyphsGroup` of a role has eight records: its six glyphs, the strengthening master and the carving master.
// A master is a bonus that depends on the levels of all glyphs.
#pragma once

#include "base/value.h"

namespace glyphs {

using base::Value;

constexpr int slotCount = 6;
constexpr int strengthenMaster = 7, carvingMaster = 8; // places in `glyphsGroup`, counted from 1
constexpr int maxCarved = 50;
constexpr std::int64_t inkItems[] = {1416136, 1416137, 1416138, 1416139}; // items needed for carving

bool isComplete(const Value& group);
// Returns the price for the next level of a glyph. `prices` is the table StrengthenConsume.
double nextLevelPrice(const Value& prices, std::int64_t level, const Value& stage);
double carvedExp(const Value& levels, int level, const Value& stage);          // `levels` is the table CarvedExp
int carvedLevel(const Value& levels, double exp, const Value& stage);
// Returns the level of a master. Only the glyph with the lowest level counts: the master gets one level for every
// `each` levels of this glyph.
int masterLevel(const Value& group, int master, double each);

} // namespace glyphs
