#include "server/features/payment.h"

#include "server/accounts.h"
#include "server/commands.h"
#include "server/features/news.h"

#include "native/device.h"
#include "rules/commands.h"
#include "rules/recharge.h"
#include "rules/timeutil.h"

#include <algorithm>

// Purchases with real money. The client requests an order number, the player pays in the app store, and the server then
// credits the order.

namespace server {

namespace {

enum Product { PremiumCurrency = 1, Card, Outfit };

Value orders(Player& player) { return player.account.ensureRecord("orders"); }

void addVip(Player& player, double points)
{
    // The VIP level decides how many digs and other attempts can regenerate. So this adds those that have regenerated
    // until now with the limits of the old level.
    player.regenerate();
    const Value vip = player.buff()["Vip"];
    vip.add("Exp", points);
    vip.add("MoneyExp", points);
    auto level = vip["Lev"].integer();
    while (player.tables("VIP", level + 1).isRecord()
        && player.tables("VIP", level + 1)["needKezuan"].number() <= vip["Exp"].number())
        ++level;
    if (level > vip["Lev"].integer())
        sendNews(player, "vip", Value::record({{"level", level}}));
    vip.set("Lev", level);
}

void markFirstCharge(Player& player)
{
    const Value states = player.buff()["ShouChong"];
    for (std::size_t at = 0; at < states.size(); ++at)
        if (states[at].integer() == 0)
            return states.set(at, 1);
}

// Returns the product that the player gets for an order. The first purchase of an offer gives twice as much as later
// ones. For later purchases, this returns the offer's normal product.
Value productToDeliver(Player& player, const Value& ordered)
{
    constexpr int normalOfferOffset = 100;
    if (player.buff()["ChongZhiBuff"][ordered["id"].toText()].isNull())
        return ordered;
    for (const Value& offer : player.tables("charge").items())
        if (offer["cid"] == ordered["id"])
            if (const Value normalOffer = player.tables("charge", offer["ID"].integer() + normalOfferOffset);
                normalOffer.isRecord())
                return player.tables("shangpin", normalOffer["cid"]);
    return ordered;
}

double bonusOf(Player& player, const Value& product)
{
    const double now = player.clock.now();
    const double lastDay = native::convert_string_to_time_t(
        player.tables("commondata", "cahrgeRewardEndTime")["value"].view(), TimeUtil::zoneHours);
    const bool isBonusTime = recharge::isOfferRunning(lastDay, now)
        || recharge::bonusWeek(player.account["firstDay"].number(now), now);
    const double minPrice = player.tables.rule("chargeRewardCostLine");
    const bool hasBonus = isBonusTime && recharge::price(player.tables("shangpin"), product) >= minPrice;
    return hasBonus ? player.tables.rule("chargeRewardKezuan") : 0;
}

void credit(Player& player, const Value& ordered, const Value& order)
{
    constexpr double monthSeconds = 30 * 86400;
    const Value product = productToDeliver(player, ordered), buff = player.buff(), id = product["id"];
    const double amount = product["vipintegral"].number(); // the price, in diamonds
    // Permanent products can be ordered a second time before the first order is credited. In that case, the player gets
    // the price of the second order back in diamonds.
    const auto refundPrice = [&] { player.role().add("KeJin", amount); };
    player.role().add("KeJin",
        product["buykezuan"].number() + product["givekezuan"].number() + bonusOf(player, product));
    markFirstCharge(player);
    switch (product["type"].integer()) {
    case PremiumCurrency: buff["ChongZhiBuff"].set(id.toText(), 1); break;
    case Card:
        if (id.integer() == 201001)
            buff.set("MonthCard", std::max(buff["MonthCard"].number(), player.clock.now()) + monthSeconds);
        else if (buff["ZhongShenCard"].integer() == -1)
            refundPrice();
        else
            buff.set("ZhongShenCard", -1);
        break;
    case Outfit:
        for (const auto& outfit : player.tables("huanhua").fields())
            if (outfit.value["costtype"].integer() == 4 && outfit.value["cost"] == id) {
                if (player.role()["HuanHua"]["Rarity"][outfit.value["rarity"].toText()].number() > player.clock.now())
                    refundPrice();
                const double expiry = player.addOutfit(outfit.value["rarity"].integer(), outfit.value["time"].number());
                order.set("Rarity", outfit.value["rarity"]);
                order.set("time", expiry);
            }
        break;
    }
    addVip(player, amount);
    addToToday(buff.ensureList("dayschongzhi"), amount, player.clock.now());
    buff.set("danbiMax", std::max(buff["danbiMax"].number(), amount));
    order.set("credited", true);
    player.reportDeed(Deed::Pay, amount, id);
}

// Credits orders that were paid but not credited yet, for example because the server was stopped in between. Called
// each time the player selects the role.
void creditPaidOrders(Player& player)
{
    for (const Value& order : orders(player).items())
        if (order["paid"].boolean() && !order["credited"].boolean() && order["role"] == player.record["UserID"])
            credit(player, player.tables("shangpin", order["id"]), order);
}

} // namespace

void creditAsPaid(Player& player, const Value& product)
{
    const std::string number = player.accounts.newOrderNumber(player.account);
    orders(player).set(number,
        Value::record({{"id", product["id"]}, {"role", player.record["UserID"]}, {"paid", true}}));
    const double oldAmount = player.amountOf(Diamonds);
    credit(player, product, orders(player)[number]);
    player.push(CLI_CHANGE_KEJIN,
        Value::record({{"num", player.amountOf(Diamonds)}, {"changeNum", player.amountOf(Diamonds) - oldAmount}}));
    const Value vip = player.buff()["Vip"];
    player.push(CLI_CHANGE_VIP_EXP,
        Value::record({{"lev", vip["Lev"]}, {"exp", vip["Exp"]}, {"moneyexp", vip["MoneyExp"]},
            {"ChongZhiBuff", player.buff()["ChongZhiBuff"]}}));
}

const Feature payment([] {
    onRoleSelected(creditPaidOrders);
    onCommand(CLI_REQUEST_TRADE_NO, [](Player& player, const Value& request, const Value& reply) {
        constexpr int lifelongCard = 202001;
        reply.set("id", request["id"]);
        if (player.row("shangpin", request["id"])["id"].integer() == lifelongCard
            && player.buff()["ZhongShenCard"].integer() == -1)
            refuse();
        const std::string number = player.accounts.newOrderNumber(player.account);
        orders(player).set(number, Value::record({{"id", request["id"]}, {"role", player.record["UserID"]}}));
        reply.set("outtradeno", number);
        reply.set("sdk_pay_request", "trade_no=" + number);
    });
    // An order is credited only once, even if the client repeats the request.
    onCommand(CLI_CHONG_ZHI, [](Player& player, const Value& request, const Value& reply) {
        reply.set("intradeno", request["intradeno"]);
        const Value order = orders(player)[request["intradeno"].view()];
        const Value product = player.tables("shangpin", order["id"]);
        if (!order.isRecord() || order["role"] != player.record["UserID"]
            || (player.account["channel"].boolean() && !order["paid"].boolean()))
            refuse();
        double amount = 0;
        if (!order["credited"].boolean()) {
            credit(player, product, order);
            amount = product["vipintegral"].number();
        }
        reply.set("id", order["id"]);
        for (const char* field : {"Rarity", "time"}) // only orders of outfits have these
            if (order.has(field))
                reply.set(field, order[field]);
        reply.set("thisExp", amount);
        reply.set("KeJin", player.role()["KeJin"]);
        for (const char* field : {"Lev", "Exp", "MoneyExp"})
            reply.set(field, player.buff()["Vip"][field]);
        for (const char* field : {"ChongZhiBuff", "MonthCard", "ZhongShenCard"})
            reply.set(field, player.buff()[field]);
    });
    onCommand(CLI_GET_FIRST_CHARGE_STATE, [](Player& player, const Value&, const Value& reply) {
        reply.set("ShouChong", player.buff()["ShouChong"]);
    });
});

} // namespace server
