#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/glyphs.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// The main role (uid "") and each hero have six glyphs. Gold strengthens a glyph, ink carves it, and stones raise it to
// its next stage.

namespace server {

using namespace glyphs;

namespace {

double strengthenPrice(Player& player, const Value& glyph, std::int64_t from, std::int64_t to)
{
    double gold = 0;
    for (auto level = from; level < to; ++level)
        gold += nextLevelPrice(player.tables("StrengthenConsume"), level, glyph["Stage"]);
    return gold;
}

} // namespace

Value glyphRow(Player& player, const Value& glyph, std::int64_t stage)
{
    for (const Value& one : player.tables("glyphs").items())
        if (one["idNum"].id() == glyph["id"].id() && one["stage"].integer() == stage)
            return one;
    return {};
}

// Returns the materials that were spent on a glyph since its last stage. To keep the number of pieces small, most ink
// is returned as the best kind that fits, and the rest as the simplest kind.
Value glyphCost(Player& player, const Value& glyph)
{
    const Value things = Value::list();
    const auto add = [&things](const Value& id, double count) {
        if (count > 0)
            things.push(Value::record({{"id", id}, {"count", count}}));
    };
    const auto worth = [&player](std::int64_t ink) { return player.row("object", ink)["quantity"].number(); };
    add(Gold, strengthenPrice(player, glyph, 0, glyph["Attributelevel"].integer()));
    double exp = glyph["CarvedExp"].number();
    std::int64_t best = inkItems[0];
    for (const std::int64_t ink : inkItems)
        if (worth(ink) <= exp)
            best = ink;
    if (best != inkItems[0]) {
        add(best, std::floor(exp / worth(best)));
        exp = std::fmod(exp, worth(best));
    }
    add(inkItems[0], std::floor(exp / worth(inkItems[0])));
    return things;
}

Value newGlyphs(Player& player, const Value& who)
{
    const Value set = player.row("glyphsGroup", roleRowOf(player, who)["glyphsGroup"]), group = Value::list();
    for (int slot = 1; slot <= slotCount; ++slot)
        group.push(Value::record({{"id", set[base::format("glyphsPos%d", slot)]}, {"Stage", 0}, {"Attributelevel", 0}, {"Carvedlevel", 0}, {"CarvedExp", 0}}));
    for (const char* master : {"StrengthenMasterId", "CarvedMasterId"})
        group.push(Value::record({{"id", set[master]}, {"Lev", 0}}));
    return group;
}

namespace {

Value glyphAt(Player& player, const Value& request)
{
    const auto place = player.count(request["pos"], slotCount);
    return player.hero(request["uid"])["glyphsGroup"][place - 1];
}

// Updates a master level and returns it. It is computed from the levels of all glyphs.
Value raiseMaster(Player& player, const Value& who, int master)
{
    const Value group = who["glyphsGroup"], record = group[master - 1];
    record.set("Lev", masterLevel(group, master, player.tables.rule(master == strengthenMaster ? "glyphsStrengthenBase" : "glyphsCarvedBase")));
    return record["Lev"];
}

// Strengthens glyphs. `up` in the request has the new level of each glyph, or 0 for glyphs that don't change.
void strengthen(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::R0LE_GLYPHS);
    const Value who = player.hero(request["uid"]), group = who["glyphsGroup"], up = request["up"];
    const auto most = 2 * who["Lev"].integer();
    double gold = 0;
    std::int64_t steps = 0;
    for (int slot = 0; slot < slotCount; ++slot) {
        const auto now = group[slot]["Attributelevel"].integer(), then = up[slot].integer();
        if (then == 0)
            continue;
        if (then <= now || then > most)
            refuse();
        steps += then - now;
        gold += strengthenPrice(player, group[slot], now, then);
    }
    if (steps == 0 || (steps > 1 && player.level() < player.tables.rule("glyphsEnhancing")))
        refuse();
    player.pay(Gold, gold);
    for (int slot = 0; slot < slotCount; ++slot)
        if (up[slot].integer() != 0)
            group[slot].set("Attributelevel", up[slot].integer());
    reply.set("up", up);
    reply.set("StrengthenMaster", raiseMaster(player, who, strengthenMaster));
}

// Carves a glyph with ink. If the player touches the glyph only briefly, the client sends `num` 0. This changes
// nothing, but the client needs a reply.
void carve(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_CARVED);
    const Value glyph = glyphAt(player, request);
    if (request["num"].number() != 0) {
        const auto count = player.count(request["num"]);
        if (std::ranges::find(inkItems, request["id"].id()) == std::end(inkItems) || glyph["Carvedlevel"].integer() >= maxCarved)
            refuse();
        player.pay(request["id"], static_cast<double>(count));
        const double exp = glyph.add("CarvedExp", player.row("object", request["id"])["quantity"].number() * static_cast<double>(count));
        glyph.set("Carvedlevel", carvedLevel(player.tables("CarvedExp"), exp, glyph["Stage"]));
    }
    reply.set("pos", request["pos"]);
    reply.set("Carvedlevel", glyph["Carvedlevel"]);
    reply.set("CarvedMaster", raiseMaster(player, player.hero(request["uid"]), carvingMaster));
}

void advance(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_UP_STAGE);
    const Value glyph = glyphAt(player, request), who = player.hero(request["uid"]);
    const Value row = glyphRow(player, glyph, glyph["Stage"].integer());
    if (row["propID"].id() == 0)
        refuse();
    player.pay(row["propID"], row["propNum"].number());
    const Value back = glyphCost(player, glyph);
    player.give(back);
    glyph.add("Stage", 1);
    for (const char* level : {"Attributelevel", "Carvedlevel", "CarvedExp"})
        glyph.set(level, 0);
    reply.set("pos", request["pos"]);
    reply.set("props", back);
    reply.set("StrengthenMaster", raiseMaster(player, who, strengthenMaster));
    reply.set("CarvedMaster", raiseMaster(player, who, carvingMaster));
}

// Gives glyphs to heroes and main roles that have none, because they are new, or were saved before glyphs existed.
void addMissingGlyphs(Player& player)
{
    const auto complete = [&player](const Value& who) {
        if (!glyphs::isComplete(who["glyphsGroup"]))
            who.set("glyphsGroup", newGlyphs(player, who));
    };
    complete(player.role());
    for (const Value& hero : player.role()["MercenaryData"].items())
        complete(hero);
}

} // namespace

const Feature glyphFeature([] {
    onCommand(CLI_DIAO_WEN_UP, strengthen);
    onCommand(CLI_JING_DIAO_UP, carve);
    onCommand(CLI_DIAOWEN_JINJIE, advance);
    onRoleSelected(addMissingGlyphs);
    onDeed([](Player& player, Deed deed, double, const Value&) {
        if (deed == Deed::GetHero)
            addMissingGlyphs(player);
    });
});

} // namespace server
