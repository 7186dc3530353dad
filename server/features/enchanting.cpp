#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/enchanting.h"
#include "rules/systems.h"

#include <map>

// Enchanted gear: the main role (uid "") and each hero have eight slots for it. Players put pieces on, and raise them
// to the next level.

namespace server {

namespace {

using namespace enchanting;

// Changes the enchanted gear that a hero wears. The request has the new contents of all eight slots. Pieces that are
// taken off go into the bag.
void install(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::FUMO);
    const Value hero = player.hero(request["uid"]), worn = hero["FuMo"], requested = request["pos"];
    const Value role = roleRowOf(player, hero);
    const Value slotLevels = player.row("commondata", "EnchantlocaLevel")["value"];
    if (requested.size() != slotCount)
        refuse();
    // The number of pieces that go into the bag, or out of it (negative), by the item's id.
    std::map<std::int64_t, int> bagChanges;
    const Value newGear = Value::list();
    for (int slot = 0; slot < slotCount; ++slot) {
        const auto oldPiece = worn[slot].id(), newPiece = requested[slot].id();
        newGear.push(newPiece);
        if (newPiece == oldPiece)
            continue;
        if (newPiece != 0
            && (!canWear(role, player.row("object", newPiece), ENCHANT_POS_TYPE[slot])
                || player.level() < slotLevels[slot].integer()))
            refuse();
        ++bagChanges[oldPiece];
        --bagChanges[newPiece];
    }
    bagChanges.erase(0);
    for (const auto& [item, count] : bagChanges)
        count < 0 ? player.pay(item, -count) : player.give(item, count);
    hero.set("FuMo", newGear);
    reply.set("pos", newGear);
}

void raisePiece(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TRUE_FU_MO);
    const Value gear = player.hero(request["uid"])["FuMo"];
    const auto slot = player.count(request["pos"], slotCount);
    const Value piece = player.row("object", gear[slot - 1]), next = piece["EnchantOutputId"];
    if (next.id() == 0)
        refuse();
    player.pay(Gold, player.row("EnchantMaterial", piece["EnchantMaterialId"])["Gold"].number());
    player.pay(raisingPrice(player, piece));
    gear.set(slot - 1, next);
    if (constexpr int cloakSlot = 8; slot == cloakSlot)
        player.reportDeed(Deed::EnchantCloak, 1, next);
    reply.set("pos", slot);
    reply.set("outid", next);
}

// Migration: three heroes cast spells, but in earlier versions, they could wear only daggers and bows, which do not make
// spells stronger. Now they wear staffs instead. A dagger or bow that such a hero wears becomes the staff of the same
// quality and enchant level.
void replaceWeaponsOfCasters(Player& player)
{
    constexpr int weaponSlot = 3, fromDaggerToStaff = 100; // index in `FuMo`; difference between the item ids
    for (const Value& hero : player.role()["MercenaryData"].items()) {
        const Value role = player.tables("rolelist", hero["id"]), gear = hero["FuMo"];
        const auto isUsable = [&](std::int64_t item) {
            return canWear(role, player.tables("object", item), ENCHANT_POS_TYPE[weaponSlot]);
        };
        const std::int64_t worn = gear[weaponSlot].id(), staff = worn + fromDaggerToStaff;
        if (worn != 0 && !isUsable(worn) && isUsable(staff))
            gear.set(weaponSlot, staff);
    }
}

} // namespace

const Feature enchantingFeature([] {
    addRoleMigration(13, replaceWeaponsOfCasters);
    onCommand(CLI_FUMO_INSTALL, install);
    onCommand(CLI_FUMO_FUNCITON, raisePiece);
});

} // namespace server
