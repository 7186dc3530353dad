// Shows the effects of a fighter's skills and buffs.
#include "scene/battle/role/drawnvisuals.h"

#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/item/moveitems.h"
#include "tools/soundfunc.h"

namespace {

constexpr double effectSize = 0.5;  // scale of a buff's skeleton if its row has a scale of 1
constexpr double spreadSpeed = 500; // speed of an effect that spreads from one fighter to another
// The tags keep kinds of actions apart, so that stopping a change of colour leaves a running fade
// or growth alone.
constexpr int growTag = 0x6707, tintTag = 0x7147, fadeTag = 0xfade2;

// Moves an effect to its bone, or to the middle of the screen. It faces in the same direction as its fighter.
void placeEffect(itemBase& effect)
{
    // The anchor can be gone before the effect ends. The effect then stays at its last place,
    // unless its bone is "-1", which stands for the middle of the screen.
    const roleBase* anchor = effect.anchor.get();
    if (anchor)
        effect.setMirrored(anchor->mirrored());
    if (effect.boneName == "-1")
        effect.setPosition(battleScene()->getMapScreenMidPos());
    else if (anchor)
        effect.setPosition(anchor->getWorldPosOfBone(effect.boneName));
}

void followAll(const std::vector<Weak<itemBase>>& effects)
{
    // The lists hold weak references, so an effect that has removed itself leaves an empty entry,
    // which is skipped.
    for (const Weak<itemBase>& effect : effects)
        if (effect && effect->follow)
            placeEffect(*effect);
}

void removeAll(std::vector<Weak<itemBase>>& effects)
{
    // The list is emptied before the first effect is removed. Locked effects are dropped from it
    // too, so they play on but no longer follow their fighter.
    for (const Weak<itemBase>& effect : std::exchange(effects, {}))
        if (effect && !effect->lock)
            effect->remove();
}

void fade(ActiveBuffRecord& buff)
{
    // Once the list is empty, the code that moves, scales or hides buff effects no longer reaches
    // the ones that are fading.
    for (const Weak<itemBase>& effect : std::exchange(buff.spineList, {}))
        if (effect)
            effect->FadeRemove();
}

} // namespace

// --- skills ---

void DrawnVisuals::showPreEffect(const SkillRow& row)
{
    if (row.skillPreEffect.empty() || !fighter.parent())
        return;
    const auto effect = itemBase::create(&fighter, row.skillPreEffect);
    effect->play(row.skillPreEffect, false);
    effect->setAutoRemove(true);
    effect->setScale(fighter.scale());
    // Takes only the height of the bone, so the effect stays centred on the fighter even if the
    // bone is off to one side. It is kept in no list and does not follow the fighter.
    effect->setPosition(fighter.position() + Vec2{0, fighter.getBoneWorldPositionWithDirectionAndScale("shang").y});
    fighter.parent()->add(effect, fighter.z() + 1);
}

void DrawnVisuals::yubeiBegin(const SkillRow& row)
{
    removeyubeiEffect();
    removeshifangEffect();
    // The name of the sound is copied, because the row is only a reference and the sound starts
    // later.
    if (row.yubeiTime > 0 && !row.yubeiSound.empty())
        fighter.after(YUBEI_DELAY_TIME, [voice = row.yubeiSound] { gSound.playBattleVoice(voice); });
}

// Finishes an effect that has been created and started, and records it in the list of its phase.
// The bearer must have a parent, which the callers check. The effect becomes a sibling of the
// bearer, so `order` is relative to the bearer's depth. The returned reference lets addEffects()
// change `follow` afterwards.
itemBase& DrawnVisuals::addEffect(Effects& phase, const Ref<itemBase>& effect, const battle::Effect& settings,
    std::string_view bone, roleBase& bearer, double order)
{
    effect->setScale(fighter.scale() * settings.scale);
    effect->boneName = bone;
    effect->anchor = &bearer;
    effect->follow = settings.follow;
    bearer.parent()->add(effect, bearer.z() + order);
    // Needs the bone name and the anchor set above. Without this call the effect would stay
    // unplaced until the next follow step, or for good if it does not follow.
    placeEffect(*effect);
    phase.emplace_back(effect.get());
    return *effect;
}

