// The rules of enchanted gear: the gear in the bag that a role can wear, the suits (sets of matching gear) that it
// wears, and the price of an upgrade.
#pragma once

#include "scene/rolegrow/growpage.h"

#include <algorithm>
#include <set>
#include <span>

namespace enchanting {

Value wornGear(const GrowRole& role); // the role's own list of item ids for the eight slots (0: empty), not a copy
// The gear in the bag that fits into the slot, the best first.
std::vector<Value> piecesFor(const GrowRole& role, int place);
// Returns whether the bag has better gear for the slot than the worn piece, or any gear if the slot is empty.
bool hasBetterPiece(const GrowRole& role, int slot);
bool isSlotOpen(int slot); // depends on the main role's level
int slotLevel(int slot);

// Returns the gear that the role would wear if the best gear in the bag were put into each slot that `mayChange`
// accepts.
Value bestPieces(const GrowRole& role, const std::function<bool(int slot)>& mayChange);

// --- suits ---
// Returns the kinds of gear that belong to suits of which the role wears all pieces.
std::set<std::int64_t> suitKinds(const GrowRole& role);
struct SuitEntry {
    std::vector<std::pair<std::int64_t, bool>> pieces; // kinds of pieces, and whether each is worn
    Value bonuses;                                     // [[attribute, amount], ...]
    bool complete = false;
};
// A group of suits that the page lists together. Equally complete groups are listed in the order of their ids.
struct SuitPackage {
    std::int64_t id = 0;
    std::string name;
    std::vector<SuitEntry> entries;
    int completeSuits = 0, wornPieces = 0;
};
std::vector<SuitPackage> suitPackages(const GrowRole& role); // in the order in which the page lists them
// The largest suit that a piece of gear belongs to. `worn` is the gear that a role wears: a list of item ids.
struct SuitProgress {
    std::string name;
    int wornPieces = 0, pieceCount = 0; // 0 pieces: the gear belongs to no suit
    std::string text() const;           // for example "(猎日之誓2/3)"
};
SuitProgress suitOf(const Value& item, const Value& worn);
inline std::int64_t basePieceId(std::int64_t kind) { return kind * 100 + 1; }

// --- upgrading a piece of gear ---
struct Material {
    Value id;
    double have = 0, need = 0;
    bool isEnough() const { return have >= need; }
};
struct Upgrade {
    Value next; // id of the item that the gear becomes, or a missing value at the highest level
    int level = 0, maxLevel = 0;
    bool hasPrice = false; // the tables have a price for the next level
    double gold = 0;
    std::vector<Material> materials;
    // The upgrade uses up another piece of gear, which must not be upgraded itself. If the bag has only an upgraded
    // one, this is its id. The player can dismantle it to get the plain piece.
    Value substitute;
    double substituteGold = 0;
    bool canPay() const { return std::ranges::all_of(materials, &Material::isEnough); }
};
Upgrade upgradeOf(const Value& item);

// Returns the item's attributes that are not 0 as [[id, amount], ...], in the order that `order` gives.
Value attributesOf(const Value& item, std::span<const int> order);

} // namespace enchanting
