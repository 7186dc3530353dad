/*
 * Decides which skill a fighter can use at the moment, and counts down the timers on which this
 * depends. getReadySkill() chooses among the fighter's skills, while isCoreSkillReady() and
 * isSkillReady() answer for one particular skill; an empty result means that nothing is ready.
 * They read each slot's `curCD` and the cooldowns in `GCD` that groups of skills share.
 * usedSkillEffectGCD() starts the group cooldowns, and timeMornitor() counts both kinds down to
 * exactly 0, the value that the checks compare with.
 */
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"
#include "tools/mathtools.h"

#include <algorithm>

namespace {

// Counts a timer down. If less than `timeTolerance` is left, the timer becomes 0.
void count(double& left, double dt)
{
    // With 0.01 left and a `dt` of 0.03, the timer would become -0.02, and checks such as `curCD
    // == 0` would fail from then on.
    if (left > 0 && (left -= dt) <= timeTolerance)
        left = 0;
}

template <class K> void countAll(std::map<K, double>& timers, double dt)
{
    // Expired entries are removed, so a missing key means that the time is over. erase() returns
    // the next entry, which keeps the loop valid.
    for (auto timer = timers.begin(); timer != timers.end();)
        timer = (timer->second -= dt) <= 0 ? timers.erase(timer) : std::next(timer);
}

} // namespace

// --- choice of a ready skill ---

bool roleBase::isInRange(const SkillRow& row) const
{
    // Needs a scene and a target. The range reaches to the target's edge: with an `atkradius` of
    // 100 and a target radius of 20, a distance of 120 is still enough.
    return battleScene()->checkRoleThrough(*this, *target)
        || getDistanceX(position(), target->position()) <= row.atkradius + target->radius;
}

bool roleBase::isGroupReady(int group) const
{
    // A group that has not been started yet has no entry and is ready.
    const auto left = GCD.find(group);
    return left == GCD.end() || left->second == 0;
}

bool roleBase::hasPointsFor(const SlotRef& slot) const { return isSPEnought(slot) || CheckSPFree(slot->id); }

// Returns whether the fighter could cast this skill now, apart from the distance to its target.
bool roleBase::isUsable(const SlotRef& slot) const
{
    const SkillRow& row = *slot->value;
    // A `castPrelevel` of -1 keeps a skill out of the automatic choice, but isSkillReady() can
    // still return it.
    return slot->curCD == 0 && row.castPrelevel > -1 && isGroupReady(row.gcdg) && hasPointsFor(slot)
        && (row.unlockRarity == 0 || data["Rarity"].number() >= row.unlockRarity) && useSkillHPCheck(row)
        && (row.blockroleId.empty() || !battleScene()->checkRoleExist(row.blockroleId, team)) && hasFallenFriend(row)
        && hasDebuffedFriend(row);
}

// Returns the usable skill with the highest priority (`castPrelevel`), or null. If several skills have this priority,
// the first one is returned.
SlotRef roleBase::bestSkill() const
{
    SlotRef best;
    // The priority is compared first, so the longer checks run only for a slot that would replace
    // `best`.
    for (const SlotRef& slot : skillInfo)
        if ((!best || slot->value->castPrelevel > best->value->castPrelevel) && isUsable(slot)
            && isInRange(*slot->value))
            best = slot;
    return best;
}

SlotRef roleBase::getReadySkill()
{
    if (!battleScene() || !target)
        return {};
    if (automatic) {
        // The order of these checks is the order of preference, down to the normal attack. This
        // skill needs only its own cooldown, not the range.
        if (*gushenSkill && gushenSkill->curCD == 0)
            return gushenSkill;
        if (*coreSkill && (team == SOILDER_TEAM::BLUE_TEAM || battleScene()->fullAuto)
            && hasFallenFriend(*coreSkill->value))
            if (const SlotRef core = isCoreSkillReady())
                return core;
        if (const SlotRef best = bestSkill())
            return best;
    }
    // Without `automatic`, this is the only skill that can be returned.
    const bool strikes = *normalATKInfo && normalATKInfo->curCD == 0 && isGroupReady(normalATKInfo->value->gcdg)
        && isInRange(*normalATKInfo->value);
    return strikes ? normalATKInfo : nullptr;
}

SlotRef roleBase::isCoreSkillReady(bool force)
{
    if (!*coreSkill || !target || target->dead() || dead())
        return {};
    // `force` skips anger, cooldown, silence and range, but not the checks above for a living
    // fighter and target.
    const bool ready = force
        || (anger >= 100 && coreSkill->curCD == 0 && !checkSkillSilence(*coreSkill->value)
            && isInRange(*coreSkill->value));
    return ready ? coreSkill : nullptr;
}