// Adds each effect once for each of its bones.
void DrawnVisuals::addEffects(Effects& phase, const SkillRef& row, const std::vector<battle::Effect>& effects,
    bool loops, double defaultZ, double timeScale)
{
    if (!battleScene() || !fighter.parent())
        return;
    for (const battle::Effect& settings : effects)
        for (const std::string& bone : settings.bones) {
            // A beam needs a second end. Without a target the same settings give an ordinary
            // effect at the bone.
            const bool isBeam = settings.clip && fighter.target;
            const auto effect = isBeam ? makeBianchiItem(fighter, fighter.target.get(), settings, row, bone)
                                       : itemBase::create(&fighter, settings.res);
            effect->play(settings.animation, loops);
            // An effect that is played once removes itself. A looping one stays until the list of
            // its phase is removed.
            effect->setAutoRemove(!loops);
            effect->setTimeScale(timeScale);
            const double order = battle::zOf(settings.order, defaultZ);
            // Looping effects follow the fighter whatever their settings say, because they can
            // last while the fighter moves.
            addEffect(phase, effect, settings, bone, fighter, order).follow = settings.follow || loops;
        }
}

void DrawnVisuals::createYubeEffect(const SkillRef& row)
{
    yubeiEffect.clear(); // forgets the effects of earlier casts, which are still played to their end
    // The animation runs faster with haste: at a value of 1.25, an animation of 1 second takes 0.8
    // seconds.
    addEffects(yubeiEffect, row, row->yubeieffect, false, 0, fighter.attributes.battle_getHasteInfo());
}

void DrawnVisuals::createyinchangEffect(const SlotRef& slot)
{
    // A repeated call for the same skill keeps the running loops instead of starting them again.
    if (ycid == slot->id)
        return;
    removeshifangEffect();
    removeyinchangEffect();
    // Must come after removeyinchangEffect(), which sets the id to 0.
    ycid = slot->id;
    addEffects(yinchangEffect, slot->value, slot->value->chanteffect, true, 1);
}

void DrawnVisuals::createyindaoEffect(const SlotRef& slot)
{
    // There is no check for the same skill here, so each call starts the loops again.
    removeyindaoEffect();
    addEffects(yindaoEffect, slot->value, slot->value->ydeffect, true, 2);
}

void DrawnVisuals::createydtailEffect(const SlotRef& slot)
{
    // Earlier tails stay in the list and keep following the fighter. Only entries whose effect has
    // ended are dropped, so the list does not grow with each call.
    std::erase_if(ydtailEffect, [](const Weak<itemBase>& effect) { return !effect; });
    addEffects(ydtailEffect, slot->value, slot->value->ydtaileffect, false, 1);
}

// Shows the effects of a skill's release. The bone "-2" puts an effect on `mark`, at its bone
// "shang". Other effects belong to `anchor` if the row has aceffectOwner set, and otherwise to
// this fighter. Both pointers may be null.
void DrawnVisuals::createShifangEffect(const SkillRef& row, roleBase* anchor, roleBase* mark)
{
    shifangEffect.clear();
    if (!battleScene())
        return;
    for (const battle::Effect& settings : row->actionEffect)
        for (const std::string& bone : settings.bones) {
            const bool onMark = bone == "-2";
            roleBase* bearer = onMark ? mark : row->aceffectOwner ? anchor : &fighter;
            // An effect without a bearer is left out, while the others are still shown.
            // showGodSkill() relies on this, as it passes no anchor and sometimes no mark.
            if (!bearer || !bearer->parent())
                continue;
            // A res of "-1" stands for the fighter's own res with a minus sign in front: "abc"
            // becomes "-abc".
            const auto effect = itemBase::create(&fighter, settings.res == "-1" ? "-" + fighter.res : settings.res);
            // With a time, the animation loops until that time is over. With a time of 0, it is
            // played once and then removed.
            effect->play(settings.animation, settings.time != 0);
            if (settings.time != 0)
                effect->setLifeTime(settings.time);
            else
                effect->setAutoRemove(true);
            effect->setTimeScale(fighter.actionSpeed(*row));
            // Keeps removeAll() from cutting the effect short when the next phase of a skill
            // begins.
            effect->lock = true;
            addEffect(shifangEffect, effect, settings, onMark ? "shang" : bone, *bearer, battle::zOf(settings.order));
        }
}

