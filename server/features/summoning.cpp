#include "server/commands.h"

// Heroes who are called from their shards.

namespace server {

namespace {

void callHero(Player& player, const Value& request, const Value& reply)
{
    for (const Value& row : player.tables("newsummonbook").items())
        if (row["heroid"].id() == request["id"].id()) {
            if (player.heroOf(row["heroid"].id()).isRecord())
                refuse();
            player.pay(row["herofragment"], row["herofragmentnum"].number());
            return reply.set("uid", player.addHero(row["heroid"].id())["uid"]);
        }
    refuse();
}

void seen(Player& player, const Value& request, const Value&)
{
    enum { Hero, Creature };
    const Value one = player.role()[request["type"].integer() == Creature ? "LifeList" : "MercenaryData"][request["uid"].shown()];
    if (!one.isRecord())
        refuse();
    one.set("IsNew", 0);
}

} // namespace

const Feature summoning([] {
    answer(CLI_TUJIAN_CALL_ROLE, callHero);
    answer(CLI_TUJIAN_CANCEL_NEW_FLAG, seen);
});

} // namespace server
