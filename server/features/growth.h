// Prices for improving heroes. Rebirth, which resets a hero, uses them, too, because the player gets back what the hero
// has cost. In all these functions, `hero` is the record of a hero or of the main role.
#pragma once

#include "server/commands.h"

#include <array>

namespace server {

// The id of the row in `rolelist` is in the field `RoleType` of the main role, but in the field `id` of a hero.
inline Value roleRowOf(Player& player, const Value& hero)
{
    return player.row("rolelist", hero.has("RoleType") ? hero["RoleType"] : hero["id"]);
}

// Returns the materials that are needed to raise a piece of enchanted gear to its next level, [[id, count], ...]. Gold
// is not included.
inline Value raisingPrice(Player& player, const Value& piece)
{
    const Value row = player.row("EnchantMaterial", piece["EnchantMaterialId"]), items = Value::list();
    if (row["EnchantMaterial1"].id() != 0)
        items.push(Value::list({row["EnchantMaterial1"], 1}));
    for (const char* column : {"EnchantMaterial2", "EnchantMaterial3", "EnchantMaterial4"})
        if (row[column].size() >= 2)
            items.push(row[column]);
    return items;
}

// --- glyphs (glyphs.cpp) ---

// Returns new glyphs for a hero, in the form of the field `glyphsGroup`.
Value newGlyphs(Player& player, const Value& hero);
// Returns the materials that were spent on a glyph since it reached its current stage, [{id, count}, ...]. The player
// got back all earlier costs at that time.
Value glyphCost(Player& player, const Value& glyph);
Value glyphRow(Player& player, const Value& glyph, std::int64_t stage); // a missing value if there is no such stage

// --- grades: a quality (a colour) and a stage within it: white1, green1, green2 ... golden5 ---

struct Grade {
    int quality, stage;
    friend bool operator==(const Grade&, const Grade&) = default;
};
constexpr std::array<const char*, 5> qualityNames{"white", "green", "blue", "purple", "golden"};

inline std::string gradeName(Grade grade)
{
    return std::string(qualityNames[static_cast<std::size_t>(grade.quality) - 1]) + std::to_string(grade.stage);
}
inline Grade nextGrade(Grade grade)
{
    return grade.stage < grade.quality ? Grade{grade.quality, grade.stage + 1} : Grade{grade.quality + 1, 1};
}
inline Grade gradeOf(const Value& hero)
{
    return {static_cast<int>(hero["QualityLv"].integer(1)), static_cast<int>(hero["Stage"].integer(1))};
}

// Returns the row with the prices for raising this hero from each grade to the next. The columns for grade green1 are
// propSet_green1 and resourceNum_green1.
inline Value gradeRow(Player& player, const Value& hero)
{
    const Value attributes = player.row("roleattribute", roleRowOf(player, hero)["attribute"]);
    return player.row("newstagegrow", attributes[base::format("newStageGrowId%d", hero["Rarity"].integer(1))]);
}

// --- costs of advances and stars ---

// Charges a cost, and adds it to the hero's field `Paid`, {id: count}. If the hero is reset by a rebirth, the player
// gets these costs back. They are recorded, because the prices can change until then.
void payForGrowth(Player& player, const Value& hero, const Value& item, double count);

} // namespace server
