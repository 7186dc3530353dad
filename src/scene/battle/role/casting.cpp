/*
 * Takes a fighter's skill from the choice to the release. roleAction() picks or checks a slot, and
 * begin() pays for it, sets the cooldowns and enters dealYubei(). From there, a phase whose time
 * is 0 or less calls the next one at once, so an instant skill is released within the same call.
 * Otherwise the phase stores a timer, which Atkupdate() counts down before it carries on with
 * curSkill. A phase timer of -1 is idle. Channels without hasydprocess run apart from this chain,
 * in no_yd, and specialYindaoMornitor() advances them.
 */
#include "scene/battle/role/rolebase.h"

#include "data/gamesetting.h"
#include "scene/base/systempromptui.h"
#include "scene/battle/battlebase.h"

#include <algorithm>

namespace {

constexpr int maxSkillPoints = 5;

bool isRunning(double timer) { return timer > -timeTolerance; }

bool pausesOthers(const SkillRow& row) { return row.yubeipause || row.chantpause || row.shifangpause; }

// The new slot shares the row. Without a row it is still returned, but holds no skill.
SlotRef slotOf(const SkillRef& row)
{
    const auto slot = std::make_shared<RoleSkillRecord>();
    if (row) {
        slot->id = row->id;
        slot->value = row;
    }
    return slot;
}

} // namespace

// --- choice of the skill ---

bool roleBase::roleAction(std::int64_t skillId, bool force)
{
    if (!battleScene() || ting || (checkOutcontrol() && !force))
        return false;
    const SlotRef slot = skillId ? prepareOrderedSkill(lessonSkill(skillId), force) : chooseSkill();
    if (!slot)
        return false;
    begin(slot);
    return true;
}

SlotRef roleBase::chooseSkill()
{
    // Any value but -1 means that a chant is going on, which the fighter's own choice must not
    // break off.
    if (chantTime != -1)
        return {};
    const SlotRef slot = getReadySkill();
    if (!slot)
        setState(SOILDER_STATE::STATE_ACTIVE);
    return slot;
}

SlotRef roleBase::prepareOrderedSkill(std::int64_t skillId, bool force)
{
    BattleBase& scene = *battleScene();
    const int now = scene.getState();
    if (now != GAME_STATE::FIGHT && now != GAME_STATE::FORWARD && now != GAME_STATE::STATE_WAIT_CASTBUFF)
        return {};
    const bool isOpeningSkill = *qishouInfo && qishouInfo->id == skillId;
    if (!force && !isOpeningSkill && (!target || target->dead())) {
        setState(SOILDER_STATE::STATE_ACTIVE);
        return {};
    }
    const bool isCore = *coreSkill && coreSkill->id == skillId;
    SlotRef slot;
    if (isCore) {
        // A running chant doesn't hold up the core skill, unlike the skills in the other branch.
        // startUltimate() calls interrupt() once the cast begins.
        roleBase* victim = scene.findRoleTargetBySkill(*this, coreSkill);
        if (!victim || dead() || (scene.pMap && scene.pMap->coreSkillLock != 0))
            return {};
        target = victim;
        slot = isCoreSkillReady(force);
    } else {
        if ((now != GAME_STATE::FIGHT && !isNewbieAni() && !isOpeningSkill) || (chantTime != -1 && !force))
            return {};
        // A forced skill ends the current chant, even if the forced skill then can't be cast.
        chantTime = -1;
        visuals->yinchangCancel();
        if (force && !target)
            target = scene.findRoleTargetBySkill(*this, slotOf(battle::skillRow(skillId)));
        slot = isSkillReady(skillId, force);
    }
    // An order with force gets past the control check in roleAction(), but a fighter out of
    // control still needs a skill whose row has outcontrol set.
    if (!slot || (checkOutcontrol() && !slot->value->outcontrol))
        return {};
    // Checked last, so that the message, which says that there is no teammate to revive, appears
    // only if nothing else prevents the cast.
    if (!hasFallenFriend(*slot->value)) {
        systemPromptUI::create("没有可复活的队友!");
        return {};
    }
    if (!isCore)
        menualReset();
    return slot;
}

