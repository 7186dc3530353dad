/*
 * Looks up experience, rewards and attribute sets in the configuration tables. The lookups by id
 * build on the converters: propsetid() hands its row to propset(), and the functions for attribute
 * sets hand theirs to attribultBlock(). The converters build new lists and records, so the tables
 * stay unchanged.
 */
#include "rules/rewards.h"

#include "rules/cells.h"
#include "rules/drops.h"
#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"

#include <map>

namespace {

// Returns the highest level that a role can reach. The table `roleLevel` also has rows for higher levels, which are for
// monsters.
std::int64_t maxRoleLevel() { return cfg("commondata", "MaxLevel")["value"].integer(1024); }

} // namespace

double getExpByLevel(std::int64_t level, bool hero)
{
    return level > maxRoleLevel() ? 0 : cfg("roleLevel", level)[hero ? "exp2" : "exp"].number();
}

std::int64_t getLeveByExp(double exp, bool hero)
{
    const Value levels = cfg("roleLevel");
    std::int64_t reached = 0;
    // Keeps the last level whose experience does not exceed `exp`. If levels 1 to 3 need 0, 100
    // and 300, then 250 gives level 2. The result stays 0 if no level qualifies.
    for (std::int64_t level = 1, last = maxRoleLevel(); level <= last && levels[level].isRecord(); ++level)
        if (levels[level][hero ? "exp2" : "exp"].number() <= exp)
            reached = levels[level]["id"].id();
    return reached;
}

// --- rewards ---

Value propset(const Value& pairs)
{
    const Value list = Value::list();
    for (const Value& pair : pairs.items())
        list.push(Value::record({{"id", cell(pair, 1)}, {"num", cell(pair, 2)}}));
    return list;
}

Value propsetid(const Value& id)
{
    const Value row = cfg("propsSet", id);
    return row.isRecord() ? propset(row["props"]) : Value();
}

Value mergedById(const Value& items, std::string_view amountField)
{
    const Value merged = Value::list();
    std::map<std::int64_t, Value> byId;
    // The first item with an id is cloned, and the clone is in both the map and the list. Later
    // amounts therefore reach the list, while the caller's items keep theirs: 2 and 3 of one id
    // become 5.
    for (const Value& item : items.items())
        if (Value& entry = byId[item["id"].id()]; entry.missing())
            merged.push(entry = item.clone());
        else
            entry.add(amountField, item[amountField].number());
    return merged;
}

Value getDropPropById(const Value& id, Random& random)
{
    const Value drops = rollDrops(cfg("droplist", id), cfg("baglist"), random);
    return drops.empty() ? Value() : drops;
}

// --- attributes ---

Value attribultBlock(const Value& row)
{
    const Value block = Value::record();
    for (const int attribute : gCon.AttriIdArray())
        if (const Value amount = row["attribute" + std::to_string(attribute)]; !amount.missing())
            block.set(std::to_string(attribute), amount);
    return block;
}

Value getEffectiveAttribultBySetItem(const Value& row)
{
    if (!row.isRecord())
        return {};
    const Value block = attribultBlock(row);
    // attribultBlock() skips only missing columns, so a stored 0 is still here.
    for (const Value& id : block.keysById())
        if (block[id].number() == 0)
            block.remove(id.view());
    return block;
}

Value getEffectiveAttribultBySetId(const Value& setId) { return getEffectiveAttribultBySetItem(cfg("attribultSet", setId)); }
Value getLifeAttribute(const Value& setId) { return attribultBlock(cfg("attribultSet", setId)); }
