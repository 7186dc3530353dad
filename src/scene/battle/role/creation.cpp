/*
 * Builds a fighter from its row in rolelist and a record with its level, stars and talents, and
 * answers questions about the result. initialize() works in a fixed order: skill levels and names,
 * attributes, trigger rules, figure, skill slots and finally the animation mixes, which need both
 * the figure and the slots. The four single slots exist from construction on and may stay empty,
 * while fillSlots() adds only unlocked skills to skillInfo and qteSkill. A monster's record is
 * made from monsterattribute in a hero's format, so the later steps can read both alike.
 */
#include "scene/battle/role/rolebase.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "rules/skills.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/role/drawnvisuals.h"

#include <algorithm>

namespace {

constexpr double colourless = -10000; // special value for a hue: the skeleton is drawn without colours
constexpr double mixSeconds = 0.2, skillMixSeconds = 0.1; // duration of the transition between two animations

SlotRef emptySlot() { return std::make_shared<RoleSkillRecord>(); }

} // namespace

// These slots start as empty records, not as null pointers. Test *slot, not slot, before using its
// row.
roleBase::roleBase()
    : normalATKInfo(emptySlot()), coreSkill(emptySlot()), gushenSkill(emptySlot()), qishouInfo(emptySlot())
{
}
roleBase::~roleBase() = default;

Ref<roleBase> roleBase::create(std::int64_t roleId, const Value& data, std::int64_t monsterAttrId,
    std::optional<double> hue, bool forceAttribute)
{
    const Ref<roleBase> role = make<roleBase>();
    role->forceAttribute = forceAttribute;
    role->initialize(roleId, monsterAttrId ? monsterRecord(roleId, monsterAttrId) : data, hue);
    return role;
}

// Takes only Rarity from data, or 2 if it is missing. The rest is fixed, such as level 1 and stage
// 3, unless monsterAttrId is given: then the monster's record replaces all of it. huanhua has to
// be set before initialize(), because createFigure() reads it.
Ref<roleBase> roleBase::create3StageRole(std::int64_t roleId, const Value& data, std::int64_t monsterAttrId,
    std::optional<double> hue, int huanhua)
{
    const Value record = Value::record({{"Exp", 0}, {"Lev", 1}, {"QualityLv", 1}, {"RoleType", 2000}, {"Stage", 3},
        {"Star", 2}, {"StarStage", 0}, {"jiewei", 0}, {"Rarity", data.has("Rarity") ? data["Rarity"] : Value(2)}});
    const Ref<roleBase> role = make<roleBase>();
    role->huanhua = huanhua;
    role->initialize(roleId, monsterAttrId ? monsterRecord(roleId, monsterAttrId) : record, hue);
    return role;
}

// Returns the level, stars, attributes and so on of a monster in the format of a hero's record. They come from the row
// `monsterAttrId` of the table `monsterattribute`.
Value roleBase::monsterRecord(std::int64_t roleId, std::int64_t monsterAttrId)
{
    const Value row = cfg("monsterattribute", monsterAttrId);
    if (!row.isRecord())
        throw std::runtime_error(format("invalid attribute, aid = %d roleId = %d", monsterAttrId, roleId));
    // The star is turned into a number here, so that readSkillLevels() doesn't take it for missing
    // and put initStar in its place.
    return Value::record({{"Lev", row["lvl"]}, {"QualityLv", row["quality"]}, {"Stage", row["stage"]},
        {"Rarity", cfg("rolelist", roleId)["rarity"]}, {"Star", row["star"].integer()}, {"StarStage", 0},
        {"atk", row["attribute101"]}, {"magic", row["attribute102"]}, {"hp", row["attribute100"]},
        {"initcritical", row["attribute11"]}, {"inithaste", row["attribute21"]},
        {"initmultistrike", row["attribute31"]}, {"initblock", row["attribute51"]}, {"pdef", row["attribute40"]},
        {"spellDef", row["attribute60"]}});
}

