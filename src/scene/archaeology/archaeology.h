// Functions for all archaeology screens. They read the archaeology part of the role's record.
#pragma once

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/digging.h"

namespace archaeology {

inline Value record() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("KaoGu"); }
inline Value eventRowOf(const Value& encounter) { return cfg("archaeologyEvent", encounter["id"]); }

inline bool isOpen(const Value& site)
{
    const Value mapId = site["passMapID"];
    return site.isRecord() && (mapId.id() == 0 || sMissionMap.getItemByKey(mapId.toText())["tongGuan"].integer() == 1);
}
int highestOpenSite(); // returns the highest id of the open sites

// An encounter during a dig: a boss, a chest or a merchant. `key` is its key in the role's record, `record` the entry
// under this key. encounters() returns the earliest encounter first.
struct Encounter {
    std::string key;
    Value record;
};
std::vector<Encounter> encounters();
bool hasExpired(const Value& encounter); // whether the encounter has expired, even if the server has not removed it yet
bool hasFreeChest(); // whether one of the encounters is a chest that can be opened for free now

} // namespace archaeology
