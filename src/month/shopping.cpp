// The simulated player's purchases, and the sale of items that they don't need.
#include "month/activities.h"

#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "rules/creatures.h"
#include "rules/systems.h"

namespace {

// --- mall ---

void buyMonthlyCard(SimulatedPlayer& player)
{
    constexpr int monthCard = 201001;
    if (player.buff()["MonthCard"].number() >= player.realm.clock.now())
        return;
    const Value order = player.send(CLI_REQUEST_TRADE_NO, {{"id", monthCard}}).clone();
    player.sendAndCount("payments", CLI_CHONG_ZHI, {{"intradeno", order["outtradeno"]}});
    player.send(CLI_GET_FIRST_CHARGE_REWARD, {{"id", 1}});
}

// Takes the free card packs and gifts of the mall, and buys others.
void buyPacks(SimulatedPlayer& player, const HeroGrowth& growth)
{
    for (const int card : {1, 2})
        player.send(CLI_CARD_LINGQU, {{"type", card}});
    player.send(CLI_VIP_MEI_RI);
    player.send(CLI_VIP_LI_BAO, {{"Lev", 0}});
    for (const int pack : {1, 2})
        player.sendAndCount("free packs", CLI_TUIJIAN_BUY, {{"id", pack}, {"buyType", 0}});
    while (player.sendAndCount("ticket packs", CLI_TUIJIAN_BUY, {{"id", 4}, {"buyType", 1}}))
        continue;
    player.buy("packs", CLI_TUIJIAN_BUY, {{"id", 2}, {"buyType", 1}}, 1000);
    // Buys ten packs at once, but only while plenty of gold is left.
    while (growth.canSpare(3e6) && player.sendAndCount("ten packs", CLI_TUIJIAN_BUY, {{"id", 7}, {"buyType", 1}}))
        continue;
}

void summonHeroesAndCreatures(SimulatedPlayer& player)
{
    player.copyRoleToClient();
    for (const Value& hero : cfg("newsummonbook").items())
        if (canSummon(hero))
            player.sendAndCount("summoned heroes", CLI_TUJIAN_CALL_ROLE, {{"id", hero["heroid"]}});
    for (const Value& life : player.role()["LifeList"].clone().items())
        if (!creatures::isActive(life))
            player.sendAndCount("activated creatures", CLI_TUJIAN_ACTIVE_LIFE, {{"uid", life["uid"]}});
}

// Buys items that the heroes need from the daily sale and from the goblin.
void buyNeededItems(SimulatedPlayer& player, const HeroGrowth& growth)
{
    const Value sale = player.send(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].clone();
    for (const auto& [id, entry] : sale.fields()) {
        const Value row = cfg("library", entry["id"]);
        const double reserve = 800 + row["present"].number();
        while (growth.needsItem(row["item1id"])
            && player.buy("offers", CLI_MEIRI_XIANSHI_BUY, {{"id", id}, {"itemId", row["item1id"]}}, reserve))
            continue;
    }
    for (const Value& shop : cfg("goblin_mall").items())
        for (const Value& goods : shop["sale_goods_set"].items()) {
            const Value row = cfg("goblin_goods", goods[0]);
            while (growth.needsItem(row["prop_id"])
                && player.amountOf(ItemId::EvolveStones) > 2 * growth.neededCount(ItemId::EvolveStones) + 1000
                && player.sendAndCount("goblin's goods", CLI_BUY_DIJING,
                    {{"shopid", shop["id"]}, {"propid", row["id"]}, {"num", 1}}))
                continue;
        }
}

// --- items in the bag ---

// Returns how many of an item the player should keep. Some items are found all the time, but only a limited number is
// needed.
double countToKeep(const SimulatedPlayer& player, const HeroGrowth& growth, std::int64_t item)
{
    constexpr std::int64_t breakingStone = 70;
    constexpr std::pair<std::int64_t, double> limits[] = {{54, 300}, {55, 300}, {56, 300}, {57, 300}, {58, 100},
        {59, 800}, {60, 100}, {121001, 100}, {121002, 100}, {121003, 100}, {121004, 100}, {121005, 100}, {173, 500}};
    if (const auto found = std::ranges::find(limits, item, &std::pair<std::int64_t, double>::first);
        found != std::end(limits))
        return found->second;
    bool keepsAll = item != breakingStone || growth.mayBreakThrough(player.role());
    for (const Value& hero : player.role()["MercenaryData"].items())
        keepsAll = keepsAll || growth.mayBreakThrough(hero);
    return keepsAll ? 1e9 : 0;
}

// Turns shards of a hero into dust if the player already has this hero and does not need them for a breakthrough.
void dissolveShards(SimulatedPlayer& player, const HeroGrowth& growth, const Value& uid, const Value& entry)
{
    for (const Value& book : cfg("newsummonbook").items())
        if (const Value hero = player.onServer.findHero(book["heroid"].id());
            book["herofragment"].id() == entry["id"].id() && hero.isRecord() && !growth.mayBreakThrough(hero))
            player.countIfSuccessful("kinds of shards dissolved",
                player.sendWithoutDelay(CLI_RESOLVE_SINGLE_CALL_STONE, {{"uid", uid}, {"count", entry["count"]}}));
}

void sellSurplus(SimulatedPlayer& player, const HeroGrowth& growth)
{
    constexpr int shards = 30, pieces = 14, maxPieces = 20;
    for (const auto& [uid, entry] : player.role()["PropData"].clone().fields()) {
        const Value item = cfg("object", entry["id"]);
        if (item["type"].integer() == shards) {
            dissolveShards(player, growth, uid, entry);
            continue;
        }
        const bool isUsedPiece = item["type"].integer() == pieces
            && player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE);
        const double limit = isUsedPiece ? maxPieces : countToKeep(player, growth, item["id"].id());
        if (const double surplus = entry["count"].number() - limit; surplus > 0)
            player.countIfSuccessful("kinds of items sold",
                player.sendWithoutDelay(CLI_SALE_PROPS, {{"uid", uid}, {"count", surplus}}));
    }
}

