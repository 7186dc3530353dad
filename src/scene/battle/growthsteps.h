// Lists the next upgrade of each kind that a fighter can get. Tests and programs use it to measure what an upgrade is
// worth in a fight.
#pragma once

#include "enginenames.h"

#include <vector>

struct GrowthStep {
    // `Piece` is equipment that the next star needs, `Gear` is equipment from enchanting, and `Bond` is a passive
    // skill.
    enum Kind { Level, Stage, Breakthrough, Star, Piece, Skill, Talent, Bond, Glyph, Carving, GlyphStage, Gear, Outfit };
    Kind kind;
    std::string name;
    Value before, after; // the fighter's record without and with the upgrade
    double gold = 0;
    std::int64_t id = 0; // id of the skill, talent or passive skill (`Bond`); 0 for other kinds
};

// `fighter` is a fighter's record in the format that battles use. Each talent is measured alone: `before` has no
// talents, and `after` has only this one. For a passive skill (`Bond`), `after` has no other passive skills.
std::vector<GrowthStep> growthSteps(const Value& fighter);
const char* nameOf(GrowthStep::Kind kind);
