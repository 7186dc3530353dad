/*
 * Turns the release of a skill into delayed effects and carries out its hits when they are due.
 * shifangLogic chooses by the row's type: missiles and summoned creatures wait in callList and
 * callRoleList, bombs and revivals run on timers, and direct hits go through instantHit into
 * hitList or deadhitList. delayHitMornitor counts such a list down and hands due hits to applyHit,
 * which finds the victims with findSkillTarget, damages or heals them, and then reports the
 * results to the triggers through cfCheck. Time passes between these stages, so fighters are kept
 * as weak references and checked again before use.
 */
#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"
#include "scene/battle/item/moveitems.h"
#include "tools/mathtools.h"

#include <algorithm>

namespace {

// Returns whether hits take effect in the battle's current state. They don't, for example, while the player's team
// walks on to the next wave of a stage.
bool takesHits(const BattleBase& scene)
{
    const int now = scene.getState();
    const bool fights = now == GAME_STATE::FIGHT || now == GAME_STATE::STATE_WAIT_CASTBUFF
        || now == GAME_STATE::FORWARD;
    // The state matters in these two battle types alone; in the others hits take effect in every
    // state.
    switch (scene.type) {
    case BATTLE_TYPE::SINGLE_DT: return fights;
    case BATTLE_TYPE::JINGJICHANG: return fights || now == GAME_STATE::WAIT;
    default: return true;
    }
}

// The columns for separate hits can be shorter than `delaytime`. A missing entry then counts as
// zero instead of being read past the end.
template <class T> T at(const std::vector<T>& list, std::size_t i) { return i < list.size() ? list[i] : T(); }

// Removes a random fighter from the list and returns it.
roleBase* takeRandom(std::vector<roleBase*>& list, Random& random)
{
    // The list must not be empty, because the upper bound would then be -1 and there would be
    // nothing to erase.
    const auto chosen = list.begin() + random.integer(0, static_cast<std::int64_t>(list.size()) - 1);
    roleBase* role = *chosen;
    list.erase(chosen);
    return role;
}

void removeUntouchable(std::vector<roleBase*>& list)
{
    std::erase_if(list, [](const roleBase* role) { return role->nottarget; });
}

} // namespace

// --- release of a skill, by its type ---

void roleBase::shifangLogic(const SlotRef& given, SkillRef row, bool tick)
{
    // Without a slot, the skill being cast is used. A given row takes precedence over the slot's
    // row, but `extraSP` and the pace below still come from the slot.
    const SlotRef slot = given ? given : curSkill;
    if (!row && slot)
        row = slot->value;
    BattleBase* scene = battleScene();
    if (!row || !scene)
        return;
    const double extraSP = slot ? slot->extraSP : 0, pace = actionSpeed(slot ? *slot->value : *row);
    userSkillAddAnger(*row);
    // Calls a copy of the function, so the callee can replace or clear `skillFinishFun` while it
    // runs.
    if (const auto callback = scene->skillFinishFun)
        callback(row->id);
    // Comes before the triggers and the switch, since both use `target`.
    checkMyTargetBeforeAttack();
    if (BattleBase::isGuShenSkill(row->id))
        visuals->showGodSkill(row);
    cfCheck({.src = this, .target = target.get(), .gate = CF_CHECK_TYPE::CFTP_SKILL_SHIFANG, .value = row,
        .extraSP = extraSP});

    switch (row->type) {
    case SKILL_TYPE::STP_INSTANT_HIT: return instantHit(row, nullptr, extraSP, {}, tick);
    case SKILL_TYPE::STP_CALL_TRACE_ITEM: return launchTracing(row, extraSP, pace);
    case SKILL_TYPE::STP_CALL_CREATURE:
        // Queues one creature per entry of `delaytime`: {0.5, 1} gives two creatures, after 0.5
        // and 1 seconds. The pace does not shorten these waits.
        for (const double wait : row->delaytime)
            callRoleList.push_back({wait, row->callId, data.clone(), row->callroledelaytime, row});
        return;
    case SKILL_TYPE::STP_DELAY_EXPLODE_ALL: return throwBomb(row, row->lifeTime / pace);
    case SKILL_TYPE::STP_FLY_CRASH: callList.push_back({row, target, row->calldelaytime / pace}); return;
    case SKILL_TYPE::STP_CHONGFENG: return charge(row, extraSP, tick);
    case SKILL_TYPE::STP_THROW:
        callList.push_back({row, row->trbrand ? RoleWeak(scene->findRandTarget(*this)) : target,
            row->calldelaytime / pace});
        return;
    case SKILL_TYPE::STP_RELIVE: return callBack(row);
    default: return;
    }
}