void DrawnVisuals::yubeiEffectFollow() { followAll(yubeiEffect); }
void DrawnVisuals::yinchangEffectFollow() { followAll(yinchangEffect); }
void DrawnVisuals::yindaoEffectFollow() { followAll(yindaoEffect); }
void DrawnVisuals::ydtailEffectFollow() { followAll(ydtailEffect); }
void DrawnVisuals::shifangEffectFollow() { followAll(shifangEffect); }

void DrawnVisuals::removeyubeiEffect() { removeAll(yubeiEffect); }
void DrawnVisuals::removeyindaoEffect() { removeAll(yindaoEffect); }
// The effects of a skill's release are locked, and removeAll() does not stop locked effects. So this only clears their
// list, and they are played to their end.
void DrawnVisuals::removeshifangEffect() { removeAll(shifangEffect); }
void DrawnVisuals::removeyinchangEffect()
{
    removeAll(yinchangEffect);
    // Without this, createyinchangEffect() would take the next cast of the same skill for a
    // repeated call and show nothing.
    ycid = 0;
}

// An old god supports the team with a skill. Shows the effect of this skill on the first target that the skill will
// hit. Uses visualRandom() instead of the fight's own random numbers, because otherwise the effect would change the
// outcome.
void DrawnVisuals::showGodSkill(const SkillRef& row)
{
    const std::vector<RoleWeak> targets = fighter.findSkillTarget(*row, nullptr, {}, visualRandom());
    createShifangEffect(row, nullptr, targets.empty() ? nullptr : targets.front().get());
}

// --- buffs ---

void DrawnVisuals::showBuff(ActiveBuffRecord& buff)
{
    const BuffRow& row = *buff.value;
    // A colour needs all three parts. A list of another length means that the buff does not change
    // the colour.
    if (row.changecolor.size() == 3)
        tint(row);
    // An opacity of 0 means "no change", so a buff cannot use it to make the fighter invisible.
    if (row.changeopacity != 0)
        fighter.spine->run(fadeTo(row.changetime, row.changeopacity), fadeTag);
    createBuffEffects(buff);
}

// Ends the buff's effects and brings the fighter back to full opacity, except when it is dead. The
// colour is not touched here; updateRoleEffectColor() derives it again from the buffs in the list.
void DrawnVisuals::fadeBuff(ActiveBuffRecord& buff)
{
    fade(buff);
    if (buff.value->changeopacity != 0 && !fighter.dead())
        fighter.spine->run(fadeTo(buff.value->changetime, 255), fadeTag);
}

void DrawnVisuals::tint(const BuffRow& row)
{
    // Stops a running change first, so that two of them do not set the colour at the same time.
    fighter.spine->stopActions(tintTag);
    fighter.spine->run(tintTo(row.changetime, {row.changecolor[0], row.changecolor[1], row.changecolor[2]}), tintTag);
}

void DrawnVisuals::updateRoleEffectColor()
{
    fighter.spine->stopActions(tintTag);
    fighter.spine->setTint({});
    // Each tint() stops the one before it, so the last buff in the list that has a colour decides
    // the result.
    for (const ActiveBuff& buff : fighter.buffList)
        if (buff->value->changecolor.size() == 3)
            tint(*buff->value);
}

void DrawnVisuals::udpateRoleEffectScale(double seconds)
{
    // Growth is relative to the scale in the fighter's row, or to 1 if there is none. A row scale
    // of 1.2 and a current scale of 1.8 give 1.5, and an effect with a baseScale of 2 then grows
    // to 0.5 * 2 * 1.5 = 1.5.
    const double growth = fighter.getRoleScale() / fighter.value["scale"].number(1);
    for (const ActiveBuff& buff : fighter.buffList)
        for (const Weak<itemBase>& effect : buff->spineList)
            if (effect && effect->boneName != "-1") {
                effect->stopActions(growTag);
                effect->run(scaleTo(seconds, effectSize * effect->baseScale * growth), growTag);
            }
}

