#include "server/features/refreshshop.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/goldenhand.h"
#include "rules/systems.h"

// The mall. Players buy goods for gold, dust and diamonds, take gifts for VIP levels and payments, exchange diamonds
// for gold (the golden hand), and send dwarfs to find treasure.

namespace server {

namespace {

void buyBestSeller(Player& player, const Value& request, const Value& reply)
{
    const Value row = player.row("hotsale", request["id"]);
    const auto count = static_cast<double>(player.count(request["num"], row["maxNum"].integer()));
    player.pay(row["costType"], row["cost"].number() * count);
    player.give(row["propID"], row["propnum"].number(1) * count);
    reply.set("Gold", player.role()["Gold"]);
}

// Sells an item from the list of best sellers, by the item's id. Other screens than the shop use this to offer an item
// that they need and the player doesn't have.
void buySpecialGoods(Player& player, const Value& request, const Value& reply)
{
    for (const Value& row : player.tables("hotsale").items())
        if (row["propID"].id() == request["id"].id()) {
            player.pay(row["costType"], row["cost"].number());
            player.give(row["propID"], row["propnum"].number(1));
            return reply.set("id", row["propID"]);
        }
    refuse();
}

// Sells goods of the goblin, who has several shops. Each of them opens after the player has won a certain stage of the
// campaign.
void buyFromGoblin(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::GOBLIN_MALL);
    const Value shop = player.row("goblin_mall", request["shopid"]), requiredStage = shop["unlock_mission_id"];
    const Value goods = player.row("goblin_goods", request["propid"]);
    const double count = static_cast<double>(player.count(request["num"]));
    if (!anyOf(shop["sale_goods_set"], [&](const Value& entry) { return entry[0] == goods["id"]; }) ||
        (requiredStage.id() != 0 && player.role()["MissionData"][requiredStage.toText()]["getStarNum"].integer() < 1))
        refuse();
    player.pay(EvolveStones, goods["price"].number() * count);
    player.give(goods["prop_id"], count);
    reply.set("num", count);
}

// --- VIP gifts: one each day, and one for each VIP level that the player has reached ---

void takeDailyGift(Player& player, const Value&, const Value& reply)
{
    const Value vip = player.buff()["Vip"], row = player.tables("VIP", vip["Lev"].integer());
    const Value extraGift = row["dailyEXP"];
    if (Clock::dayOf(vip["EveryDay"].number()) == player.clock.day())
        refuse();
    vip.set("EveryDay", player.clock.now());
    player.give(Gold, row["dailyProp"].number());
    player.give(extraGift[0], extraGift[1].number());
    reply.set("Gold", player.role()["Gold"]);
}

void takeLevelGift(Player& player, const Value& request, const Value& reply)
{
    const Value vip = player.buff()["Vip"], row = player.row("VIP", request["Lev"]), takenGifts = vip["liBaoList"];
    if (row["ID"].integer() > vip["Lev"].integer() || !takenGifts[row["ID"].toText()].isNull())
        refuse();
    takenGifts.set(row["ID"].toText(), 1);
    player.giveSet(row["getProp"]);
    reply.set("liBaoList", takenGifts);
}

// --- cards that give diamonds every day; the diamonds of a missed day are lost ---

void claimCardDiamonds(Player& player, const Value& request, const Value& reply)
{
    enum { LifelongCard = 1, MonthCard };
    const auto type = player.count(request["type"], MonthCard);
    const Value buff = player.buff();
    const bool hasCard = type == LifelongCard ? buff["ZhongShenCard"].integer() == -1
                                              : buff["MonthCard"].number() >= player.clock.now();
    const char* takenField = type == LifelongCard ? "ZhongShenCardLingQuTime" : "MonthCardLingQuTime";
    if (!hasCard || buff[takenField].integer(-1) == player.clock.dayOfYear())
        refuse();
    buff.set(takenField, player.clock.dayOfYear());
    player.give(Diamonds, player.tables.rule(type == LifelongCard ? "lifelongKeJin" : "MonthKeJin"));
    reply.set("type", type);
    reply.set("props",
        player.giveSet(player.tables("commondata", type == LifelongCard ? "lifelongProps" : "MonthProps")["value"]));
}

// Gives one of the three gifts for the player's first three payments.
void claimPaymentGift(Player& player, const Value& request, const Value& reply)
{
    enum { NotPaid, Claimable, Claimed };
    const Value row = player.row("firstCharge", request["id"]), states = player.buff()["ShouChong"];
    const auto index = static_cast<std::size_t>(row["id"].integer() - 1);
    if (states[index].integer() != Claimable)
        refuse();
    states.set(index, Claimed);
    for (int number = 1; number <= 4; ++number)
        player.give(row[base::format("prop_id%d", number)], row[base::format("prop_num%d", number)].number());
    reply.set("id", row["id"]);
}

void useGoldenHand(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::DIAN_JIN_SHOU);
    const Value state = player.buff()["DianJinShou"];
    const double count = static_cast<double>(player.count(request["count"], goldenHand::maxAtOnce));
    const Value row = goldenHand::rowForNextUse(player.tables("goldenHand"), state["count"].number());
    const double gold = goldenHand::goldFor(row, static_cast<double>(player.level()));
    const double cost = row["cost"].number() * count;
    player.useUp("DataBuff.DianJinShou.count", player.vip("MidasMax"), count);
    player.pay(Diamonds, cost);
    std::vector<Value> criticals;
    for (const Value& critical : player.tables("goldenHandCrit").items())
        criticals.push_back(critical);
    const Value results = Value::list();
    for (int use = 0; use < count; ++use) {
        const Value times = drawRow(player.random, criticals, "weight")["times"];
        player.give(Gold, gold * times.number(1));
        results.push(Value::record({{"gold", gold * times.number(1)}, {"baoJi", times}}));
    }
    state.set("LastTime", player.clock.dayOfYear());
    player.reportDeed(Deed::UseGoldenHand, count);
    reply.set("data", results);
    reply.set("KeJin", cost);
    for (const char* field : {"count", "LastTime"})
        reply.set(field, state[field]);
}

