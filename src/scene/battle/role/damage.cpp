/*
 * Works out the numbers of a skill: damage, cures, hit chances and the points around which enemies
 * stand. getDamage() runs on the victim. It takes a raw amount from the attacker, multiplies it by
 * the share that armour and buffs leave, and then rolls extra strikes, critical hits and blocks.
 * getCure() follows the same path without armour and blocks. Both return a HitRecord and leave it
 * to the caller to apply it. The rolls draw from battle::random, so their order is part of a
 * fight's outcome.
 */
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"
#include "tools/mathtools.h"

namespace {

constexpr int extraStrikes = 2;
constexpr double extraDelay = 0.15; // seconds between the floating numbers of a hit and of its extra strikes
// A buff can miss a victim. Its chance to hit is multiplied by this factor for each level by which the victim is above
// the fighter who gives the buff.
constexpr double levelStep = 0.985;

bool isPhysical(const SkillRow& row) { return row.damageType == DAMAGE_TYPE::WULI; }

// The stat depends on atkType, while armour and blocks depend on damageType. So a skill can grow
// with attack and still be reduced by spell armour.
double power(const roleBase& source, const SkillRow& row)
{
    return row.atkType == ATK_TYPE::PHYSICS ? source.getAtkUpResult(source.atk) : source.getMagicUpResult(source.magic);
}

// Returns the damage before the victim's armour and buffs are considered.
double rawDamage(const SkillRow& row, const roleBase& attacker, const roleBase& victim, bool tick, double extraSP,
    const TriggerResultRecord& changes, bool byOldGod)
{
    // An old god's skill uses the power of the whole team. That is why the attacker's personal
    // bonuses against bosses and in PVP are left out for it below.
    double amount = byOldGod ? battleScene()->getTeamPower(attacker.team) : power(attacker, row);
    amount = amount * (tick ? row.dotdamageby : row.damageby) + (tick ? row.dotdamageadd : row.damageadd);
    // With a power of 1000, damageby 1.5, damageadd 200, skill level 10 and add_step 30, the
    // amount is 1000 * 1.5 + 200 + 10 * 30 = 2000. The flat parts are added first, so the factors
    // below multiply them too.
    amount += attacker.checkSkillLevel(row.id) * (tick ? row.add_dotstep : row.add_step);
    // The amount is split: 2000 with a divide of 4 leaves 500 for this victim.
    if (row.aoeequ && changes.divide > 1)
        amount /= changes.divide;
    // A negative extraSP counts as 0, so it cannot lower the damage. With a rate of 0.01, 20 extra
    // points give a factor of 1.2.
    amount *= changes.damageby * (1 + row.exraspdamagerate * std::max(0.0, extraSP));
    if (isPhysical(row))
        amount *= changes.pdamagebyrate;
    if (victim.isBoss && !byOldGod)
        amount *= 1 + attacker.attributes.battle_getBossHurtAdd();
    if (battleScene() && battleScene()->type == BATTLE_TYPE::JINGJICHANG && !byOldGod)
        amount *= 1 + attacker.attributes.battle_getPVPHurtAdd();
    return amount * (1 + attacker.attributes.battle_quanneng());
}

// Returns the factor by which the victim's armour and the buffs of both fighters change the damage.
double damageShare(const SkillRow& row, const roleBase& attacker, const roleBase& victim,
    const TriggerResultRecord& changes)
{
    double part = isPhysical(row) ? victim.attributes.battle_getArmorInfo(attacker, &changes)
                                  : victim.attributes.battle_getspellarmorInfo(attacker);
    part *= victim.getDamageDvRate(row.damageType) * attacker.getDamageAddRate(row.damageType);
    // The cut depends on how many targets the skill may have, not on how many it really hits.
    if (row.targetnumMax > 1)
        part *= 1 - victim.checkRangeAtkCut();
    // Cuts that add up to more than the whole give 0, so a hit cannot turn into healing.
    return std::max(0.0, part * (1 - victim.attributes.battle_quanneng()));
}

HitRecord makeHit(const SkillRef& row, roleBase& source, double amount)
{
    HitRecord hit;
    hit.num = std::max(0.0, amount);
    hit.src = &source;
    hit.id = row->id;
    hit.value = row;
    return hit;
}

// Adds up to two extra strikes to a hit, each with a part of its amount. `finish` is called for each of them, and
// decides whether it is critical or blocked.
template <class F> void addExtraStrikes(HitRecord& hit, double chance, F finish)
{
    // The copy is taken while msList is still empty, so no extra strike carries a list of other
    // strikes.
    const HitRecord original = hit;
    for (int i = 0; i < extraStrikes; ++i) {
        if (!RateCheck(chance, battle::random))
            continue;
        HitRecord extra = original;
        extra.num *= MS_PARAM;
        // Counts the strikes recorded so far, not the attempts. The first success appears after
        // 0.15 seconds and the second after 0.3, even if the first attempt failed.
        extra.time = extraDelay * static_cast<double>(hit.msList.size() + 1);
        finish(extra);
        hit.msList.push_back(std::move(extra));
    }
}

void rollCritical(HitRecord& hit, double chance, double factor)
{
    hit.isbaoji = RateCheck(chance, battle::random);
    if (hit.isbaoji)
        hit.num *= factor;
}

} // namespace

