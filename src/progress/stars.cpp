/*
 * Steps through stars and stages and finds what each of them needs. starRow() leads from a hero to
 * the hero's growth row. getUpStarDataBy() takes the set for the star from it, then the columns
 * for the stage, and the equipment functions build on that result.
 */
#include "progress/stars.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/cells.h"
#include "rules/gameconfigdata.h"

namespace {

constexpr int lastStage = 9;

Value starRow(const Value& roleId)
{
    return cfg("newstargrow", cfg("roleattribute", cfg("rolelist", roleId)["attribute"])["newStarGrowId"]);
}

} // namespace

int getRoleMaxNum(const Value& roleId)
{
    // Without a growth row the result is 0, so getNextStarAndStarStage() offers no further star.
    // Seven stars need a set for star 7.
    const Value row = starRow(roleId);
    return !row.isRecord() ? 0 : row["star7IdSet"].id() != 0 ? 7 : 6;
}

std::optional<StarStage> getNextStarAndStarStage(const Value& roleId, StarStage now)
{
    // Star 3, stage 8 leads to star 3, stage 9, and that leads to star 4, stage 0.
    if (now.stage < lastStage)
        return StarStage{now.star, now.stage + 1};
    return now.star >= getRoleMaxNum(roleId) ? std::nullopt : std::optional(StarStage{now.star + 1, 0});
}

std::optional<StarStage> getPreStarAndStarStage(StarStage now)
{
    if (now.stage > 0)
        return StarStage{now.star, now.stage - 1};
    return now.star == 0 ? std::nullopt : std::optional(StarStage{now.star - 1, lastStage});
}

Value getUpStarDataBy(const Value& roleId, StarStage at)
{
    const Value set = cfg("newstargrowset", starRow(roleId)[format("star%dIdSet", at.star)]);
    if (!set.isRecord())
        return {};
    // The stage is part of the column's name: at stage 4, "equip" is read from "equip_4".
    const auto column = [&](const char* name) { return set[format("%s_%d", name, at.stage)]; };
    return Value::record({{"initAttri", column("initAttri")}, {"equip", column("equip")},
        {"resourceNum", column("resourceNum")}, {"resourceGold", column("gold")}});
}

Value getEquipset(const Value& roleId, StarStage at) { return cfg("suitEquip", getUpStarDataBy(roleId, at)["equip"]); }

std::vector<std::int64_t> getHeroListCanUseEqu(const Value& propId)
{
    std::vector<std::int64_t> list;
    const auto checkRole = [&](const Value& record, const Value& roleId) {
        const Value set = getEquipset(roleId,
            {static_cast<int>(record["Star"].integer()), static_cast<int>(record["StarStage"].integer())});
        // An item id of 0 is excluded, because it would match slots that need nothing. The first
        // matching slot decides, so a role is listed at most once.
        for (int slot = 1; slot <= gCon.Equipset_num; ++slot)
            if (set[format("equip%d", slot)].id() == propId.id() && propId.id() != 0) {
                if (cell(record["UpStageEquip"], slot).id() == 0)
                    list.push_back(roleId.id());
                return;
            }
    };
    for (const Value& hero : sMercenaryData.value().items())
        checkRole(hero, hero["id"]);
    checkRole(gROLEDATA["RoleData"], gROLEDATA["RoleData"]["RoleType"]);
    return list;
}
