/*
 * Adds up the attributes of a main role, hero or fighter from its level, stars, gear, gods,
 * glyphs, talents, skills, creatures and outfit. The constructor picks the record and the table
 * row that suit the kind of calculation, and then runs calculate(), which resets the sums and
 * calls the sources one after another. The sources add to `values_`, mainly through add() and
 * addSet(). Their order matters, because talents multiply what was summed before them. Converted
 * rows of `attribultSet` and `glyphs` are kept in static caches, which all calculations share
 * until cfg() returns another table object.
 */
#include "rules/roleattribute.h"

#include "rules/cells.h"
#include "rules/creatures.h"
#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"
#include "rules/skills.h"

#include <map>
#include <unordered_map>

namespace {

// The position of an id in this list is its index in `values_`. The first five ids must stay in
// front, because addSet() takes an index below 5 for a primary attribute. An id above 203 also
// needs a larger table in attributeIndex().
constexpr std::array ids{
    1, 2, 3, 4, 5, 10, 11, 20, 21, 30, 31, 40, 50, 51, 60, 70, 80, 100, 101, 102, 110, 120, 130, 201, 202, 203};
static_assert(ids.size() == attributeCount);

using Amounts = std::vector<std::pair<int, double>>; // each pair is the index of an attribute and its amount

// Returns the attributes in a row of `attribultSet`, or null if there is no such row. Each row is converted only once,
// until the table is reloaded.
const Amounts* attributeSet(const Value& setId)
{
    static Value table;
    static std::unordered_map<std::int64_t, Amounts> sets;
    const Value current = cfg("attribultSet");
    // A reloaded table is a different object, and its rows can have other amounts. Clearing the
    // cache invalidates the pointers that were returned before, so a caller must use its pointer
    // at once and not keep it.
    if (!current.isSameObject(table)) {
        table = current;
        sets.clear();
    }
    const auto id = setId.id();
    if (const auto known = sets.find(id); known != sets.end())
        return &known->second;
    const Value row = id != 0 ? current[id] : Value();
    // Null means that there is no row. A row with nothing but zeros gives an empty list instead,
    // for which addSet() still returns true.
    if (!row.isRecord())
        return nullptr;
    Amounts amounts;
    for (int index = 0; index < attributeCount; ++index) {
        const std::string column = "attribute" + std::to_string(ids[static_cast<std::size_t>(index)]);
        if (const double amount = row[column].number(); amount != 0)
            amounts.emplace_back(index, amount);
    }
    return &sets.emplace(id, std::move(amounts)).first->second;
}

// Returns the row of `glyphs` for this glyph and stage. If there are several such rows, returns the last one.
Value glyphRow(const Value& idNum, const Value& stage)
{
    static Value table;
    static std::unordered_map<std::int64_t, Value> rows;
    const Value current = cfg("glyphs");
    if (!current.isSameObject(table)) {
        table = current;
        rows.clear();
        constexpr int last = 1000;
        // Ids can have gaps, so the loop tries all of them up to `last`. A later row overwrites an
        // earlier one with the same key. `idNum` 12 at stage 3 has the key 12 * 1000 + 3 = 12003,
        // so keys stay distinct while stages are below 1000.
        for (int id = 1; id <= last; ++id)
            if (const Value row = current[id]; row.isRecord())
                rows[row["idNum"].id() * 1000 + row["stage"].id()] = row;
    }
    const auto found = rows.find(idNum.id() * 1000 + stage.id());
    return found == rows.end() ? Value() : found->second;
}

std::string stageColumn(std::string_view family, std::int64_t quality, std::int64_t stage)
{
    return std::string(family) + gCon.qualityStageToEquipSet(quality, stage);
}

// Upper bound for loops over numbered columns such as `CarvedID1`, `CarvedID2`. They usually end
// earlier, at a missing column or at the god's stage.
constexpr int maxColumns = 20;

} // namespace

int attributeIndex(std::int64_t id)
{
    // Built once, on the first call. The table has 204 entries because the highest id is 203. Ids
    // that are not attributes keep -1, and callers skip these, so an id of 0 in a table row adds
    // nothing.
    static const auto indexes = [] {
        std::array<std::int8_t, 204> result;
        result.fill(-1);
        for (std::size_t at = 0; at < ids.size(); ++at)
            result[static_cast<std::size_t>(ids[at])] = static_cast<std::int8_t>(at);
        return result;
    }();
    return id >= 0 && id < static_cast<std::int64_t>(indexes.size()) ? indexes[static_cast<std::size_t>(id)] : -1;
}