HitRecord roleBase::getDamage(const SkillRef& row, roleBase& attacker, bool tick, double extraSP,
    const TriggerResultRecord* modifiers)
{
    // Works on a copy, because the caller may use the same modifiers for other victims.
    TriggerResultRecord changes = modifiers ? *modifiers : TriggerResultRecord();
    const TriggerResultRecord ownChanges = cfCheck({.src = this, .target = &attacker,
        .gate = CF_CHECK_TYPE::CFTP_BEFORE_GET_DEAMAGE, .value = row, .extraSP = extraSP});
    changes.damageby *= ownChanges.damageby;
    BattleBase* scene = battleScene();
    const bool byOldGod = scene && BattleBase::isGuShenSkill(row->id);
    double amount = rawDamage(*row, attacker, *this, tick, extraSP, changes, byOldGod);
    // Added before damageShare() is applied, so armour and buffs reduce this part as well.
    if (row->dotquickeffectType)
        amount += dotquickEffect(attacker, row->dotquickeffectType);
    HitRecord hit = makeHit(row, attacker, amount * damageShare(*row, attacker, *this, changes));

    const double multistrikes = byOldGod ? scene->getTeamMultistrikeInfo(attacker.team)
                                         : attacker.attributes.battle_getMultistrikeInfo();
    const double attackerCriticals = byOldGod ? scene->getTeamCritInfo(attacker.team)
                                              : attacker.attributes.battle_getCritInfo();
    // The victim's own cut applies to personal and team chances alike.
    const double criticals = attackerCriticals - checkGetCritiCutRate();
    const double criticalBy = CRIT_PARAM + attacker.getCritParamAdd();
    const double blocks = isPhysical(*row) ? attributes.battle_getBlockInfo() : 0;
    // Blocks one strike if the roll succeeds. It must run after rollCritical(), because the
    // blocked part is a share of the final, possibly critical, number. The trigger gets the strike
    // after the reduction.
    const auto block = [&](HitRecord& struck, bool wholeNumber) {
        if (!isPhysical(*row) || !RateCheck(blocks, battle::random))
            return;
        struck.dang = true;
        const double part = struck.num * DANG_PARAM;
        struck.dangnum = floatRandom(part, battle::random);
        // dangnum has passed through floatRandom() and may differ from the exact part, so it is
        // limited to the strike's number to keep the rest from falling below 0.
        struck.num -= wholeNumber ? std::min(struck.dangnum, struck.num) : part;
        cfCheck({.src = this, .target = &attacker, .gate = CF_CHECK_TYPE::CFTP_DANG, .value = row, .damage = &struck,
            .extraSP = extraSP});
    };
    // The extra strikes are made before the main hit is rolled. Otherwise a critical main hit
    // would raise them too, and they could become critical a second time.
    addExtraStrikes(hit, multistrikes, [&](HitRecord& extra) {
        extra.jian = true;
        rollCritical(extra, criticals, criticalBy);
        block(extra, false);
    });
    rollCritical(hit, criticals, criticalBy);
    block(hit, true);
    // The cap is a share of the victim's full health: a damagehprate of 0.3 and 10000 health allow
    // at most 3000. It comes last so that a critical hit cannot exceed it.
    hit.num = std::min(hit.num, row->damagehprate * fullhp);
    return hit;
}

