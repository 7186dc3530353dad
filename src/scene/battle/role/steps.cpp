/*
 * Advances one fighter through a battle: update() runs once per time step, moves the fighter and
 * its drawn figure, counts down timers, picks a target and then acts according to `state`. The
 * order inside a step matters, because later parts read what earlier ones set, such as `itarget`
 * and `checkTargetTime`. Animations go through play(), which may refuse or postpone a request, and
 * onComplete() chooses what follows when one ends. The reset functions share stopCasting() and
 * differ in what else they drop: target, pending hits, buffs or state. Deaths are counted in the
 * scene's `waitDeleteNum`, which goes down either when the death animation completes or when it is
 * cut short.
 */
#include "scene/battle/role/rolebase.h"

#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"

#include <algorithm>

namespace {

constexpr double targetInterval = 0.2;       // seconds between searches for a better target
constexpr double revivalSeconds = 1.33;      // seconds from a revival until the fighter can act
constexpr double openingWalk = 1000;         // points that the player's team walks before the opening skills
constexpr std::int64_t tutorialFairy = 2000; // id of the fairy who guides new players; she floats and never runs

// In these battle types, update() does not run timeMornitor() for fighters of the blue team whose
// state is STATE_SLEEP or lower while the battle is being fought.
bool monstersSleep(int battleType)
{
    return battleType == BATTLE_TYPE::SINGLE_DT || battleType == BATTLE_TYPE::WORLD_BOSS
        || battleType == BATTLE_TYPE::UNION_BOSS;
}

// Returns whether a movement from `from` by `step` reaches or passes `end`.
bool crosses(double from, double step, double end) { return (end > from) != (end > from + step); }

} // namespace

// --- one time step ---

void roleBase::update(double dt)
{
    // May be null. Without a scene, the timers still run, but updateTarget() clears `itarget` and
    // actByState() is skipped.
    BattleBase* scene = battleScene();
    const bool fighting = scene && scene->getState() == GAME_STATE::FIGHT;
    move(dt);
    // A height below 1 counts as not measured yet. The bone is read once the skeleton exists, and
    // the result is then kept.
    if (headheight < 1 && spine->spine())
        headheight = spine->getBoneWorldPosition("touding").y * value["scale"].number(1);
    callRoleMornitor(dt);
    drift(dt);
    updateStiffness(dt);
    moveFigureAside(dt);
    updateWalkAnimation(dt, scene);
    // Runs after the movements above, so that a fighter who left the map is put back within the
    // same step.
    if (fighting && !isNotForBattle)
        limitToMap(*scene);
    // These two lists are processed before the early returns below, so their entries go on while a
    // fighter waits for its revival. `hitList` is processed further down and has to wait.
    delayHitMornitor(dt, deadhitList);
    callInfoMornitor(dt, deadcallList);
    specialYindaoMornitor(dt);

    // A revived fighter does nothing else until `reliveTime` drops below 0. With 1.33 seconds and
    // steps of 0.5, the values are 0.83, 0.33 and -0.17, so the third step changes the state, and
    // the fighter acts from the fourth step on.
    if (state == SOILDER_STATE::STATE_WAIT_RELIVE) {
        if ((reliveTime -= dt) >= 0)
            return;
        setState(isNewbieAni() ? SOILDER_STATE::STATE_SLEEP : SOILDER_STATE::STATE_ACTIVE);
        if (scene)
            scene->setControlsPaused(*this, false);
        return;
    }
    // A lifetime of 0 or less means no limit. Because the value is tested before the subtraction,
    // expire() is called only in the step in which the time runs out.
    if (lifeTime > 0 && (lifeTime -= dt) <= 0 && !dead())
        expire();
    // setState() ignores fighters who are dead, so they keep their state here. The return skips
    // the remaining timers, the search for a target and the action.
    if (fighting && isAllEnemyDown()) {
        reset();
        setState(SOILDER_STATE::STATE_SLEEP);
        return;
    }
    if ((lockTime -= dt) < timeTolerance)
        lockTime = 0;
    delayHitMornitor(dt, hitList);
    // Relies on the numeric order of the states: those up to STATE_SLEEP are the ones in which a
    // fighter does not act yet. onEvent() and onComplete() use the same order.
    const bool sleeps = team == SOILDER_TEAM::BLUE_TEAM && state <= SOILDER_STATE::STATE_SLEEP;
    if (!scene || (fighting && !(sleeps && monstersSleep(scene->type))))
        timeMornitor(dt);
    if (fighting)
        buffMornitor(dt);
    updateTarget(dt, scene);
    // `beatTime` limits how long a changed speed lasts. When it runs out, the normal speed
    // returns. setState() can restore the speed earlier.
    if (beatTime > 0 && (beatTime -= dt) <= 0) {
        beatTime = 0;
        speed = initspeed;
    }
    if (scene)
        actByState(dt);
}

