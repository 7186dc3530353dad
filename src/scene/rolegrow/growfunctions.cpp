/*
 * Decides which features the growth screen offers for a role, and whether the role can be improved
 * with them. A fixed table links a feature to its button, icon row, check and page, and
 * openGrowFunctions() filters and sorts it for one role. The checks either ask the tree of refresh
 * nodes or compare the role's record with the player's level, gold and items.
 */
#include "scene/rolegrow/growfunctions.h"

#include "common/systems.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/systems.h"
#include "scene/rolegrow/change_clothes_ui.h"
#include "scene/rolegrow/enchant.h"
#include "scene/rolegrow/glyphs.h"
#include "scene/rolegrow/passiveskill.h"
#include "scene/rolegrow/skill.h"
#include "scene/rolegrow/talent.h"
#include "scene/rolegrow/uplevel.h"
#include "scene/rolegrow/upstage.h"
#include "scene/rolegrow/upstar.h"
#include "tools/formulatools.h"
#include "tools/records.h"

#include <algorithm>

using System = OPEN_SYSTEM_LEVEL_TYPE;
using Type = RoleGrowTypeEnum;

namespace {

// GrowFunction::make is a plain function pointer, which cannot point to a constructor, so this
// wraps one.
template <class T> Ref<GrowPage> page(roleGrowMainUI& screen) { return make<T>(screen); }

} // namespace

const std::vector<GrowFunction>& growFunctions()
{
    // Built at the first call and kept from then on, so the pointers that openGrowFunctions()
    // returns stay valid.
    static const std::vector<GrowFunction> all{
        {Type::UP_STAGE, "ButtonUpStage", 50, GrowFunction::Both, GrowFunction::Unchanged, [](const GrowRole& role) { return canGrow(role, "upStage"); }, page<upStar>},
        {Type::UP_STAR, "ButtonUpStar", 51, GrowFunction::Both, GrowFunction::EvolveStones, [](const GrowRole& role) { return canGrow(role, "upStar"); }, page<upStage>},
        {Type::UP_GRADE, "ButtonUpLevel", 52, GrowFunction::Hero, GrowFunction::Unchanged, isCanUpLevel, page<upLevel>},
        {Type::SKILL, "ButtonSkill", 53, GrowFunction::Both, GrowFunction::Essence, isCanUpSkill, page<skillNode>},
        {Type::PASSIVE_SKILL, "ButtonPassiveSkill", 54, GrowFunction::Both, GrowFunction::Unchanged, [](const GrowRole& role) { return canGrow(role, "passivitySkill"); }, page<passiveSkill>},
        {Type::TALENT, "ButtonTalent", 55, GrowFunction::Both, GrowFunction::Unchanged, nullptr, page<talent>},
        {Type::GLYPHS, "ButtonGlyphs", 56, GrowFunction::Both, GrowFunction::Unchanged, isCanUpGlyphs, page<Glyphs>},
        {Type::FUMO, "ButtonFuMo", 57, GrowFunction::Both, GrowFunction::Unchanged, [](const GrowRole& role) { return canGrow(role, "fumo"); }, page<enchant>},
        {Type::CHANGE_CLOTHES, "ButtonChangeClothes", 58, GrowFunction::MainRole, GrowFunction::Unchanged, nullptr, page<change_clothes_ui>},
    };
    return all;
}

std::vector<const GrowFunction*> openGrowFunctions(const GrowRole& role)
{
    // The features for heroes also unlock with the main role's level, not with the hero's own level.
    const Value open = getOpenSysFunList(gPLAYER.getRoleLevel());
    std::vector<const GrowFunction*> found;
    // Drops the features of the other kind of role; `Both` passes either way. After that, one open
    // system in the row's sysFunList is enough.
    for (const GrowFunction& function : growFunctions())
        if (function.roles != (role.isMain() ? GrowFunction::Hero : GrowFunction::MainRole)
            && anyOf(cfg("mainFunIcon", function.iconRow)["sysFunList"],
                [&](const Value& system) { return !open[system].missing(); }))
            found.push_back(&function);
    std::ranges::sort(found, {},
        [](const GrowFunction* function) { return cfg("mainFunIcon", function->iconRow)["posInfo"].integer(); });
    return found;
}

// --- red dots ---

bool canGrow(const GrowRole& role, std::string_view growth)
{
    // A hero's node is found by its uid: uid 12 gives Mercenary12.
    const Ref<RefreshNode> hero = role.isMain()
        ? Ref<RefreshNode>(&RefreshNodeTab(MOD_MAINROLE))
        : RefreshNodeTab(MOD_MERCENARY_LIST).getChildByName("Mercenary" + role.uid());
    if (!hero)
        return false;
    // A growth without a node gives false, not an error.
    const Ref<RefreshNode> node = growth.empty() ? hero : hero->getChildByName(growth);
    return node && node->refreshForRecursive();
}

bool isCanUpSkill(const GrowRole& role)
{
    // The record is checked before skillsOf() is called, because a role may have no data.
    return isCanClickSystemByType(System::ROEL_SKILL) && role.data.isRecord()
        && std::ranges::any_of(skillsOf(role), [&](const SkillEntry& skill) { return canUpgrade(role, skill.id); });
}

bool isCanUpGlyphs(const GrowRole& role)
{
    constexpr int slots = 6;
    if (!isCanClickSystemByType(System::R0LE_GLYPHS) || !role.data.isRecord())
        return false;
    const bool stages = isCanClickSystemByType(System::GLYPHS_UP_STAGE);
    for (int slot = 1; slot <= slots; ++slot) {
        const Value glyph = cell(role.data["glyphsGroup"], slot);
        // The glyph's level picks the row and its stage the column: level 20 at stage 2 reads
        // ConsumptionGold2 in row 20.
        const Value priceRow = cfg("StrengthenConsume", glyph["Attributelevel"]);
        const Value price = priceRow[format("ConsumptionGold%d", glyph["Stage"].integer())];
        // A null price does not count as free. The level limit is twice the role's level: at role
        // level 30, a glyph of level 59 can still rise, but one of level 60 cannot.
        if (glyph.isRecord() && !price.isNull() && price.number() <= gPLAYER.getGold()
            && glyph["Attributelevel"].number() < 2 * role.data["Lev"].number())
            return true;
        // While the system for stages is closed, the row stays empty, so stones cannot cause a red
        // dot.
        const Value row = stages && !glyph["Stage"].isNull() ? getGlyphsDataByIdAndStage(glyph["id"], glyph["Stage"])
                                                             : Value();
        // Without the test for 0, a row that needs no item would pass, as owning 0 of 0 is enough.
        if (row["propID"].id() != 0 && getHavePropNum(row["propID"]) >= row["propNum"].number())
            return true;
    }
    return false;
}

bool isCanUpLevel(const GrowRole& role)
{
    constexpr int potion = 11;
    const auto isPotion = [](const Value& prop) {
        return prop["count"].number() > 0 && cfg("object", prop["id"])["type"].integer() == potion;
    };
    // The hero must be below the player's level: at 40 and 40 the result is false, however many
    // potions there are.
    return !role.isMain() && isCanClickSystemByType(System::ROLE_UP_LEVEL)
        && role.data["Lev"].number() < static_cast<double>(gPLAYER.getRoleLevel()) && anyOf(sProps.value(), isPotion);
}
