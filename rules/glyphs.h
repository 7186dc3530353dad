// Rules of glyph levels for client and server. A glyph has two levels: players raise one by strengthening the glyph,
// and the other one by carving it.
//
// The field `glyphsGroup` of a role has eight records: its six glyphs, the strengthening master and the carving master.
// A master is a bonus that grows with the levels of all glyphs.
#pragma once

#include "base/value.h"

namespace glyphs {

using base::Value;

constexpr int slotCount = 6;
// Positions in `glyphsGroup`, counted from 1. A master is a bonus that grows with the levels of all glyphs.
constexpr int strengthenMaster = 7, carvingMaster = 8;
constexpr int maxCarved = 50;
constexpr std::int64_t inkItems[] = {1416136, 1416137, 1416138, 1416139}; // items needed for carving

bool isComplete(const Value& group); // whether `glyphsGroup` has all eight records
// Returns the price in gold for strengthening a glyph by one level. `prices` is the table `StrengthenConsume`, and
// `stage` the glyph's stage, i.e. how many times the player has advanced the glyph.
double nextLevelPrice(const Value& prices, std::int64_t level, const Value& stage);
// Players carve a glyph with ink. This gives the glyph experience, which raises its carving level (0 to `maxCarved`).
// carvedExp() returns the experience that is needed for a carving level. carvedLevel() returns the carving level that a
// glyph has with the experience `exp`. `levels` is the table `CarvedExp`, and `stage` is how many times the player has
// advanced the glyph.
double carvedExp(const Value& levels, int level, const Value& stage);
int carvedLevel(const Value& levels, double exp, const Value& stage);
// Returns the level of a master, which is a bonus for raising all six glyphs of a role. It is the level of the lowest
// glyph, divided by `glyphLevels` and rounded down. `master` is strengthenMaster or carvingMaster.
int masterLevel(const Value& group, int master, double glyphLevels);

} // namespace glyphs
