/*
 * Answers what the player owns, can craft and can claim. Amounts come from the bag first, then
 * from the currencies in the role's data. Crafting is worked out in `CraftingSimulation`, which
 * keeps its own copy of the remaining material: `GetPropState` and `craftingCost` run it on trial
 * and leave the bag alone. The gift functions share the record `QiDay`, which `sevenDays` creates
 * and fills when needed.
 */
#include "tools/formulatools.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "refresh/refreshnode.h"
#include "rules/gameconfigdata.h"
#include "rules/currencies.h"
#include "rules/shoprefresh.h"
#include "rules/timeutil.h"
#include "timeupdate/timeupdate.h"
#include "tools/dates.h"
#include "tools/records.h"

#include <cmath>
#include <map>

double getHavePropNum(const Value& id)
{
    if (id.isNull())
        return 0;
    const double owned = sProps.getItemByMember("id", id.id())["count"].number();
    // A count of 0 also leads to the currency lookup, which returns 0 in turn for ordinary items.
    return owned != 0 ? owned : getTheSumById(id);
}

double getTheSumById(const Value& id)
{
    // The role's own currencies are tried before the goblin's, which need a search through a
    // table.
    if (const CurrencyField* currency = currencyFieldOf(id.id()))
        return gROLEDATA.isRecord() ? currencyRecord(gROLEDATA, *currency)[currency->field].number() : 0;
    const std::string currency = getGoblinCurrencyid(id);
    return currency.empty() ? 0 : getGoblinCurrencyByType(currency);
}

std::string getGoblinCurrencyid(const Value& propId)
{
    // Searches row by row and returns the key of the first match. An empty text means that the
    // item is no goblin currency.
    for (const auto& [key, row] : cfg("goblin_currency").fields())
        if (row["prop_id"].id() == propId.id())
            return key.toText();
    return "";
}

std::size_t getBagSum() { return sProps.getItemsNum(); }

bool hasFreeRefresh(std::string_view shop)
{
    const Value record = gROLEDATA["DataBuff"][shop];
    if (!record.isRecord())
        return false;
    const auto refreshes
        = shoprefresh::freeRefreshes(record, rule("storeFreeRefreshAddTime") * 60, gTime.getServerTime());
    return refreshes.used < gPLAYER.getVipValue()["storeFreeRefresh"].number();
}

namespace {

constexpr int maxRecipeDepth = 20; // a limit, in case a wrong table has recipes that need each other

// Returns the first recipe for an item.
Value recipeOf(const Value& id)
{
    static Value table;
    static std::map<std::int64_t, Value> recipes;
    // The index is rebuilt when `cfg` returns another table object, so recipes of a replaced table
    // don't stay in use. `emplace` ignores later rows with the same `propid`, which is why the
    // first recipe wins.
    if (const Value current = cfg("composition"); !current.isSameObject(table)) {
        table = current;
        recipes.clear();
        for (const Value& row : table.items())
            recipes.emplace(row["propid"].id(), row);
    }
    const auto found = recipes.find(id.id());
    return found == recipes.end() ? Value() : found->second;
}

// Calls the function for up to four materials and stops at the first one that it refuses. An id of
// 0 ends the list, so materials after a gap are ignored. A number below 1 counts as 1.
template <class F> bool eachMaterial(const Value& recipe, const F& function)
{
    for (int at = 1; at <= 4 && recipe[format("materialID%d", at)].id() != 0; ++at)
        if (!function(recipe[format("materialID%d", at)], std::max(1.0, recipe[format("material_num%d", at)].number())))
            return false;
    return true;
}

double countInBag(const Value& id) { return sProps.getItemByMember("id", id.id())["count"].number(); }

// Calculates what can be crafted from the material in the bag, without changing the bag. Material that was used for one
// item is no longer available for the next one.
class CraftingSimulation {
public:
    // Changes `gold` and `left_` even if it fails halfway, so a simulation must be thrown away
    // after a failure. Calls itself through `take` for materials that have to be crafted first;
    // `depth` ends recipes that go in a circle.
    bool make(const Value& id, double count, int depth = 0)
    {
        const Value recipe = recipeOf(id);
        gold += recipe["cost"].number() * count;
        const auto takeMaterial = [&](const Value& material, double need) {
            return take(material, need * count, depth + 1);
        };
        return recipe.isRecord() && depth < maxRecipeDepth && eachMaterial(recipe, takeMaterial);
    }
    double gold = 0; // the gold that all items crafted so far have cost

private:
    bool take(const Value& id, double count, int depth)
    {
        // The bag's count is stored at the first use of an item. Later uses find what earlier ones
        // have left over.
        double& remaining = left_.try_emplace(id.id(), countInBag(id)).first->second;
        const double taken = std::min(remaining, count);
        remaining -= taken;
        // Crafts only what is lacking: if 5 are needed and 3 remain, it takes the 3 and makes 2.
        return taken >= count || make(id, count - taken, depth);
    }
    std::map<std::int64_t, double> left_;
};

// Finds the greatest number that can be crafted, by doubling and then halving the gap. If 5 are
// possible, 2 and 4 succeed and 8 fails; then 6 fails, 5 succeeds, and 5 is returned. Each try
// starts with a new simulation and thus with the full bag.
double craftable(const Value& id)
{
    const auto possible = [&id](double count) { return CraftingSimulation().make(id, count); };
    if (!possible(1))
        return 0;
    double low = 1, high = 2;
    for (; high < 1e7 && possible(high); high *= 2)
        low = high;
    // `low` is known to be possible. `high` has failed, unless the doubling ended at the limit of
    // 1e7; the result then stays below 16777216.
    while (high - low > 1) {
        const double middle = std::floor((low + high) / 2);
        (possible(middle) ? low : high) = middle;
    }
    return low;
}

Value sevenDays()
{
    // Writes to the role's data even when a caller only wants to read, so that the fields can be
    // used as numbers afterwards.
    const Value record = gROLEDATA.ensureRecord("DataBuff").ensureRecord("QiDay");
    for (const char* name : {"awardIndex", "lastGetTime", "reaward"})
        if (record[name].isNull())
            record.set(name, 0);
    return record;
}

} // namespace

