// What the screens of digging know of it.
#pragma once

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/digging.h"

namespace ground {

inline Value record() { return gROLEDATA.needRecord("DataBuff").needRecord("KaoGu"); }
inline Value about(const Value& meeting) { return cfg("archaeologyEvent", meeting["id"]); }

inline bool isOpen(const Value& site)
{
    const Value way = site["passMapID"];
    return site.isRecord() && (way.id() == 0 || sMissionMap.getItemByKey(way.shown())["tongGuan"].integer() == 1);
}
int deepestSite(); // that is open

// Who and what waits, the earliest first: {key, meeting}.
struct Met {
    std::string key;
    Value meeting;
};
std::vector<Met> meetings();
bool isOver(const Value& meeting); // and the server has not been asked since
bool anythingToTake(); // a chest that opens, or one that costs nothing

} // namespace ground