// Chooses one of the variants of a normal attack at random.
void roleBase::checkRandomAtk(const SlotRef& slot)
{
    if (slot->idList.empty())
        return;
    // With three variants, last is 2 and the index is 0, 1 or 2. Only the id and the row change
    // below; the slot keeps its cd.
    const std::int64_t last = static_cast<std::int64_t>(slot->idList.size()) - 1;
    const auto chosen = static_cast<std::size_t>(battle::random.integer(0, last));
    slot->id = slot->idList[chosen];
    slot->value = slot->valueList[chosen];
}

void roleBase::begin(const SlotRef& slot)
{
    BattleBase& scene = *battleScene();
    // The variant is drawn first, because the cooldown, the cost and the phases below read the row
    // that it leaves in the slot.
    checkRandomAtk(slot);
    const SkillRef row = slot->value;
    if (slot == gushenSkill || slot == coreSkill)
        visuals->playSound("9999");
    if (slot == coreSkill)
        startUltimate(*row);

    curSkill = slot;
    resetGCDG();
    startCooldown(slot);
    if (row->showname && scene.mainRole && (scene.showFriendSkillName || isNewbieAni()))
        visuals->addShowSkillNameToList(row);

    const int cost = getReduceSP(slot);
    if (!CheckSPFree(slot->id))
        skillPoint -= cost;
    // With clearpoint, the skill also takes the points left after its cost. With 5 points and a
    // cost of 2, extraSP becomes 3, skillPoint 0 and curSkillCostPoint 5. The cost of a free skill
    // isn't deducted above, but still counts in curSkillCostPoint and usedSkillPoint.
    slot->extraSP = row->clearpoint ? std::exchange(skillPoint, 0) : 0;
    curSkillCostPoint = cost + slot->extraSP;
    cfCheck({.src = this, .target = target.get(), .gate = CF_CHECK_TYPE::CFTP_SKILL_USED, .value = row});
    skillUsedRemoveBuff(slot);

    // This may run as far as the release before it returns. The points from addPoint come
    // afterwards, so an instant skill is released without them.
    dealYubei(slot);

    skillPoint = std::clamp(skillPoint + row->addPoint, 0, maxSkillPoints);
    usedSkillPoint += cost + slot->extraSP;
    GCDF[row->gcdg] = GCD[row->gcdg];
    if (row->buffIdLimit)
        removeBuffById(row->buffIdLimit, row->bufflayerlimit);
    visuals->updateSKillPoint(skillPoint);
    scene.skillBeUsed(*this, row->id);
    visuals->showPreEffect(*row);
}

// An ultimate uses up all rage, and the camera moves to the fighter.
void roleBase::startUltimate(const SkillRow& row)
{
    BattleBase& scene = *battleScene();
    setAnger(0);
    interrupt();
    // Moves the camera to the caster until the paused fighters continue.
    if (scene.skillPauseEnable && pausesOthers(row)) {
        if (row.yubeicamarascale > 0)
            FOUC_SCALE_MAX = row.yubeicamarascale;
        scene.cameraFouc(*this);
    }
}

void roleBase::startCooldown(const SlotRef& slot)
{
    const SkillRow& row = *slot->value;
    const double haste = attributes.battle_getHasteInfo(), attackHaste = getNormalAtkHaste();
    usedSkillEffectGCD(slot);
    // A cd of 10 with cdhaste, a haste of 1.25 and an attack haste of 1 gives 8. Without cdhaste,
    // only the attack haste shortens it.
    slot->curCD = checkignoreCD(slot->id) ? 0 : slot->cd / (row.cdhaste ? haste : 1) / attackHaste;
    double& group = GCD[row.gcdg];
    // Divides the stored value in place, so each cast needs a fresh one; begin() calls resetGCDG()
    // just before. A fixed result other than 0 replaces the value and is not shortened by haste.
    group /= (row.gcdhaste ? haste : 1) * attackHaste;
    if (const double fixed = checkgcdresult(slot->id); fixed != 0)
        group = fixed;
    yd_ycTime = 0;
    yzTime = -1;
    resumeSkeleton();
}

// Casts a skill without the readiness checks, cost and cooldown of begin(). The slot is a new one,
// so the fighter's own slot keeps its state, and a comparison with normalATKInfo fails even for
// the normal attack. If the skill isn't found, done is called at once, so that the caller doesn't
// wait for it in vain.
void roleBase::useSkill(std::int64_t skillId, roleBase* victim, std::function<void()> done)
{
    const SkillRef row = findSkillValueByID(skillId);
    if (!row) {
        logWarning("fighter %d cannot cast the skill %d, because it does not have it", id, skillId);
        if (done)
            done();
        return;
    }
    target = victim;
    curSkill = slotOf(row);
    setState(SOILDER_STATE::STATE_ATTACK);
    beginSkill = true;
    skillcb = std::move(done);
    dealYubei(curSkill);
}

