#include "progress/heroequipment.h"

#include "common/userdata.h"

namespace {

void takeOff(const Value& who)
{
    if (!who["UpStageEquip"].isList() || who["oldEquip"].isList()) // the equipment has already been moved to `oldEquip`
        return;
    who.set("oldEquip", who["UpStageEquip"].clone());
    who.set("UpStageEquip", Value::list({0, 0, 0, 0, 0, 0, 0, 0}));
}

void putOn(const Value& who)
{
    if (who["oldEquip"].isList())
        who.set("UpStageEquip", who["oldEquip"]);
    if (who.isRecord())
        who.remove("oldEquip");
}

void applyToRole(std::int64_t roleId, void (*act)(const Value&))
{
    if (const Value hero = sMercenaryData.getItemByMember("id", roleId); hero.isRecord())
        act(hero);
    if (gPLAYER.getRoleID() == roleId)
        act(gROLEDATA["RoleData"]);
}

} // namespace

void clearHeroEquipment(std::int64_t roleId) { applyToRole(roleId, takeOff); }
void resumeHeroEquipment(std::int64_t roleId) { applyToRole(roleId, putOn); }

void resumeAllEquipment()
{
    for (const Value& hero : sMercenaryData.value().items())
        putOn(hero);
    putOn(gROLEDATA["RoleData"]);
}
