/*
 * Runs the life of an effect, from loading its skeletons and particles to its removal. Everything
 * is created hidden, and the first update() shows it. After that, the effect ends when its
 * lifetime runs out, when an animation completes with `autoRemove` set, or through FadeRemove().
 * Without `battle::pictures` nothing is loaded, but lifetime and removal still work.
 */
#include "scene/battle/item/itembase.h"

#include "data/globaldefine.h"
#include "scene/battle/battlebase.h"
#include "tools/anitools.h"
#include "tools/soundfunc.h"

#include "base/number.h"

itemBase::itemBase(roleBase* source, std::string_view name) : res(name), owner(source), serialNum(ALLOT_SERIAL())
{
    setUpdating(true);
    if (!res.empty() && battle::pictures)
        spine = &addSkeleton(res, "");
}

SP& itemBase::addSkeleton(std::string_view name, std::string_view animation)
{
    SP& skeleton = add(SP::create(name));
    skeleton.setVisible(false);
    if (!animation.empty())
        skeleton.setAnimation(0, animation, true);
    skeleton.onComplete([this] { onAnimationComplete(); });
    skeleton.registerSpineEventHandler(
        [](const Skeleton::EventInfo& event) {
            // Only events whose name is a number are played as sounds.
            if (parseNumber(event.name))
                gSound.playBattleEffect(event.name);
        },
        SP::Event::Custom);
    return skeleton;
}

void itemBase::initDataBySkill(const SkillRef& row)
{
    isSkillSpine = true;
    skillValue = row;
    speed = row->speed;
    // A lifetime of 0 in the row keeps the value set before, which is unlimited by default.
    if (row->lifeTime != 0)
        lifeTime = row->lifeTime;
    // The values above are set even without pictures, because they do not depend on the display.
    if (!battle::pictures)
        return;
    for (const battle::Effect& one : row->res) {
        spineList.push_back(&addSkeleton(one.res, one.animation));
        spineList.back()->setScale(one.scale);
        res = one.res;
    }
    if (!row->particle.empty()) {
        particle = &add(make<Particles>(std::string_view(row->particle)));
        particle->setSimulationSpace(Particles::SimulationSpace::Free);
        particle->setVisible(false);
    }
}

void itemBase::play(std::string_view animation, bool loop)
{
    if (spine)
        spine->setAnimation(0, animation, loop);
}

void itemBase::setTimeScale(double scale)
{
    if (spine)
        spine->setTimeScale(scale);
}

void itemBase::show()
{
    // Most of the fade-in happens in the first time steps, because a missile may exist for only a few of them.
    const auto appear = [](SP& skeleton) {
        skeleton.setVisible(true);
        skeleton.setSpineOpacity(255);
        skeleton.setOpacity(0);
        skeleton.run(fadeIn(0.2).ease(exponentialOut));
    };
    if (spine)
        appear(*spine);
    for (SP* skeleton : spineList)
        appear(*skeleton);
    if (particle && hasSkeleton())
        particle->setVisible(true);
}

void itemBase::update(double dt)
{
    if (!std::exchange(oneTimeUpdate, true))
        show();
    // Without pictures, this ends such an effect in its first update.
    if (autoRemove && !hasSkeleton()) // there is no animation whose end would remove this effect
        return onAnimationComplete();
    if (waitDelete) {
        // Both calls need the parent and the position of this node, so they must come before
        // remove().
        removeParticle();
        playDeadEffect();
        remove();
        if (deadCallBack)
            deadCallBack();
    } else if (lifeTime > -0.0001 && (lifeTime -= dt) <= 0) {
        // The default of -1 fails the test above and never counts down. With 0.05 seconds left and
        // a step of 0.1, the lifetime ends here, and the next update() removes the node.
        removeParticle();
        waitDelete = true;
        if (deadCallBack)
            deadCallBack();
    }
}

void itemBase::onAnimationComplete()
{
    // Looping animations complete again and again, so this counts only with `autoRemove`. The
    // check of the parent ignores skeletons that complete after the removal.
    if (!autoRemove || !parent())
        return;
    if (removeCallBack)
        removeCallBack();
    playDeadEffect();
    remove();
}

void itemBase::FadeRemove(double seconds)
{
    // The final effect starts at once, while this node is still fading out.
    playDeadEffect();
    run(sequence({fadeOut(seconds), removeSelf()}));
}

void playOnce(Node& parent, const battle::Effect& effect, Vec2 place, double z, double scale)
{
    SP& shown = SP::playOnce(parent, effect.res, effect.animation, place, z + battle::zOf(effect.order));
    shown.setScale(scale);
    shown.setSpineOpacity(255); // an explosion is fully visible at once and does not fade in
}

void itemBase::playDeadEffect()
{
    if (!battle::pictures || !parent() || !skillValue || !skillValue->row["deadres"].isList())
        return;
    // The effects are added to the parent, so they outlast this node.
    for (const battle::Effect& one : skillValue->deadres)
        playOnce(*parent(), one, position(), z(), one.scale);
    if (BattleMap* map = CUR_MAP.get(); map && !skillValue->deadshake.empty())
        SHAKEING(skillValue->deadshake, *map);
}

// Particles that have already been emitted stay on the map and fade out after the missile or effect has been removed.
void itemBase::removeParticle()
{
    // Clearing the pointer makes a second call do nothing.
    Particles* emitted = std::exchange(particle, nullptr);
    if (!emitted || !parent())
        return;
    // The emitter's position was relative to this node. Under the parent, it needs the position
    // and depth of the node itself.
    emitted->moveInto(*parent());
    emitted->setPosition(position());
    emitted->setZ(z());
    emitted->stop();
    emitted->setRemovesItself(true);
}

// An effect is listed only from entering the scene until its cleanup, so one that was never added
// is not in the list.
void itemBase::onEnter() { itemManager.push(*this); }
void itemBase::onCleanup() { itemManager.pop(*this); }
