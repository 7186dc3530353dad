/*
 * Registers checks on the nodes from RefreshNodeTab(). Some answer yes or no directly; those for
 * the hero lists, the main role and the old gods add child nodes and return false, so that their
 * dot comes from the children. This works in one pass because refreshForRecursive() runs a node's
 * condition before it walks the children. Two caches tied to RefreshNode::checkNumber() save
 * repeated lookups in the bag.
 */
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/stars.h"
#include "progress/summoning.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/enchanting.h"
#include "rules/gameconfigdata.h"
#include "rules/oldgods.h"
#include "rules/rewards.h"
#include "rules/systems.h"
#include "scene/bag/bagdata.h"
#include "tools/formulatools.h"
#include "tools/records.h"

#include <map>
#include <set>

// Conditions for the red dots on the buttons of heroes, the main role, old gods and the bag. A red dot shows that
// the player can do something there.

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;
using RecordGetter = std::function<Value()>; // returns a hero's current record, or a missing value if the hero is gone

Value roleIdOf(const Value& role) { return role.has("RoleType") ? role["RoleType"] : role["id"]; }

// Returns whether the player has this piece of equipment, or has the materials and gold to craft it. Results are cached
// while the red dots are checked, because many heroes need the same pieces.
bool ownsOrCanCraft(const Value& item)
{
    static std::map<std::int64_t, bool> found;
    static int lastCheck = 0;
    // std::exchange() stores the current number and returns the old one. With lastCheck 4 and a
    // current number of 5 the map is cleared; the next call in that check compares 5 with 5 and
    // keeps it. Without this, gold spent between checks would go unnoticed.
    if (std::exchange(lastCheck, RefreshNode::checkNumber()) != RefreshNode::checkNumber())
        found.clear();
    // A new id starts as false and is filled in below; a known id skips GetPropState().
    const auto [entry, isNew] = found.try_emplace(item.id());
    if (isNew) {
        const PropState state = GetPropState(item);
        entry->second = state.state == PropState::Craftable ? state.cost <= gPLAYER.getGold()
                                                            : state.state != PropState::None;
    }
    return entry->second;
}

// An empty slot gives a dot if its piece can be worn and obtained now. The price of the next star
// stage counts only when no slot is empty.
bool isHaveCanUseEquipOrUpStage(const Value& role)
{
    if (!isCanClickSystemByType(System::ROEL_EVOLVE))
        return false;
    const StarStage at{static_cast<int>(role["Star"].integer()), static_cast<int>(role["StarStage"].integer())};
    const Value set = getEquipset(roleIdOf(role), at);
    if (!set.isRecord())
        logWarning("config error:equip set not find!!!");
    bool allFilled = true;
    for (int slot = 1; slot <= gCon.Equipset_num && set.isRecord(); ++slot) {
        if (cell(role["UpStageEquip"], slot).id() != 0)
            continue;
        allFilled = false;
        const Value item = set[format("equip%d", slot)];
        if (cfg("object", item)["Equipment_level"].integer() <= role["Lev"].integer() && ownsOrCanCraft(item))
            return true;
    }
    if (!allFilled)
        return false;
    const Value cost = getUpStarDataBy(roleIdOf(role), at);
    const double stones = cost["resourceNum"].number();
    // A stone cost of 0 means no upgrade here, not a free one.
    return stones != 0 && stones <= gPLAYER.getEvolveStoneCount() && gPLAYER.getGold() >= cost["resourceGold"].number();
}

bool isMercenaryEvolveByUid(const Value& role)
{
    const auto quality = role["QualityLv"].integer(), stage = role["Stage"].integer();
    if (!isCanClickSystemByType(System::ROEL_UPSTAGE) || gCon.qualityStageOfLevel(quality, stage) >= gCon.topGrade)
        return false;
    const Value growth = getStageGrowItem(roleIdOf(role), role["Rarity"]);
    // One row holds the prices of several steps. The suffix picks the columns: "3" reads
    // propSet_3, resourceNum_3 and level_3.
    const auto column = [&](const char* name) { return growth[name + gCon.qualityStageToEquipSet(quality, stage)]; };
    const Value materials = propsetid(column("propSet_"));
    if (materials.size() > static_cast<std::size_t>(gCon.UpStar_PropNum)) {
        gFun.scene->toast("进阶材料配置错误！");
        return false;
    }
    // One material that is short rules out the dot; with an empty list, gold and level decide.
    for (const Value& material : materials.items())
        if (getHavePropNum(material["id"]) < material["num"].number())
            return false;
    return column("resourceNum_").number() <= gPLAYER.getGold() && column("level_").integer() <= role["Lev"].integer();
}