// Launches missiles that follow their targets. A single missile chooses its target when it starts. Several missiles get
// different targets.
void roleBase::launchTracing(const SkillRef& row, double extraSP, double pace)
{
    // The target stays empty here and the caster is passed along instead. The delay is divided by
    // the haste, not by the pace of the animation.
    if (row->traceItemMax == 1) {
        callList.push_back({row, {}, row->calldelaytime / attributes.battle_getHasteInfo(), extraSP, this});
        return;
    }
    std::vector<roleBase*> enemies = battleScene()->EnemyListWithClose(*this);
    removeUntouchable(enemies);
    // Ends early when the enemies run out: with `traceItemMax` 5 and three enemies, three missiles
    // start.
    for (int i = 0; i < row->traceItemMax && !enemies.empty(); ++i) {
        roleBase* victim = row->trbrand ? takeRandom(enemies, battle::random) : enemies.front();
        // Needed for the enemy taken from the front, who would otherwise be chosen again.
        // takeRandom has already removed its choice, so nothing happens in that case.
        std::erase(enemies, victim);
        callList.push_back({row, victim, row->calldelaytime / pace, extraSP});
    }
}

// Throws a bomb into the middle of the enemies, which hits all of them when it explodes.
void roleBase::throwBomb(const SkillRef& row, double seconds)
{
    constexpr double flightSpeed = 1800, burstSeconds = 1, maxSeconds = 50;
    if (!parent())
        return;
    const auto bomb = makeJumpItem(*this, row, flightSpeed, findEnemyCenterPos());
    bomb->setLifeTime(maxSeconds);
    bomb->setOpacity(0);
    bomb->run(fadeIn(0.2));
    parent()->add(bomb, z() + 1);
    // The explosion begins one second before `seconds` have passed: 3 gives a delay of 2 seconds,
    // and 0.5 gives none. The timer runs on the bomb, so the caster can be gone by then and is
    // held weakly.
    bomb->after(std::max(0.0, seconds - burstSeconds), [caster = RoleWeak(this), row, burst = bomb.get()] {
        burst->waitDelete = true; // the bomb's next update shows the explosion and removes the bomb
        if (!caster || !battleScene())
            return;
        // Loops over a copy, because a hit can kill a fighter and so change the scene's list
        // during the loop.
        for (const Ref<roleBase>& enemy : RoleList(battleScene()->getRoleEnemyList(*caster))) {
            const TriggerResultRecord changes = cfCheck(
                {.src = caster.get(), .target = enemy.get(), .gate = CF_CHECK_TYPE::CFTP_BEFORE_HIT, .value = row});
            // The bomb bypasses applyHit: it makes no isHit check, so it cannot be dodged here,
            // and it reports no CFTP_HIT afterwards.
            HitRecord hit = enemy->getDamage(row, *caster, false, 0, &changes);
            enemy->roleHurt(hit);
        }
    });
}

// Runs at the target and queues the skill's hits at once. Their delays count from the start of the
// run, not from the arrival.
void roleBase::charge(const SkillRef& row, double extraSP, bool tick)
{
    if (!target)
        return setState(SOILDER_STATE::STATE_ACTIVE);
    setState(SOILDER_STATE::STATE_CHONGFENG);
    speed = row->speed > 0 ? row->speed : initspeed;
    // The fighter stops where its normal attack reaches the target's edge. With a distance of 500,
    // a target radius of 40 and an `atkradius` of 60, it runs 400, which takes 0.5 seconds at
    // speed 800.
    const double reach = target->radius + (*normalATKInfo ? normalATKInfo->value->atkradius : 0);
    const double distance = getDistanceX(position(), target->position()) - reach;
    // `distance` is negative if the target is already closer than the reach. The fighter then
    // moves backwards, and the absolute value keeps the time positive.
    stateTime = std::abs(distance) / speed;
    if (distance != 0)
        moveBy({distance * getDirection(), 0});
    play(chongfengName, false, speed / initspeed * 2);
    showCharge(*this, *target);
    instantHit(row, nullptr, extraSP, {}, tick);
}