// Called on the fighter who is healed, whose full health sets the cap. Stats, skill level and
// critical chance come from the healer.
HitRecord roleBase::getCure(const SkillRef& row, roleBase& healer, const TriggerResultRecord* modifiers, bool tick)
{
    double amount = power(healer, *row) * (tick ? row->dotdamageby : row->damageby)
        + (tick ? row->dotdamageadd : row->damageadd);
    if (modifiers)
        amount *= modifiers->cureby;
    HitRecord heal = makeHit(row, healer, amount + healer.checkSkillLevel(row->id) * row->add_step);

    const double criticals = healer.attributes.battle_getCritInfo(modifiers);
    const double criticalBy = CRIT_PARAM + healer.getCritParamAdd();
    addExtraStrikes(heal, healer.attributes.battle_getMultistrikeInfo(),
        [&](HitRecord& extra) { rollCritical(extra, criticals, criticalBy); });
    rollCritical(heal, criticals, criticalBy);
    heal.num = std::min(heal.num, row->damagehprate * fullhp);
    return heal;
}

double roleBase::getBasicDamage(const SkillRow& row) const { return power(*this, row) * row.damageby + row.damageadd; }

bool roleBase::isHit(roleBase& victim, const HitRecord& hit)
{
    double chance = checkHitRate();
    // The skill's bonus is added before its factor is applied, and the victim's dodge rate is
    // subtracted last: (0.9 + 0.1) * 0.8 - 0.1 = 0.7.
    if (hit.info)
        chance = (chance + hit.info->hitadd) * hit.info->hitby;
    return RateCheck(chance - victim.checkDodgeRate(), battle::random);
}

double roleBase::skillHitRate(const SkillRow& row, const roleBase& victim, bool byRoleLevel) const
{
    const double level = byRoleLevel ? data["Lev"].number() : checkHitSkillLevel(row.id);
    // Ten levels below the victim give 0.985^10, about 0.86. A fighter above the victim gets a
    // result greater than 1.
    return std::pow(levelStep, victim.data["Lev"].number() - level);
}

void roleBase::dodge(roleBase& attacker, const SkillRef& row)
{
    cfCheck({.src = &attacker, .target = this, .gate = CF_CHECK_TYPE::CFTP_DODGE, .value = row});
    HitRecord text;
    text.src = &attacker;
    text.id = row->id;
    text.shanbi = true;
    visuals->createFont(text, true);
}

void roleBase::nothit(roleBase& caster, const SkillRef& row)
{
    HitRecord text;
    text.src = &caster;
    // Unlike dodge(), this accepts an empty row and then uses the id 0.
    text.id = row ? row->id : 0;
    text.weimingzhong = true;
    visuals->createFont(text, true);
}

// Returns the middle of the box around the enemies, not their average: x positions of 0, 100 and
// 500 give 250, not 200. Without a suitable enemy the result is a default Vec2.
Vec2 roleBase::findEnemyCenterPos() const
{
    BattleBase* scene = battleScene();
    std::optional<Rect> box; // `width` and `height` contain the opposite corner, not the size
    if (scene)
        for (const Ref<roleBase>& enemy : scene->getRoleEnemyList(*this)) {
            if (enemy->nottarget)
                continue;
            const Vec2 place = enemy->position();
            const Rect old = box.value_or(Rect{place.x, place.y, place.x, place.y});
            box = Rect{std::min(old.x, place.x), std::min(old.y, place.y), std::max(old.width, place.x),
                std::max(old.height, place.y)};
        }
    return box ? Vec2{(box->x + box->width) / 2, (box->y + box->height) / 2} : Vec2();
}

// Picks a point in the box around the enemies, which need not be near one of them. It draws x and
// then y from the fight's random numbers.
Vec2 roleBase::findEnemyRandPos() const
{
    const RoleList* enemies = battleScene() ? &battleScene()->getRoleEnemyList(*this) : nullptr;
    if (!enemies || enemies->empty())
        return {};
    Vec2 low = enemies->front()->position(), high = low;
    for (const Ref<roleBase>& enemy : *enemies) {
        low = {std::min(low.x, enemy->x()), std::min(low.y, enemy->y())};
        high = {std::max(high.x, enemy->x()), std::max(high.y, enemy->y())};
    }
    const double x = static_cast<double>(battle::random.integer(std::lround(low.x), std::lround(high.x)));
    return {x, static_cast<double>(battle::random.integer(std::lround(low.y), std::lround(high.y)))};
}