// Moves the fighter sideways by all entries at once, so their speeds add up. The entries are
// independent of a walk, which uses `moveStep`.
void roleBase::drift(double dt)
{
    if (movebyList.empty())
        return;
    for (Drift& one : movebyList) {
        shift({one.speed * dt, 0});
        one.time -= dt;
    }
    // Finished entries are removed after the loop, because erasing inside it would invalidate the
    // iteration. An entry with exactly 0 left stays for one more step.
    std::erase_if(movebyList, [](const Drift& one) { return one.time < 0; });
}

// `yzTime` is the time left for which the fighter is held in its pose, and -1 means that it is not
// held. onEvent() pauses the skeleton during this time, and this function starts it again.
void roleBase::updateStiffness(double dt)
{
    if (yzTime <= -timeTolerance || (yzTime -= dt) > timeTolerance)
        return;
    // Must be exactly -1, because mustWalkBack(), endMove() and onEvent() compare with this value.
    yzTime = -1;
    if (!frozen)
        spine->resume();
    // The running animation lets updateWalkAnimation(), which comes later in the same update(),
    // either bring the figure back to its place or switch to the idle animation.
    play(paoName);
}

// Moves the visible figure sideways until its distance from the fighter's position is `targetFigureOffset`. The
// movement is so slow that players do not notice it.
void roleBase::moveFigureAside(double dt)
{
    constexpr double maxSpeed = 170;
    // The limit grows with dt, so the speed does not depend on the frame rate. With dt = 0.1, a
    // step is at most 17 points: an offset of 30 is reached by steps of 17 and 13.
    const double step = std::clamp(targetFigureOffset - figureOffset, -maxSpeed * dt, maxSpeed * dt);
    figureOffset += step;
    // The node's coordinates are scaled and mirrored together with the fighter, so the step is
    // converted. With scale 0.5 and direction -1, a step of 17 on the map becomes -34 here.
    spineNode->shift({step / (scale() * getDirection()), 0});
}

// The visible figure belongs `figureOffset` beside the fighter's position, but an animation can move it away. Returns
// the distance between the figure and the place where it belongs, in the coordinates of the fighter.
double roleBase::figureDisplacement() const { return spineNode->x() - figureOffset / (scale() * getDirection()); }

// Returns whether the figure is farther from its place than one `step`. A smaller distance is
// tolerated, since a full step would overshoot and the figure would swing to and fro. Running
// actions and a held pose take precedence.
bool roleBase::mustWalkBack(double step) const
{
    return spine && spine->spine() && step < std::abs(figureDisplacement()) && !spine->hasActions() && yzTime == -1;
}

void roleBase::updateWalkAnimation(double dt, const BattleBase* scene)
{
    const std::string& shown = shownAnimation();
    if (isMoving() && scene && id != tutorialFairy && shown != paoName)
        play(paoName);
    // The figure walks back at twice the fighter's speed. If it is idle, this step only starts the
    // running animation, and the shift begins in a later step. During other animations, such as an
    // attack, the figure stays where it is.
    if (const double step = speed * 2 * dt; mustWalkBack(step)) {
        if (shown == daijiName)
            play(paoName);
        else if (shown == paoName)
            spineNode->shift({figureDisplacement() > 0 ? -step : step, 0});
    } else if (!isMoving() && shown == paoName && scene && !isNewbieAni()) {
        play(daijiName);
    }
}