std::int64_t getCurSpecialization()
{
    const Value role = gROLEDATA["RoleData"], row = cfg("rolelist", role["RoleType"]);
    const auto selected = role["SelectSpecializationIndex"].integer();
    // Any other selection, including none, gives 0.
    return selected == 1 ? row["specialization"].id() : selected == 2 ? row["specializationSecond"].id() : 0;
}

RoleAttributeCalc RoleAttribute(const Value& first, int kind, const Value& third, BattleUnit* unit)
{
    return {first, kind, third, unit};
}

// The meaning of `first` and `third` depends on the kind. For a hero, which is also what kind 0
// means, `first` is the key in `MercenaryData`. The main role and a fighter ignore both. For gods,
// `third` is the id of the only god to count, or 0 for all gods. Otherwise `first` is an id in
// `rolelist` and `third` an id in `monsterattribute`. A battle calculation without a unit also
// takes this last branch, and calculate() then leaves its sums empty.
RoleAttributeCalc::RoleAttributeCalc(const Value& first, int kind, const Value& third, BattleUnit* unit)
    : calculateType(kind == 0 ? gCon.role_attributeCalculate_grow : kind), unit_(unit)
{
    if (calculateType == gCon.role_attributeCalculate_grow) {
        uid = first;
        data = gROLEDATA["RoleData"]["MercenaryData"][first];
        id = data["id"].id();
    } else if (calculateType == gCon.role_attributeCalculate_mainRole) {
        uid = gROLEDATA["UserID"];
        data = gROLEDATA["RoleData"];
        id = data["RoleType"].id();
    } else if (calculateType == gCon.role_attributeCalculate_battle && unit) {
        data = unit->data;
        config = unit->value;
        id = config["id"].id();
        if (config["inheritid"].id() != 0)
            jcValue = cfg("inherit", config["inheritid"]);
    } else if (calculateType == gCon.role_attributeCalculate_GuShen) {
        gushenId = third.id();
    } else {
        id = first.id();
        attriId = third.id();
    }
    // A fighter brings its own row in `unit->value`, which must not be replaced by the one in
    // `rolelist`.
    if (config.missing() && id != 0)
        config = cfg("rolelist", id);
    const bool god = calculateType == gCon.role_attributeCalculate_GuShen;
    const bool main = calculateType == gCon.role_attributeCalculate_mainRole;
    constexpr int godWeights = 36;
    const Value specialization = god ? Value(godWeights)
        : main ? Value(getCurSpecialization())
        : config["specialization"];
    specialization_ = cfg("specializationlist", specialization);
    calculate();
}

// Can run again after `data` or the additional attributes have changed, because it first resets
// everything that it sums up. Gear, gods and glyphs must come before the talents, whose
// percentages then apply to them. Skills, creatures, outfit and enchantments come later and are
// not multiplied. `additional_` is an input and is not reset.
void RoleAttributeCalc::calculate()
{
    values_ = {};
    primaries = {};
    crit = haste = multistrike = block = armor = spellarmor = ignorearmor = ignorespellarmor = {};
    life = attack = spell = {};

    const bool inBattle = calculateType == gCon.role_attributeCalculate_battle;
    const bool grows = calculateType == gCon.role_attributeCalculate_grow;
    const bool main = calculateType == gCon.role_attributeCalculate_mainRole;
    const auto createValue = config["createValue"].integer();
    const bool mainFighter = inBattle && unit_ && !unit_->forceAttribute && (createValue == 1 || createValue == 2);
    const bool heroFighter = inBattle && unit_ && !unit_->forceAttribute && !mainFighter
        && config["heroDeal"].integer() == 1;
    // This kind and the next two fill only `values_`. They return before `primaries` and the
    // totals are set, so their results are read with value() or getAllAttribute().
    if (calculateType == gCon.role_attributeCalculate_init)
        return baseAttributeCalculate();
    if (calculateType == gCon.role_attributeCalculate_mercenary)
        return initFromAttriId();
    if (calculateType == gCon.role_attributeCalculate_GuShen)
        return gushenAttributeCalculate();
    if (!grows && !main && !mainFighter && !heroFighter)
        return; // the fighter's record already has the final values

    mainRoleAttributeCalculate();
    suitEquipAttributeCalculate();
    // Only heroes get attributes from gods here, whether they are in battle or not. The main role
    // does not.
    if (grows || heroFighter)
        gushenAttributeCalculate();
    glyphsAttributeCalculate();
    talentAttributeCalculate();
    skillAttributeCalulate();
    if (!grows && !heroFighter) // heroes don't have creatures
        lifeAttributeCalculate();
    if (!heroFighter)
        huanHuaAttributeCalculate();
    EnchantAttributeCalculate();
    // addSet() fills only `baseValue` and `growValue`. The final value can be copied only now,
    // after the last source.
    for (std::size_t at = 0; at < primaries.size(); ++at)
        primaries[at].value = values_[at];
    // For a fighter, `life`, `attack`, `spell` and the ratings stay as the reset above left them.
    if (!inBattle)
        computeTotals();
}

