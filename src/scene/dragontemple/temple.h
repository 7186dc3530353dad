// Functions that all screens of the dragon temple use.
#pragma once

#include "common/userdata.h"
#include "data/cfgloader.h"

namespace temple {

inline Value record() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("LongMianShenDian"); }
inline std::int64_t clearedFloors() { return record()["CurrLayer"].integer(); }
inline Value floorRow(std::int64_t floor) { return cfg("dragonTemple", floor); }
inline Value nextFloor()
{
    return floorRow(clearedFloors() + 1).isRecord() ? floorRow(clearedFloors() + 1) : floorRow(clearedFloors());
}
inline std::int64_t lastSweepFloor() { return floorRow(record()["MaxLayer"].integer())["swapFloor"].integer(); }
inline bool isSweeping() { return record()["SaoDangTime"].number() > 0; }

// Returns how many buffs (the dragon's words) the player's team should have now: one for each cleared floor of the
// current section. After the last floor of a section, the team loses all of them.
inline std::int64_t buffsDue()
{
    constexpr std::int64_t section = 5;
    const std::int64_t count = section - (floorRow(clearedFloors())["highestFloor"].integer() - clearedFloors());
    return clearedFloors() == 0 || count >= section ? 0 : count;
}

} // namespace temple
