/*
 * Finds the rows of an old god's stars, runes and gems by following ids from table to table, and
 * works out from them what an upgrade uses up and whether it is possible. Nothing is stored
 * between calls.
 */
#include "rules/oldgods.h"

#include <algorithm>

namespace oldgods {

using base::format;

Value starRow(const Tables& tables, const Value& god, std::int64_t star)
{
    // The god's `starid` selects a row of `godstar`, whose column for the star, such as
    // Star3property, holds the key for `godstarevery`.
    return tables("godstarevery")[tables("godstar")[tables("godmain")[god]["starid"]][format("Star%dproperty", star)]];
}
Value runeRow(const Tables& tables, const Value& god, std::int64_t star, std::int64_t rune)
{
    return tables("godruneadd")[starRow(tables, god, star)[format("Rune%did", rune)]];
}
Value gemRow(const Tables& tables, const Value& god, int slot, std::int64_t level)
{
    const Value gemsByLevel = tables("godgembar")[tables("godmain")[god][format("gem%d", slot)]];
    return tables("godgem")[gemsByLevel[format("level%dgemid", level)]];
}

std::vector<Price> priceOf(const Value& row)
{
    std::vector<Price> prices;
    for (int at = 1; at <= 2; ++at)
        if (const Value item = row[format("type%d", at)]; item.id() != 0)
            prices.push_back({item, row[format("consumption%d", at)].number()});
    return prices;
}

bool canWakeGod(const Value& god, double level, double loginDays)
{
    // A positive `Logday` replaces the condition on the level, and is not an additional one.
    return god["Logday"].number() > 0 ? loginDays >= god["Logday"].number() : level >= god["level"].number();
}

std::vector<Price> gemsUsedUp(const Tables& tables, const Value& god, int slot, std::int64_t level,
    const std::function<double(const Value&)>& ownedCount)
{
    // Example with three gems per step, for a gem of level 4: with 2 gems of level 3, 1 is
    // missing, which takes 3 of level 2. With only 1 of those, 2 are missing, which take 6 of
    // level 1.
    double missing = gemRow(tables, god, slot, level + 1)["consumption2"].number();
    std::vector<Price> gems;
    for (auto gemLevel = level; gemLevel >= 1 && missing > 0; --gemLevel) {
        const Value gem = gemRow(tables, god, slot, gemLevel), item = gem["eachgemid"];
        const double used = std::min(missing, ownedCount(item));
        if (used > 0)
            gems.push_back({item, used});
        missing -= used;
        if (gemLevel > 1)
            missing *= gem["consumption2"].number(); // gems of the level below that make one of this level
    }
    return missing > 0 ? std::vector<Price>() : gems;
}

bool canMakeGem(const Tables& tables, const Value& god, int slot, std::int64_t level,
    const std::function<double(const Value&)>& ownedCount)
{
    // The list of gems is also empty if the next level's row asks for no gems, so the answer is
    // then false.
    const Value next = gemRow(tables, god, slot, level + 1);
    return ownedCount(next["type1"]) >= next["consumption1"].number()
        && !gemsUsedUp(tables, god, slot, level, ownedCount).empty();
}

} // namespace oldgods
