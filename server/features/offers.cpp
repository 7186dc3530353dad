#include "server/commands.h"
#include "server/features/activities.h"

#include "rules/commands.h"
#include "rules/systems.h"

#include <algorithm>
#include <set>

// Daily offers on the screen with all activities: goods that change at midnight, three chests and, during
// the holidays, a shop for holiday points.

namespace server {

using base::format;

namespace {

struct DailyShop {
    // `record` is the name of the shop's field in DataBuff. `days` is a table with the groups of goods that are sold on
    // each day, and `goods` is a table with the goods of these groups.
    const char *record, *days, *goods;
    Currency currency;
};
constexpr DailyShop sale{"MeiRiXianShi", "timingdiscount", "library", Diamonds};
constexpr DailyShop holidayShop{"GuoQingXianShi", "timingdiscount_gq", "library_gq", FestivalPoints};

bool isHoliday(const Player& player) { return activityTime(player, "25").isOpen(player.clock.now()); }

int dayOfShop(const Player& player, const DailyShop& shop)
{
    return &shop == &sale ? playersDayNumber(player)
                          : player.clock.day() - Clock::dayOf(activityTime(player, "25").start) + 1;
}

// Returns the key of an offer. The key contains the day. Otherwise, a client that still shows yesterday's offers could
// buy a different offer of today by mistake.
std::int64_t keyOf(const Player& player, int slot) { return player.clock.day() * std::int64_t{100} + slot; }

// Returns the offers of today, which are chosen at random once a day for each player.
Value offersOf(Player& player, const DailyShop& shop)
{
    const Value record = player.buff().ensureRecord(shop.record);
    if (record["Day"].integer() == player.clock.day())
        return record;
    const Value list = Value::record(), days = player.tables(shop.days);
    const auto number = std::clamp<std::int64_t>(dayOfShop(player, shop), 1, static_cast<std::int64_t>(days.size()));
    const Value day = days[number];
    std::set<std::int64_t> offered; // so that no item is offered twice; several groups can contain it
    for (int slot = 1; slot <= 10; ++slot) {
        std::vector<Value> rows, newRows;
        for (const Value& row : player.tables(shop.goods).items())
            if (row["groupid"].id() == day[format("column%d", slot)].id()) {
                rows.push_back(row);
                if (!offered.contains(row["item1id"].id()))
                    newRows.push_back(row);
            }
        const Value row = drawRow(player.random, newRows.empty() ? rows : newRows, "weight");
        offered.insert(row["item1id"].id());
        if (row.isRecord())
            list.set(std::to_string(keyOf(player, slot)),
                Value::record({{"id", row["id"]}, {"BuyCount", row["quota"]},
                    {"Choice", day[format("choice%d", slot)].integer()}}));
    }
    record.set("List", &shop == &holidayShop && !isHoliday(player) ? Value::record() : list);
    record.set("Day", player.clock.day());
    return record;
}

Value takeFromStock(const Value& list, const Value& id)
{
    const Value entry = list[id.toText()];
    if (!entry.isRecord() || entry["BuyCount"].number() < 1)
        refuse();
    entry.add("BuyCount", -1);
    return entry;
}

void buy(Player& player, const DailyShop& shop, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    const Value entry = takeFromStock(offersOf(player, shop)["List"], request["id"]);
    const Value row = player.row(shop.goods, entry["id"]), items = Value::list();
    for (int at = 1; at <= 4; ++at)
        if (const Value item = row[format("item%did", at)];
            item.id() != 0 && (entry["Choice"].integer() == 0 || item.id() == request["itemId"].id()))
            items.push(Value::list({item, row[format("item%dnum", at)]}));
    if (items.empty())
        refuse();
    player.pay(shop.currency, row["present"].number());
    player.give(items);
    reply.set("id", request["id"]);
    if (shop.currency == Diamonds)
        reply.set("KeJin", row["present"]);
}

Value chestsOf(Player& player)
{
    const Value record = player.buff().ensureRecord("MeiRiZheKou");
    if (record["Day"].integer() != player.clock.day()) {
        const Value list = Value::record();
        for (const auto& [id, row] : player.tables("dailydiscount").fields())
            list.set(id.view(), Value::record({{"BuyCount", row["quota"]}}));
        record.set("List", list);
        record.set("Day", player.clock.day());
    }
    return record;
}

void buyChest(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::ACTIVITY);
    takeFromStock(chestsOf(player)["List"], request["id"]);
    const Value chest = player.row("dailydiscount", request["id"]);
    std::vector<Value> rows;
    for (const Value& row : player.tables("dailydiscountres").items())
        if (row["discountid"] == chest["id"])
            rows.push_back(row);
    const Value item = drawRow(player.random, rows, "weight");
    player.pay(Diamonds, chest["present"].number());
    player.give(item["itemid"], item["itemnum"].number());
    reply.set("id", chest["id"]);
    reply.set("itemId", item["itemid"]);
    reply.set("count", item["itemnum"]);
    reply.set("KeJin", chest["present"]);
}

} // namespace

const Feature offers([] {
    for (const auto& [shop, load, purchase] : {std::tuple{&sale, CLI_MEIRI_XIANSHI_LOAD, CLI_MEIRI_XIANSHI_BUY},
             {&holidayShop, CLI_MEIRI_XIANSHI_LOAD_GUOQING, CLI_MEIRI_XIANSHI_BUY_GUOQING}}) {
        onCommand(load, [shop](Player& player, const Value&, const Value& reply) {
            reply.set(shop->record, offersOf(player, *shop));
        });
        onCommand(purchase,
            [shop](Player& player, const Value& request, const Value& reply) { buy(player, *shop, request, reply); });
    }
    onCommand(CLI_MEIRI_ZHEKOU_LOAD,
        [](Player& player, const Value&, const Value& reply) { reply.set("MeiRiZheKou", chestsOf(player)); });
    onCommand(CLI_MEIRI_ZHEKOU_BUY, buyChest);
});

} // namespace server