// Limits only x. The borders lie 100 points outside the map, except in SINGLE_DT, where they lie
// 100 points inside it.
void roleBase::limitToMap(const BattleBase& scene)
{
    constexpr double margin = 100;
    if (!scene.pMap)
        return;
    const double minX = scene.type == BATTLE_TYPE::SINGLE_DT ? margin : -margin;
    // Keeps the range valid for narrow maps, because std::clamp requires that the lower bound is
    // not above the upper one. With SINGLE_DT and a width of 150, both bounds become 100.
    const double maxX = std::max(minX, scene.pMap->mapWidth - margin);
    if (x() >= minX && x() <= maxX)
        return;
    setX(std::clamp(x(), minX, maxX));
    // Drops the remaining drifts, which would otherwise push the fighter against the border again
    // in the next steps.
    movebyList.clear();
}

void roleBase::updateTarget(double dt, BattleBase* scene)
{
    // A target without a parent has been taken out of the scene, so it is replaced at once instead
    // of after `targetInterval`.
    const bool lost = !itarget || !itarget->parent();
    if (!lost && checkTargetTime <= targetInterval) {
        checkTargetTime += dt;
        return;
    }
    // 0 also tells actByState() that a search took place in this step. With steps of 0.125
    // seconds, the timer goes from 0 to 0.125 and 0.25, and the third step searches again.
    checkTargetTime = 0;
    itarget = scene ? scene->findRoleTarget(*this) : nullptr;
}

void roleBase::actByState(double dt)
{
    switch (state) {
    case SOILDER_STATE::STATE_ACTIVE:
    case SOILDER_STATE::STATE_MOVE:
        // `itarget` is the result of the latest search, while `target` is the one the fighter has
        // committed to. The attack itself starts with the next step, because the switch has
        // already been entered.
        if (itarget) {
            target = itarget;
            endMove();
            setState(SOILDER_STATE::STATE_ATTACK);
        } else if (state == SOILDER_STATE::STATE_ACTIVE && checkTargetTime == 0) {
            moveToEnemy();
            setState(SOILDER_STATE::STATE_MOVE);
        }
        break;
    case SOILDER_STATE::STATE_CHONGFENG:
        // Leaving the state through setState() also restores the normal speed, which
        // STATE_CHONGFENG is allowed to change.
        if (stateTime == 0)
            setState(SOILDER_STATE::STATE_ACTIVE);
        break;
    case SOILDER_STATE::STATE_QISHOU:
        if ((qishouTime -= dt) > 0)
            break;
        if (*qishouInfo) {
            // Takes the skill before roleAction() runs, so that the lock time comes from the skill
            // that was in the slot at that moment. `lockTime` is set afterwards and thus has the
            // last word.
            const SkillRef opening = qishouInfo->value;
            roleAction(qishouInfo->id);
            lockTime = opening->locktime;
        }
        setState(SOILDER_STATE::STATE_SLEEP);
        break;
    case SOILDER_STATE::STATE_STUN: recoverFromStun(); break;
    case SOILDER_STATE::STATE_ATTACK: Atkupdate(dt); break;
    default: break;
    }
}

// Has three outcomes. Without a stun, the fighter goes back to attacking. With a stun that is not
// `locked` and a frozen skeleton, the skeleton moves again and shows the stun animation while the
// state stays. Otherwise nothing changes.
void roleBase::recoverFromStun()
{
    const auto [stunned, locked] = checkBuffStun();
    if (stunned && (locked || !frozen))
        return;
    resumeSkeleton();
    if (!stunned) {
        setState(SOILDER_STATE::STATE_ATTACK);
    } else if (!topAni.empty()) {
        spine->setAnimation(0, topAni);
        spine->addAnimation(0, stunName, true);
    }
}

