#include "server/commands.h"

#include "rules/commands.h"
#include "rules/creatures.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// Players recruit heroes with shards, and summon creatures with dust. Creatures make the player stronger while they are
// awake.

namespace server {

namespace {

void recruitHero(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::TU_JIAN);
    for (const Value& row : player.tables("newsummonbook").items())
        if (row["heroid"].id() == request["id"].id()) {
            if (player.findHero(row["heroid"].id()).isRecord())
                refuse();
            player.pay(row["herofragment"], row["herofragmentnum"].number());
            return reply.set("uid", player.addHero(row["heroid"].id())["uid"]);
        }
    refuse();
}

// --- creatures ---

Value creature(Player& player, const Value& uid)
{
    const Value life = player.role()["LifeList"][uid.toText()];
    if (!life.isRecord())
        refuse();
    return life;
}

void summonCreature(Player& player, const Value& request, const Value& reply)
{
    const Value row = player.row("hLife", request["id"]);
    for (const Value& known : player.role()["LifeList"].items())
        if (known["id"].id() == row["id"].id())
            refuse();
    player.pay(Dust, row["cost_stive"].number());
    reply.set("id", row["id"]);
    reply.set("uid", player.addCreature(row["id"].id())["uid"]);
}

void activate(Player& player, const Value& request, const Value& reply)
{
    const Value life = creature(player, request["uid"]), table = player.tables("hLife");
    if (creatures::isActive(life) || !creatures::canActivate(table[life["id"].toText()], player.role()["LifeList"], table, player.tables("roleLevel", player.level())))
        refuse();
    life.set("State", 1);
    reply.set("uid", life["uid"]);
}

void deactivate(Player& player, const Value& request, const Value& reply)
{
    const Value life = creature(player, request["uid"]);
    if (!creatures::isActive(life))
        refuse();
    life.set("State", 0);
    reply.set("uid", life["uid"]);
}

// --- cards in the bag, which can be turned into dust ---

void turnCardsIntoDust(Player& player, const Value& request, const Value& reply)
{
    constexpr int card = 16, kinds = 3, most = 99;
    constexpr double worth[kinds] = {10, 20, 40};
    const Value given = Value::list();
    double all = 0;
    for (int kind = 0; kind < kinds; ++kind) {
        const double asked = request["ralityTab"][kind].number();
        if (asked < 0 || asked > most || asked != std::floor(asked))
            refuse();
        double left = asked;
        const Value bag = player.role()["PropData"].clone();
        for (const Value& entry : bag.items()) {
            const Value row = player.tables("object", entry["id"]);
            const double taken = row["type"].integer() == card && row["rarity"].integer() == kind + 1 ? std::min(left, entry["count"].number()) : 0;
            if (taken > 0)
                player.pay(entry["id"], taken);
            left -= taken;
        }
        given.push((asked - left) * worth[kind]);
        all += given[kind].number();
    }
    if (all <= 0)
        refuse();
    player.give(Dust, all);
    reply.set("ralityTab", given);
}

// --- marks of heroes and creatures that the player has not looked at yet ---

void markAsSeen(Player& player, const Value& request, const Value&)
{
    enum { Hero, Creature };
    const Value one = player.role()[request["type"].integer() == Creature ? "LifeList" : "MercenaryData"][request["uid"].toText()];
    if (!one.isRecord())
        refuse();
    one.set("IsNew", 0);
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
