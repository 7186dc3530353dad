#include "server/commands.h"
#include "server/features/refreshshop.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/digging.h"
#include "rules/prices.h"
#include "rules/systems.h"

#include <algorithm>

// Archaeology: each dig gives rewards, and brings the player closer to the next chest. Some digs lead to an encounter:
// a boss, a chest, three chests or a merchant.

namespace server {

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

Value digs(Player& player) { return player.buff().ensureRecord("KaoGu"); }
Value meetings(Player& player)
{
    if (!digs(player)["QiYu"].isRecord())
        digs(player).set("QiYu", Value::record());
    return digs(player)["QiYu"];
}
Value about(Player& player, const Value& meeting) { return player.tables("archaeologyEvent", meeting["id"]); }

// Returns whether the encounter is a merchant who offers a hero that the player already has.
bool hasJoined(Player& player, const Value& event)
{
    const Value offer = player.tables("archaeologyMarketEvent", event["eventClassID"]);
    return event["eventClass"].integer() == digging::Merchant && player.heroOf(player.tables("object", offer["field1"])["role_id"].id()).isRecord();
}

// Removes encounters that have expired, and merchants who offer a hero that the player already has.
void tidy(Player& player)
{
    const Value all = meetings(player);
    for (const Value& key : all.keysById())
        if (const Value one = all[key.toText()], event = about(player, one); digging::encounterEnd(one, event) <= player.clock.now() || hasJoined(player, event))
            all.remove(key.toText());
}

Value meeting(Player& player, const Value& key, int kind)
{
    tidy(player);
    const Value found = meetings(player)[key.toText()];
    if (!found.isRecord() || about(player, found)["eventClass"].integer() != kind)
        refuse();
    return found;
}

// --- digging ---

bool isOpen(Player& player, const Value& site)
{
    const auto way = site["passMapID"].integer();
    return way == 0 || anyOf(player.role()["MissionMapData"], [&](const Value& map) { return map["id"].integer() == way && map["tongGuan"].integer() == 1; });
}

// Draws one of the items in a row by weight, and returns it as {id, count}. `column` is the pattern for the names of
// the columns with item ids, such as "prop%d". Items in `without` are left out. Returns a missing value if no item
// remains.
Value drawThing(Player& player, const Value& row, const char* column, const Value& without = Value::list())
{
    std::vector<Value> things;
    for (int at = 1; at <= 12; ++at)
        if (const Value id = row[base::format(column, at)]; id.id() != 0 && !anyOf(without, [&](const Value& one) { return one["id"] == id; }))
            things.push_back(Value::record({{"id", id}, {"count", row[base::format("num%d", at)]}, {"weight", row[base::format("weight%d", at)]}}));
    const Value thing = drawn(player.random, things, "weight");
    return thing.isRecord() ? Value::record({{"id", thing["id"]}, {"count", thing["count"]}}) : Value();
}

// Returns the row of `table` that applies to this dig, or a missing value. With these rows, players make certain finds
// and have certain encounters in their first weeks. Each row has limits for the number of the dig; the exact number
// differs between players.
Value due(Player& player, const char* table)
{
    const auto dug = digs(player)["TotalCount"].integer(), own = player.record["UserID"].id();
    for (const Value& row : player.tables(table).items())
        if (const auto first = row["minCount"].integer(); dug == first + (own + row["id"].integer()) % (row["maxCount"].integer() - first + 1))
            return row;
    return {};
}

Value meet(Player& player, const Value& site)
{
    constexpr int inAll = 1000; // the sum of all chances, which are in thousandths
    Value id = due(player, "archaeologyFakeRandomEvent")["eventType"][0];
    if (id.isNull() && player.random.integer(1, inAll) > site["eventChance"].integer())
        return 0;
    if (id.isNull() || hasJoined(player, player.tables("archaeologyEvent", id))) {
        std::vector<Value> others;
        for (const Value& one : site["eventType"].items())
            if (const Value row = player.tables("archaeologyEvent", one); row.isRecord() && !hasJoined(player, row))
                others.push_back(row);
        id = drawn(player.random, others, "weight")["id"];
    }
    meetings(player).set(std::to_string(player.accounts.nextNumber()),
        Value::record({{"id", id}, {"time", player.clock.now()}, {"Die", 0}, {"ChongZhiCount", 0}, {"BuyCount", Value::list({0, 0, 0})}}));
    return id;
}

Value find(Player& player, const Value& site)
{
    constexpr int inAll = 1000;
    if (const Value row = due(player, "archaeologyFakeRandomLoot"); row.isRecord())
        return drawThing(player, row, "loot%d");
    return player.random.integer(1, inAll) <= site["lootChance"].integer() ? drawThing(player, site, "loot%d") : Value();
}

void dig(Player& player, const Value& request, const Value& reply)
{
    // A dig gives this much experience for each level of the role. So a day's digs give half as much experience as a
    // day's quests.
    constexpr double expEach = 0.5;
    player.needs(System::KAOGU);
    const Value site = player.row("archaeology", request["id"]), state = digs(player);
    player.growBack();
    if (!isOpen(player, site) || state["Count"].integer() < 1)
        refuse();
    tidy(player);
    state.add("Count", -1);
    state.add("TotalCount", 1);
    if (!digging::isChestFull(player.tables("archaeologySurprise"), state))
        state.add("SurpriseCount", 1);

    std::vector<Value> strokes;
    for (const Value& row : player.tables("archaeologyCritical").items())
        strokes.push_back(row);
    const double times = drawn(player.random, strokes, "weight")["criticalChance"].number(1), level = static_cast<double>(player.level());
    const double exp = site["expMultiply"].number() * expEach * level * times, gold = site["goldMultiply"].number() * level * times,
                 fragments = site["archaeologyShatter"].number() * times;
    player.give(Gold, gold);
    player.give(Fragments, fragments);
    const Value thing = find(player, site);
    if (thing.isRecord())
        player.give(thing["id"], thing["count"].number());
    reply.set("eventId", meet(player, site));
    reply.set("baoJi", times);
    reply.set("exp", exp);
    reply.set("gold", gold);
    reply.set("suiPian", fragments);
    reply.set("item", thing);
    reply.set("KaoGu", state);
    player.addExp(exp);
    player.did(Deed::Dig);
}

void openStepChest(Player& player, const Value& request, const Value& reply)
{
    const Value state = digs(player), all = player.tables("archaeologySurprise"), row = digging::nextChest(all, state);
    if (request["id"].id() != row["id"].id() || !digging::isChestFull(all, state))
        refuse();
    state.set("LastSurpriseId", row["id"]);
    state.set("SurpriseCount", 0);
    player.give(row["propId"], row["propNum"].number());
    reply.set("id", row["id"]);
}

void buyDig(Player& player, const Value&, const Value& reply)
{
    player.needs(System::KAOGU);
    const Value price = prices::nextRow(player.tables("archaeologyTimesBuyCost"), digs(player)["BuyCount"].number());
    player.useUp("DataBuff.KaoGu.BuyCount", player.vip("archaeologyBuyMaxCount"));
    player.pay(price["type"], price["cost"].number());
    player.growBack();
    digs(player).add("Count", 1);
    reply.set("KaoGu", digs(player));
}

// --- encounters ---

void callBossAgain(Player& player, const Value& request, const Value& reply)
{
    const Value found = meeting(player, request["key"], digging::Boss), row = player.tables("archaeologyBattleEvent", about(player, found)["eventClassID"]);
    const double price = digging::revivePrice(row, found);
    if (found["Die"].integer() != 1 || price <= 0)
        refuse();
    player.pay(Diamonds, price);
    found.set("Die", 0);
    found.add("ChongZhiCount", 1);
    reply.set("KaoGu", digs(player));
}

// Gives the player `count` different items of a chest's row, and returns them.
Value open(Player& player, const Value& row, int count)
{
    const Value things = Value::list();
    while (count-- > 0)
        if (const Value thing = drawThing(player, row, "prop%d", things); thing.isRecord())
            things.push(thing);
    player.give(things);
    return things;
}

void openChest(Player& player, const Value& request, const Value& reply)
{
    constexpr int things = 3;
    const Value found = meeting(player, request["key"], digging::Chest), row = player.tables("archaeologyChestEvent", about(player, found)["eventClassID"]);
    if (player.clock.now() < found["time"].number() + row["openTime"].number() * 60)
        refuse();
    reply.set("props", open(player, row, things));
    meetings(player).remove(request["key"].toText());
    reply.set("KaoGu", digs(player));
}

void openOneOfThree(Player& player, const Value& request, const Value& reply)
{
    constexpr int things = 2;
    const Value found = meeting(player, request["key"], digging::ThreeChests), row = player.tables("archaeologyChest3Event", about(player, found)["eventClassID"]);
    const auto at = player.count(request["idx"], digging::chestCount) - 1;
    if (found["BuyCount"][at].integer() != 0)
        refuse();
    if (const double price = digging::chestPrice(row, found); price > 0)
        player.pay(Diamonds, price);
    found["BuyCount"].set(at, 1);
    reply.set("props", open(player, row, things));
    if (digging::openedChests(found) == digging::chestCount)
        meetings(player).remove(request["key"].toText());
    reply.set("KaoGu", digs(player));
}

void buyFromMerchant(Player& player, const Value& request, const Value& reply)
{
    const Value found = meeting(player, request["key"], digging::Merchant), row = player.tables("archaeologyMarketEvent", about(player, found)["eventClassID"]);
    player.pay(Diamonds, row["field3"].number());
    player.give(row["field1"], row["num"].number());
    reply.set("props", Value::list({Value::record({{"id", row["field1"]}, {"count", row["num"]}})}));
    meetings(player).remove(request["key"].toText());
    tidy(player); // removes other merchants who offer the same hero
    reply.set("KaoGu", digs(player));
}

// --- fights with a boss; a beaten boss stays, and can be revived for diamonds ---

void beginFightBelow(Player& player, const Value& request, const Value&)
{
    player.needs(System::KAOGU);
    if (meeting(player, request["key"], digging::Boss)["Die"].integer() == 1 || player.has(DungeonRuns) < 1)
        refuse();
    player.quietly([&] { player.take(DungeonRuns, 1); }); // no push, because the client subtracts the run itself
    beginFight(player, "encounter", Value::record(), request["key"].toText());
}

void endFightBelow(Player& player, const Value& request, const Value& reply)
{
    endFight(player, "encounter", request["key"].toText());
    // This doesn't use meeting(), because that would refuse an encounter that has expired during the fight.
    const Value found = meetings(player)[request["key"].toText()];
    if (!found.isRecord() || found["Die"].integer() == 1)
        refuse();
    const bool won = request["die"].integer() == 1;
    const Value row = player.tables("archaeologyBattleEvent", about(player, found)["eventClassID"]), props = Value::list();
    reply.set("key", request["key"]);
    reply.set("die", won ? 1 : 0);
    reply.set("remove", digging::encounterEnd(found, about(player, found)) <= player.clock.now() ? 1 : 0);
    if (!won)
        return;
    found.set("Die", 1);
    for (int at = 1; at <= 5; ++at)
        if (const Value id = row[base::format("prop%d", at)]; id.id() != 0 && player.random.integer(1, 100) <= row[base::format("weight%d", at)].integer())
            props.push(Value::record({{"id", id}, {"count", player.random.integer(row[base::format("minNum%d", at)].integer(), row[base::format("maxNum%d", at)].integer())}}));
    player.give(props);
    reply.set("props", props);
}

} // namespace