// Sends a dwarf to find treasure. A role can do this once for each row of the table `treasure`.
void sendDwarf(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::AIREN_XUNBAO);
    const Value trip = player.row("treasure", player.buff()["AiRenXunBao"].integer() + 1);
    player.pay(Diamonds, trip["cost"].number());
    player.give(Diamonds, trip["reward"].number());
    player.buff().set("AiRenXunBao", trip["id"]);
    reply.set("count", trip["id"]);
}

// Migration: turns `liBaoList` into a record. It was a list, which can't show for which VIP levels the player has taken
// the gift.
void migrateVipGifts(Player& player) { player.buff().ensureRecord("Vip").set("liBaoList", Value::record()); }

} // namespace

const Feature mall([] {
    onRoleSelected([](Player& player) { player.clock.correctFutureTime(player.buff()["Vip"], "EveryDay"); });
    addRoleMigration(2, migrateVipGifts);
    resetDaily("DataBuff.DianJinShou.count", 0);
    // The day of the last claim is saved as the day of the year. It is reset, because otherwise the claim would count
    // again on the same day of the next year.
    resetDaily("DataBuff.MonthCardLingQuTime", -1);
    resetDaily("DataBuff.ZhongShenCardLingQuTime", -1);
    onCommand(CLI_DIAN_JIN_SHOU, useGoldenHand);
    onCommand(CLI_AI_REN_XUN_BAO, sendDwarf);
    onCommand(CLI_VIP_MEI_RI, takeDailyGift);
    onCommand(CLI_VIP_LI_BAO, takeLevelGift);
    onCommand(CLI_CARD_LINGQU, claimCardDiamonds);
    onCommand(CLI_GET_FIRST_CHARGE_REWARD, claimPaymentGift);
    onCommand(CLI_BUY_DIJING, buyFromGoblin);
    onCommand(CLI_REXIAO_BUY, buyBestSeller);
    onCommand(CLI_BUY_SPECIAL_GOODS, buySpecialGoods);
    registerShop({.record = "heiShi",
        .pages = "blackmarket",
        .goods = "blackmarketgroup",
        .prices = "blackmarketrefresh",
        .list = CLI_GET_HEISHI_LIST,
        .buy = CLI_HEISHI_BUY,
        .refresh = CLI_HEISHI_SHUAXIN});
});

} // namespace server