void roleBase::initialize(std::int64_t roleId, const Value& record, std::optional<double> hue)
{
    id = roleId;
    value = cfg("rolelist", roleId);
    data = record;
    if (!value.isRecord())
        throw std::runtime_error(format("the table rolelist has no fighter %d", roleId));
    setName(value["name"].view());
    readSkillLevels();
    readRow();
    attributes = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, this);
    calc = &attributes;
    updateStrength();

    // A battletype of 0 fits any battle, and an owner of 0 fits any fighter. The list is filled
    // before fillSlots(), which fires triggers for the numbered skills.
    for (const TriggerRef& rule : battle::triggerRows())
        if (rule->battletype == 0 || (battleScene() && battleScene()->type == rule->battletype))
            for (const int ownerId : rule->owner)
                if (ownerId == 0 || ownerId == roleId)
                    cfList.push_back(rule);

    createFigure(hue);
    if (battle::pictures)
        visuals = &attach<DrawnVisuals>(*this);
    fillSlots();
    setAnimationMixes();
    setUpdating(true);
}

void roleBase::readSkillLevels()
{
    if (!data.isRecord())
        return;
    // With a heroDeal of 1, learntSkills() works out the levels. Otherwise they are read from
    // StudiedSkill, which is created if it is missing.
    const Value learnt = value["heroDeal"].integer() == 1
        ? learntSkills(data, value)
        : data.ensureRecord("StudiedSkill");
    for (const Value& key : learnt.keysById()) {
        const Value level = learnt[key];
        skillLevelMap[key.id()] = static_cast<int>(level.integer());
        // The level for hits is translated by a table, so the two maps have the same keys but may
        // hold different numbers.
        hitSkillLevelMap[key.id()] = static_cast<int>(cfg("skillLevelTransform", level)["heroLevel"].integer());
    }
    for (const Value& talent : data["StudiedTalent"].items())
        talents.push_back(talent.id());
    // Passive skills join the talents in one list, so CheckTalentExist() finds both.
    for (const Value& passive : data["StudiedPassiveSkill"].keysById())
        talents.push_back(passive.id());
    if (data["Star"].isNull()) {
        data.set("Star", value["initStar"].integer());
        data.set("StarStage", 0);
    }
}

void roleBase::readRow()
{
    setScale(value["scale"].number(1));
    speed = initspeed = value["movespeed"].number();
    radius = value["radius"].number();
    createValue = static_cast<int>(value["createValue"].integer());
    species = static_cast<int>(value["species"].integer());
    txscale = value["txscale"].number(1);
    // An initialRage of 0.5 gives 50 anger at the start.
    anger = value["initialRage"].number() * 100;
    // The names have to be read before createFigure(), which already plays daijiName.
    for (const auto& [name, column] : {std::pair{&daijiName, "daijiName"}, {&paoName, "paoName"}, {&zouName, "zouName"},
             {&shangName, "shangName"}, {&dangName, "dangName"}, {&siName, "siName"}, {&stunName, "stunName"},
             {&winName, "winName"}, {&chongfengName, "chongfengName"}})
        *name = battle::textOf(value[column]);
}

void roleBase::updateStrength()
{
    atk = attributes.battle_getAttackInfo();
    magic = attributes.battle_getSpellInfo();
    // A life below 1 becomes 1. Each call also sets hp back to full, so a call after the fighter
    // has been hurt would heal it.
    hp = fullhp = initfullhp = std::max(1.0, attributes.battle_getLifeInfo());
}

void roleBase::setOwner(roleBase& caller)
{
    summoned = true;
    summoner = &caller;
    owner = &caller;
    updateStrength(); // a summoned creature may inherit attributes of its summoner
}

// --- figure ---

