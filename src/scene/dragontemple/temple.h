// Functions that all screens of the dragon temple use.
#pragma once

#include "common/userdata.h"
#include "data/cfgloader.h"

namespace temple {

inline Value record() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("LongMianShenDian"); }
inline std::int64_t cleared() { return record()["CurrLayer"].integer(); }
inline Value floorRow(std::int64_t floor) { return cfg("dragonTemple", floor); }
inline Value nextFloor() { return floorRow(cleared() + 1).isRecord() ? floorRow(cleared() + 1) : floorRow(cleared()); }
inline std::int64_t sweepsTo() { return floorRow(record()["MaxLayer"].integer())["swapFloor"].integer(); }
inline bool isSweeping() { return record()["SaoDangTime"].number() > 0; }

// Returns how many buffs (the dragon's words) the player's team should have now: one for each cleared floor of the
// current section. After the last floor of a section, the team loses all of them.
inline std::int64_t wordsDue()
{
    constexpr std::int64_t section = 5;
    const std::int64_t held = section - (floorRow(cleared())["highestFloor"].integer() - cleared());
    return cleared() == 0 || held >= section ? 0 : held;
}

} // namespace temple
