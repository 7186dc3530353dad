/*
 * Turns the numbers used in the tables into names, colours and keys, and some of them back again.
 * Most lookups go through nameAt() and colourAt(), which shift the number by one and handle
 * numbers out of range. Attributes have ids with gaps, so they are searched for in one table, from
 * which the list of ids is also built. Grades are calculated from quality and stage instead of
 * being listed, and the texts for a stage use that calculation to check their input.
 */
#include "rules/gameconfigdata.h"

#include "base/number.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using engine::Colour;

// N comes from the array itself, so a longer list needs no change here. The result points to a
// string literal and stays valid.
template <std::size_t N> std::string_view nameAt(const char* const (&names)[N], std::int64_t at)
{
    return at >= 1 && at <= std::int64_t(N) ? names[at - 1] : "";
}

template <std::size_t N> Colour colourAt(const Colour (&colours)[N], std::int64_t at)
{
    return at >= 1 && at <= std::int64_t(N) ? colours[at - 1] : Colour();
}

constexpr const char* slots[] = {"head", "shoulder", "breastplate", "wrist", "hand", "waist", "leg", "foot"};
// The position is the class number minus 1. `jobColours` has the same order, so a new class needs
// an entry in both, at the same place.
constexpr const char* jobs[] = {"战士", "法师", "牧师", "圣骑士", "刺客", "猎人", "萨满祭司", "死亡骑士", "术士", "武僧", "德鲁伊"};
constexpr const char* races[] = {"星灵", "亡灵", "巨魔", "蛮牛", "兽人", "林灵", "角魔", "矮人", "人类", "竹熊"};
constexpr const char* qualities[] = {"白色", "绿色", "蓝色", "紫色", "橙色"};
// These keys are parts of the texts that qualityStageToEquipSet() returns, so they must stay in
// the order of `qualities`.
constexpr const char* qualityKeys[] = {"white", "green", "blue", "purple", "golden"};
constexpr Colour jobColours[] = {{255, 157, 0}, {0, 216, 255}, {255, 255, 255}, {235, 104, 119}, {255, 240, 0},
    {120, 255, 106}, {0, 92, 229}, {125, 0, 34}, {168, 0, 255}, {0, 204, 178}, {235, 97, 0}};

struct Attribute {
    int id;
    const char *key, *name;
};
// Keep the ids in ascending order, because AttriIdArray() copies them as they stand and promises
// that order. A new attribute also needs a place in AttriIdArraySort() and, if it is a percentage,
// in AttrPercentTab().
constexpr Attribute attributes[] = {{1, "power", "力量"}, {2, "agile", "敏捷"}, {3, "intelligence", "智力"},
    {4, "spirit", "精神"}, {5, "endurance", "耐力"}, {10, "crit", "暴击"}, {11, "critRate", "暴击率"},
    {20, "haste", "急速"}, {21, "hasteRate", "急速率"}, {30, "multistrike", "溅射"}, {31, "multistrikeRate", "溅射率"},
    {40, "armor", "护甲"}, {50, "block", "格挡"}, {51, "blockRate", "格挡率"}, {60, "spellarmor", "法抗"},
    {70, "ignorearmor", "破甲"}, {80, "ignorespellarmor", "法穿"}, {100, "life", "生命值"}, {101, "attack", "攻击强度"},
    {102, "spell", "法术强度"}, {110, "liferate", "生命加成"}, {120, "attackrate", "攻强加成"},
    {130, "spellrate", "法强加成"}, {201, "bossHurt", "对BOSS伤害提高"}, {202, "jjcatkadd", "竞技场伤害提高"},
    {203, "versatility", "所有伤害提高,所有受到伤害降低"}};

// Returns a pointer into the constant table, or null for an unknown id. Callers must check for
// null before they use it.
const Attribute* attribute(std::int64_t id)
{
    const auto found = std::ranges::find(attributes, id, &Attribute::id);
    return found == std::end(attributes) ? nullptr : found;
}

} // namespace

std::string_view GameConfigData::Equipset_typeForName(int type) const { return nameAt(slots, type); }
int GameConfigData::Equipset_nameForType(std::string_view name) const
{
    // Compares the text, not the pointers, because `name` is a string_view. "wrist" is at index 3
    // and gives 4; an unknown name gives 0, which is no slot.
    const auto found = std::ranges::find(slots, name);
    return found == std::end(slots) ? 0 : static_cast<int>(found - slots) + 1;
}