// The amounts take effect only with the next calculate(), as the constructor has already run it
// once. They are summed over several calls and survive each recalculation.
void RoleAttributeCalc::addAttribute(const Value& amounts)
{
    for (const auto& [key, amount] : amounts.fields())
        if (const int index = attributeIndex(key.id()); index >= 0)
            additional_[static_cast<std::size_t>(index)] += amount.number();
}

void RoleAttributeCalc::add(std::int64_t attribute, double amount)
{
    if (const int index = attributeIndex(attribute); index >= 0)
        values_[static_cast<std::size_t>(index)] += amount;
}

// Only `values_` gets the amount times `factor`. The field of the primary attribute gets the plain
// amount: a growth of 12 at level 30 adds 360 to `values_`, but 12 to `growValue`. Returns false
// if there is no such set, which callers use to try another set or to log an error.
bool RoleAttributeCalc::addSet(const Value& setId, double factor, double Primary::* field)
{
    const Amounts* amounts = attributeSet(setId);
    if (!amounts)
        return false;
    for (const auto& [index, amount] : *amounts) {
        values_[static_cast<std::size_t>(index)] += amount * factor;
        if (field && index < 5)
            primaries[static_cast<std::size_t>(index)].*field += amount;
    }
    return true;
}

// --- sources ---

void RoleAttributeCalc::baseAttributeCalculate()
{
    const auto rarity = data.isRecord() ? data["Rarity"].integer() : config["rarity"].integer();
    addSet(cfg("roleattribute", config["attribute"])[format("initAttri%d", rarity)]);
}

void RoleAttributeCalc::mainRoleAttributeCalculate()
{
    if (!data.isRecord())
        return;
    const Value growth = cfg("roleattribute", config["attribute"]);
    const auto rarity = data["Rarity"].integer(), quality = data["QualityLv"].integer();
    const auto stage = data["Stage"].integer();
    // The additional attributes count only if the role has a set of initial attributes. They
    // become part of the base value.
    if (addSet(growth[format("initAttri%d", rarity)], 1, &Primary::baseValue))
        for (std::size_t at = 0; at < values_.size(); ++at) {
            values_[at] += additional_[at];
            if (at < primaries.size())
                primaries[at].baseValue += additional_[at];
        }

    if (const Value stages = cfg("newstagegrow", growth[format("newStageGrowId%d", rarity)]); stages.isRecord()) {
        if (gCon.qualityStageOfLevel(quality, stage)) // figures that are only shown can have a missing stage
            addSet(stages[stageColumn("growAttri_", quality, stage)], data["Lev"].number(), &Primary::growValue);
        // Growth comes from the current grade alone, but the extra attributes of all grades up to
        // it add up: grade 3 gets those of grades 1, 2 and 3. At least grade 1 counts, even if the
        // stage is missing.
        const int reachedGrade = std::max(1, gCon.qualityStageOfLevel(quality, stage));
        for (int grade = 1; grade <= reachedGrade; ++grade) {
            const auto [gradeQuality, gradeStage] = gCon.levelOfQualityStage(grade);
            const Value extra = cfg("extraattribute", stages[stageColumn("extraAttri_", gradeQuality, gradeStage)]);
            add(extra["attriType"].id(), extra["attriNum"].number());
        }
    }

    // This writes to the record itself, which for heroes and the main role is the one in
    // gROLEDATA. A calculation can therefore change the data that it reads.
    if (data["StarStage"].isNull())
        data.set("StarStage", 0);
    const Value stars = cfg("newstargrow", growth["newStarGrowId"]);
    // Two tables lead to the set: with star 2 and star stage 3, `star2IdSet` names the row in
    // `newstargrowset`, and its column `initAttri_3` has the id of the set.
    const Value steps = cfg("newstargrowset", stars[format("star%dIdSet", data["Star"].integer())]);
    addSet(steps[format("initAttri_%d", data["StarStage"].integer())], 1, &Primary::baseValue);
}

