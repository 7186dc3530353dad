#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/enchanting.h"
#include "rules/systems.h"

#include <map>

// Enchanted gear: the main role (uid "") and each hero have eight slots for it. Players put pieces on, and raise them
// to their next level.

namespace server {

namespace {

using namespace enchanting;

// Changes the gear of a hero. The request has the new contents of all eight slots. Pieces that are taken off go into
// the bag.
void install(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::FUMO);
    const Value who = player.hero(request["uid"]), worn = who["FuMo"], asked = request["pos"], role = roleRowOf(player, who);
    const Value opens = player.row("commondata", "EnchantlocaLevel")["value"];
    if (asked.size() != slotCount)
        refuse();
    std::map<std::int64_t, int> moved; // by item: how many pieces the bag gains (or loses, if negative)
    const Value changed = Value::list();
    for (int slot = 0; slot < slotCount; ++slot) {
        const auto now = worn[slot].id(), then = asked[slot].id();
        changed.push(then);
        if (then == now)
            continue;
        if (then != 0 && (!canWear(role, player.row("object", then), ENCHANT_POS_TYPE[slot]) || player.level() < opens[slot].integer()))
            refuse();
        ++moved[now];
        --moved[then];
    }
    moved.erase(0);
    for (const auto& [item, count] : moved)
        count < 0 ? player.pay(item, -count) : player.give(item, count);
    who.set("FuMo", changed);
    reply.set("pos", changed);
}

void raisePiece(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TRUE_FU_MO);
    const Value worn = player.hero(request["uid"])["FuMo"];
    const auto place = player.count(request["pos"], slotCount);
    const Value piece = player.row("object", worn[place - 1]), next = piece["EnchantOutputId"];
    if (next.id() == 0)
        refuse();
    player.pay(Gold, player.row("EnchantMaterial", piece["EnchantMaterialId"])["Gold"].number());
    player.pay(raisingPrice(player, piece));
    worn.set(place - 1, next);
    if (constexpr int cloak = 8; place == cloak)
        player.reportDeed(Deed::EnchantCloak, 1, next);
    reply.set("pos", place);
    reply.set("outid", next);
}

} // namespace

const Feature enchantingFeature([] {
    onCommand(CLI_FUMO_INSTALL, install);
    onCommand(CLI_FUMO_FUNCITON, raisePiece);
});

} // namespace server
