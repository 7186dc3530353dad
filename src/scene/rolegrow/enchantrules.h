// Which of the bag's pieces a role could wear, which suits he wears, and what raising a piece takes.
#pragma once

#include "scene/rolegrow/growpage.h"

#include <algorithm>
#include <set>
#include <span>

namespace enchanting {

Value wornBy(const GrowRole& role); // eight items, 0 for an empty place; the live list
std::vector<Value> piecesFor(const GrowRole& role, int place); // entries of the bag, the best first
bool hasBetter(const GrowRole& role, int slot); // than what is worn there, for an open one also when nothing is
bool slotOpen(int slot); // by the main role's level
int slotLevel(int slot);

// What he would wear with the best of the bag in all slots that may change.
Value bestPieces(const GrowRole& role, const std::function<bool(int slot)>& mayChange);

// --- suits ---
std::set<std::int64_t> suitKinds(const GrowRole& role); // kinds of pieces that complete one
struct SuitEntry {
    std::vector<std::pair<std::int64_t, bool>> pieces; // kinds, and whether they are worn
    Value bonuses;                                     // [[attribute, amount], ...]
    bool complete = false;
};
struct SuitPackage {
    std::int64_t id = 0; // the lower one wins ties: a hero's own
    std::string name;
    std::vector<SuitEntry> entries;
    int full = 0, present = 0;
};
std::vector<SuitPackage> suitPackages(const GrowRole& role); // as they are listed
Value largestSuitWith(const Value& kind);                    // a row of `suit`; missing for none
int suitSize(const Value& suit);
inline std::int64_t basePiece(std::int64_t kind) { return kind * 100 + 1; }

// --- raising ---
struct Material {
    Value id;
    double have = 0, need = 0;
    bool enough() const { return have >= need; }
};
struct Raising {
    Value next;               // the item of the next level; missing at the last
    int level = 0, top = 0;
    bool priced = false;      // the table tells what it takes
    double gold = 0;
    std::vector<Material> materials;
    Value substitute;         // a better piece that is taken apart first, since the plain one is missing
    double substituteGold = 0;
    bool canPay() const { return std::ranges::all_of(materials, &Material::enough); }
};
Raising raisingOf(const Value& item);

// Attributes that are not 0, [[id, amount], ...] in this order.
Value attributesOf(const Value& item, std::span<const int> order);

} // namespace enchanting
