#include "server/features/refreshshop.h"

#include "rules/cells.h"
#include "rules/prices.h"
#include "rules/shoprefresh.h"

namespace server {

namespace {

constexpr int placesPerPage = 8;

// Returns whether an item is of no use any more, because it only wakes an old god that the player has already woken.
// Some gods are woken with gold, but gold also has other uses.
bool isUseless(Player& player, const Value& itemId)
{
    return itemId.id() != Gold && anyOf(player.tables("godmain"), [&](const Value& god) {
        return god["propsid"].id() == itemId.id() && player.role()["GuShen"].has(god["ID"].toText());
    });
}

bool isOffered(Player& player, const Value& row, const std::string& group)
{
    const auto level = player.level();
    return row[group].integer() != 0 && level >= row["lowestLvl"].integer()
        && level <= row["highestLvl"].integer(level) && !isUseless(player, row["propID"]);
}

// Chooses at random the goods for the eight places on a page of the shop. They are all different if there are enough
// goods for the player's level.
Value drawGoods(Player& player, const RefreshShop& shop, const Value& page)
{
    const Value chosen = Value::list();
    for (int place = 1; place <= placesPerPage; ++place) {
        const std::string group = "group" + page[base::format("groupID%d", place)].toText();
        std::vector<Value> newRows, rows;
        for (const Value& row : player.tables(shop.goods).items())
            if (isOffered(player, row, group)) {
                rows.push_back(row);
                if (!anyOf(chosen, [&](const Value& other) { return other["id"] == row["propID"]; }))
                    newRows.push_back(row);
            }
        const Value row = drawRow(player.random, newRows.empty() ? rows : newRows, "weight");
        if (row.missing())
            base::logWarning("the table %s has no goods for level %d in %s", shop.goods, player.level(), group);
        chosen.push(Value::record({{"id", row["propID"]}, {"count", row["num"]}, {"cost", row["cost"]},
            {"iconType", row["iconType"]},
            {"costType", row["costType"].isNull() ? Value(shop.currency) : row["costType"]}}));
    }
    return chosen;
}

void replaceGoods(Player& player, const RefreshShop& shop, const Value& record)
{
    const Value pages = Value::list();
    for (const Value& id : player.tables(shop.pages).keysById())
        pages.push(drawGoods(player, shop, player.tables(shop.pages, id)));
    record.set("propGroup", shop.hasPages ? pages : pages[0]);
    record.set("EveryDay", player.clock.now());
}

double cooldown(Player& player) { return player.tables.rule("storeFreeRefreshAddTime") * 60; }

// Returns the shop's current record. Before that, replaces the goods if it is time for new ones, and adds the free
// refreshes that have regenerated.
Value recordOf(Player& player, const RefreshShop& shop)
{
    const Value record = player.buff().ensureRecord(shop.record);
    const double now = player.clock.now();
    if (record["propGroup"].empty()
        || record["EveryDay"].number() < shoprefresh::lastRefresh(player.tables(shop.pages, 1), now))
        replaceGoods(player, shop, record);
    const Value pages = shop.hasPages ? record["propGroup"] : Value::list({record["propGroup"]});
    for (const Value& page : pages.items())
        for (const Value& item : page.items())
            if (isUseless(player, item["id"])) // the player has woken the god after the goods were chosen
                item.set("count", 0);
    const shoprefresh::FreeRefreshes freeRefreshes = shoprefresh::freeRefreshes(record, cooldown(player), now);
    record.set("FreeShuaXinCount", freeRefreshes.used);
    record.set("FreeShuaXinTime", freeRefreshes.cooldownStart);
    return record;
}

// Replaces the goods at the player's request. This uses a free refresh if there is one, otherwise a refresh card (an
// item), and otherwise diamonds. Only refreshes that cost something are limited per day.
void refresh(Player& player, const RefreshShop& shop, const Value& reply)
{
    const Value record = recordOf(player, shop);
    double diamonds = 0;
    if (record["FreeShuaXinCount"].number() < player.vip("storeFreeRefresh"))
        record.add("FreeShuaXinCount", 1);
    else {
        player.useUp("DataBuff." + std::string(shop.record) + ".ShuaXinCount", player.vip("storeDailyMaxRefresh"));
        if (!player.tryPay(ItemId::RefreshCard, 1)) {
            diamonds = prices::nextPrice(player.tables(shop.prices), record["KeJinShuaXinCount"].number());
            player.pay(Diamonds, diamonds);
            record.add("KeJinShuaXinCount", 1);
        }
    }
    replaceGoods(player, shop, record);
    reply.set("KeJin", diamonds);
    for (const char* field : {"ShuaXinCount", "FreeShuaXinCount", "FreeShuaXinTime", "KeJinShuaXinCount", "propGroup"})
        reply.set(field, record[field]);
}

void buy(Player& player, const RefreshShop& shop, const Value& request, const Value& reply)
{
    const Value record = recordOf(player, shop);
    const Value page = shop.hasPages ? player.row(shop.pages, request["type"]) : player.row(shop.pages, 1);
    if (shop.isPageOpen && !shop.isPageOpen(player, page))
        refuse();
    const Value goods = shop.hasPages ? record["propGroup"][request["type"].integer() - 1] : record["propGroup"];
    const Value item = goods[player.count(request["idx"], placesPerPage) - 1];
    if (item["id"].id() == 0 || item["id"].id() != request["id"].id(-1) || item["count"].number() <= 0)
        refuse(); // the item was already bought, or replaced by another one
    for (const char* field : {"count", "cost", "costType"})
        if (request.has(field) && request[field].number() != item[field].number())
            refuse(); // the same item, but at another price or in another amount
    player.pay(item["costType"], item["cost"].number());
    player.give(item["id"], item["count"].number());
    item.set("count", 0);
    for (const char* field : {"type", "idx", "id"})
        reply.set(field, request[field]);
}

} // namespace

void registerShop(const RefreshShop& shop)
{
    const std::string path = "DataBuff." + std::string(shop.record) + ".";
    for (const char* counter : {"ShuaXinCount", "FreeShuaXinCount", "KeJinShuaXinCount"})
        resetDaily(path + counter, 0);
    onRoleSelected([record = shop.record](Player& player) {
        for (const char* time : {"EveryDay", "FreeShuaXinTime"})
            player.clock.correctFutureTime(player.buff()[record], time);
    });
    const auto makeHandler = [shop](void (*function)(Player&, const RefreshShop&, const Value& request, const Value& reply)) {
        return [shop, function](Player& player, const Value& request, const Value& reply) {
            if (shop.system)
                player.requireSystem(shop.system);
            function(player, shop, request, reply);
            for (const char* currency : {"Gold", "RongYu"})
                reply.set(currency, player.role()[currency]);
        };
    };
    onCommand(shop.list,
        makeHandler([](Player& player, const RefreshShop& refreshShop, const Value&, const Value& reply) {
            reply.set(refreshShop.record, recordOf(player, refreshShop));
        }));
    onCommand(shop.buy, makeHandler(buy));
    onCommand(shop.refresh,
        makeHandler([](Player& player, const RefreshShop& refreshShop, const Value&, const Value& reply) {
            refresh(player, refreshShop, reply);
        }));
}

} // namespace server