SlotRef roleBase::isSkillReady(std::int64_t skillId, bool ignoreCD)
{
    if (*gushenSkill && gushenSkill->id == skillId && gushenSkill->curCD == 0)
        return gushenSkill;
    // Depends only on the skill that must have been learnt, if there is one. Neither a target nor
    // a cooldown is checked.
    if (*qishouInfo && qishouInfo->id == skillId) {
        const std::int64_t needed = value["bufflearnskillid"].id();
        const bool learnt = !needed
            || (isSkillLearnt(needed) && checkSkillLevel(needed) >= value["bufflearnskilllevel"].number());
        return learnt ? qishouInfo : nullptr;
    }
    if (!battleScene() || !target || target->dead() || dead())
        return {};
    const auto hasId = [skillId](const SlotRef& slot) { return slot->id == skillId; };
    if (const auto found = std::ranges::find_if(skillInfo, hasId); found != skillInfo.end()) {
        const SlotRef& slot = *found;
        const SkillRow& row = *slot->value;
        // `ignoreCD` skips the skill's own cooldown and that of its group; points, health, silence
        // and range still count.
        const bool cooledDown = ignoreCD || (slot->curCD == 0 && isGroupReady(row.gcdg));
        const bool ready = cooledDown && hasPointsFor(slot) && useSkillHPCheck(row) && !checkSkillSilence(row)
            && isInRange(row);
        return ready ? slot : nullptr;
    }
    // Several slots may have the same id: one that fails the first condition is passed over, and
    // the first that meets it decides the result.
    for (const SlotRef& slot : qteSkill) {
        const SkillRow& row = *slot->value;
        if (slot->id == skillId && slot->curCD == 0 && isGroupReady(row.gcdg) && isSPEnought(slot)
            && !checkSkillSilence(row) && isInRange(row)) {
            const bool hasBuff = !row.buffIdLimit || checkBuffIdExist(row.buffIdLimit, row.bufflayerlimit);
            return hasBuff && useSkillHPCheck(row) ? slot : nullptr;
        }
    }
    return {};
}

bool roleBase::isSPEnought(const SlotRef& slot) const { return slot && slot->cutPoint <= skillPoint; }

// A negative `cutPoint` costs nothing.
int roleBase::getReduceSP(const SlotRef& slot) const { return slot ? std::max(0, slot->cutPoint) : 0; }

bool roleBase::useSkillHPCheck(const SkillRow& row) const
{
    enum { OfTarget = 1, Own, OfAnyFriend };
    const auto fits = [&row](const roleBase& role) {
        return role.getHPPercent() >= row.needhpmin && role.getHPPercent() <= row.needhpmax;
    };
    // Both health limits are inclusive. Any type other than these three means that the skill has
    // no health condition.
    switch (row.hpchecktype) {
    case OfTarget: return itarget && !itarget->dead() && fits(*itarget);
    case Own: return fits(*this);
    case OfAnyFriend:
        return battleScene()
            && std::ranges::any_of(battleScene()->getRoleTeamList(*this),
                [&](const Ref<roleBase>& friendly) { return fits(*friendly); });
    default: return true;
    }
}

// Returns false if the skill revives members of the team, but none of them is dead.
bool roleBase::hasFallenFriend(const SkillRow& row) const
{
    return !row.needdeathstate
        || std::ranges::any_of(battleScene()->waitReliveList,
            [this](const Ref<roleBase>& fallen) { return fallen->team == team; });
}

// Returns false if the skill only removes harmful buffs, but nobody in the team has one.
bool roleBase::hasDebuffedFriend(const SkillRow& row) const
{
    constexpr int harm = 2;
    const auto hasHarmfulBuff = [](const Ref<roleBase>& friendly) {
        return std::ranges::any_of(friendly->buffList,
            [](const ActiveBuff& buff) { return buff->value->bufftype == harm; });
    };
    return !row.needdebuff || std::ranges::any_of(battleScene()->getRoleTeamList(*this), hasHarmfulBuff);
}

bool roleBase::checkSkillSilence(const SkillRow& row) const { return row.atkType == ATK_TYPE::MAGIC && checkSilence(); }

double getSkillValueByKey(const roleBase* role, const SkillRow& row, const battle::ScaledValue& column)
{
    return column.at(role ? role->checkSkillLevel(row.id) : 0);
}

// --- timers ---

void roleBase::usedSkillEffectGCD(const SlotRef& slot)
{
    // Group 0 stands for the skill's own group. With a `gcdg` of 3, the entries {0: 1.5, 4: 1} set
    // group 3 to 1.5 seconds and group 4 to 1. A cooldown that is still running is overwritten,
    // even by a shorter one.
    for (const auto& [group, seconds] : slot->value->gcd)
        GCD[group ? group : slot->value->gcdg] = seconds;
}

void roleBase::timeMornitor(double dt)
{
    for (auto& [group, left] : GCD)
        count(left, dt);
    stateTime = std::max(0.0, stateTime - dt);
    countAll(hcList, dt);
    callInfoMornitor(dt, callList);
    skillTimeMornitor(dt);
    cfBuffListCheck(dt);
    visuals->updateBars(dt);
}

void roleBase::skillTimeMornitor(double dt)
{
    for (const SlotRef* slot : {&coreSkill, &gushenSkill, &normalATKInfo})
        count((*slot)->curCD, dt);
    for (const auto* slots : {&skillInfo, &qteSkill})
        for (const SlotRef& slot : *slots)
            count(slot->curCD, dt);
    // Runs after the countdown, so that checkQTE() sees the cooldowns of this update.
    if (BattleBase* scene = battleScene())
        scene->checkQTE(*this);
}

void roleBase::cfBuffListCheck(double dt) { countAll(cfBuffList, dt); }