void RoleAttributeCalc::suitEquipAttributeCalculate()
{
    for (const Value& item : data["UpStageEquip"].items())
        if (item.id() != 0)
            addSet(cfg("object", item)["addAttri"]);
}

void RoleAttributeCalc::gushenAttributeCalculate()
{
    // An opponent's hero has a copy of its player's old gods. All other heroes use the gods of the current role.
    const Value ownGods = data["GuShen"];
    for (const auto& [key, god] : (ownGods.isRecord() ? ownGods : gROLEDATA["RoleData"]["GuShen"]).fields()) {
        if (gushenId != 0 && key.id() != gushenId)
            continue;
        const Value row = cfg("godmain", key);
        const auto star = god["star"].integer();
        // The loop ends at the first slot that needs more stars than the god has, so the values of
        // `gemunlock` must not decrease from slot to slot. A later slot is not reached, even if it
        // needs fewer stars.
        for (int slot = 1; slot <= 6 && row[format("gemunlock%d", slot)].integer() <= star; ++slot) {
            const Value gems = cfg("godgembar", row[format("gem%d", slot)]);
            // The level of the jewel in this slot selects the column: level 4 reads `level4gemid`.
            const Value gem = gems[format("level%dgemid", cell(god["jewel"], slot).integer())];
            addSet(cfg("godgem", gem)["gemproperties"]);
        }
        const Value rank = cfg("godstarevery", cfg("godstar", row["starid"])[format("Star%dproperty", star)]);
        addSet(rank["cumulative"]);
        // The stage of the god is the number of runes that count: stage 3 adds runes 1 to 3 of the
        // current star rank.
        for (int rune = 1; rune <= god["stage"].integer() && rune <= maxColumns; ++rune)
            addSet(cfg("godruneadd", rank[format("Rune%did", rune)])["Addition"]);
    }
}

void RoleAttributeCalc::glyphsAttributeCalculate()
{
    const Value group = data["glyphsGroup"];
    // Slots 1 to 6 have glyphs. Slots 7 and 8 have the two masters, which are handled below.
    for (int slot = 1; slot <= 6; ++slot) {
        const Value glyph = cell(group, slot);
        if (!glyph.isRecord())
            continue;
        if (glyph["Stage"].isNull())
            glyph.set("Stage", 0);
        const Value row = glyphRow(glyph["id"], glyph["Stage"]);
        // The amount is linear in the level: with 5 per level, level 4 and an initial 20, it is 5
        // * 4 + 20 = 40. The carved attributes and the masters use the same formula with their own
        // levels.
        add(row["AttributeID"].id(),
            row["AttributePlus"].number() * glyph["Attributelevel"].number() + row["AttributeInitial"].number());
        for (int at = 1; at <= maxColumns && row.has(format("CarvedID%d", at)); ++at)
            add(row[format("CarvedID%d", at)].id(),
                row[format("CarvedPlus%d", at)].number() * glyph["Carvedlevel"].number()
                    + row[format("CarvedInitial%d", at)].number());
    }
    struct Master {
        int slot;
        const char *table, *prefix;
    };
    for (const auto& [slot, table, prefix] : {Master{7, "StrengthenMaster", "SMD"}, {8, "CarvedMaster", "CMD"}}) {
        // Without a master in the slot, `row` is missing, and the loop below ends at its first
        // column.
        const Value master = cell(group, slot), row = master.isRecord() ? cfg(table, master["id"]) : Value();
        for (int at = 1; at <= maxColumns; ++at) {
            const Value attribute = row[format("%sID%d", prefix, at)];
            // In the table of the carving master (slot 8), an id of 0 marks the end of the attributes. In the table of
            // the strengthening master, more attributes can follow after an id of 0.
            if (attribute.missing() || (slot == 8 && attribute.id() == 0))
                break;
            add(attribute.id(),
                row[format("%sPlus%d", prefix, at)].number() * master["Lev"].number()
                    + row[format("%sInitial%d", prefix, at)].number());
        }
    }
}

