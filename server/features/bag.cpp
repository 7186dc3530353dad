#include "server/commands.h"

#include "rules/commands.h"

#include <algorithm>
#include <vector>

// Items in the bag: players sell them, turn them into dust, combine them and use them.

namespace server {

namespace {

enum ItemType : std::int64_t { HeroCard = 16, HeroShard = 30 };

Value entryOf(Player& player, const Value& uid)
{
    const Value entry = player.role()["PropData"][uid.toText()];
    return entry.isRecord() ? entry : (refuse(), Value());
}

// Exchanges items for a currency. `valueOf` returns the price of one item, or 0 if the item can't be exchanged. The
// reply's field `field` has the player's new amount of the currency.
void exchangeForCurrency(Player& player, const Value& request, const Value& reply, Currency currency, const char* field,
    double (*valueOf)(const Value& row))
{
    const Value entry = entryOf(player, request["uid"]), uid = entry["uid"], item = entry["id"];
    const auto count = player.count(request["count"], entry["count"].integer());
    const double value = valueOf(player.row("object", item));
    if (value <= 0)
        refuse();
    player.pay(item, static_cast<double>(count));
    player.give(currency, value * static_cast<double>(count));
    reply.set("uid", uid);
    reply.set(field, player.amountOf(currency));
}

double sellPrice(const Value& row) { return row["sell_price"].number(); }

double dustValue(const Value& row)
{
    constexpr double cardValues[] = {10, 20, 40}; // for hero cards of rarity 1, 2 and 3
    if (row["type"].integer() == HeroShard)
        return row["quantity"].number();
    return row["type"].integer() == HeroCard ? cardValues[std::clamp<std::int64_t>(row["rarity"].integer(), 1, 3) - 1]
                                             : 0;
}

// Returns what the player gets for opening a package (an item in the bag): all items in it, or random ones if its field
// `random` is not 0.
Value contents(Player& player, const Value& package)
{
    const Value items = Value::list();
    std::vector<std::int64_t> weights;
    for (int at = 1; at <= 8; ++at)
        if (const Value item = package[base::format("item%d", at)]; item.id() != 0) {
            items.push(Value::record({{"id", item}, {"count", package[base::format("item%dnum", at)].number(1)}}));
            weights.push_back(package[base::format("weight%d", at)].integer(1));
        }
    if (package["random"].integer() == 0 || items.empty())
        return items;
    const Value drawnItems = Value::list();
    for (auto times = std::max<std::int64_t>(1, package["randomtimes"].integer()); times > 0; --times) {
        std::int64_t total = 0;
        for (const std::int64_t weight : weights)
            total += weight;
        std::int64_t left = player.random.integer(1, std::max<std::int64_t>(1, total));
        std::size_t at = 0;
        while (at + 1 < weights.size() && (left -= weights[at]) > 0)
            ++at;
        drawnItems.push(items[at].clone());
    }
    return drawnItems;
}

// Makes `count` pieces of an item by its recipe in `composition`. Missing materials are made first if they have a
// recipe.
void craft(Player& player, const Value& item, double count = 1, int depth = 0)
{
    constexpr int maxDepth = 20; // ends the recursion if recipes need each other because of a mistake in the table
    const Value recipes = player.tables("composition");
    for (const Value& recipe : recipes.items()) {
        if (recipe["propid"].id() != item.id() || depth > maxDepth)
            continue;
        for (int at = 1; recipe[base::format("materialID%d", at)].id() != 0; ++at) {
            const Value material = recipe[base::format("materialID%d", at)];
            const double needed = recipe[base::format("material_num%d", at)].number(1) * count;
            if (const double missing = needed - player.amountOf(material); missing > 0)
                craft(player, material, missing, depth + 1);
            player.pay(material, needed);
        }
        player.pay(Gold, recipe["cost"].number() * count);
        return player.give(item, count);
    }
    refuse();
}

void compose(Player& player, const Value& request, const Value& reply)
{
    craft(player, request["id"]);
    reply.set("id", request["id"].id());
}

void use(Player& player, const Value& request, const Value& reply)
{
    constexpr int shovelType = 58, potionType = 11;
    const Value entry = entryOf(player, request["uid"]), uid = entry["uid"], item = entry["id"];
    const Value row = player.row("object", item);
    if (row["type"].integer() == potionType) { // a hero drinks `count` potions
        const auto count = player.count(request["count"], entry["count"].integer());
        const Value hero = player.hero(request["mercenaryUID"]);
        if (hero.isSameObject(player.role()) || hero["Lev"].integer() > player.level())
            refuse();
        player.pay(item, static_cast<double>(count));
        player.addHeroExp(request["mercenaryUID"].view(), row["quantity"].number() * static_cast<double>(count));
        reply.set("uid", uid);
        return;
    }
    if (row["type"].integer() == shovelType) {
        player.pay(item, 1);
        player.addDigs(row["quantity"].number());
        reply.set("uid", uid);
        return;
    }
    const Value package = player.row("libao", row["quantity"]);
    if (player.level() < package["level"].integer())
        refuse();
    player.pay(item, 1);
    const Value items = contents(player, package);
    player.give(items);
    reply.set("uid", uid);
    reply.set("props", items);
}

} // namespace

const Feature bag([] {
    onCommand(CLI_SALE_PROPS, [](Player& player, const Value& request, const Value& reply) {
        exchangeForCurrency(player, request, reply, Gold, "Gold", sellPrice);
    });
    onCommand(CLI_RESOLVE_SINGLE_CALL_STONE, [](Player& player, const Value& request, const Value& reply) {
        exchangeForCurrency(player, request, reply, Dust, "FenChen", dustValue);
    });
    onCommand(CLI_USE_ITEM, use);
    onCommand(CLI_COMPOSITION_ITEM, compose);
});

} // namespace server
