#include "server/features/growth.h"

#include "rules/commands.h"
#include "rules/glyphs.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// The main role (uid "") and each hero have six glyphs. Players strengthen a glyph with gold, carve it with ink, and
// raise it to its next stage with stones.

namespace server {

using namespace glyphs;

namespace {

double strengthenPrice(Player& player, const Value& glyph, std::int64_t fromLevel, std::int64_t toLevel)
{
    double gold = 0;
    for (auto level = fromLevel; level < toLevel; ++level)
        gold += nextLevelPrice(player.tables("StrengthenConsume"), level, glyph["Stage"]);
    return gold;
}

} // namespace

Value glyphRow(Player& player, const Value& glyph, std::int64_t stage)
{
    for (const Value& row : player.tables("glyphs").items())
        if (row["idNum"].id() == glyph["id"].id() && row["stage"].integer() == stage)
            return row;
    return {};
}

// Returns the gold and ink that were spent on a glyph since it reached its current stage. There are several kinds of
// ink. Most of the ink is returned as the best kind that fits, and the rest as the simplest kind, so that the player
// gets few items.
Value glyphCost(Player& player, const Value& glyph)
{
    const Value items = Value::list();
    const auto add = [&items](const Value& id, double count) {
        if (count > 0)
            items.push(Value::record({{"id", id}, {"count", count}}));
    };
    const auto inkValue = [&player](std::int64_t ink) { return player.row("object", ink)["quantity"].number(); };
    add(Gold, strengthenPrice(player, glyph, 0, glyph["Attributelevel"].integer()));
    double exp = glyph["CarvedExp"].number();
    std::int64_t best = inkItems[0];
    for (const std::int64_t ink : inkItems)
        if (inkValue(ink) <= exp)
            best = ink;
    if (best != inkItems[0]) {
        add(best, std::floor(exp / inkValue(best)));
        exp = std::fmod(exp, inkValue(best));
    }
    add(inkItems[0], std::floor(exp / inkValue(inkItems[0])));
    return items;
}

Value newGlyphs(Player& player, const Value& hero)
{
    const Value set = player.row("glyphsGroup", roleRowOf(player, hero)["glyphsGroup"]), group = Value::list();
    for (int slot = 1; slot <= slotCount; ++slot)
        group.push(Value::record({{"id", set[base::format("glyphsPos%d", slot)]}, {"Stage", 0}, {"Attributelevel", 0},
            {"Carvedlevel", 0}, {"CarvedExp", 0}}));
    for (const char* master : {"StrengthenMasterId", "CarvedMasterId"})
        group.push(Value::record({{"id", set[master]}, {"Lev", 0}}));
    return group;
}

namespace {

Value glyphAt(Player& player, const Value& request)
{
    const auto slot = player.count(request["pos"], slotCount);
    return player.hero(request["uid"])["glyphsGroup"][slot - 1];
}

// Updates a master level and returns it. Master levels are bonuses that depend on the levels of all glyphs of a hero.
// `master` is strengthenMaster or carvingMaster.
Value updateMaster(Player& player, const Value& hero, int master)
{
    const Value group = hero["glyphsGroup"], record = group[master - 1];
    const char* const rule = master == strengthenMaster ? "glyphsStrengthenBase" : "glyphsCarvedBase";
    record.set("Lev", masterLevel(group, master, player.tables.rule(rule)));
    return record["Lev"];
}

// Strengthens glyphs. The request's field `up` has the new level of each glyph, or 0 for glyphs that don't change.
void strengthen(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::R0LE_GLYPHS);
    const Value hero = player.hero(request["uid"]), group = hero["glyphsGroup"], newLevels = request["up"];
    const auto maxLevel = 2 * hero["Lev"].integer();
    double gold = 0;
    std::int64_t addedLevels = 0;
    for (int slot = 0; slot < slotCount; ++slot) {
        const auto oldLevel = group[slot]["Attributelevel"].integer(), newLevel = newLevels[slot].integer();
        if (newLevel == 0)
            continue;
        if (newLevel <= oldLevel || newLevel > maxLevel)
            refuse();
        addedLevels += newLevel - oldLevel;
        gold += strengthenPrice(player, group[slot], oldLevel, newLevel);
    }
    if (addedLevels == 0 || (addedLevels > 1 && player.level() < player.tables.rule("glyphsEnhancing")))
        refuse();
    player.pay(Gold, gold);
    for (int slot = 0; slot < slotCount; ++slot)
        if (newLevels[slot].integer() != 0)
            group[slot].set("Attributelevel", newLevels[slot].integer());
    reply.set("up", newLevels);
    reply.set("StrengthenMaster", updateMaster(player, hero, strengthenMaster));
}

// Carves a glyph with ink. If the player touches the glyph only briefly, the client sends 0 as `num`. This changes
// nothing, but the client needs a reply.
void carve(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_CARVED);
    const Value glyph = glyphAt(player, request);
    if (request["num"].number() != 0) {
        const auto count = player.count(request["num"]);
        if (std::ranges::find(inkItems, request["id"].id()) == std::end(inkItems)
            || glyph["Carvedlevel"].integer() >= maxCarved)
            refuse();
        player.pay(request["id"], static_cast<double>(count));
        const double exp = glyph.add("CarvedExp",
            player.row("object", request["id"])["quantity"].number() * static_cast<double>(count));
        glyph.set("Carvedlevel", carvedLevel(player.tables("CarvedExp"), exp, glyph["Stage"]));
    }
    reply.set("pos", request["pos"]);
    reply.set("Carvedlevel", glyph["Carvedlevel"]);
    reply.set("CarvedMaster", updateMaster(player, player.hero(request["uid"]), carvingMaster));
}

void advance(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GLYPHS_UP_STAGE);
    const Value glyph = glyphAt(player, request), hero = player.hero(request["uid"]);
    const Value row = glyphRow(player, glyph, glyph["Stage"].integer());
    if (row["propID"].id() == 0)
        refuse();
    player.pay(row["propID"], row["propNum"].number());
    const Value returned = glyphCost(player, glyph);
    player.give(returned);
    glyph.add("Stage", 1);
    for (const char* field : {"Attributelevel", "Carvedlevel", "CarvedExp"})
        glyph.set(field, 0);
    reply.set("pos", request["pos"]);
    reply.set("props", returned);
    reply.set("StrengthenMaster", updateMaster(player, hero, strengthenMaster));
    reply.set("CarvedMaster", updateMaster(player, hero, carvingMaster));
}

// Gives glyphs to heroes and main roles that have none, because they are new, or were saved before glyphs existed.
void addMissingGlyphs(Player& player)
{
    const auto addIfMissing = [&player](const Value& hero) {
        if (!glyphs::isComplete(hero["glyphsGroup"]))
            hero.set("glyphsGroup", newGlyphs(player, hero));
    };
    addIfMissing(player.role());
    for (const Value& hero : player.role()["MercenaryData"].items())
        addIfMissing(hero);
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