// Adds the attributes of a talent. Adds its fixed amounts first, because its percentages increase the sum of all
// amounts that were added so far.
void RoleAttributeCalc::addTalent(const Value& talentId, std::string_view warning)
{
    const Value row = cfg("talent", talentId);
    if (!row.isRecord())
        return logWarning("%s", format(warning, talentId.toText()));
    const Value types = row["addAttriType"];
    // Reads at least one position, even if valueCount() returns 0.
    for (int position = 1; position <= std::max(1, valueCount(types)); ++position)
        add(static_cast<std::int64_t>(numberAt(types, position)), numberAt(row["addAttri"], position));
    // This needs a loop of its own, so that all fixed amounts are in before the first percentage.
    // A sum of 200, a fixed 50 and a rate of 0.1 give (200 + 50) * 1.1 = 275. An attribute that is
    // listed twice is multiplied twice.
    for (int position = 1; position <= std::max(1, valueCount(types)); ++position)
        if (const int index = attributeIndex(static_cast<std::int64_t>(numberAt(types, position))); index >= 0)
            values_[static_cast<std::size_t>(index)] *= 1 + numberAt(row["addAttriRate"], position);
}

void RoleAttributeCalc::talentAttributeCalculate()
{
    for (const Value& talent : data["StudiedTalent"].items())
        if (talent.id() != 0)
            addTalent(talent, "talentId %s invalid");
    // The keys of the passive skills are ids in the table `talent` too. They come second, so their
    // percentages also increase what the studied talents have added.
    for (const Value& passive : data["StudiedPassiveSkill"].keysById())
        addTalent(passive, "StudiedPassiveSkill %s invalid");
}

void RoleAttributeCalc::skillAttributeCalulate()
{
    const Value learnt = learntSkills(data, config);
    for (const Value& key : learnt.keysById()) {
        const Value row = cfg("skill", key);
        addSet(row["addAttri"]);
        // `addAttri` counts once, but this set counts once per skill level. An id of 0 means that
        // the skill has no such set, so only another id without a row is an error.
        if (row["addAttriperlvl"].id() != 0 && !addSet(row["addAttriperlvl"], learnt[key].number()))
            logError("invalid addAttriperlvl is%sskill id=%s", row["addAttriperlvl"].toText(), key.toText());
    }
}

Value wornOutfit(const Value& record)
{
    const Value worn = record["HuanHua"]["Select"], outfits = worn.missing() ? Value() : cfg("huanhua");
    // `Select` is compared with the rarity of an outfit and not with its id, so the row is found
    // by occupation and rarity together. The search ends at the first gap in the ids. If nothing
    // is selected, `outfits` is missing and the loop does not start.
    for (int id = 1; outfits[id].isRecord(); ++id)
        if (const Value row = outfits[id];
            row["occupationid"].id() == record["RoleType"].id() && row["rarity"].id() == worn.id())
            return row;
    return {};
}

void RoleAttributeCalc::huanHuaAttributeCalculate()
{
    // Without an outfit, the row is missing and its ids read as 0, which add() ignores.
    const Value row = wornOutfit(data);
    for (int at = 1; at <= 4; ++at)
        add(row[format("property%dtype", at)].id(), row[format("property%d", at)].number());
    add(row["propertyXtype"].id(), row["propertyX"].number());
}

void RoleAttributeCalc::lifeAttributeCalculate()
{
    for (const Value& creature : data["LifeList"].items())
        if (creatures::isActive(creature))
            addSet(creatures::attributeSetOf(cfg("hLife", creature["id"])),
                creatures::attributeFactor(data["Lev"].number()));
}