// --- states and teams ---

void roleBase::setState(int next, bool force)
{
    if (dead() && !force)
        return;
    state = next;
    if (next != SOILDER_STATE::STATE_CHONGFENG)
        speed = initspeed;
}

void roleBase::setTeam(int side)
{
    team = side;
    if (side == SOILDER_TEAM::BLUE_TEAM)
        setMirrored(true);
}

void roleBase::setDirection(int direction)
{
    // Must come before setMirrored(), because getDirection() has to return the old direction here.
    // A figure at x = 20 moves to -20, and the mirroring then draws it at the same place as
    // before.
    if (spineNode && direction != getDirection())
        spineNode->setX(-spineNode->x()); // keeps the figure where it is on the map
    setMirrored(direction != 1);
}

// Fighters who are not automatic use only the radius of the normal attack, or 0 if they have none.
// For automatic ones, a normal radius of 150, a usable skill of 300 and an unusable one of 500
// give 300.
double roleBase::getAtkMaxRadius() const
{
    int reach = *normalATKInfo ? normalATKInfo->value->atkradius : 0;
    if (!automatic)
        return reach;
    // Ignores skills that cannot be used now. Otherwise, the fighter would stay at the distance of a skill that it
    // cannot cast.
    for (const SlotRef& slot : skillInfo)
        if (slot->value->atkradius > reach && isUsable(slot))
            reach = slot->value->atkradius;
    return reach;
}

// Removes a summoned creature whose time is over. This counts as a death without a killer.
void roleBase::expire()
{
    play(siName);
    setState(SOILDER_STATE::STATE_DEAD);
    if (BattleBase* scene = battleScene()) {
        // Makes the battle wait for the death animation. finishDeath() or finishDeathEarly() takes
        // this back, so the counter must go up once per death.
        ++scene->waitDeleteNum;
        scene->removeRoleFromList(*this);
        scene->pushToWaitRelive(*this);
    }
}

// --- walking ---

void roleBase::move(double dt)
{
    if (!isMoving())
        return;
    const Vec2 step = moveStep * dt;
    // A walk ends as soon as one axis crosses the end point. From x = 95 with a step of 10, the
    // end 100 is crossed. The comparison of positions ends a walk of length 0, whose step is 0 and
    // crosses nothing.
    if (position() != moveEndPoint && !crosses(x(), step.x, moveEndPoint.x) && !crosses(y(), step.y, moveEndPoint.y))
        return shift(step);
    setPosition(moveEndPoint);
    // Cleared before the callback, because clearing it afterwards would erase the end point of a
    // walk that the callback starts.
    moveEndPoint = {};
    play(daijiName);
    if (const auto callback = moveEndFun) // the callback may start the next walk
        callback();
}

void roleBase::moveTo(Vec2 point)
{
    if (speed <= 0)
        return; // some fighters cannot move, such as the giant that opens a door in a dreamland battle
    play(paoName);
    moveEndPoint = point;
    const Vec2 path = point - position();
    const double distance = path.length();
    // The movement per second, fixed when the walk starts: a later change of `speed` alone does
    // not affect it. A path of (300, 400) at speed 100 gives (60, 80). A path of length 0 would
    // divide by zero, so it gets a zero step.
    moveStep = distance > 0 ? path * (speed / distance) : Vec2();
}

// Stops where the fighter stands and does not call `moveEndFun`.
void roleBase::endMove()
{
    moveEndPoint = {};
    // The running animation continues if the figure still has to walk back, because
    // updateWalkAnimation() shifts it only while this animation is shown. No dt is known here, so
    // a step of 0.0167 seconds is assumed.
    if (shownAnimation() == paoName && !mustWalkBack(speed * 2 * 0.0167) && yzTime == -1)
        play(daijiName);
}

