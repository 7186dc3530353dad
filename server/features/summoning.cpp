/*
 * Handles the client commands with which a player gains heroes and creatures, switches creatures
 * on or off, exchanges cards for dust and clears the mark of new entries. The handlers keep no
 * state of their own but work on the role's data, where `LifeList` holds the creatures. Dust from
 * turnCardsIntoDust() is the currency that summonCreature() takes. Later commands find a creature
 * by its `uid`, whereas the tables and the checks for duplicates use its `id`.
 */
#include "server/commands.h"

#include "rules/commands.h"
#include "rules/creatures.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// Players recruit heroes with shards, and summon creatures with dust. Creatures make the player stronger while they are
// activated.

namespace server {

namespace {

void recruitHero(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TU_JIAN);
    for (const Value& row : player.tables("newsummonbook").items())
        if (row["heroid"].id() == request["id"].id()) {
            // A hero can be recruited only once, so this check must come before the shards are
            // taken.
            if (player.findHero(row["heroid"].id()).isRecord())
                refuse();
            player.pay(row["herofragment"], row["herofragmentnum"].number());
            return reply.set("uid", player.addHero(row["heroid"].id())["uid"]);
        }
    // Reached only if no row has the requested hero.
    refuse();
}

// --- creatures ---

Value requireCreature(Player& player, const Value& uid)
{
    const Value creature = player.role()["LifeList"][uid.toText()];
    if (!creature.isRecord())
        refuse();
    return creature;
}

void summonCreature(Player& player, const Value& request, const Value& reply)
{
    const Value row = player.row("hLife", request["id"]);
    // The key of an entry is its uid, so finding a duplicate means comparing the `id` of each
    // owned creature.
    for (const Value& owned : player.role()["LifeList"].items())
        if (owned["id"].id() == row["id"].id())
            refuse();
    player.pay(Dust, row["cost_stive"].number());
    reply.set("id", row["id"]);
    reply.set("uid", player.addCreature(row["id"].id())["uid"]);
}

void activate(Player& player, const Value& request, const Value& reply)
{
    const Value creature = requireCreature(player, request["uid"]), table = player.tables("hLife");
    // canActivate() receives the whole `LifeList` and the row of the player's level, not just this
    // creature.
    if (creatures::isActive(creature)
        || !creatures::canActivate(table[creature["id"].toText()], player.role()["LifeList"], table,
            player.tables("roleLevel", player.level())))
        refuse();
    creature.set("State", 1);
    reply.set("uid", creature["uid"]);
}

void deactivate(Player& player, const Value& request, const Value& reply)
{
    const Value creature = requireCreature(player, request["uid"]);
    if (!creatures::isActive(creature))
        refuse();
    creature.set("State", 0);
    reply.set("uid", creature["uid"]);
}

// --- cards in the bag, which can be turned into dust ---

void turnCardsIntoDust(Player& player, const Value& request, const Value& reply)
{
    constexpr int cardType = 16, rarities = 3, maxCards = 99;
    constexpr double dustValues[rarities] = {10, 20, 40};
    const Value gainedDust = Value::list();
    double total = 0;
    for (int rarity = 0; rarity < rarities; ++rarity) {
        const double requested = request["ralityTab"][rarity].number();
        // Rejects negative numbers and fractions, since cards are taken one by one as whole
        // pieces.
        if (requested < 0 || requested > maxCards || requested != std::floor(requested))
            refuse();
        double left = requested;
        // pay() changes the bag, so the loop runs over a copy.
        const Value bag = player.role()["PropData"].clone();
        for (const Value& entry : bag.items()) {
            const Value row = player.tables("object", entry["id"]);
            // Several entries can share a rarity. If 5 cards are requested and the entries have 3
            // and 4, the loop takes 3, then 2. The column `rarity` starts at 1, the index at 0.
            const double count = row["type"].integer() == cardType && row["rarity"].integer() == rarity + 1
                ? std::min(left, entry["count"].number())
                : 0;
            if (count > 0)
                player.pay(entry["id"], count);
            left -= count;
        }
        // Only cards actually taken count: 7 requested at index 1 with 5 in the bag leave 2, which
        // gives 5 * 20 = 100 dust.
        gainedDust.push((requested - left) * dustValues[rarity]);
        total += gainedDust[rarity].number();
    }
    if (total <= 0)
        refuse();
    player.give(Dust, total);
    reply.set("ralityTab", gainedDust);
}

// --- the marks of new heroes and creatures that the player has not looked at yet ---

void markAsSeen(Player& player, const Value& request, const Value&)
{
    enum { Hero, Creature };
    // Any type other than 1 selects the heroes.
    const Value entries = player.role()[request["type"].integer() == Creature ? "LifeList" : "MercenaryData"];
    const Value entry = entries[request["uid"].toText()];
    if (!entry.isRecord())
        refuse();
    entry.set("IsNew", 0);
}

} // namespace

const Feature summoning([] {
    onCommand(CLI_TUJIAN_CALL_ROLE, recruitHero);
    onCommand(CLI_TUJIAN_CANCEL_NEW_FLAG, markAsSeen);
    onCommand(CLI_TUJIAN_RESOLVE, turnCardsIntoDust);
    onCommand(CLI_TUJIAN_CALL_LIFE, summonCreature);
    onCommand(CLI_TUJIAN_ACTIVE_LIFE, activate);
    onCommand(CLI_TUJIAN_CANCLE_ACTIVE_LIFE, deactivate);
});

} // namespace server
