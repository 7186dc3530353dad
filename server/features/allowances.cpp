#include "server/commands.h"
#include "server/features/stages.h"

#include "rules/commands.h"
#include "rules/prices.h"

#include <algorithm>

// Players can buy more stamina, dungeon runs and plays of a stage for diamonds. The price depends on how often they
// have already bought on that day.

namespace server {

namespace {

// Counts a purchase in `counter`, charges the price, and returns the row of `table` for this purchase. Refuses if the
// player has already bought `max` times today.
Value buyNext(Player& player, std::string_view counter, double max, const char* table)
{
    const Field field = resolveField(player.record, counter);
    const Value row = prices::nextRow(player.tables(table), field.record[field.name].number());
    player.useUp(counter, max);
    player.pay(Diamonds, row["cost"].number());
    return row;
}

void buyStamina(Player& player, const Value&, const Value& reply)
{
    const Value row = buyNext(player, "DataBuff.ShiLian.BuyTiaoZhanCount", player.vip("dailytrailbuycount"), "buypower");
    player.give(Stamina, row["value"].number());
    player.reportDeed(Deed::BuyStamina);
    for (const char* field : {"TiaoZhanCount", "BuyTiaoZhanCount"})
        reply.set(field, player.buff()["ShiLian"][field]);
    reply.set("ShengYuKeJin", player.amountOf(Diamonds));
    reply.set("KeJin", row["cost"]);
}

void buyRuns(Player& player, const Value&, const Value& reply)
{
    const Value row = buyNext(player, "DataBuff.ShuaBen.VipBuyCount", player.vip("dailymissionbuycount"), "missionrefresh");
    player.give(DungeonRuns, player.tables.rule("buyDungeonAddNum"));
    player.reportDeed(Deed::BuyDungeonRuns);
    for (const char* field : {"ShuaXinCount", "VipBuyCount"})
        reply.set(field, player.buff()["ShuaBen"][field]);
    reply.set("KeJin", row["cost"]);
}

// Sells one more play of a stage, if the player has used up today's plays of it.
void buyPlay(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    const Value stage = player.row("mission", request["missionId"]);
    const Value progress = player.role()["MissionData"][stage["id"].toText()];
    const auto id = stage["id"].id();
    if (!progress.isRecord() || dungeon::isOnlyOneTime(id)
        || progress["count"].number() < stage["performNumMax"].number())
        refuse();
    const Value row = buyNext(player, "RoleData.MissionData." + stage["id"].toText() + ".VipBuyBossCount",
        player.vip("dailyHeromissionbuycount"), "heromissionrefresh");
    progress.add("count", -1);
    reply.set("missionId", stage["id"]);
    reply.set("count", progress["count"]);
    reply.set("vipBuyCount", progress["VipBuyBossCount"]);
    reply.set("KeJin", row["cost"]);
}

} // namespace

const Feature allowances([] {
    resetDaily("DataBuff.ShiLian.BuyTiaoZhanCount", 0);
    onCommand(CLI_SHILIAN_BUY, buyStamina);
    onCommand(CLI_BUY_SHUABEN, buyRuns);
    onCommand(CLI_BUY_BOSS_COUNT, buyPlay);
});

} // namespace server