// Returns the enchantments in the bag as pairs: the kind of slot that an enchantment fits, and the class that can use
// it.
const std::set<std::pair<std::int64_t, std::int64_t>>& enchantmentsInBag()
{
    static std::set<std::pair<std::int64_t, std::int64_t>> found;
    static int lastCheck = 0;
    // The test of ownsOrCanCraft() turned round: an equal number means that the set was built in
    // this check.
    if (std::exchange(lastCheck, RefreshNode::checkNumber()) == RefreshNode::checkNumber())
        return found;
    found.clear();
    const Value items = cfg("object");
    for (const Value& entry : sProps.value().items()) {
        const Value item = items[entry["id"]];
        if (item.missing())
            logWarning("invalid obj%s", entry["id"].toText());
        else if (item["porp_place"].integer() != 0)
            found.emplace(item["porp_place"].integer(), item["Screening"].id());
    }
    return found;
}

bool checkFumo(const Value& role)
{
    if (!isCanClickSystemByType(System::FUMO))
        return false;
    const Value classes = cfg("rolelist", roleIdOf(role))["Screening"], levels = cfg("commondata", "EnchantlocaLevel");
    const Value unlockLevels = levels.isRecord() ? levels["value"] : levels;
    for (int slot = 1; slot <= gCon.Equipset_num; ++slot) {
        const Value worn = cell(role["FuMo"], slot);
        // The main role's level decides which slots are open, also for heroes.
        if (worn.missing() || worn.id() != 0 || cell(unlockLevels, slot).integer() > gPLAYER.getRoleLevel())
            continue;
        // Slots count from 1 but ENCHANT_POS_TYPE from 0, so slot 1 uses entry 0. The pair must
        // have the slot kind first, as enchantmentsInBag() stores it.
        for (const Value& classId : classes.items())
            if (enchantmentsInBag().contains({ENCHANT_POS_TYPE[slot - 1], classId.id()}))
                return true;
    }
    return false;
}

bool isCanActivityPassivitySkill(const Value& role)
{
    if (!isCanClickSystemByType(System::ROLE_PASSIVE_SKILL))
        return false;
    for (const Value& talent : cfg("rolelist", roleIdOf(role))["passiveSkills"].items()) {
        const Value row = cfg("talent", talent);
        // False for a missing talent, and for good once one needed hero is not found. An empty
        // studyHero list leaves it true.
        bool owned = row.isRecord();
        for (const Value& hero : row["studyHero"].items())
            owned = owned && !sMercenaryData.getItemByMember("id", hero.id()).missing();
        if (owned && row["gold"].number() <= gPLAYER.getGold() && role["StudiedPassiveSkill"][talent.toText()].isNull())
            return true;
    }
    return false;
}

// Children that exist are kept with their cached results, so this can run at every check without
// making the nodes again.
void addGrowth(RefreshNode& node, const RecordGetter& getRecord)
{
    struct Growth {
        const char* name;
        bool (*condition)(const Value&);
    };
    for (const auto& [name, condition] : {Growth{"upStar", isHaveCanUseEquipOrUpStage},
             {"upStage", isMercenaryEvolveByUid}, {"fumo", checkFumo}, {"passivitySkill", isCanActivityPassivitySkill}})
        if (!node.getChildByName(name))
            node.addChild(make<RefreshNode>(name)).addRefreshFun([getRecord, condition = condition] {
                // The record is fetched anew at each check, because the hero may be gone by then;
                // a missing record gives no dot.
                const Value record = getRecord();
                return record.isRecord() && condition(record);
            });
}

void addHero(RefreshNode& node, const Value& uid)
{
    const std::string name = "Mercenary" + uid.toText();
    if (!node.getChildByName(name))
        addGrowth(node.addChild(make<RefreshNode>(name)), [uid] { return sMercenaryData.getItemByKey(uid); });
}

// --- old gods ---

const oldgods::Tables tables = [](std::string_view name) { return cfg(name); };

bool canPay(const Value& row)
{
    for (const auto& [item, amount] : oldgods::priceOf(row))
        if (getHavePropNum(item) < amount)
            return false;
    // Rejects a missing row, which would otherwise count as payable when no price entry fails.
    return row.isRecord();
}