void roleBase::createFigure(std::optional<double> hue)
{
    const Value skins = value["res"];
    const Value outfits = data["HuanHua"];
    const int wornOutfit = outfits.has("Select") ? static_cast<int>(outfits["Select"].integer()) : 1;
    // The outfit in huanhua takes precedence over the one worn. Outfits count from 1, so variant 3
    // is skins[2]; if that entry has no text, the first skin is used.
    const int variant = huanhua ? huanhua : wornOutfit;
    res = skins[variant - 1].text(skins[0].view());
    if (!hue) {
        // Without a hue from the caller, the stage decides, lowered to one that has a skin. At
        // stage 4 with skins for stages 1 and 2 only, the result is stage 2 and hue[1].
        int stage = static_cast<int>(data["Stage"].integer(1));
        while (stage > 1 && skins[stage - 1].missing())
            --stage;
        hue = value["hue"][stage - 1].number();
    } else if (*hue == -1) {
        hue = colourless;
    }

    spineNode = &add(make<Node>());
    const Ref<SP> figure = SP::create(res, *hue, true);
    spine = figure.get();
    spine->setCallback([this] {
        if (spineCreate)
            spineCreate();
    });
    spine->setAnimation(0, daijiName, true);
    spineNode->add(figure);
    for (const auto& [from, to] :
        {std::pair{&paoName, &daijiName}, {&zouName, &daijiName}, {&shangName, &daijiName}, {&daijiName, &paoName}})
        spine->setMix(*from, *to, mixSeconds);
    using Info = Skeleton::EventInfo;
    spine->registerSpineEventHandler([this](const Info& event) { onComplete(event.animation); }, SP::Event::Complete);
    spine->registerSpineEventHandler([this](const Info& event) { onEnd(event.animation); }, SP::Event::End);
    spine->registerSpineEventHandler([this](const Info& event) { onEvent(event.name); }, SP::Event::Custom);
    if (const std::string skin = battle::textOf(value["initskin"]); !skin.empty())
        spine->setSkin(skin);
}

void roleBase::setAnimationMixes()
{
    // Set in both directions, for the changes from idle to the action and back.
    const auto mix = [this](const SkillRow& row, double seconds) {
        spine->setMix(daijiName, row.actionName, seconds);
        spine->setMix(row.actionName, daijiName, seconds);
    };
    const auto mixChant = [this](const SkillRow& row) {
        for (const battle::Effect& effect : row.chanteffect)
            for (const std::string* from : {&daijiName, &paoName})
                spine->setMix(*from, effect.animation, mixSeconds);
    };
    if (*normalATKInfo) {
        mix(*normalATKInfo->value, mixSeconds);
        spine->setMix(normalATKInfo->value->yubeiAction, daijiName, mixSeconds);
    }
    for (const SlotRef& slot : skillInfo) {
        mix(*slot->value, skillMixSeconds);
        mixChant(*slot->value);
    }
    for (const SlotRef& slot : qteSkill) {
        mix(*slot->value, mixSeconds);
        mixChant(*slot->value);
    }
}

// The result leaves out the offset of spineNode and the fighter's own scale, direction and
// position.
Vec2 roleBase::getBoneWorldPosition(std::string_view bone) const
{
    return spine ? spine->getBoneWorldPosition(bone) * spine->scale() : Vec2();
}

// The result is relative to the fighter's position and mirrored by getDirection(). The figure's
// own scale is not applied, unlike in getWorldPosOfBone().
Vec2 roleBase::getBoneWorldPositionWithDirectionAndScale(std::string_view bone) const
{
    if (!spine || !spine->spine())
        return {};
    const Vec2 place = spine->getBoneWorldPosition(bone) + spineNode->position();
    return {place.x * scale() * getDirection(), place.y * scale()};
}

Vec2 roleBase::getWorldPosOfBone(std::string_view bone) const
{
    // For a bone at (10, 20) without an offset, a scale of 2, a direction of -1 and a fighter at
    // (100, 50), the result is (80, 90).
    const Vec2 place = getBoneWorldPosition(bone) + (spineNode ? spineNode->position() : Vec2());
    return position() + Vec2{place.x * scale() * getDirection(), place.y * scale()};
}