const Feature archaeology([] {
    onSelect([](Player& player) {
        for (const Value& found : meetings(player).items())
            player.clock.bound(found, "time");
    });
    answer(CLI_KAOGU_ENTER, dig);
    answer(CLI_KAOGU_BAOXIANG, openStepChest);
    answer(CLI_BUY_KAOGU_COUNT, buyDig);
    answer(CLI_QIYU_CHECK, [](Player& player, const Value&, const Value& reply) {
        tidy(player);
        player.growBack();
        reply.set("KaoGu", digs(player));
    });
    answer(CLI_QIYU_ZHANDOU_START, beginFightBelow);
    answer(CLI_QIYU_ZHANDOU, endFightBelow);
    answer(CLI_QIYU_ZHANDOU_CHONGZHI, callBossAgain);
    answer(CLI_QIYU_BAOXIANG1, openChest);
    answer(CLI_QIYU_BAOXIANG2, openOneOfThree);
    answer(CLI_QIYU_BUY_ITEM, buyFromMerchant);
    eachDay("DataBuff.KaoGu.BuyCount", 0);
    openShop({.record = "WuQiShop", .pages = "archaeologyMarket", .goods = "archaeologyMarketGroup", .prices = "archaeologyMarketRefresh", .list = CLI_GET_KAOGU_LIST, .buy = CLI_KAOGU_BUY,
        .refresh = CLI_KAOGU_SHUAXIN, .currency = Fragments, .system = System::KAOGU});
});

} // namespace server