bool refreshgushenEverOne(int god)
{
    const Value record = gROLEDATA["RoleData"]["GuShen"][god], row = cfg("godmain", god);
    if (!record.isRecord())
        return false;
    const auto star = record["star"].integer(), stage = record["stage"].integer();
    // Runes come before stars: at star 2 and stage 3, with maxLevel above that, the price of stage
    // 4 is checked, and only at stage maxLevel that of star 3. With both at maxLevel, gems alone
    // can still give a dot.
    if (stage < oldgods::maxLevel ? canPay(oldgods::runeRow(tables, god, star, stage + 1))
                                  : star < oldgods::maxLevel && canPay(oldgods::starRow(tables, god, star + 1)))
        return true;
    for (int slot = 1; slot <= oldgods::gemSlots; ++slot)
        if (row[format("gemunlock%d", slot)].integer() <= star
            && oldgods::canMakeGem(tables, god, slot, cell(record["jewel"], slot).integer(), getHavePropNum))
            return true;
    return false;
}

bool refreshgushenhuanxing()
{
    const double days = gROLEDATA["DataBuff"]["loginDays"].number();
    const double level = static_cast<double>(gPLAYER.getRoleLevel());
    // The system test is part of the loop condition, so a closed system ends the loop before the
    // first god. Gods that already have a record are passed over.
    for (int god = 1; god <= oldgods::godCount && isCanClickSystemByType(System::OLD_GOD); ++god)
        if (const Value row = cfg("godmain", god);
            row.isRecord() && gROLEDATA["RoleData"]["GuShen"][god].missing()
            && oldgods::canWakeGod(row, level, days) && getHavePropNum(row["propsid"]) >= row["Itemnumber"].number())
            return true;
    return false;
}

// --- the handbook and the bag ---

bool refreshTujianHero()
{
    if (isCanClickSystemByType(System::TU_JIAN))
        for (const Value& row : cfg("newsummonbook").items())
            if (canSummon(row))
                return true;
    return false;
}

// The handbook's own check; refreshTujianHero() sits on the MOD_HERO node below it, so either can
// light the handbook.
bool refreshLife()
{
    return isCanClickSystemByType(System::TU_JIAN) && anyOf(LifeList.value(), canActivate);
}

bool refreshbagEquip()
{
    enum { EquipmentPage = 3, Piece = 63 };
    if (!isCanClickSystemByType(System::BAG))
        return false;
    for (const Value& entry : sProps.value().items()) {
        const Value item = cfg("object", entry["id"]);
        if (item["pack_type"].integer() != EquipmentPage || item["type"].integer() != Piece)
            continue;
        if (canCraft(recipeFrom(entry["id"]), entry["count"].number()))
            return true;
    }
    return false;
}

} // namespace

// RefreshNodeTab() calls this during its own first call, after the nodes have been built.
void addHeroConditions()
{
    // Nodes of heroes that are gone stay here; their getter finds no record, so they give no dot.
    RefreshNodeTab(MOD_MERCENARY_LIST).addRefreshFun([] {
        for (const Value& hero : sMercenaryData.value().items())
            addHero(RefreshNodeTab(MOD_MERCENARY_LIST), hero["uid"]);
        return false;
    });
    RefreshNodeTab(MOD_EMBATTLE).addRefreshFun([] {
        // The children are built afresh because a hero who has left the line-up still has a record
        // and would keep the dot on.
        RefreshNodeTab(MOD_EMBATTLE).removeAllChildren();
        for (const Value& hero : sMercenaryData.value().items())
            if (sPVEEmbattle.indexOf(hero["uid"]) >= 0)
                addHero(RefreshNodeTab(MOD_EMBATTLE), hero["uid"]);
        return false;
    });
    RefreshNodeTab(MOD_MAINROLE).addRefreshFun([] {
        // These four nodes hang directly on MOD_MAINROLE, which sits below both MOD_ROLE_GROW and
        // MOD_ROLE.
        addGrowth(RefreshNodeTab(MOD_MAINROLE), [] { return gROLEDATA["RoleData"]; });
        return false;
    });
    RefreshNodeTab(MOD_HERO).addRefreshFun(refreshTujianHero);
    RefreshNodeTab(MOD_TUJIAN).addRefreshFun(refreshLife);
    RefreshNodeTab(MOD_GUSHEN).addRefreshFun([] {
        RefreshNode& gods = RefreshNodeTab(MOD_GUSHEN);
        if (isCanClickSystemByType(System::OLD_GOD))
            for (int god = 1; god <= 6; ++god)
                if (!gods.getChildByName(std::to_string(god)))
                    gods.addChild(make<RefreshNode>(std::to_string(god)))
                        .addRefreshFun([god] { return refreshgushenEverOne(god); });
        return false;
    });
    RefreshNodeTab(MOD_GUSHEN_HUANXING).addRefreshFun(refreshgushenhuanxing);
    RefreshNodeTab(MOD_BAG_EQUIP).addRefreshFun(refreshbagEquip);
}