// Waits for the first entry of `delaytime`, or not at all if the list is empty. The battle is
// looked up after the wait, because it can have ended meanwhile. Other values of `relivetype`
// revive nobody.
void roleBase::callBack(const SkillRef& row)
{
    after(at(row->delaytime, 0), [this, row] {
        BattleBase* scene = battleScene();
        if (!scene)
            return;
        switch (row->relivetype) {
        case 1: return scene->reliveRolefirst(*this, row->relivehp, row->relivebuff);
        case 2: return scene->reliveRolelast(*this, row->relivehp, row->relivebuff);
        case 3: return scene->reliveAll(*this, row->relivehp, row->relivebuff);
        default: return;
        }
    });
}

// --- delayed hits ---

void roleBase::instantHit(const SkillRef& row, roleBase* victim, double extraSP, std::optional<Vec2> srcPos, bool tick)
{
    // The state is checked when hits are queued. Hits that are already waiting are not checked
    // again in applyHit.
    const BattleBase* scene = battleScene();
    if (!scene || !takesHits(*scene)) {
        logInfo("battle", "增加BUFF失败, 不在战斗状态,也不在加起手buff状态!");
        return;
    }
    const double pace = actionSpeed(*row);
    for (std::size_t i = 0; i < row->delaytime.size(); ++i) {
        // A negative delay switches off one hit without shifting the other columns. With a pace of
        // 2, {0.2, -1, 0.6} gives hits after 0.1 and 0.3 seconds, which use the entries 0 and 2 of
        // `beatback` and the rest.
        if (row->delaytime[i] < 0)
            continue;
        // `beginTarget` keeps the target of this moment for the triggers, even if the fighter has
        // changed its target when the hit lands.
        DelayedHitRecord hit{.value = row, .time = row->delaytime[i] / pace,
            .target = victim ? RoleWeak(victim) : target, .extraSP = extraSP, .beatback = at(row->beatback, i) != 0,
            .beattime = at(row->beattime, i), .beatheight = at(row->beatheight, i), .beatdis = at(row->beatdis, i),
            .yztime = at(row->yztime, i), .srcPos = srcPos, .isyindao = tick, .beginTarget = target};
        // Chooses the victims now and stores them, so that the effect is shown on the same
        // fighters that are hit later. Otherwise `targetList` stays without a value and applyHit
        // searches when the hit is due.
        if (tick && !row->actionEffect.empty()) {
            hit.targetList = findSkillTarget(*row, hit.target.get(), srcPos, battle::random);
            for (const RoleWeak& member : *hit.targetList)
                visuals->createShifangEffect(row, member.get());
        }
        (dead() ? deadhitList : hitList).push_back(std::move(hit));
    }
}

void roleBase::delayHitMornitor(double dt, std::vector<DelayedHitRecord>& list)
{
    // Counts down once, before any hit is applied, so hits added during the loop below do not lose
    // this step's time.
    for (DelayedHitRecord& hit : list)
        hit.time -= dt;
    // Searches the list again after each hit, because a hit can add others to the list or clear it.
    for (;;) {
        // Takes the first due hit in the order of the list, which need not be the one with the
        // shortest time.
        const auto due = std::ranges::find_if(list,
            [](const DelayedHitRecord& hit) { return hit.time < -timeTolerance; });
        if (due == list.end())
            return;
        // The record is moved out and erased before it is applied, because applyHit can change the
        // list and invalidate `due`.
        const DelayedHitRecord hit = std::move(*due);
        list.erase(due);
        applyHit(hit);
    }
}

