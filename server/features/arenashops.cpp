#include "server/features/refreshshop.h"

#include "rules/commands.h"
#include "rules/systems.h"

// The arena's shops, in which players spend honour.

namespace server {

namespace {

// Sells an item of `stagemarket`. Each item can be bought once, by players who have ever reached the arena tier that
// the item requires.
void buyForTier(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ARENA);
    const Value row = player.row("stagemarket", request["id"]), bought = player.buff().ensureRecord("JieWeiShop");
    if (bought.has(row["ID"].toText()) || player.buff()["MaxJieWei"].integer() < row["stage"].integer())
        refuse();
    player.pay(Honour, row["cost"].number());
    player.give(row["propID"], row["num"].number());
    bought.set(row["ID"].toText(), 1);
    reply.set("JieWeiShop", bought);
    reply.set("RongYu", player.amountOf(Honour));
    reply.set("propID", row["propID"]);
    reply.set("count", row["num"]);
}

} // namespace

const Feature arenaShops([] {
    registerShop({.record = "JunXu", .pages = "honormarket", .goods = "honormarketgroup",
        .prices = "honormarketrefresh", .list = CLI_GET_JUNXU_LIST, .buy = CLI_JUNXU_BUY, .refresh = CLI_JUNXU_SHUAXIN,
        .currency = Honour, .system = OPEN_SYSTEM_LEVEL_TYPE::ARENA, .hasPages = true,
        .isPageOpen = [](Player& player, const Value& page) { return player.level() >= page["lvl"].integer(); }});
    onCommand(CLI_JIEWEI_SHOP, buyForTier);
});

} // namespace server
