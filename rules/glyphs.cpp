/*
 * Works out glyph levels and prices from the tables, where the glyph's stage selects the column
 * and the level selects the row.
 */
#include "rules/glyphs.h"

#include "base/format.h"

#include <algorithm>

namespace glyphs {

bool isComplete(const Value& group)
{
    // The positions in the header count from 1 and the index from 0, so this checks indices 0 to
    // 7, including both masters.
    for (int place = 0; place < carvingMaster; ++place)
        if (!group[place].isRecord())
            return false;
    return true;
}

double nextLevelPrice(const Value& prices, std::int64_t level, const Value& stage)
{
    return prices[level][base::format("ConsumptionGold%d", stage.integer())].number();
}

double carvedExp(const Value& levels, int level, const Value& stage)
{
    return levels[level][base::format("exp%d", stage.integer())].number();
}

int carvedLevel(const Value& levels, double exp, const Value& stage)
{
    // Searches downwards for the highest level that `exp` pays for. Levels without a row are
    // skipped, and 0 remains if none fits.
    int level = maxCarved;
    while (level > 0 && (levels[level].missing() || carvedExp(levels, level, stage) > exp))
        --level;
    return level;
}

int masterLevel(const Value& group, int master, double glyphLevels)
{
    const char* field = master == strengthenMaster ? "Attributelevel" : "Carvedlevel";
    double lowest = group[0][field].number();
    for (int slot = 1; slot < slotCount; ++slot)
        lowest = std::min(lowest, group[slot][field].number());
    // With a lowest level of 27 and `glyphLevels` 10, the master has level 2. The check prevents a
    // division by zero.
    return glyphLevels > 0 ? static_cast<int>(lowest / glyphLevels) : 0;
}

} // namespace glyphs
