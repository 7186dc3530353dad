#include "server/commands.h"
#include "server/features/refreshshop.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/digging.h"
#include "rules/prices.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// Archaeology: each dig gives rewards, and brings the player closer to the next chest. Some digs lead to an encounter:
// a boss, a chest, three chests or a merchant.

namespace server {

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

Value digRecord(Player& player) { return player.buff().ensureRecord("KaoGu"); }
Value encountersOf(Player& player)
{
    if (!digRecord(player)["QiYu"].isRecord())
        digRecord(player).set("QiYu", Value::record());
    return digRecord(player)["QiYu"];
}
Value eventRowOf(Player& player, const Value& encounter) { return player.tables("archaeologyEvent", encounter["id"]); }

// Returns whether the encounter is a merchant who offers a hero that the player already has.
bool offersOwnedHero(Player& player, const Value& event)
{
    const Value offer = player.tables("archaeologyMarketEvent", event["eventClassID"]);
    return event["eventClass"].integer() == digging::Merchant
        && player.findHero(player.tables("object", offer["field1"])["role_id"].id()).isRecord();
}

// Removes encounters that have expired, and merchants who offer a hero that the player already has.
void removeEndedEncounters(Player& player)
{
    const Value encounters = encountersOf(player);
    for (const Value& key : encounters.keysById())
        if (const Value encounter = encounters[key.toText()], event = eventRowOf(player, encounter);
            digging::encounterEnd(encounter, event) <= player.clock.now() || offersOwnedHero(player, event))
            encounters.remove(key.toText());
}

// Returns an encounter. Refuses if it does not exist any more, or is of another kind.
Value requireEncounter(Player& player, const Value& key, int kind)
{
    removeEndedEncounters(player);
    const Value found = encountersOf(player)[key.toText()];
    if (!found.isRecord() || eventRowOf(player, found)["eventClass"].integer() != kind)
        refuse();
    return found;
}

// --- digging ---

bool isOpen(Player& player, const Value& site)
{
    const auto requiredMap = site["passMapID"].integer();
    return requiredMap == 0 || anyOf(player.role()["MissionMapData"], [&](const Value& map) {
        return map["id"].integer() == requiredMap && map["tongGuan"].integer() == 1;
    });
}

// Chooses one of the items in a table's row at random by their weights, and returns it as {id, count}. `column` is the
// pattern for the names of the columns with item ids, such as "prop%d". Items in `except` are left out. Returns a
// missing value if no item remains.
Value drawItem(Player& player, const Value& row, const char* column, const Value& except = Value::list())
{
    std::vector<Value> items;
    for (int at = 1; at <= 12; ++at)
        if (const Value id = row[base::format(column, at)];
            id.id() != 0 && !anyOf(except, [&](const Value& exception) { return exception["id"] == id; }))
            items.push_back(Value::record({{"id", id}, {"count", row[base::format("num%d", at)]},
                {"weight", row[base::format("weight%d", at)]}}));
    const Value item = drawRow(player.random, items, "weight");
    return item.isRecord() ? Value::record({{"id", item["id"]}, {"count", item["count"]}}) : Value();
}

// Returns the row of `table` that is planned for the player's current dig, or a missing value. These rows make sure
// that players find certain items and have certain encounters in their first weeks. Each row is used at one dig, such
// as the player's 20th. The number of this dig is between `minCount` and `maxCount`, and differs between players.
Value plannedRow(Player& player, const char* table)
{
    const auto digCount = digRecord(player)["TotalCount"].integer(), userId = player.record["UserID"].id();
    for (const Value& row : player.tables(table).items())
        if (const auto first = row["minCount"].integer();
            digCount == first + (userId + row["id"].integer()) % (row["maxCount"].integer() - first + 1))
            return row;
    return {};
}

// Chooses at random whether a dig leads to an encounter, and to which one. Returns the id of its row in
// `archaeologyEvent`, or 0 if there is no encounter.
Value drawEncounter(Player& player, const Value& site)
{
    constexpr int allChances = 1000; // the sum of all chances, which are in thousandths
    Value id = plannedRow(player, "archaeologyFakeRandomEvent")["eventType"][0];
    if (id.isNull() && player.random.integer(1, allChances) > site["eventChance"].integer())
        return 0;
    if (id.isNull() || offersOwnedHero(player, player.tables("archaeologyEvent", id))) {
        std::vector<Value> possible;
        for (const Value& eventId : site["eventType"].items())
            if (const Value row = player.tables("archaeologyEvent", eventId);
                row.isRecord() && !offersOwnedHero(player, row))
                possible.push_back(row);
        id = drawRow(player.random, possible, "weight")["id"];
    }
    encountersOf(player).set(std::to_string(player.accounts.nextNumber()),
        Value::record({{"id", id}, {"time", player.clock.now()}, {"Die", 0}, {"ChongZhiCount", 0},
            {"BuyCount", Value::list({0, 0, 0})}}));
    return id;
}

// Returns the item that the player finds in a dig, or a missing value.
Value drawLoot(Player& player, const Value& site)
{
    constexpr int allChances = 1000; // `lootChance` is in thousandths
    if (const Value row = plannedRow(player, "archaeologyFakeRandomLoot"); row.isRecord())
        return drawItem(player, row, "loot%d");
    return player.random.integer(1, allChances) <= site["lootChance"].integer() ? drawItem(player, site, "loot%d")
                                                                                : Value();
}

void dig(Player& player, const Value& request, const Value& reply)
{
    // The experience for a normal dig is the role's level multiplied by this number. With it, a day's digs give half as
    // much experience as a day's quests.
    constexpr double expPerLevel = 0.5;
    player.requireSystem(System::KAOGU);
    const Value site = player.row("archaeology", request["id"]), state = digRecord(player);
    player.regenerate();
    if (!isOpen(player, site) || state["Count"].integer() < 1)
        refuse();
    removeEndedEncounters(player);
    state.add("Count", -1);
    state.add("TotalCount", 1);
    if (!digging::isChestFull(player.tables("archaeologySurprise"), state))
        state.add("SurpriseCount", 1);

    std::vector<Value> multiples;
    for (const Value& row : player.tables("archaeologyCritical").items())
        multiples.push_back(row);
    const double times = drawRow(player.random, multiples, "weight")["criticalChance"].number(1);
    const double level = static_cast<double>(player.level());
    // Rounded up, because players would see half a point of experience at odd levels.
    const double exp = std::ceil(site["expMultiply"].number() * expPerLevel * level * times);
    const double gold = site["goldMultiply"].number() * level * times;
    const double fragments = site["archaeologyShatter"].number() * times;
    player.give(Gold, gold);
    player.give(Fragments, fragments);
    const Value item = drawLoot(player, site);
    if (item.isRecord())
        player.give(item["id"], item["count"].number());
    reply.set("eventId", drawEncounter(player, site));
    reply.set("baoJi", times);
    reply.set("exp", exp);
    reply.set("gold", gold);
    reply.set("suiPian", fragments);
    reply.set("item", item);
    reply.set("KaoGu", state);
    player.addExp(exp);
    player.reportDeed(Deed::Dig);
}

// Opens the chest that the player gets after a certain number of digs.
void openStepChest(Player& player, const Value& request, const Value& reply)
{
    const Value state = digRecord(player), chests = player.tables("archaeologySurprise");
    const Value row = digging::nextChest(chests, state);
    if (request["id"].id() != row["id"].id() || !digging::isChestFull(chests, state))
        refuse();
    state.set("LastSurpriseId", row["id"]);
    state.set("SurpriseCount", 0);
    player.give(row["propId"], row["propNum"].number());
    reply.set("id", row["id"]);
}

void buyDig(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(System::KAOGU);
    const Value price = prices::nextRow(player.tables("archaeologyTimesBuyCost"),
        digRecord(player)["BuyCount"].number());
    player.useUp("DataBuff.KaoGu.BuyCount", player.vip("archaeologyBuyMaxCount"));
    player.pay(price["type"], price["cost"].number());
    player.regenerate();
    digRecord(player).add("Count", 1);
    reply.set("KaoGu", digRecord(player));
}

// --- encounters ---

void reviveBoss(Player& player, const Value& request, const Value& reply)
{
    const Value encounter = requireEncounter(player, request["key"], digging::Boss);
    const Value row = player.tables("archaeologyBattleEvent", eventRowOf(player, encounter)["eventClassID"]);
    const double price = digging::revivePrice(row, encounter);
    if (encounter["Die"].integer() != 1 || price <= 0)
        refuse();
    player.pay(Diamonds, price);
    encounter.set("Die", 0);
    encounter.add("ChongZhiCount", 1);
    reply.set("KaoGu", digRecord(player));
}

// Gives the player `count` different items of a chest's row, and returns them.
Value giveChestItems(Player& player, const Value& row, int count)
{
    const Value items = Value::list();
    while (count-- > 0)
        if (const Value item = drawItem(player, row, "prop%d", items); item.isRecord())
            items.push(item);
    player.give(items);
    return items;
}

void openChest(Player& player, const Value& request, const Value& reply)
{
    constexpr int itemCount = 3;
    const Value encounter = requireEncounter(player, request["key"], digging::Chest);
    const Value row = player.tables("archaeologyChestEvent", eventRowOf(player, encounter)["eventClassID"]);
    if (player.clock.now() < encounter["time"].number() + row["openTime"].number() * 60)
        refuse();
    reply.set("props", giveChestItems(player, row, itemCount));
    encountersOf(player).remove(request["key"].toText());
    reply.set("KaoGu", digRecord(player));
}

void openOneOfThree(Player& player, const Value& request, const Value& reply)
{
    constexpr int itemCount = 2;
    const Value encounter = requireEncounter(player, request["key"], digging::ThreeChests);
    const Value row = player.tables("archaeologyChest3Event", eventRowOf(player, encounter)["eventClassID"]);
    const auto index = player.count(request["idx"], digging::chestCount) - 1;
    if (encounter["BuyCount"][index].integer() != 0)
        refuse();
    if (const double price = digging::chestPrice(row, encounter); price > 0)
        player.pay(Diamonds, price);
    encounter["BuyCount"].set(index, 1);
    reply.set("props", giveChestItems(player, row, itemCount));
    if (digging::openedChests(encounter) == digging::chestCount)
        encountersOf(player).remove(request["key"].toText());
    reply.set("KaoGu", digRecord(player));
}

void buyFromMerchant(Player& player, const Value& request, const Value& reply)
{
    const Value encounter = requireEncounter(player, request["key"], digging::Merchant);
    const Value row = player.tables("archaeologyMarketEvent", eventRowOf(player, encounter)["eventClassID"]);
    player.pay(Diamonds, row["field3"].number());
    player.give(row["field1"], row["num"].number());
    reply.set("props", Value::list({Value::record({{"id", row["field1"]}, {"count", row["num"]}})}));
    encountersOf(player).remove(request["key"].toText());
    removeEndedEncounters(player); // removes other merchants who offer the same hero
    reply.set("KaoGu", digRecord(player));
}

// --- fights with a boss; a defeated boss stays, and can be revived for diamonds ---

void beginBossFight(Player& player, const Value& request, const Value&)
{
    player.requireSystem(System::KAOGU);
    if (requireEncounter(player, request["key"], digging::Boss)["Die"].integer() == 1
        || player.amountOf(DungeonRuns) < 1)
        refuse();
    // Doesn't send the new number of dungeon runs, because the client subtracts one by itself.
    player.withoutPushes([&] { player.tryPay(DungeonRuns, 1); });
    beginFight(player, "encounter", Value::record(), request["key"].toText());
}

void endBossFight(Player& player, const Value& request, const Value& reply)
{
    endFight(player, "encounter", request["key"].toText());
    // This doesn't use requireEncounter(), because that would refuse an encounter that has expired during the fight.
    const Value encounter = encountersOf(player)[request["key"].toText()];
    if (!encounter.isRecord() || encounter["Die"].integer() == 1)
        refuse();
    const bool won = request["die"].integer() == 1;
    const Value row = player.tables("archaeologyBattleEvent", eventRowOf(player, encounter)["eventClassID"]);
    const Value props = Value::list();
    reply.set("key", request["key"]);
    reply.set("die", won ? 1 : 0);
    reply.set("remove", digging::encounterEnd(encounter, eventRowOf(player, encounter)) <= player.clock.now() ? 1 : 0);
    if (!won)
        return;
    encounter.set("Die", 1);
    for (int at = 1; at <= 5; ++at)
        if (const Value id = row[base::format("prop%d", at)];
            id.id() != 0 && player.random.integer(1, 100) <= row[base::format("weight%d", at)].integer()) {
            const auto minCount = row[base::format("minNum%d", at)].integer();
            const auto maxCount = row[base::format("maxNum%d", at)].integer();
            props.push(Value::record({{"id", id}, {"count", player.random.integer(minCount, maxCount)}}));
        }
    player.give(props);
    reply.set("props", props);
}

} // namespace

