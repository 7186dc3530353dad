// One step further in each thing by which a fighter can grow, for tests and programs that ask what it is worth in a fight.
#pragma once

#include "house.h"

#include <vector>

struct GrowthStep {
    enum Kind { Level, Stage, Breakthrough, Star, Piece, Skill, Talent, Bond, Glyph, Carving, GlyphStage, Gear, Outfit };
    Kind kind;
    std::string name;
    Value before, after; // his record
    double gold = 0;
    std::int64_t id = 0; // of a skill, talent or bond
};

// Of a record as battles get it. Talents and bonds as if he had not chosen yet.
std::vector<GrowthStep> growthSteps(const Value& who);
const char* nameOf(GrowthStep::Kind kind);
