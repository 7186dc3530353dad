/*
 * Turns calculated rows into the JSON text of tables and holds the helpers that such calculations
 * share. The list pairs each table name with the function that builds its rows; tableText runs
 * that function, merges in hand-written rows if the entry asks for it, and formats the result.
 * Curve computes its slopes once in the constructor, and at() only reads them.
 */
#include "cfg/curves/calculatedtables.h"

#include "base/file.h"
#include "base/json.h"
#include "cfg/check/rules.h"

#include <algorithm>
#include <cmath>

namespace tables {

const std::vector<CalculatedTable>& calculatedTables()
{
    // Without `true`, a table's text contains only the rows that its function returns, so rows
    // written by hand would be lost.
    static const std::vector<CalculatedTable> all = {
        {"roleLevel", roleLevel},
        {"dailyformula", dailyFormula},
        {"ratetransform", rateTransform},
        {"skilldesccolor", skillDescColor},
        {"talentdescolor", talentDesColor},
        {"autoactivitytype1", spendingGoals},
        {"autoactivitytype2", rechargeGoals},
        {"autoactivitytype3", singleRechargeGoals},
        {"autoactivityoverall", loopActivities},
        {"gildesignet", guildEmblems},
        {"dailydps", raidDamageRewards},
        {"roleattribute", heroProfiles},
        {"newstagegrow", stageGrowth},
        {"extraattribute", stageBonuses},
        {"newstargrow", starGrowth},
        {"newstargrowset", starSteps},
        {"suitEquip", equipmentSets},
        {"attribultSet", attributeSets},
        {"hLife", creatureCards},
        {"object", gearItems, true},
        {"EnchantMaterial", enchantPrices},
        {"composition", recipes},
        {"godstar", godStars},
        {"godstarevery", godStarSteps},
        {"godruneadd", godRunes},
        {"godgembar", godGemSlots},
        {"godgem", godGems},
        {"monsterattribute", monsterAttributes},
        {"inherit", inheritance, true},
        {"mission", missions},
        {"chapterMap", dungeonMaps},
        {"enemyWave", enemyWaves},
        {"droplist", stageDrops, true},
        {"baglist", dropBundles, true},
        {"path", stageSources, true},
        {"Chest", victoryRewards},
        {"propsSet", rewardSets, true},
        {"dailytask", expeditions},
        {"enemyset", expeditionEnemies},
    };
    return all;
}

std::string tableText(const CalculatedTable& table, const base::Value& currentRows)
{
    const auto rows = table.rows();
    if (!table.hasManualRows)
        return tableText(rows);
    // A calculated row wins over a current one with the same key. A row that the function no
    // longer returns stays, because it looks like a hand-written one.
    for (const auto& row : currentRows.fields())
        if (!rows.has(row.key.view()))
            rows.set(row.key, row.value);
    const auto sorted = base::Value::record();
    for (const auto& key : rows.keysById())
        sorted.set(key, rows[key]);
    return tableText(sorted);
}

void addRow(const base::Value& rows, std::int64_t id, const base::Value& columns, std::string_view key)
{
    const auto row = base::Value::record();
    // The id is written even if it is 0, unlike the other columns.
    row.set(key, id);
    for (const auto& column : columns.fields())
        if (!isNone(column.value))
            row.set(column.key, column.value);
    rows.set(std::to_string(id), row);
}

base::Value readTableFile(const std::string& name)
{
    // A missing file counts as an empty table. The path is relative to the working directory.
    return base::readJson(base::readFile("cfg/" + name + ".json").value_or("{}")).value;
}

double rounded(double number)
{
    // For example, 1234 has the step 100 and becomes 1200.
    const double step = number < 20 ? 1 : std::pow(10, std::floor(std::log10(number)) - 1);
    return std::round(number / step) * step;
}

base::Value attributeSets()
{
    const auto sets = base::Value::record();
    addGrowthAttributes(sets);
    addGearAttributes(sets);
    addGodAttributes(sets);
    addCreatureAttributes(sets);
    return sets;
}

std::string tableText(const base::Value& rows)
{
    std::string text = "{";
    for (const auto& row : rows.fields())
        text += (text.size() > 1 ? ",\n" : "\n") + base::writeJson(row.key) + ": " + base::writeJson(row.value);
    return text + "\n}\n";
}

// Needs at least two points with strictly rising x, because steepness divides by their distance.
// `points_` must stay declared before `slopes_`, which takes its size from it.
Curve::Curve(std::vector<Point> points) : points_(std::move(points)), slopes_(points_.size())
{
    const auto steepness = [this](std::size_t i) {
        return (points_[i + 1].y - points_[i].y) / (points_[i + 1].x - points_[i].x);
    };
    const std::size_t last = points_.size() - 1;
    slopes_[0] = steepness(0);
    slopes_[last] = steepness(last - 1);
    for (std::size_t i = 1; i < last; ++i) {
        const double before = steepness(i - 1), after = steepness(i);
        // The harmonic mean stays near the flatter side, so the curve doesn't overshoot: 1 and 3
        // give 1.5. At a peak or valley, the slope is 0.
        slopes_[i] = before * after > 0 ? 2 * before * after / (before + after) : 0;
    }
}

double Curve::at(double x) const
{
    std::size_t i = 0;
    while (i + 2 < points_.size() && x > points_[i + 1].x)
        ++i;
    const Point &a = points_[i], &b = points_[i + 1];
    // Clamping returns the first or last y for an x outside the points.
    const double width = b.x - a.x, t = std::clamp((x - a.x) / width, 0.0, 1.0), u = 1 - t;
    // Cubic Hermite interpolation; `width` scales the slopes to t.
    return a.y * (1 + 2 * t) * u * u + b.y * t * t * (3 - 2 * t)
        + width * t * u * (slopes_[i] * u - slopes_[i + 1] * t);
}

} // namespace tables