// Crafts shovels from shovel parts, and uses them.
void useShovels(SimulatedPlayer& player)
{
    constexpr int parts = 96, shovel = 1350010;
    while (player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::KAOGU) && player.amountOf(parts) >= 100
        && isSuccess(player.sendWithoutDelay(CLI_COMPOSITION_ITEM, {{"id", shovel}})))
        continue;
    for (const auto& [uid, entry] : player.role()["PropData"].clone().fields()) {
        const double count = entry["id"].id() == shovel ? entry["count"].number() : 0;
        for (double remaining = count; remaining > 0; --remaining)
            player.countIfSuccessful("shovels", player.sendWithoutDelay(CLI_USE_ITEM, {{"uid", uid}, {"count", 1}}));
    }
}

// --- shops with goods that change ---

struct Shop {
    Command list, buy, refresh;
    const char* record; // the field with the shop's goods in the reply to `list`; also the shop's name in the output
};

// Buys the goods that the heroes need, and then other goods if they are sold for the shop's own currency.
void buyGoods(SimulatedPlayer& player, const HeroGrowth& growth, const Shop& shop)
{
    player.copyRoleToClient();
    const Value offers = player.send(shop.list)[shop.record]["propGroup"].clone();
    const bool hasPages = offers[0].isList();
    const auto isShopCurrency = [](const Value& currency) {
        return currency.id() != ItemId::Gold && currency.id() != ItemId::Diamonds
            && currency.id() != ItemId::EvolveStones;
    };
    const auto isWorthBuying = [&](const Value& item, bool needed) {
        const Value currency = item["costType"];
        const bool isForSale = item["count"].number() > 0;
        if (!isForSale || !(needed ? growth.needsItem(item["id"]) : isShopCurrency(currency)))
            return false;
        // Buys the item only if the player owns this many times its price.
        const int priceFactor = !isShopCurrency(currency) ? 10 : needed ? 1 : 3;
        return player.amountOf(currency) >= item["cost"].number() * priceFactor;
    };
    for (const bool needed : {true, false})
        for (std::size_t page = 0; page < (hasPages ? offers.size() : 1); ++page) {
            const Value goods = hasPages ? offers[page] : offers;
            for (std::size_t place = 0; place < goods.size(); ++place)
                if (const Value item = goods[place]; isWorthBuying(item, needed)
                    && player.sendAndCount(shop.record, shop.buy,
                        {{"type", page + 1}, {"idx", place + 1}, {"id", item["id"]}}))
                    item.set("count", 0);
        }
}

// Buys goods, and uses tickets, each of which replaces the shop's goods by new ones.
void visitShop(SimulatedPlayer& player, const HeroGrowth& growth, const Shop& shop)
{
    constexpr int ticketsToKeep = 10;
    for (int times = 3; times > 0; --times) {
        buyGoods(player, growth, shop);
        if (player.amountOf(ItemId::RefreshCard) <= ticketsToKeep
            || !player.sendAndCount("shop refreshes", shop.refresh))
            return;
    }
}

} // namespace

void goShopping(SimulatedPlayer& player, const HeroGrowth& growth)
{
    const Activity activity(player, "mall");
    if (player.options.pays)
        buyMonthlyCard(player);
    buyPacks(player, growth);
    for (const Value& item : cfg("stagemarket").keysById())
        player.sendAndCount("goods for tiers", CLI_JIEWEI_SHOP, {{"id", item}});
    summonHeroesAndCreatures(player);
    while (player.buy("ten silver packs", CLI_TUIJIAN_BUY, {{"id", 5}, {"buyType", 1}}, 3500))
        continue;
    buyNeededItems(player, growth);
    sellSurplus(player, growth);
    useShovels(player);
    for (const Shop& shop : {Shop{CLI_GET_HEISHI_LIST, CLI_HEISHI_BUY, CLI_HEISHI_SHUAXIN, "heiShi"},
             Shop{CLI_GET_JUNXU_LIST, CLI_JUNXU_BUY, CLI_JUNXU_SHUAXIN, "JunXu"},
             Shop{CLI_GET_LMSDSHOP_LIST, CLI_LMSDSHOP_BUY, CLI_LMSDSHOP_SHUAXIN, "LMSDShop"},
             Shop{CLI_GET_KAOGU_LIST, CLI_KAOGU_BUY, CLI_KAOGU_SHUAXIN, "WuQiShop"}})
        visitShop(player, growth, shop);
    // Buys the dwarfs' treasure hunt again and again, because its rewards are worth more than the diamonds it costs.
    while (player.amountOf(ItemId::Diamonds) > 600 && player.sendAndCount("treasure hunts", CLI_AI_REN_XUN_BAO))
        continue;
}