const Feature archaeology([] {
    onRoleSelected([](Player& player) {
        for (const Value& encounter : encountersOf(player).items())
            player.clock.correctFutureTime(encounter, "time");
    });
    onCommand(CLI_KAOGU_ENTER, dig);
    onCommand(CLI_KAOGU_BAOXIANG, openStepChest);
    onCommand(CLI_BUY_KAOGU_COUNT, buyDig);
    onCommand(CLI_QIYU_CHECK, [](Player& player, const Value&, const Value& reply) {
        removeEndedEncounters(player);
        player.regenerate();
        reply.set("KaoGu", digRecord(player));
    });
    onCommand(CLI_QIYU_ZHANDOU_START, beginBossFight);
    onCommand(CLI_QIYU_ZHANDOU, endBossFight);
    onCommand(CLI_QIYU_ZHANDOU_CHONGZHI, reviveBoss);
    onCommand(CLI_QIYU_BAOXIANG1, openChest);
    onCommand(CLI_QIYU_BAOXIANG2, openOneOfThree);
    onCommand(CLI_QIYU_BUY_ITEM, buyFromMerchant);
    resetDaily("DataBuff.KaoGu.BuyCount", 0);
    registerShop({.record = "WuQiShop", .pages = "archaeologyMarket", .goods = "archaeologyMarketGroup",
        .prices = "archaeologyMarketRefresh", .list = CLI_GET_KAOGU_LIST, .buy = CLI_KAOGU_BUY,
        .refresh = CLI_KAOGU_SHUAXIN, .currency = Fragments, .system = System::KAOGU});
});

} // namespace server
