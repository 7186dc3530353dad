#include "server/features/growth.h"

#include "data/datadefine.h"
#include "rules/enchanting.h"

#include <map>

// The eight pieces that heroes and the main role, whose uid is "", have enchanted: put on, raised to their next level,
// and taken apart.

namespace server {

namespace {

enum System { Wearing = 35, Raising = 43 };
using namespace enchanting;

// The request tells all eight slots. What leaves them comes into the bag.
void install(Player& player, const Value& request, const Value& reply)
{
    needSystem(player, Wearing);
    const Value who = player.hero(request["uid"]), worn = who["FuMo"], asked = request["pos"], role = rowOf(player, who);
    const Value opens = player.row("commondata", "EnchantlocaLevel")["value"];
    if (asked.size() != slots)
        refuse();
    std::map<std::int64_t, int> moved; // by item: more or fewer in the bag
    for (int slot = 0; slot < slots; ++slot) {
        const auto now = worn[slot].id(), then = asked[slot].id();
        if (then == now)
            continue;
        if (then != 0 && (!fits(role, player.row("object", then), ENCHANT_POS_TYPE[slot]) || player.level() < opens[slot].integer()))
            refuse();
        ++moved[now];
        --moved[then];
    }
    moved.erase(0);
    for (const auto& [item, count] : moved)
        count < 0 ? player.pay(item, -count) : player.give(item, count);
    const Value now = Value::list();
    for (const Value& item : asked.items())
        now.push(item.id());
    who.set("FuMo", now);
    reply.set("pos", now);
}

// What raising a piece of this row takes, beside gold.
Value materials(Player& player, const Value& piece)
{
    const Value row = player.row("EnchantMaterial", piece["EnchantMaterialId"]), things = Value::list();
    if (row["EnchantMaterial1"].id() != 0)
        things.push(Value::list({row["EnchantMaterial1"], 1}));
    for (const char* more : {"EnchantMaterial2", "EnchantMaterial3", "EnchantMaterial4"})
        if (row[more].size() >= 2)
            things.push(row[more]);
    return things;
}

void raise(Player& player, const Value& request, const Value& reply)
{
    needSystem(player, Raising);
    const Value worn = player.hero(request["uid"])["FuMo"];
    const auto place = player.count(request["pos"], slots);
    const Value piece = player.row("object", worn[place - 1]), next = piece["EnchantOutputId"];
    if (next.id() == 0)
        refuse();
    player.pay(Gold, player.row("EnchantMaterial", piece["EnchantMaterialId"])["Gold"].number());
    player.pay(materials(player, piece));
    worn.set(place - 1, next);
    reply.set("pos", place);
    reply.set("outid", next);
}

// A piece from the bag becomes the one that it began as, and gives back all that went into it but the gold.
void takeApart(Player& player, const Value& request, const Value& reply)
{
    const Value piece = player.row("object", request["itemid"]);
    if (piece["porp_place"].integer() == 0 || piece["Enchantlevel"].integer() <= 1)
        refuse();
    player.pay(Gold, player.row("commondata", "RebirthGold")["value"][piece["quality"].integer() - 1].number());
    player.pay(piece["id"], 1);
    Value at = player.row("object", piece["equip_type"].id() * 100 + 1);
    std::map<std::int64_t, double> back{{at["id"].id(), 1}};
    for (; at["id"].id() != piece["id"].id(); at = player.row("object", at["EnchantOutputId"]))
        for (const Value& thing : materials(player, at).items())
            back[thing[0].id()] += thing[1].number();
    const Value props = Value::list();
    for (const auto& [id, count] : back)
        props.push(Value::record({{"id", id}, {"count", count}}));
    player.give(props);
    reply.set("props", props);
}

} // namespace

const Feature enchantingFeature([] {
    answer(CLI_FUMO_INSTALL, install);
    answer(CLI_FUMO_FUNCITON, raise);
    answer(CLI_FUMO_CHONGSHENG, takeApart);
});

} // namespace server