namespace {

// The result of a hit for one of its targets.
struct Outcome {
    // A miss sets `missed` and leaves `damage` without a value; a heal leaves all three at their
    // defaults.
    bool missed = false, blocked = false;
    std::optional<HitRecord> damage; // sum of the hit and its extra strikes; has no value for a heal
};

Outcome heal(roleBase& healer, roleBase& receiver, const SkillRef& row, double part, const TriggerResultRecord& changes)
{
    HitRecord cure = receiver.getCure(row, healer, &changes);
    cure.num *= part;
    for (HitRecord& extra : cure.msList)
        receiver.roleCure(extra);
    receiver.roleCure(cure);
    return {};
}

// Computes the damage first and then decides whether it hits, because isHit needs the finished
// record. The values for the knock-back are copied from the launched hit before roleHurt receives
// them.
Outcome strike(roleBase& attacker, roleBase& victim, const DelayedHitRecord& launched, double part,
    const TriggerResultRecord& changes)
{
    HitRecord hit = victim.getDamage(launched.value, attacker, false, launched.extraSP, &changes);
    hit.info = changes;
    hit.beatback = launched.beatback;
    hit.beattime = launched.beattime;
    hit.beatheight = launched.beatheight;
    hit.beatdis = launched.beatdis;
    hit.yztime = launched.yztime;
    hit.num *= part;
    hit.dangnum *= part;
    if (!attacker.isHit(victim, hit)) {
        victim.dodge(attacker, launched.value);
        return {.missed = true};
    }
    double dealt = 0;
    for (HitRecord& extra : hit.msList)
        dealt += victim.roleHurt(extra);
    dealt += victim.roleHurt(hit);
    // The sum uses what roleHurt returned, not the computed amounts: if an extra strike returns 30
    // and the main hit 80, `num` is 110.
    Outcome outcome{.blocked = hit.dang, .damage = HitRecord()};
    outcome.damage->num = dealt;
    outcome.damage->src = &attacker;
    outcome.damage->id = hit.id;
    outcome.damage->value = launched.value;
    outcome.damage->isbaoji = hit.isbaoji;
    return outcome;
}

} // namespace

// Works in two passes: all victims are damaged or healed first, and the CFTP_HIT triggers follow,
// so these see the state after the complete hit.
void roleBase::applyHit(const DelayedHitRecord& hit)
{
    enum { Damages, Heals };
    const SkillRef& row = hit.value;
    visuals->playSound(row->hitSound);
    checkMyTargetBeforeAttack();
    // If the intended target has died or vanished since the launch, the fighter's current target
    // takes its place.
    const RoleWeak main = hit.target && !hit.target->dead() ? hit.target : target;
    const std::vector<RoleWeak> victims = hit.targetList
        ? *hit.targetList
        : findSkillTarget(*row, main.get(), hit.srcPos, battle::random);

    std::vector<Outcome> outcomes(victims.size());
    double total = 0;
    for (std::size_t i = 0; i < victims.size(); ++i) {
        // Checked for each victim in turn, because the hits and triggers of earlier ones can kill
        // or remove it.
        if (!victims[i] || victims[i]->dead())
            continue;
        roleBase& victim = *victims[i];
        TriggerResultRecord changes = cfCheck(
            {.src = this, .target = &victim, .gate = CF_CHECK_TYPE::CFTP_BEFORE_HIT, .value = row});
        // Counts all chosen victims, including those skipped above, so the divisor is the same for
        // everyone in this hit.
        changes.divide = static_cast<int>(victims.size());
        // The main target gets the full amount and others a share: with `secondaryPercent` 0.5, an
        // amount of 200 becomes 100.
        const double part = &victim == main.get() ? 1 : row->secondaryPercent;
        if (row->isCure == Heals)
            outcomes[i] = heal(*this, victim, row, part, changes);
        else if (row->isCure == Damages)
            outcomes[i] = strike(*this, victim, hit, part, changes);
        if (outcomes[i].damage)
            total += outcomes[i].damage->num;
    }
    for (std::size_t i = 0; i < victims.size(); ++i) {
        if (outcomes[i].missed || !victims[i])
            continue;
        // Must be set before cfCheck, as it describes the victim whose triggers are checked next.
        cfdang = outcomes[i].blocked;
        cfCheck({.src = this, .target = victims[i].get(), .gate = CF_CHECK_TYPE::CFTP_HIT, .value = row,
            .damage = outcomes[i].damage ? &*outcomes[i].damage : nullptr, .extraSP = hit.extraSP,
            .beginTarget = hit.beginTarget.get()});
    }
    // Fires once for the whole hit: damage of 100, 50 and 50 gives one call with 200. Heals and
    // complete misses leave the total at 0 and do not fire it.
    if (total > 0)
        cfCheck({.src = this, .gate = CF_CHECK_TYPE::CFTP_XI_XUE, .value = row, .extraSP = hit.extraSP, .damagenum = total});
}

// --- targets of a hit ---