void DrawnVisuals::createBuffEffects(ActiveBuffRecord& buff)
{
    const BuffRow& row = *buff.value;
    // Both columns must have the same number of entries. On a mismatch no effect is shown, but
    // showBuff() has already applied colour and opacity.
    if (row.row["efbone"].size() != row.row["animation"].size()) {
        logError("buff id=%d efbone not match animation", row.id);
        return;
    }
    // A buff without effects of its own leaves the effects of the others in place.
    if (IS_KEEP_ONE_BUFF_EFFECT && !row.effect.empty())
        clearBuffAnimation();
    BattleBase& scene = *battleScene();
    // A fighter that has no parent yet gets its effects on the map's layout. The battle scene
    // itself must exist.
    Node& ground = fighter.parent() ? *fighter.parent() : *scene.pMap->layout;
    const roleBase* hero = scene.mainRole.get();
    // Sizes are compared with the main hero, and both heights must be known to avoid a division by
    // zero. A fighter of height 300 next to a hero of 200 gets effects 1.5 times as large.
    const bool bySize = row.scalebyrolesize && hero && hero->headheight != 0 && fighter.headheight != 0;
    for (const battle::Effect& effect : row.effect)
        for (const std::string& bone : effect.bones) {
            // The bone "0" means that nothing is drawn for this entry.
            if (bone == "0")
                continue;
            const Ref<itemBase> item = itemBase::create(&fighter, effect.res);
            item->boneName = bone;
            item->layer = effect.order;
            item->baseScale = effect.scale * (bySize ? fighter.headheight / hero->headheight : 1);
            // An effect for the whole screen is a child of the scene, not of the map. It ignores
            // the fighter's size, and later updates of place and scale skip it.
            if (bone == "-1") {
                item->baseScale = 1;
                item->ignoreScale = true;
                item->setPosition(LOGIC_SIZE.width / 2, LOGIC_SIZE.height / 2);
                scene.add(item, fighter.z() + battle::zOf(effect.order));
            } else {
                item->setScale(effectSize * item->baseScale
                    * (bySize ? fighter.getRoleScale() / fighter.value["scale"].number(1) : 1));
                item->setPosition(fighter.position() + fighter.getBoneWorldPositionWithDirectionAndScale(bone));
                ground.add(item, fighter.z() + battle::zOf(effect.order));
            }
            item->setMirrored(fighter.mirrored());
            item->setAutoRemove(!effect.loop);
            item->setVisible(false);
            // The effect stays hidden until its start time. The timer runs on the item itself,
            // which is why the callback can hold a plain pointer to it.
            item->after(effect.time, [one = item.get(), animation = effect.animation, loop = effect.loop] {
                one->setVisible(true);
                one->play(animation, loop);
            });
            buff.spineList.emplace_back(item);
        }
}

void DrawnVisuals::showInfection(roleBase& from, std::string_view effect, double effectScale)
{
    if (effect.empty() || !from.parent())
        return;
    // The effect travels from the other fighter to this one and is kept in no list here.
    const Ref<itemBase> jump = makeVisionJump(from, fighter, effect, spreadSpeed);
    jump->setScale(effectScale);
    from.parent()->add(jump);
}

void DrawnVisuals::buffEffectFollow(double)
{
    for (const ActiveBuff& buff : fighter.buffList)
        for (const Weak<itemBase>& effect : buff->spineList)
            if (effect && effect->boneName != "-1") {
                effect->setPosition(fighter.position()
                    + fighter.getBoneWorldPositionWithDirectionAndScale(effect->boneName));
                // The depth is set again each time, because the fighter's own depth can change
                // while the buff lasts.
                effect->setZ(fighter.z() + battle::zOf(effect->layer));
            }
}

// Fades only the pictures. The buffs stay in the fighter's list and remain active.
void DrawnVisuals::clearBuffAnimation()
{
    for (const ActiveBuff& buff : fighter.buffList)
        fade(*buff);
}

void DrawnVisuals::showBuffEffects(bool visible)
{
    for (const ActiveBuff& buff : fighter.buffList)
        for (const Weak<itemBase>& effect : buff->spineList)
            if (effect)
                effect->setVisible(visible);
}
