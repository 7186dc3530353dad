/*
 * Moves equipment between `UpStageEquip` and `oldEquip` in the role's record. The presence of
 * `oldEquip` marks equipment as taken off, so repeated calls in either direction do no harm.
 */
#include "progress/heroequipment.h"

#include "common/userdata.h"

namespace {

void takeOff(const Value& role)
{
    // If `oldEquip` has a list, the equipment has already been taken off and is stored there.
    if (!role["UpStageEquip"].isList() || role["oldEquip"].isList())
        return;
    // A second takeOff() without the check above would store the empty slots here and lose the
    // real equipment.
    role.set("oldEquip", role["UpStageEquip"].clone());
    role.set("UpStageEquip", Value::list({0, 0, 0, 0, 0, 0, 0, 0}));
}

void putOn(const Value& role)
{
    if (role["oldEquip"].isList())
        role.set("UpStageEquip", role["oldEquip"]);
    // Without this removal, the next takeOff() would do nothing.
    if (role.isRecord())
        role.remove("oldEquip");
}

// The id is compared with both the heroes and the main role, whose data is stored elsewhere.
void applyToRole(std::int64_t roleId, void (*change)(const Value&))
{
    if (const Value hero = sMercenaryData.getItemByMember("id", roleId); hero.isRecord())
        change(hero);
    if (gPLAYER.getRoleID() == roleId)
        change(gROLEDATA["RoleData"]);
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