Rect roleBase::getBoundBox() const
{
    if (!spine || !spine->spine())
        return {};
    const Rect box = spine->spine()->bounds();
    return {box.x * scale() + x(), box.y * scale() + y(), box.width * scale(), box.height * scale()};
}

void roleBase::setSkin(std::string_view name) { spine->setSkin(name); }

// --- skills ---

namespace {

// Returns the row of a skill. Throws std::runtime_error if there is none.
SkillRef requireSkill(std::int64_t id, std::int64_t roleId)
{
    if (SkillRef row = battle::skillRow(id))
        return row;
    throw std::runtime_error(format("skill not exist id=%d,role id =%d", id, roleId));
}

} // namespace

// Fills a slot with its own copy of the row, because triggers may change the copy during the battle.
void roleBase::fillSlot(RoleSkillRecord& slot, const SkillRow& row)
{
    slot.id = row.id;
    slot.value = std::make_shared<SkillRow>(row);
    slot.cutPoint = row.cutPoint;
    slot.cd = getSkillValueByKey(this, row, row.cd);
    // A skill starts with precd, not 0, so it may have to wait before its first use.
    slot.curCD = row.precd;
}

void roleBase::fillSlots()
{
    if (const std::int64_t core = value["coreskill"].id())
        fillSlot(*coreSkill, *requireSkill(core, id));
    fillGodSlot();
    fillNormalAttack();

    const int level = static_cast<int>(data["Lev"].integer()), quality = static_cast<int>(data["QualityLv"].integer());
    // Reads skill1, skill2 and so on up to the first empty column. A gap therefore hides the
    // columns after it.
    for (int number = 1;; ++number) {
        const std::int64_t skill = value["skill" + std::to_string(number)].id();
        if (!skill)
            break;
        const SkillRef row = requireSkill(skill, id);
        if (!data.isRecord() || level < row->unlockLevel || quality < row->unlockQuality)
            continue;
        const TriggerResultRecord changed = cfCheck({.src = this, .gate = CF_CHECK_TYPE::CFTP_INIT_SKILL, .value = row});
        const SlotRef slot = emptySlot();
        fillSlot(*slot, *row);
        // Triggers can change the cost and the cooldown: a cutPoint of 3 with a lessspcost of 1
        // becomes 2, and a cd of 10 with a skillCDrate of 0.8 becomes 8. curCD stays at precd.
        slot->cutPoint -= static_cast<int>(changed.lessspcost);
        slot->cd *= changed.skillCDrate;
        GCD[row->gcdg] = 0;
        // Inserting at the front reverses the order, so skill3 stands before skill2 and skill1.
        skillInfo.insert(skillInfo.begin(), slot);
    }
    for (const int skill : battle::toIntegers(value["qteskill"])) {
        const SkillRef row = requireSkill(skill, id);
        // Here, an unlocktalent of 0 means no condition, unlike for the opening skill below. Level
        // and quality are not checked.
        if (!data.isRecord() || (row->unlocktalent != 0 && !CheckTalentExist(row->unlocktalent)))
            continue;
        const SlotRef slot = emptySlot();
        fillSlot(*slot, *row);
        GCD[row->gcdg] = 0;
        qteSkill.push_back(slot);
    }
    if (const std::int64_t opening = value["buffid"].id()) {
        const SkillRef row = requireSkill(opening, id);
        // If `unlocktalent` is 0, main roles and heroes have the skill, but monsters don't. In the list of a hero's
        // talents, there is always a 0, because the server makes it longer than the number of talents to choose.
        if (CheckTalentExist(row->unlocktalent) && quality >= row->unlockQuality) {
            fillSlot(*qishouInfo, *row);
            // Replaces precd, so the opening skill has no cooldown at the start.
            qishouInfo->curCD = 0;
        }
    }
}