// The distance only gives a direction. actByState() ends the walk when a target has been found.
void roleBase::moveToEnemy() { moveBy({team == SOILDER_TEAM::RED_TEAM ? 10000.0 : -10000.0, 0}); }

void roleBase::moveBeforeCastBuff()
{
    const bool runs = isNewbieAni();
    play(runs ? paoName : zouName);
    // At speed 200, the 1000 points take 5 seconds when running and 10 seconds when walking. The
    // minimum of 1 prevents a division by zero for fighters who cannot move.
    run(engine::moveBy((runs ? 1 : 2) * openingWalk / std::max(1.0, speed), {openingWalk, 0}));
}

void roleBase::gotoCheerPos(Vec2 point)
{
    // The figure may be drawn beside the fighter's position. Moves the fighter to this place, so that the figure does
    // not jump.
    shift({spineNode->x() * scale() * getDirection(), 0});
    // `targetFigureOffset` has to be cleared too, or moveFigureAside() would push the figure aside
    // again. The shift above needs the old x, so it comes first.
    spineNode->setX(targetFigureOffset = figureOffset = 0);
    visuals->hideBars(); // hides the health bar, because it would cover the face
    setDirection(point.x > x() ? 1 : -1);
    play(zouName);
    setState(SOILDER_STATE::STATE_GOTO_CHEER_POS);
    stopActions();
    // Walks at half speed: 600 points at speed 200 take 6 seconds.
    const double seconds = (point - position()).length() / std::max(1.0, speed) * 2;
    run(sequence({engine::moveTo(seconds, point), call([this] {
        setState(SOILDER_STATE::STATE_WAIT_CHEER);
        setDirection(1);
        play(daijiName);
    })}));
}

// --- animations ---

const std::string& roleBase::shownAnimation() const
{
    // The function returns a reference, so the empty string for a missing skeleton has to outlive
    // the call.
    static const std::string none;
    return spine && spine->spine() ? spine->spine()->current() : none;
}

void roleBase::playHomeIdle()
{
    constexpr const char* homeIdle = "zaijia"; // not all skeletons have this animation
    notForBattle();
    // Stored as a callback for a skeleton that does not exist yet. If it is already there, the
    // callback is called directly below.
    spineCreate = [this] {
        if (spine->spine()->hasAnimation(homeIdle))
            play(homeIdle, true);
    };
    if (spine && spine->spine())
        spineCreate();
}

// Starts an animation unless something more important is shown. A dead fighter accepts only the
// death animation, and an empty name or "0" is ignored. Callers cannot rely on the animation being
// visible afterwards.
void roleBase::play(std::string_view animation, bool loop, double timeScale)
{
    isloop = loop;
    const bool dies = animation == siName;
    if (animation.empty() || animation == "0" || !spine || (dead() && !dies))
        return;
    // While `topAni` is shown, requests are postponed, even the death animation. Only the latest
    // one is kept, and onComplete() plays it.
    if (!topAni.empty() && curName == topAni) {
        afterTopAni = animation;
        afterTopLoop = loop;
        afterTopScale = timeScale;
        return;
    }
    // A channelled skill (`yd_lastTime` above 0) keeps its animation, and a stunned fighter
    // accepts only the stun animation. Death overrides both.
    if (!dies && (yd_lastTime > 0 || (topAni.empty() && animation != stunName && checkBuffStun().first)))
        return;
    const bool walks = animation == paoName || animation == zouName, idles = animation == daijiName;
    if (walks)
        visuals->removeshifangEffect();
    if (walks || idles)
        visuals->removeyindaoEffect();
    spine->setTimeScale(timeScale);
    curName = animation;
    // Walking, idling, "zhan" and chanting repeat even if the caller did not ask for a loop,
    // because they last until another animation replaces them.
    spine->setAnimation(0, curName, loop || walks || idles || animation == "zhan" || animation == chantName);
}