// --- phases of a cast: preparation, chant, channel, release ---

double roleBase::actionSpeed(const SkillRow& row) const
{
    // The rate sets how much of the haste reaches the animation: a haste of 1.5 and a rate of 0.5
    // give 0.5 * 0.5 + 1 = 1.25. A rate of 0 gives normal speed.
    return (attributes.battle_getHasteInfo() - 1) * row.actionanimationrate + 1;
}

void roleBase::pauseOthers(bool enabled)
{
    if (BattleBase* scene = battleScene(); enabled && scene && scene->skillPauseEnable)
        scene->BigSKillPause(*this);
}

void roleBase::dealYubei(const SlotRef& slot)
{
    const SkillRow& row = *slot->value;
    visuals->yubeiBegin(row);
    if (row.yubeiTime <= 0)
        return dealYinchang(slot);
    const double haste = attributes.battle_getHasteInfo();
    // The animation is sped up by the same factor, so both stay in step: 2 seconds at a haste of
    // 1.25 last 1.6.
    yubeiTime = row.yubeiTime / haste;
    play(row.yubeiAction, false, haste);
    pauseOthers(row.yubeipause);
}

void roleBase::dealYinchang(const SlotRef& slot)
{
    const SkillRow& row = *slot->value;
    // begin() has already fired the triggers for a used skill. They fire twice on purpose: this time, they can also
    // change the length of the chant.
    const TriggerResultRecord changes = cfCheck(
        {.src = this, .target = target.get(), .gate = CF_CHECK_TYPE::CFTP_SKILL_USED, .value = slot->value});
    // chattimerate counts for one cast, because the exchange empties it. A chanttime of 2, a
    // chatTimeby of 0.5 and no rate give 1 second before haste.
    const double time = row.chanttime * changes.chatTimeby
        * std::exchange(slot->chattimerate, std::nullopt).value_or(1);
    if (time <= 0)
        return dealYindao(slot);
    chantTime = chantFullTime = time / (row.ychaste ? attributes.battle_getHasteInfo() : 1) / getChantHaster();
    visuals->yinchangBegin(slot);
    if (BattleBase* scene = battleScene())
        scene->mainUI->yinchangBegin(*this);
    pauseOthers(row.chantpause);
    chantName = row.chantAction;
    // Starts the chant's animation now only if the fighter is idle, moving, hurt or attacking normally. Other
    // animations are played to their end first.
    const std::string shown = getCurAnimationName();
    for (const std::string* idle :
        {&daijiName, &paoName, &zouName, &shangName, *normalATKInfo ? &normalATKInfo->value->actionName : &daijiName})
        if (shown == *idle) {
            play(chantName, true);
            break;
        }
}

void roleBase::dealYindao(const SlotRef& slot)
{
    const SkillRow& row = *slot->value;
    if (row.ydtime <= 0)
        return dealShifang(slot);
    const double haste = attributes.battle_getHasteInfo();
    const double durationHaste = row.ydtimehaste ? haste : 1, intervalHaste = row.ydjghaste ? haste : 1;
    lockTime = row.locktime / haste;
    // Without hasydprocess, no timer of Atkupdate() is set, so the fighter can act again after the
    // lock while the ticks go on.
    if (!row.hasydprocess) {
        no_yd = {.lastTime = row.ydtime / durationHaste, .interval = row.interval / intervalHaste,
            .firstTime = row.firstefttime / intervalHaste, .skill = slot};
        return;
    }
    play(row.ydaction, true);
    yd_lastTime = row.ydtime / durationHaste;
    yd_interval = row.interval / intervalHaste;
    yd_firstTime = row.firstefttime / intervalHaste;
    yd_times = 0;
    yd_curTime = 0;
    visuals->yindaoBegin(slot);
    if (BattleBase* scene = battleScene())
        scene->mainUI->yindaoBegin(*this);
}