RoleAttributeCalc withoutCreatures(RoleAttributeCalc mainRole)
{
    // The copied calculation still refers to the same record as the original. Without the clone,
    // the next line would empty the creature list of the role itself.
    mainRole.data = mainRole.data.clone();
    mainRole.data.set("LifeList", Value::record());
    // The copied sums still include the creatures, so they must be built again. For a fighter,
    // this reads the battle unit, which must still exist.
    mainRole.calculate();
    return mainRole;
}

void RoleAttributeCalc::EnchantAttributeCalculate()
{
    std::map<std::int64_t, int> counts; // number of pieces of gear that the role wears, by `equip_type`
    for (const Value& item : data["FuMo"].items()) {
        const Value row = item.id() != 0 ? cfg("object", item) : Value();
        if (!row.isRecord())
            continue;
        ++counts[row["equip_type"].id()];
        // If the object has no set of its own, its id is tried as the id of a set. The active
        // attribute counts only if one of the two was found.
        if (addSet(row["addAttri"]) || addSet(item))
            add(row["active_ID"].id(), row["active_quantity"].number());
    }
    if (counts.empty())
        return;

    // Each suit is checked against a fresh copy of the counts, so one piece can count for several
    // suits. Within a suit, each piece is used up: a suit that names type 3 twice needs two such
    // pieces, because one piece gives 1, 0, -1 and fails.
    const auto complete = [&counts](const Value& suit) {
        auto unused = counts;
        bool any = false;
        for (int at = 1; at <= 5; ++at)
            if (const auto kind = suit[format("eq%d", at)].id(); kind != 0) {
                any = true;
                if (--unused[kind] < 0)
                    return false;
            }
        // A row that names no pieces is not a suit. Without this check, every role with gear would
        // get its attributes.
        return any;
    };
    // Despite their names, the columns `attribultSetid1` to `attribultSetid5` have ids of single
    // attributes here, not of sets.
    for (const Value& suit : cfg("suit").items())
        if (complete(suit))
            for (int at = 1; at <= 5; ++at)
                add(suit[format("attribultSetid%d", at)].id(), suit[format("attribute%d", at)].number());

    const Value exclusive = cfg("Roleexclusive", id), kinds = exclusive["porpid"];
    // The columns are parallel lists: the entry at `position` in each of them belongs to the piece
    // at the same position in `porpid`. One worn piece of that type is enough.
    for (int position = 1; position <= valueCount(kinds); ++position)
        if (counts.contains(cell(kinds, position).id()))
            for (int at = 1; at <= 5; ++at)
                add(cell(exclusive[format("attribultSetid%d", at)], position).id(),
                    cell(exclusive[format("attribute%d", at)], position).number());
}

void RoleAttributeCalc::initFromAttriId()
{
    const Value row = cfg("monsterattribute", attriId);
    // Sets the amounts instead of adding them. If there is no such row, they are 0.
    for (const int attribute : ids)
        at(attribute) = row["attribute" + std::to_string(attribute)].number();
}

// --- results ---

double RoleAttributeCalc::value(std::int64_t attribute) const
{
    const int index = attributeIndex(attribute);
    return index < 0 ? 0 : values_[static_cast<std::size_t>(index)];
}

Value RoleAttributeCalc::getAllAttribute() const
{
    const Value all = Value::record();
    // Attributes that are 0 are included, so the record has the same keys for every role.
    for (const int attribute : ids)
        all.set(std::to_string(attribute), value(attribute));
    return all;
}

Value RoleAttributeCalc::getBaseAttribute() const
{
    // These totals are separate from `values_`: value(100) reads the plain sum of the sources, and
    // this reads `life`.
    return Value::record({{"100", life.value}, {"101", attack.value}, {"102", spell.value}});
}

Value RoleAttributeCalc::getStrengthenAttribute() const
{
    const Value all = Value::record();
    for (const auto& [attribute, rating] : {std::pair{10, &crit}, {20, &haste}, {30, &multistrike}, {40, &armor},
             {50, &block}, {60, &spellarmor}, {70, &ignorearmor}, {80, &ignorespellarmor}})
        all.set(std::to_string(attribute), Value::record({{"value", rating->value}, {"param", rating->outputParam}}));
    return all;
}

std::array<double, 5> RoleAttributeCalc::getToPoAttribute() const
{
    // The fifth primary attribute is left out, because life takes the first of the five places.
    return {life.value, primaries[0].value, primaries[1].value, primaries[2].value, primaries[3].value};
}