void roleBase::onComplete(const std::string& animation)
{
    if (!battleScene())
        return;
    // The callback may remove the fighter from the scene. This reference keeps the object valid
    // until the function ends.
    const Ref<Node> keepAlive = this;
    if (const auto callback = completeCallFun)
        callback(animation);
    // A revival can come before the end of the animation, so the fighter is checked for being dead
    // again.
    if (animation == siName) {
        if (dead())
            finishDeath();
    } else if (!topAni.empty() && animation == topAni) {
        // Without this, play() would take `topAni` as still running and postpone the next
        // animation again.
        curName.clear();
        if (const std::string next = std::exchange(afterTopAni, {}); next.empty())
            play(daijiName);
        else
            play(next, afterTopLoop, afterTopScale);
    } else if (animation != daijiName && animation != paoName && animation != zouName && animation != winName) {
        if (chantTime <= 0 || state <= SOILDER_STATE::STATE_SLEEP)
            play(daijiName);
        else if (shownAnimation() != chantName)
            play(chantName);
    }
}

// Called by onComplete(), which has made sure that there is a scene.
void roleBase::finishDeath()
{
    clearAllBuff();
    BattleBase& scene = *battleScene();
    scene.waitDeleteNum = std::max(0, scene.waitDeleteNum - 1);
    visuals->showDead();
}

// Stops the battle from waiting for a death animation that is cut short, for example by a revival.
void roleBase::finishDeathEarly()
{
    BattleBase* scene = battleScene();
    if (scene && dead() && (shownAnimation() == siName || afterTopAni == siName))
        scene->waitDeleteNum = std::max(0, scene->waitDeleteNum - 1);
}

void roleBase::onEnd(const std::string&) {}

void roleBase::onEvent(const std::string& name)
{
    if (const auto callback = eventCallFun)
        callback(name);
    const bool awake = state > SOILDER_STATE::STATE_SLEEP;
    if (name == "yubei") {
        if (curSkill && curSkill->value)
            visuals->createYubeEffect(curSkill->value);
    } else if (name == "action") {
        // The exchange empties `actionSkill`, so that a second "action" event of the same cast
        // does not show the effect again.
        if (const SlotRef waiting = std::exchange(actionSkill, nullptr))
            visuals->createShifangEffect(waiting->value, target.get());
    } else if (name == "yinchang") {
        if (awake && curSkill && curSkill->value && curSkill->value->chanttime != 0)
            visuals->createyinchangEffect(curSkill);
    } else if (name == "yingzhi") {
        if (yzTime != -1)
            spine->pause();
    } else {
        visuals->onEvent(name);
    }
}

// --- interruptions and resets ---

// Stops the current cast, removes its bars, effects and sounds, and resets its timers. All functions that reset the
// fighter call this first.
void roleBase::stopCasting()
{
    visuals->yinchangCancel();
    visuals->yindaoCancel();
    // -1 means not running. interrupt() relies on this to detect that there is nothing to
    // interrupt.
    yd_lastTime = yubeiTime = chantTime = -1;
    yd_interval = yd_firstTime = yd_curTime = yd_ycTime = 0;
    yd_times = 0;
}

void roleBase::reportInterruption()
{
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->yinchangInterrupt(*this);
        scene->mainUI->yindaoCancel(*this);
    }
}

void roleBase::resumeOthers()
{
    if (BattleBase* scene = battleScene())
        scene->BigSKillResume(*this);
}

// Lets the skeleton move again after a stun. Also clears `frozen`, because roleBase::Resume(), which continues a paused
// battle, does not start the skeletons of frozen fighters.
void roleBase::resumeSkeleton()
{
    frozen = false;
    spine->resume();
}

// Used when all enemies are down. The bars are cancelled without reporting an interruption, and
// only the buffs marked `disengaging` are removed.
void roleBase::reset()
{
    stopCasting();
    target = nullptr;
    endMove();
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->yinchangCancel(*this);
        scene->mainUI->yindaoCancel(*this);
    }
    clearCDAfterOutBattle();
    hitList.clear();
    callList.clear();
    callRoleList.clear();
    visuals->hideBuffText();
    removeDisengagingBuff();
    resumeSkeleton();
    resumeOthers();
}

