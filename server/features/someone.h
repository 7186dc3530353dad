// What everybody may know of another player, and whether he is there now.
#pragma once

#include "server/player.h"
#include "server/realm.h"

namespace server {

inline Value knownOf(Realm& realm, std::int64_t id) // missing for nobody
{
    Player* const other = realm.find(id);
    if (!other)
        return {};
    const Value all = Value::record({{"playerId", id}, {"VipLev", other->buff()["Vip"]["Lev"]}, {"GongHuiId", other->buff()["GongHui"]["id"]}, {"LastTime", realm.clock.now()}});
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "HuanHua"})
        all.set(field, other->role()[field]);
    return all;
}

inline bool isThere(Realm& realm, std::int64_t id)
{
    const Player* const other = realm.find(id);
    return other && other->send;
}

} // namespace server
