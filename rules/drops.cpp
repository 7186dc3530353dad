/*
 * Rolls a row of the drop list. Depending on its type, each slot is tried on its own, or all slots
 * compete for a single draw by weight. The items of a chosen bag are appended to the result.
 */
#include "rules/drops.h"

#include "base/format.h"

#include <algorithm>

using base::format;
using base::Value;

namespace {

void addBag(const Value& drops, const Value& bag)
{
    // Ends at the first missing column, while a cell with id or count 0 is only skipped.
    for (int at = 1; bag.has(format("obj%d", at)); ++at) {
        const Value item = bag[format("obj%d", at)], count = bag[format("num%d", at)];
        if (item.id() != 0 && count.number() != 0)
            drops.push(Value::record({{"id", item}, {"count", count}}));
    }
}

} // namespace

Value rollDrops(const Value& row, const Value& bags, base::Random& random)
{
    enum { EachByChance = 1, OneOfAll = 2 };
    const Value drops = Value::list();
    const auto weight = [&row](int slot) { return row[format("value%d", slot)].integer(); };
    int slots = 0;
    std::int64_t sum = 0;
    while (row.has(format("bag%d", slots + 1)))
        sum += std::max<std::int64_t>(0, weight(++slots));
    if (row["type"].integer() == EachByChance) {
        for (int slot = 1; slot <= slots; ++slot)
            if (random.integer(1, 100) < weight(slot))
                addBag(drops, bags[row[format("bag%d", slot)].toText()]);
    } else if (row["type"].integer() == OneOfAll && sum > 0) {
        auto drawn = random.integer(1, sum);
        int slot = 1;
        // With the weights 20, 30 and 50, a draw of 45 leaves 25 after slot 1 and -5 after slot 2,
        // so slot 2 wins.
        while (slot < slots && (drawn -= std::max<std::int64_t>(0, weight(slot))) > 0)
            ++slot;
        addBag(drops, bags[row[format("bag%d", slot)].toText()]);
    }
    return drops;
}