std::string_view GameConfigData::RoleJobName(std::int64_t job) const { return nameAt(jobs, job); }
std::string GameConfigData::RoleJobNameList(std::int64_t job) const
{
    // This list is indexed by class, not by race number: "人类" is first here but ninth in `races`.
    // From class 4 on, nameAt() returns an empty text, so only the class name remains.
    constexpr const char* raceNames[] = {"人类", "林灵", "星灵"};
    return std::string(nameAt(raceNames, job)) + std::string(RoleJobName(job));
}
Colour GameConfigData::RoleJobColor(std::int64_t job) const { return colourAt(jobColours, job); }
Colour GameConfigData::ColorTabByJob(std::int64_t job) const { return job == 1 ? Colour(172, 106, 0) : RoleJobColor(job); }
std::string_view GameConfigData::RoleSpeciesName(std::int64_t race) const { return nameAt(races, race); }
std::string_view GameConfigData::Role_qualityName(std::int64_t quality) const { return nameAt(qualities, quality); }
Colour GameConfigData::Equip_qualityColor(std::int64_t quality) const
{
    return quality == 4 ? Colour(156, 56, 255) : qualityColour(quality);
}
Colour GameConfigData::DailyTaskQualityColor(std::int64_t quality) const
{
    constexpr Colour colours[] = {{255, 255, 255}, {143, 195, 31}, {98, 160, 176}, {170, 105, 186}, {255, 132, 0}};
    return colourAt(colours, quality);
}
std::string_view GameConfigData::RolePosTypeName(std::int64_t type) const
{
    constexpr const char* names[] = {"防御", "输出", "治疗"};
    return nameAt(names, type);
}
Colour GameConfigData::RolePosTypeColor(std::int64_t type) const
{
    constexpr Colour colours[] = {{0, 216, 0}, {255, 53, 53}, {255, 255, 255}};
    return colourAt(colours, type);
}
std::string_view GameConfigData::RoleRarityName(std::int64_t rarity) const
{
    constexpr const char* names[] = {"普通精英", "银色精英", "金色精英"};
    return nameAt(names, rarity);
}
Colour GameConfigData::RoleRarityColor(std::int64_t rarity) const
{
    constexpr Colour colours[] = {{76, 181, 168}, {255, 255, 255}, {255, 255, 0}};
    return colourAt(colours, rarity);
}
Colour GameConfigData::AtrriColor(std::int64_t id) const
{
    // The first matching limit wins, so the order of the tests matters. Attribute 100 and
    // attribute 101 each have a colour of their own, 6 to 99 share one, and so do all from 102.
    return id <= 5 ? Colour(255, 255, 0)
        : id <= 99 ? Colour(22, 255, 197)
        : id <= 100 ? Colour(11, 193, 10)
        : id <= 101 ? Colour(255, 22, 22)
        : Colour(83, 176, 255);
}

int GameConfigData::qualityStageOfLevel(std::int64_t quality, std::int64_t stage) const
{
    // The result 0 also tells the text functions below that the stage doesn't exist, so no valid
    // stage may have the grade 0.
    if (quality < 1 || quality > 5 || stage < 1 || stage > quality)
        return 0;
    // The qualities below this one have 1 + 2 + ... + (quality - 1) stages, which is quality *
    // (quality - 1) / 2. Quality 4, stage 2 gives 6 + 2 = 8.
    return static_cast<int>(quality * (quality - 1) / 2 + stage);
}
GameConfigData::QualityStage GameConfigData::levelOfQualityStage(std::int64_t grade) const
{
    // Grades out of range are clamped: 0 gives quality 1, stage 1, and 20 gives quality 5, stage
    // 5.
    int left = static_cast<int>(std::clamp<std::int64_t>(grade, 1, topGrade));
    int quality = 1;
    // Takes away the stages of each quality until the rest fits into the current one. Grade 8
    // becomes 7, 5 and then 2 at quality 4, so the result is quality 4, stage 2.
    while (left > quality)
        left -= quality++;
    return {quality, left};
}
std::string GameConfigData::qualityStageToEquipSet(std::int64_t quality, std::int64_t stage) const
{
    return qualityStageOfLevel(quality, stage) ? format("%s%d", nameAt(qualityKeys, quality), stage) : "";
}
std::string GameConfigData::qualityStageOfName(std::int64_t quality, std::int64_t stage) const
{
    if (!qualityStageOfLevel(quality, stage))
        return "";
    // The first stage has no suffix, so the number shown is one less than the stage: stage 3 ends
    // in "+2".
    return std::string(Role_qualityName(quality)) + (stage > 1 ? format("+%d", stage - 1) : "");
}

std::string_view GameConfigData::AttriIdForKey(std::int64_t id) const { return attribute(id) ? attribute(id)->key : ""; }
std::string_view GameConfigData::AttriIdForName(std::int64_t id) const { return attribute(id) ? attribute(id)->name : ""; }
int GameConfigData::AttriKeyForId(std::string_view key) const
{
    const auto found = std::ranges::find(attributes, key, &Attribute::key);
    return found == std::end(attributes) ? 0 : found->id;
}
std::span<const int> GameConfigData::AttriIdArray() const
{
    // The array is static because the returned span doesn't own its elements. A local array would
    // be gone when the caller reads them.
    static constexpr auto ids = [] {
        std::array<int, std::size(attributes)> result{};
        std::ranges::transform(attributes, result.begin(), &Attribute::id);
        return result;
    }();
    return ids;
}
std::span<const int> GameConfigData::AttriIdArraySort() const
{
    // Has the same ids as `attributes`, but is maintained by hand.
    static constexpr int ids[] = {
        1, 2, 3, 4, 5, 101, 102, 40, 60, 100, 10, 20, 30, 50, 70, 80, 11, 21, 31, 51, 110, 120, 130, 201, 202, 203};
    return ids;
}
bool GameConfigData::AttrPercentTab(std::int64_t id) const
{
    constexpr int ids[] = {11, 21, 31, 41, 51, 110, 120, 130, 201, 202, 203};
    return std::ranges::find(ids, id) != std::end(ids);
}

// Percentages are stored as fractions, and further decimals are cut off: 0.156 gives 15.6 and is
// shown as "15%".
std::string getAttrValueStringById(std::int64_t attribute, double value)
{
    // Rounds before truncating, because a number such as 0.29 is stored as a little less, and would be shown as 28%.
    return gCon.AttrPercentTab(attribute)
        ? format("%d%%", static_cast<std::int64_t>(std::trunc(std::round(value * 1e8) / 1e6)))
        : numberText(value);
}