// Unlike reset(), this removes all buffs and leaves `hitList` alone.
void roleBase::deadreset()
{
    stopCasting();
    target = nullptr;
    endMove();
    clearCDAfterOutBattle();
    reportInterruption();
    clearAllBuff();
    visuals->clearOverlays();
    resumeSkeleton();
    resumeOthers();
    // resumeSkeleton() has already cleared `frozen`, so Resume() starts the skeleton as well.
    if (ting)
        Resume();
}

// Keeps the target and the pending hits, so the fighter can go on attacking the same target.
void roleBase::menualReset()
{
    stopCasting();
    endMove();
    reportInterruption();
    resumeOthers();
    setState(SOILDER_STATE::STATE_ATTACK);
}

void roleBase::stunReset()
{
    // Has to be read before stopCasting(), which resets the cast timers.
    const bool wasCasting = isCasting();
    stopCasting();
    hitList.clear();
    endMove();
    reportInterruption();
    if (BattleBase* scene = battleScene(); scene && wasCasting)
        scene->bossSkillHide(*this, true);
    resumeOthers();
}

void roleBase::targetDeadReset()
{
    stopCasting();
    endMove();
    resumeOthers();
    reportInterruption();
}

// Removes the bars but, unlike stopCasting(), does not reset the cast timers here.
void roleBase::forceStand()
{
    visuals->yinchangCancel();
    visuals->yindaoCancel();
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->yinchangCancel(*this);
        scene->mainUI->yindaoCancel(*this);
    }
}

bool roleBase::interrupt()
{
    if (chantTime <= -1 && yd_lastTime <= -1)
        return false;
    stopCasting();
    reportInterruption();
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->yinchangEnd(*this);
        scene->bossSkillHide(*this, true);
    }
    resumeOthers();
    if (!topAni.empty()) {
        spine->setAnimation(0, topAni);
        spine->addAnimation(0, daijiName, true);
    }
    // Set directly instead of through setState(), so the current speed is kept.
    state = SOILDER_STATE::STATE_ACTIVE;
    // Comes last, so that the triggers find a fighter whose cast has already ended. If one of them
    // calls interrupt() again, the timers are -1 and the call returns false.
    cfCheck({.src = this, .target = target.get(), .gate = CF_CHECK_TYPE::CFTP_BE_INTERRUPT});
    return true;
}

// Undoes changes of the cooldown group, which triggers can make, and reports each changed skill to
// the interface.
void roleBase::resetGCDG()
{
    for (const auto* slots : {&skillInfo, &qteSkill})
        for (const SlotRef& slot : *slots)
            if (SkillRow& row = *slot->value; row.gcdg != row.initgcdg) {
                row.gcdg = row.initgcdg;
                if (BattleBase* scene = battleScene())
                    scene->mainUI->skillCoodDown(*this, slot);
            }
}

void roleBase::resetGCDWithStaticSecond(double seconds)
{
    for (auto& [group, left] : GCD)
        left = seconds;
}

void roleBase::removeDisengagingBuff()
{
    logInfo("battle", "检测移除战斗结束buff, 数组大小:%d", buffList.size());
    for (const ActiveBuff& buff : buffList)
        if (buff->value->disengaging) {
            logInfo("battle", "准备移除buff..id=%d", buff->id);
            // Only marks the buff as over. buffRemoveMornitor() removes it after the loop, because
            // the list must not change during the iteration.
            buff->time = 0;
        }
    buffRemoveMornitor();
}

void roleBase::DeadremoveBuff()
{
    for (const ActiveBuff& buff : buffList)
        if (buff->value->deathremove)
            buff->time = 0;
    buffRemoveMornitor();
}

// --- transformations, revivals, removal ---