// Fills the slot for the skill of the old god that the player has chosen to support the team. The number of the god's
// stars decides which of its skills this is.
void roleBase::fillGodSlot()
{
    const std::int64_t god = data["activedGuShen"].id();
    if (!god)
        return;
    const Value row = cfg("godmain", god);
    const double stars = data["GuShen"][god]["star"].number();
    int reached = 0;
    // Stops at the first threshold that the stars don't reach. With thresholds of 1, 3, 5 and 7, 4
    // stars give 2 and thus skill3ID. Below the first threshold it is skill1ID, and with all four
    // reached skill5ID.
    while (reached < 4 && row[format("unlock%d", reached + 1)].number() <= stars)
        ++reached;
    const SkillRef skill = requireSkill(row[format("skill%dID", reached + 1)].id(), id);
    gushenSkill->id = skill->id;
    // Unlike in fillSlot(), the row is shared and not copied, and the cooldown is the plain base
    // value.
    gushenSkill->value = skill;
    gushenSkill->cd = skill->cd.base;
    gushenSkill->curCD = skill->precd;
}

void roleBase::fillNormalAttack()
{
    const std::int64_t first = value["atkId"].id();
    if (!first)
        return;
    const SkillRef row = battle::skillRow(first);
    if (!row)
        throw std::runtime_error(format("skill id not exist id = %d", first));
    fillSlot(*normalATKInfo, *row);
    GCD[row->gcdg] = 0;
    // Without atkId2, idList stays empty, so checkRandomAtk() leaves the slot as it is, and atkId3
    // is not read.
    if (!value["atkId2"].id())
        return;
    for (const char* column : {"atkId", "atkId2", "atkId3"})
        if (const std::int64_t variant = value[column].id()) {
            // Both lists have to grow together, because checkRandomAtk() uses one index for both.
            normalATKInfo->idList.push_back(variant);
            normalATKInfo->valueList.push_back(std::make_shared<SkillRow>(*requireSkill(variant, id)));
        }
}

SkillRef roleBase::findSkillValueByID(std::int64_t skillId) const
{
    // This id is that of the variant drawn last, so the other variants are not found. The core,
    // god and opening slots are not searched either.
    if (normalATKInfo->id == skillId)
        return normalATKInfo->value;
    for (const auto* slots : {&skillInfo, &qteSkill})
        for (const SlotRef& slot : *slots)
            if (slot->value->id == skillId)
                return slot->value;
    return {};
}

void roleBase::clearCDAfterOutBattle()
{
    // The cooldown goes back to precd, as at the start, and not to 0.
    for (const SlotRef& slot : skillInfo)
        if (slot->value->clearOutBattle)
            slot->curCD = slot->value->precd;
}

int roleBase::checkSkillLevel(std::int64_t skillId) const
{
    // A skill that was not learnt has level 0.
    const auto found = skillLevelMap.find(skillId);
    return found == skillLevelMap.end() ? 0 : found->second;
}

int roleBase::checkHitSkillLevel(std::int64_t skillId) const
{
    const auto found = hitSkillLevelMap.find(skillId);
    return found == hitSkillLevelMap.end() ? 0 : found->second;
}

bool roleBase::CheckTalentExist(std::int64_t talent) const
{
    return std::ranges::find(talents, talent) != talents.end();
}

std::optional<double> roleBase::standPriFromTalent() const
{
    for (const Value& learnt : data["StudiedTalent"].items()) {
        if (learnt.id() == 0)
            continue;
        const Value row = cfg("talent", learnt);
        if (!row.isRecord()) {
            logError("talentId %d invalid", learnt.id());
            // An invalid talent ends the search without a result, even if a later one has a value.
            return {};
        }
        if (const double first = row["standpri"].number(); first != 0)
            return first;
    }
    return {};
}

void roleBase::checkMyTargetBeforeAttack()
{
    // A living target is kept. If the search finds nobody, the old target stays even if it is
    // dead, so the caller can't rely on a living one.
    if (target && !target->dead())
        return;
    if (roleBase* next = battleScene() ? battleScene()->findRoleTargetBySkill(*this, curSkill, 0.3) : nullptr)
        target = next;
}

void roleBase::dispose()
{
    // The fighter is paused before its figure is disposed of.
    setPaused(true);
    if (spine)
        spine->dispose();
}