PropState GetPropState(const Value& id)
{
    const Value item = cfg("object", id);
    if (item.missing())
        logError("the table object has no item %s", id.toText());
    const bool hasRecipe = item["composition"].id() != 0;
    if (hasRecipe && recipeOf(id).missing())
        logError("the table composition has no recipe for item %s", id.toText());
    // `craftable` is asked only if the item's own row names a composition, even if the recipe
    // table has a row for it.
    const double owned = countInBag(id), craftableCount = hasRecipe ? craftable(id) : 0;
    // `count` includes what could be crafted: 2 in the bag and 3 craftable give 5. `cost` is for a
    // single one, not for all 3.
    PropState result{.count = owned + craftableCount, .cost = craftableCount > 0 ? craftingCost({id}) : 0};
    result.state = owned > 0 ? (craftableCount > 0 ? PropState::HeldAndCraftable : PropState::Held)
        : craftableCount > 0 ? PropState::Craftable
                             : PropState::None;
    return result;
}

double craftingCost(const std::vector<Value>& items)
{
    CraftingSimulation simulation;
    // Works on a copy and keeps it only on success, so a failed item neither uses up material nor
    // adds gold.
    for (const Value& item : items)
        if (CraftingSimulation next = simulation; next.make(item, 1))
            simulation = next;
    return simulation.gold;
}

// `lastGetTime` is the time of the last claim, in seconds.
bool isCanGetSevenDayReward()
{
    const Value record = sevenDays();
    const double last = record["lastGetTime"].number();
    // Before the first claim there is no day to compare with.
    if (last == 0 && record["awardIndex"].integer() == 0)
        return true;
    // After that, the next gift needs a new day, and none is left once `awardIndex` has reached 7.
    return record["awardIndex"].integer() < 7 && !TimeUtil::isSameDay(last, gTime.getServerTime());
}
bool isReawardSevenDayReward() { return sevenDays()["reaward"].integer() > sevenDays()["awardIndex"].integer(); }
bool isReawardByid(int index) { return index < sevenDays()["reaward"].integer(); }

void addNewRoleData(const Value& uid, const Value& roleId)
{
    // The quality is that of the item in `stone_id`, not the `qualityLv` of the hero's own row.
    const Value quality = cfg("object", cfg("rolelist", roleId)["stone_id"])["quality"];
    sMercenaryData.insertItemForKey(uid,
        Value::record({{"uid", uid}, {"id", roleId}, {"Exp", 0}, {"IsNew", 1}, {"Lev", 1}, {"Stage", 1}, {"Star", 1},
            {"QualityLv", quality}}));
    gFun.refreshNodes->refresh(MOD_MERCENARY_LIST);
    gFun.refreshNodes->refresh(MOD_TUJIAN);
}

double getPvezhanli() { return gPLAYER.getPveZhandouli(); }
double getPvpZhanli() { return gPLAYER.getPVPForceValue(); }
Value getRoleInfoById(const Value&) { return OBJ_INFO(); }
double dateStringToTime(std::string_view text) { return GetTimeByDate(text); }
