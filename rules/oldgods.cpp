#include "rules/oldgods.h"

#include <algorithm>

namespace oldgods {

using base::format;

Value starRow(const Tables& tables, const Value& god, std::int64_t star)
{
    return tables("godstarevery")[tables("godstar")[tables("godmain")[god]["starid"]][format("Star%dproperty", star)]];
}
Value runeRow(const Tables& tables, const Value& god, std::int64_t star, std::int64_t rune)
{
    return tables("godruneadd")[starRow(tables, god, star)[format("Rune%did", rune)]];
}
Value gemRow(const Tables& tables, const Value& god, int slot, std::int64_t level)
{
    return tables("godgem")[tables("godgembar")[tables("godmain")[god][format("gem%d", slot)]][format("level%dgemid", level)]];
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
    return god["Logday"].number() > 0 ? loginDays >= god["Logday"].number() : level >= god["level"].number();
}

std::vector<Price> gemsUsedUp(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value&)>& held)
{
    constexpr double forOne = 3;
    double need = gemRow(tables, god, slot, level + 1)["consumption2"].number();
    std::vector<Price> taken;
    for (auto from = level; from >= 1 && need > 0; --from) {
        const Value item = gemRow(tables, god, slot, from)["eachgemid"];
        const double here = std::min(need, held(item));
        if (here > 0)
            taken.push_back({item, here});
        need = (need - here) * forOne;
    }
    return need > 0 ? std::vector<Price>() : taken;
}

bool canMakeGem(const Tables& tables, const Value& god, int slot, std::int64_t level, const std::function<double(const Value&)>& held)
{
    const Value next = gemRow(tables, god, slot, level + 1);
    return held(next["type1"]) >= next["consumption1"].number() && !gemsUsedUp(tables, god, slot, level, held).empty();
}

} // namespace oldgods