void roleBase::deform(const ActiveBuff& buff)
{
    const BuffRow& row = *buff->value;
    if (deformer)
        deformer->remove();
    deformer = &add(SP::create(row.deformres));
    // The body is a child of the fighter and inherits its scale, so the division cancels it. A
    // wanted scale of 0.6 on a fighter of scale 1.2 gives 0.5.
    deformer->setScale(row.deformscale / scale());
    deformer->setAnimation(0, row.deformbegin);
    deformer->addAnimation(0, row.deformloop, true);
    spine->setVisible(false);
    endMove();
    setState(SOILDER_STATE::STATE_DEFORM);
    const bool wasCasting = isCasting();
    stopCasting();
    hitList.clear();
    if (BattleBase* scene = battleScene(); scene && wasCasting)
        scene->bossSkillHide(*this, true);
    reportInterruption();
    resumeOthers();
}

void roleBase::cancelDeform()
{
    if (state != SOILDER_STATE::STATE_DEFORM)
        return;
    // Goes through the stun state, in which recoverFromStun() returns the fighter to attacking if
    // no stun is left.
    setState(SOILDER_STATE::STATE_STUN);
    if (SP* body = std::exchange(deformer, nullptr))
        body->remove();
    spine->setVisible(true);
}

void roleBase::relive(roleBase* caster, double hpRatio, std::int64_t buffId)
{
    // Must come before the change of state, because it has an effect only while the fighter is
    // still dead.
    finishDeathEarly();
    hp = fullhp * hpRatio;
    updateFullhp();
    // updateFullhp() may change the maximum. With 1000 and a ratio of 0.5, hp is 500, and it drops
    // to 400 if the new maximum is 400.
    hp = std::min(hp, fullhp);
    // Forced, because the fighter is dead. play() comes afterwards, since it would refuse the idle
    // animation for a dead fighter.
    setState(SOILDER_STATE::STATE_WAIT_RELIVE, true);
    play(daijiName);
    reliveTime = revivalSeconds;
    if (BattleBase* scene = battleScene()) {
        scene->mainUI->MainRoleHeadHPUpdate(*this);
        const HitRecord revival; // a heal of 0, which updates the portrait
        scene->mainUI->updateHeroHP(*this, &revival);
        scene->setControlsPaused(*this, true); // the cooldowns in the controls continue when the fighter can act again
        if (team == SOILDER_TEAM::RED_TEAM && isMainRole())
            scene->mainUI->showMainRoleUI();
    }
    // Stops fades that may still be running, such as the one from fadeRemove(), before the opacity
    // is restored. Otherwise they would go on hiding the fighter.
    for (Node* faded : {static_cast<Node*>(this), static_cast<Node*>(spine), static_cast<Node*>(spine->spine())})
        if (faded) {
            faded->stopActions();
            faded->setOpacity(255);
        }
    setVisible(true);
    visuals->relive();
    relived = true;
    if (buffId)
        addBuff(buffId, 3, 0, caster, {}, 1);
}

void roleBase::fadeRemove()
{
    if (spine->spine())
        spine->spine()->run(fadeOut(0.3));
    // Waits as long as the skeleton takes to fade, then removes the whole fighter.
    run(sequence({delay(0.3), removeSelf()}));
}

// --- pausing ---

void roleBase::Pause()
{
    ting = true;
    setPaused(true);
    spine->pause();
    visuals->pauseDamageEffect();
}

void roleBase::Resume()
{
    ting = false;
    setPaused(false);
    if (!frozen)
        spine->resume();
    visuals->resumeDamageEffect();
}

void roleBase::onEnter()
{
    initPosY = y();
    if (BattleBase* scene = battleScene())
        scene->angerUpdate(*this);
}

void roleBase::onCleanup()
{
    // A fighter can be removed in the middle of its death animation. Without this call,
    // `waitDeleteNum` would stay too high. It comes first because it needs the skeleton and the
    // state.
    finishDeathEarly();
    dispose();
}
