/*
 * Connects the rules of the game with the player's live data. registerRules() stores pointers and
 * callbacks in gFun and in the dungeon rules. What the pointers refer to must outlive that call,
 * so the adapters are objects at namespace scope instead of local variables.
 */
#include "progress/registerrules.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/task.h"
#include "progress/vip.h"
#include "refresh/refreshnode.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "timeupdate/timeupdate.h"
#include "tools/scriptfiles.h"

namespace {

struct Attributes : RoleAttributes {
    double force(std::string_view uid, int kind) override { return RoleAttribute(uid, kind).getForceValue(); }
    void saveAll(std::string_view uid) override { RoleAttribute(uid, gCon.role_attributeCalculate_grow).saveAllAttribute(); }
} attributes;

RefreshTree redPoints;

// Gathers level, role and stage data at the time of the call. registerRules() hands over the
// function itself, not its result, so that a later call sees later changes.
dungeon::PlayerProgress player()
{
    return {.table = [](std::string_view name) { return cfg(name); },
        .chapters = sChapter.value(),
        .maps = sMissionMap.value(),
        .missions = sMission.value(),
        .runsLeft = gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShuaBen"),
        .level = gPLAYER.getRoleLevel(),
        .roleType = gPLAYER.getRoleID(),
        .onFirstVictory = [] { gTime.registerEvent("newMissionOpen", "pveDungeonScene"); }};
}

} // namespace

// Stores the amounts under the names of the attributes, not under their ids, in a file that has
// the role's id in its name.
bool RoleAttributeCalc::saveAllAttribute() const
{
    const Value named = Value::record({{"name", config["name"]}});
    for (const auto& [attribute, amount] : getAllAttribute().fields())
        named.set(gCon.AttriIdForName(attribute.id()), amount);
    return saveWriteScript(format("localcache/%d.txt", id), named);
}

void registerRules()
{
    dungeon::currentProgress = player;
    gFun.task = &gTask;
    gFun.vip = &gVip;
    gFun.attributes = &attributes;
    gFun.refreshNodes = &redPoints;
    gFun.getMapDataByMissionId = [](const Value& mission) { return dungeon::getMapDataByMissionId(mission.id()); };
}