std::vector<RoleWeak> roleBase::findSkillTarget(const SkillRow& row, roleBase* victim, std::optional<Vec2> srcPos,
    Random& random)
{
    enum { AroundCaster, AroundTarget, AroundPoint };
    enum { NearestFirst, WeakestFirst, AnyOrder, FarthestFirst, AllFarthestFirst };
    enum { First = 1, Last };
    BattleBase* scene = battleScene();
    if (!scene)
        return {};
    double x = position().x;
    int facing = getDirection();
    switch (row.origin) {
    case AroundCaster: break;
    case AroundTarget:
        // The replacement also counts as the victim for `curTargetSelected` below.
        if (!victim)
            victim = scene->findClosestEnemy(*this);
        if (!victim)
            return {};
        x = victim->position().x;
        facing = victim->getDirection();
        break;
    // Without a point, the range stays at the caster. The facing is fixed, so `forwardrange`
    // extends to the right whichever way the caster looks.
    case AroundPoint:
        if (srcPos)
            x = srcPos->x;
        facing = 1;
        break;
    default: logWarning("self.target error!"); return {};
    }
    // The ranges are mirrored with the facing. For x = 500, `backrange` 50 and `forwardrange` 200,
    // the area is 450 to 700 when facing right and 300 to 550 when facing left.
    const double left = x - (facing == 1 ? row.backrange : row.forwardrange);
    const double right = x + (facing == 1 ? row.forwardrange : row.backrange);
    const bool isOpeningSkill = *qishouInfo && qishouInfo->id == row.id;
    std::vector<roleBase*> found = scene->findRangeRoleList(*this, left, right, row.targetType, isOpeningSkill,
        row.targetneedbuffid);

    // Measures from the middle of the area, not from its origin: 575 for an area from 450 to 700.
    const auto fromMiddle = [middle = (left + right) / 2](const roleBase* one) {
        return std::abs(one->position().x - middle);
    };
    switch (row.targetlistsort) {
    case NearestFirst: std::ranges::stable_sort(found, {}, fromMiddle); break;
    case FarthestFirst: std::ranges::stable_sort(found, std::greater(), fromMiddle); break;
    case WeakestFirst: std::ranges::stable_sort(found, {}, &roleBase::getHPPercent); break;
    case AnyOrder:
        // Shuffles by drawing random fighters until none are left, so that the limit below keeps a
        // random selection.
        for (std::vector<roleBase*> waiting = std::exchange(found, {}); !waiting.empty();)
            found.push_back(takeRandom(waiting, random));
        break;
    // Discards the search by range and takes the enemies at any distance, so untouchable ones must
    // be removed here. Distances count from the origin `x`.
    case AllFarthestFirst:
        found.clear();
        for (const Ref<roleBase>& enemy : scene->getRoleEnemyList(*this))
            found.push_back(enemy.get());
        removeUntouchable(found);
        std::ranges::stable_sort(found, std::greater(),
            [x](const roleBase* one) { return std::abs(one->position().x - x); });
        break;
    default: logWarning("delayHitMornitor targetlistsort = %d error", row.targetlistsort); return {};
    }
    // Removes the victim first so that it cannot appear twice. It is added even if the search did
    // not find it.
    if (row.curTargetSelected && victim) {
        std::erase(found, victim);
        if (row.curTargetSelected == First)
            found.insert(found.begin(), victim);
        else if (row.curTargetSelected == Last)
            found.push_back(victim);
    }
    // Applied last, so the limit includes the victim: one placed last behind four others is cut
    // off by a limit of 3. A negative limit counts as 0 and gives no targets.
    if (const auto maxTargets = static_cast<std::size_t>(std::max(0, row.targetnumMax)); found.size() > maxTargets)
        found.resize(maxTargets);
    return {found.begin(), found.end()};
}

roleBase* roleBase::findHPLowestRole()
{
    roleBase* lowest = this;
    // Starts above the largest possible share of 1, so the first team member replaces the fighter
    // itself. Among equal shares the last member wins. Without a battle or members, the fighter
    // itself is returned.
    double lowestShare = 2;
    if (BattleBase* scene = battleScene())
        for (const Ref<roleBase>& member : scene->getRoleTeamList(*this))
            if (member->getHPPercent() <= lowestShare) {
                lowestShare = member->getHPPercent();
                lowest = member.get();
            }
    return lowest;
}
