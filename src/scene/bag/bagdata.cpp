/*
 * Sorts the player's items into the tabs of the bag and decides which action an item offers.
 * load() rebuilds the tabs completely; recipeFrom() and canCraft() tell it which fragments to move
 * to the front, and bagAction() also uses recipeFrom() for items that cannot be sold.
 */
#include "scene/bag/bagdata.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/cells.h"
#include "tools/formulatools.h"

#include <algorithm>

namespace {

enum ObjectType : std::int64_t {
    HiddenCard = 16, Special = 25, Shovel = 58, Fragment = 63, Gift = 64, Packet = 67, Rune = 71
};

} // namespace

bool BagData::isOpenableGift(std::int64_t itemId)
{
    const Value row = cfg("object", itemId);
    // For a gift, the quantity column holds the id of its row in libao, where the required level
    // is found.
    return row["type"].integer() == Gift && cfg("libao", row["quantity"])["level"].integer() <= gPLAYER.getRoleLevel();
}
bool BagData::hasOpenableGift()
{
    return anyOf(sProps.value(),
        [](const Value& prop) { return prop["count"].number() > 0 && isOpenableGift(prop["id"].id()); });
}

void BagData::load()
{
    struct SortedEntry {
        std::int64_t type;
        int pack;
        Entry entry;
    };
    std::vector<SortedEntry> items;
    for (const Value& prop : sProps.value().items()) {
        const Value row = cfg("object", prop["id"]);
        if (!row.isRecord()) {
            logWarning("cannot show item %s of the bag: the table object has no row for it", prop["id"].toText());
            continue;
        }
        // The clamp keeps the later index valid: a pack_type of 0 becomes 1 and lands in the first
        // tab.
        if (const std::int64_t type = row["type"].integer(); type != HiddenCard)
            items.push_back({type, static_cast<int>(std::clamp<std::int64_t>(row["pack_type"].integer(), 1, tabs - 1)),
                {prop["id"].id(), prop["count"].number()}});
    }
    // Sorting once by type and then id is enough, because the tabs are filled in this order.
    std::ranges::sort(items, {}, [](const SortedEntry& item) { return std::pair(item.type, item.entry.id); });
    for (auto& tab : tabs_)
        tab.clear();
    for (const SortedEntry& item : items) {
        tabs_[static_cast<std::size_t>(item.pack) - 1].push_back(item.entry);
        tabs_[all - 1].push_back(item.entry);
    }
    // Shows fragments first if the player has enough of them to craft a piece of equipment.
    std::vector<Entry>& equipmentTab = tabs_[equipment - 1];
    for (Entry& entry : equipmentTab) {
        // Other items get an empty recipe, which canCraft() rejects.
        const Value recipe = cfg("object", entry.id)["type"].integer() == Fragment ? recipeFrom(entry.id) : Value();
        entry.canCompose = canCraft(recipe, entry.count);
    }
    // Must be stable, so that craftable and other items each keep their order by type and id.
    std::ranges::stable_sort(equipmentTab, std::greater(), &Entry::canCompose);
}

BagAction bagAction(const Value& row)
{
    switch (row["type"].integer()) {
    case Fragment:
    case Rune: return BagAction::Compose;
    case Shovel:
    case Gift: return BagAction::Use;
    case Packet: return BagAction::RedPacket;
    case Special: return BagAction::None;
    default:
        // Selling comes first: an item with both a price and a recipe offers no composing.
        if (row["sell_price"].number() > 0)
            return BagAction::Sell;
        return recipeFrom(row["id"]).isRecord() ? BagAction::Compose : BagAction::None;
    }
}

// Returns the first recipe whose first material is this item, or an empty value, which callers
// detect with isRecord().
Value recipeFrom(const Value& itemId)
{
    for (const Value& recipe : cfg("composition").items())
        if (recipe["materialID1"].id() == itemId.id())
            return recipe;
    return {};
}

// Exact amounts suffice: 10 fragments meet a need of 10, provided the gold also covers the cost.
bool canCraft(const Value& recipe, double materialCount)
{
    return recipe.isRecord() && recipe["material_num1"].number() <= materialCount
        && recipe["cost"].number() <= gPLAYER.getGold();
}
