/*
 * Works out from the role's worn gear, the bag and the config tables what can be worn, what is
 * better, which suits are complete and what an upgrade costs. wornGear is the common entry to the
 * role's eight slots, where 0 means empty; the suit functions reduce that list to a count per kind
 * and check each suit against it. bestPieces plans a whole set of gear on copies of the gear and
 * the bag, and upgradeOf gathers levels, price and materials for one piece. Slots count from 1,
 * positions in a list from 0.
 */
#include "scene/rolegrow/enchantrules.h"

#include "data/cfgloader.h"
#include "rules/cells.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "rules/itemid.h"
#include "rules/rewards.h"
#include "tools/formulatools.h"

#include <map>

namespace enchanting {

Value wornGear(const GrowRole& role)
{
    // A list is accepted only with an entry for each slot. Anything else is replaced by eight
    // zeros, which are also stored in role.data, so this getter can change the data of a const
    // role.
    if (const Value worn = role.data["FuMo"]; worn.isList() && worn.size() == slotCount)
        return worn;
    const Value none = Value::list();
    for (int slot = 0; slot < slotCount; ++slot)
        none.push(0);
    role.data.set("FuMo", none);
    return none;
}

int slotLevel(int slot) { return static_cast<int>(cell(cfg("commondata", "EnchantlocaLevel")["value"], slot).integer()); }
// The player's level decides, whichever role the page shows.
bool isSlotOpen(int slot) { return gPLAYER.getRoleLevel() >= slotLevel(slot); }

std::vector<Value> piecesFor(const GrowRole& role, int place)
{
    const Value roleRow = role.row();
    std::vector<Value> found;
    for (const Value& entry : sProps.value().items())
        if (canWear(roleRow, cfg("object", entry["id"]), place))
            found.push_back(entry);
    // Best piece first. If neither of two pieces is better, the lower id goes first, which keeps
    // the order the same from call to call.
    std::ranges::stable_sort(found, [](const Value& a, const Value& b) {
        const Value one = cfg("object", a["id"]), other = cfg("object", b["id"]);
        return isBetter(one, other) || (!isBetter(other, one) && a["id"].id() < b["id"].id());
    });
    return found;
}

bool hasBetterPiece(const GrowRole& role, int slot)
{
    const Value roleRow = role.row(), items = cfg("object"), worn = items[cell(wornGear(role), slot)];
    // If the worn item has no row, as in an empty slot, one wearable piece is enough.
    return anyOf(sProps.value(), [&](const Value& entry) {
        const Value piece = items[entry["id"]];
        return canWear(roleRow, piece, ENCHANT_POS_TYPE[slot - 1]) && (!worn.isRecord() || isBetter(piece, worn));
    });
}

Value bestPieces(const GrowRole& role, const std::function<bool(int slot)>& mayChange)
{
    // Slots are filled in turn on a clone of the worn list and a private count of the bag, so
    // neither the role nor the real bag changes while planning.
    const Value roleRow = role.row(), worn = wornGear(role).clone();
    std::vector<std::pair<std::int64_t, double>> bag;
    for (const Value& entry : sProps.value().items())
        bag.emplace_back(entry["id"].id(), entry["count"].number());
    // Adds to the count of an item, or appends the item if the bag didn't hold it, as happens with
    // a piece that was just taken off.
    const auto change = [&bag](std::int64_t item, double by) {
        if (const auto entry = std::ranges::find(bag, item, &std::pair<std::int64_t, double>::first); entry != bag.end())
            entry->second += by;
        else
            bag.emplace_back(item, by);
    };
    for (int slot = 1; slot <= slotCount; ++slot) {
        if (!mayChange(slot))
            continue;
        Value best;
        // A count of 0 rules out a piece already given to an earlier slot. Between equally good
        // pieces the first in the bag stays, because only a better one replaces it.
        for (const auto& [item, count] : bag)
            if (const Value row = count > 0 ? cfg("object", item) : Value();
                canWear(roleRow, row, ENCHANT_POS_TYPE[slot - 1]) && (!best.isRecord() || isBetter(row, best)))
                best = row;
        const Value now = cell(worn, slot), wornRow = cfg("object", now);
        // The worn piece is exchanged only for a better one; an equal one isn't worth a change.
        if (!best.isRecord() || (wornRow.isRecord() && !isBetter(best, wornRow)))
            continue;
        // If the bag holds one A and this slot wears C, the count of A falls to 0 and C joins the
        // bag with 1. A later slot can then take C if it fits there, but not A.
        change(best["id"].id(), -1);
        if (wornRow.isRecord())
            change(now.id(), 1);
        worn.set(slot - 1, best["id"]);
    }
    return worn;
}

// --- suits ---

namespace {

// Returns whether a hero can wear a suit. Takes their rows in the tables `rolelist` and `suit`.
bool isSuitForRole(const Value& role, const Value& suit)
{
    // The suit's first piece stands for all of them. Its kind with "01" appended gives an item id,
    // so kind 230 is looked up as item "23001".
    const Value wanted = cfg("object", suit["eq1"].toText() + "01")["Screening"];
    return !wanted.isNull() && role["Screening"].indexOf(wanted) >= 0;
}

std::map<std::int64_t, int> countKinds(const Value& worn)
{
    std::map<std::int64_t, int> counts;
    // Empty slots and ids without a row are left out. Two pieces of kind 12 and six empty slots
    // give {12: 2}.
    for (const Value& item : worn.items())
        if (const Value row = item.id() != 0 ? cfg("object", item) : Value(); row.isRecord())
            ++counts[row["equip_type"].id()];
    return counts;
}

std::vector<std::int64_t> pieceKindsOf(const Value& suit)
{
    std::vector<std::int64_t> kinds;
    // The first empty column ends the suit, so kinds never contain 0.
    for (int at = 1; at <= 5 && suit[format("eq%d", at)].id() != 0; ++at)
        kinds.push_back(suit[format("eq%d", at)].id());
    return kinds;
}

// Checks which pieces of a suit are worn. If the suit has two pieces of the same kind, both must be worn.
SuitEntry checkSuit(const std::vector<std::int64_t>& kinds, std::map<std::int64_t, int> worn)
{
    SuitEntry entry{{}, Value::list(), true};
    for (const std::int64_t kind : kinds) {
        // Each match uses up one worn piece in this function's own copy of the counts. For kinds
        // {7, 7} with a single 7 worn, the first is found (1 > 0) and the second isn't (0 > 0), so
        // the suit is incomplete.
        const bool isWorn = worn[kind]-- > 0;
        entry.pieces.emplace_back(kind, isWorn);
        entry.complete = entry.complete && isWorn;
    }
    return entry;
}

// `countsAsFull` raises only the package's totals, which decide its place in the list. The entry
// keeps its true state, so missing pieces still show as missing.
void addEntry(SuitPackage& package, SuitEntry entry, bool countsAsFull)
{
    package.completeSuits += entry.complete || countsAsFull;
    for (const auto& [kind, isWorn] : entry.pieces)
        package.wornPieces += isWorn || countsAsFull;
    package.entries.push_back(std::move(entry));
}

} // namespace

std::set<std::int64_t> suitKinds(const GrowRole& role)
{
    const std::map<std::int64_t, int> worn = countKinds(wornGear(role));
    std::set<std::int64_t> found;
    if (worn.empty())
        return found;
    // Merges the kinds of all complete suits that fit the role; a kind shared by two suits appears
    // once.
    for (const Value& suit : cfg("suit").items())
        if (const auto kinds = pieceKindsOf(suit); isSuitForRole(role.row(), suit) && checkSuit(kinds, worn).complete)
            found.insert(kinds.begin(), kinds.end());
    return found;
}

std::vector<SuitPackage> suitPackages(const GrowRole& role)
{
    const std::map<std::int64_t, int> worn = countKinds(wornGear(role));
    std::map<std::int64_t, SuitPackage> packages;
    // Going by id fixes the order of the suits within a package and makes the first suit with a
    // name provide the package name.
    for (const Value& key : cfg("suit").keysById()) {
        const Value suit = cfg("suit", key);
        if (!isSuitForRole(role.row(), suit))
            continue;
        SuitPackage& package = packages[suit["packageID"].id()];
        package.id = suit["packageID"].id();
        if (package.name.empty())
            package.name = suit["packagename"].text();
        SuitEntry entry = checkSuit(pieceKindsOf(suit), worn);
        // Unlike the columns for pieces, an empty bonus column is skipped and doesn't end the
        // list.
        for (int at = 1; at <= 5; ++at)
            if (const Value attribute = suit[format("attribultSetid%d", at)]; attribute.id() != 0)
                entry.bonuses.push(Value::list({attribute, suit[format("attribute%d", at)]}));
        addEntry(package, std::move(entry), false);
    }
    if (const Value exclusiveRow = cfg("Roleexclusive", role.roleId()); exclusiveRow.isRecord()) {
        // The suit that only this role can wear is listed as a package of its own. Its id is lower than all package ids
        // in the table `suit`, so that it is listed before other packages that are equally complete.
        constexpr int exclusive = 1000;
        SuitPackage& package = packages[exclusive];
        package.id = exclusive;
        package.name = exclusiveRow["packagename"].text();
        // Consists of a single piece, the first in the "porpid" list. The bonus columns below are
        // lists too, of which the first cell counts.
        SuitEntry entry = checkSuit({cell(exclusiveRow["porpid"], 1).id()}, worn);
        for (int at = 1; at <= 5; ++at)
            if (const Value attribute = cell(exclusiveRow[format("attribultSetid%d", at)], 1); attribute.id() != 0)
                entry.bonuses.push(Value::list({attribute, cell(exclusiveRow[format("attribute%d", at)], 1)}));
        addEntry(package, std::move(entry), true);
    }
    std::vector<SuitPackage> sorted;
    for (auto& [id, package] : packages)
        sorted.push_back(std::move(package));
    // Packages with more complete suits come first; worn pieces count only between packages
    // without any complete suit. The stable sort leaves ties in the map's order of ids, so a
    // package with one complete suit follows the exclusive one, which counts as 1, while a package
    // with two precedes it.
    std::ranges::stable_sort(sorted, [](const SuitPackage& a, const SuitPackage& b) {
        return a.completeSuits > 0 || b.completeSuits > 0 ? a.completeSuits > b.completeSuits
                                                          : a.wornPieces > b.wornPieces;
    });
    return sorted;
}

std::string SuitProgress::text() const { return format("(%s%d/%d)", name, wornPieces, pieceCount); }

// If the gear belongs to several suits of the same size, returns the one of which the most pieces are worn.
SuitProgress suitOf(const Value& item, const Value& worn)
{
    const auto kind = cfg("object", item)["equip_type"].id();
    const std::map<std::int64_t, int> wornKinds = countKinds(worn);
    SuitProgress best;
    for (const Value& suit : cfg("suit").items()) {
        const std::vector<std::int64_t> kinds = pieceKindsOf(suit);
        if (std::ranges::find(kinds, kind) == kinds.end())
            continue;
        const SuitEntry entry = checkSuit(kinds, wornKinds);
        SuitProgress progress{suit["packagename"].text(), 0, static_cast<int>(kinds.size())};
        for (const auto& [piece, isWorn] : entry.pieces)
            progress.wornPieces += isWorn;
        // Pairs compare by size first and worn pieces second: a suit of three with none worn beats
        // a suit of two with both worn. On a full tie the earlier suit stays.
        if (std::pair(progress.pieceCount, progress.wornPieces) > std::pair(best.pieceCount, best.wornPieces))
            best = std::move(progress);
    }
    return best;
}

// --- raising a piece ---

Upgrade upgradeOf(const Value& item)
{
    const Value row = cfg("object", item);
    Upgrade upgrade;
    upgrade.level = static_cast<int>(row["Enchantlevel"].integer());
    if (row["EnchantOutputId"].id() != 0)
        upgrade.next = row["EnchantOutputId"];
    Value top = row;
    // Follows the chain of next items to its end to find the highest level: a piece of level 3
    // that leads to 4 and then 5 gets maxLevel 5. The limit of 100 steps ends the loop even if the
    // table leads in a circle.
    for (int step = 0; step < 100; ++step) {
        const Value next = cfg("object", top["EnchantOutputId"]);
        if (!next.isRecord())
            break;
        top = next;
    }
    upgrade.maxLevel = static_cast<int>(top["Enchantlevel"].integer());
    const Value price = upgrade.next.missing() ? Value() : cfg("EnchantMaterial", row["EnchantMaterialId"]);
    // At the top level, or without a row for the price, only the levels are filled in.
    if (!price.isRecord())
        return upgrade;
    upgrade.hasPrice = true;
    upgrade.gold = price["Gold"].number();
    if (const Value plain = price["EnchantMaterial1"]; plain.id() != 0) {
        Material material{plain, getHavePropNum(plain), 1};
        // Substitutes are tried only while the player has none of the plain material. The first
        // one owned makes material.have positive, which stops the search: with 0 of B and 2 of C,
        // C is used and shown as 2/1. Its quality picks the cell with the gold for dismantling it.
        for (const Value& other : price["EnchantMaterial1Standby"].items())
            if (const double have = material.have == 0 ? getHavePropNum(other) : 0; have > 0) {
                material = {other, have, 1};
                upgrade.substitute = other;
                const auto quality = static_cast<int>(cfg("object", other)["quality"].integer());
                upgrade.substituteGold = cell(cfg("commondata", "RebirthGold")["value"], quality).number();
            }
        upgrade.materials.push_back(material);
    }
    for (int at = 2; at <= 4; ++at) {
        const Value need = price[format("EnchantMaterial%d", at)];
        // These columns hold an id and an amount. The first one without both ends the list, so
        // upgrade.materials has no gaps and at most four entries.
        if (need.size() < 2)
            break;
        // The amount of this item is kept in the role data and not counted with the other items.
        const double have = need[0].id() == ItemId::Relics ? gROLEDATA["DataBuff"]["ShengWuSuiPian"].number()
                                                           : getHavePropNum(need[0]);
        upgrade.materials.push_back({need[0], have, need[1].number()});
    }
    return upgrade;
}

Value attributesOf(const Value& item, std::span<const int> order)
{
    const Value amounts = getEffectiveAttribultBySetId(cfg("object", item)["addAttri"]), found = Value::list();
    // `order` both sorts and filters: attributes missing from it are dropped, and those the item
    // lacks are skipped. The result is a list of pairs of attribute and amount.
    for (const int attribute : order)
        if (amounts.has(std::to_string(attribute)))
            found.push(Value::list({attribute, amounts[attribute]}));
    return found;
}

} // namespace enchanting