void roleBase::dealShifang(const SlotRef& slot, bool tick)
{
    const SkillRow& row = *slot->value;
    // A channel got its lock in dealYindao(). Setting it again on each tick would prolong it.
    if (row.ydtime <= 0)
        lockTime = row.locktime / attributes.battle_getHasteInfo();
    pauseOthers(row.shifangpause);
    // The caster or the scene may be gone when the pause ends, so the callback holds a weak
    // reference and asks for the scene again.
    if (BattleBase* scene = battleScene(); row.shifangpause && scene && scene->skillPauseEnable)
        scene->after(row.shifangpausetime, [caster = RoleWeak(this)] {
            if (BattleBase* current = battleScene(); current && caster)
                current->BigSKillResume(*caster);
        });
    const auto standsStill = [this] {
        const std::string shown = getCurAnimationName();
        return shown != paoName && shown != daijiName;
    };
    if (!row.actionName.empty() && (!tick || (slot == normalATKInfo && standsStill()))) {
        play(row.actionName, false, actionSpeed(row));
        // This is a copy, because the next normal attack may put another variant into the slot.
        actionSkill = std::make_shared<RoleSkillRecord>(*slot);
        visuals->playSound(row.actionSound);
    }
    shifangLogic(slot, {}, tick);
}

void roleBase::Atkupdate(double dt)
{
    const SlotRef slot = curSkill;
    if (slot && slot->value->deathbreak && (!target || target->dead())) {
        setState(SOILDER_STATE::STATE_ACTIVE);
        targetDeadReset();
    } else if (isRunning(yubeiTime)) {
        if ((yubeiTime -= dt) >= 0)
            return;
        // Time beyond the end is dropped, so the next phase starts with its full length.
        yubeiTime = -1;
        if (slot->value->yubeipause)
            battleScene()->BigSKillResume(*this);
        dealYinchang(slot);
    } else if (isRunning(yd_lastTime)) {
        yd_curTime += dt;
        // There is at most one tick per update. With a first time of 0, an interval of 1 and a
        // duration of 3, ticks fall due at 0, 1, 2 and 3, the last one just before the channel
        // ends.
        if (yd_firstTime + yd_times * yd_interval <= yd_curTime + timeTolerance) {
            ++yd_times;
            dealShifang(slot, true);
        }
        // Tested again, because the tick may have stopped the channel.
        if (isRunning(yd_lastTime) && yd_curTime + timeTolerance >= yd_lastTime)
            endChannel(slot);
    } else if (isRunning(yd_tailTime)) {
        if ((yd_tailTime -= dt) < 0) {
            yd_tailTime = -1;
            play(daijiName);
        }
    } else if (isRunning(chantTime)) {
        if ((chantTime -= dt) < 0)
            endChant(slot);
    } else if (lockTime == 0) {
        roleAction();
    }
}

void roleBase::endChant(const SlotRef& slot)
{
    chantTime = -1;
    if (slot->value->chantpause)
        battleScene()->BigSKillResume(*this);
    visuals->yinchangCancel();
    battleScene()->mainUI->yinchangEnd(*this);
    // The release follows directly, because dealYindao() is entered only if there is no chant.
    dealShifang(slot);
}

void roleBase::endChannel(const SlotRef& slot)
{
    const SkillRow& row = *slot->value;
    visuals->yindaoCancel();
    battleScene()->mainUI->yindaoEnd(*this);
    yd_lastTime = -1;
    play(daijiName);
    setVisible(true);
    visuals->showAllBuff();
    if (row.ydtailtime <= 0)
        return;
    const double haste = attributes.battle_getHasteInfo();
    yd_tailTime = row.ydtailtime / haste;
    play(row.ydtailaction, false, haste);
    visuals->createydtailEffect(slot);
}

void roleBase::specialYindaoMornitor(double dt)
{
    if (!no_yd)
        return;
    no_yd->curTime += dt;
    const bool hasEnded = no_yd->curTime + timeTolerance >= no_yd->lastTime;
    // The slot is taken out first, because reset() destroys the record. The reset comes before the
    // release, so that it can't wipe out a channel that the release starts.
    const SlotRef slot = no_yd->skill;
    const bool due = no_yd->firstTime + no_yd->times * no_yd->interval <= no_yd->curTime + timeTolerance;
    no_yd->times += due;
    if (hasEnded)
        no_yd.reset();
    if (due)
        dealShifang(slot, true);
}
