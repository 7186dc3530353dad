/*
 * Shows what happens to one fighter: speech bubbles, buff texts, hit effects, particles and the
 * signs of death and loot. onAttach creates the lasting nodes; later calls add short-lived ones
 * that go away when their action or animation ends. Bubbles and the buff text do not hang on the
 * fighter itself, so update places them again after it has moved, and onCleanup takes them down.
 * Lists hold the nodes still on show, and a queue holds buff texts waiting for the single label.
 */
#include "scene/battle/role/drawnvisuals.h"

#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"
#include "scene/common/bubblingdialogue.h"
#include "tools/anitools.h"
#include "tools/soundfunc.h"

#include "base/number.h"
#include "engine/screen.h"

#include <algorithm>

namespace {

constexpr Vec2 middleOfScreen{LOGIC_SIZE.width / 2, LOGIC_SIZE.height / 2};
constexpr int squashTag = 0x5a, flashTag = 0x5b; // tags of the actions that show a hit on the figure
constexpr double flashTime = 2 * stepTime, betweenFlashes = 0.3, normalHeight = 200; // higher figures flash less
constexpr int lootZ = 55555;

// A missing component counts as 255, so a record without any of them gives white.
Colour colourOf(const Value& cell)
{
    return {int(cell["r"].integer(255)), int(cell["g"].integer(255)), int(cell["b"].integer(255))};
}

} // namespace

// Lowers a place just far enough that something `height` units tall standing on it ends below the
// upper edge of the visible band, or below the top bar in a battle. The overshoot is measured on
// the screen and divided by the screen length of one unit of the parent: 100 too high at a scale
// of 0.5 lowers the place by 200 units. A place that fits is returned unchanged, and a scale of
// zero or less does not reach the division.
Vec2 limitToVisibleArea(const Node& parent, Vec2 place, double height)
{
    const BattleBase* battle = battleScene();
    const Rect band = screen::visibleBand();
    const double excess = parent.toScreen(place + Vec2{0, height}).y
        - (band.y + band.height - (battle ? battle->mainUI->topBarHeight() : 0));
    const double size = parent.toScreen({0, 1}).y - parent.toScreen({0, 0}).y;
    return excess > 0 && size > 0 ? place - Vec2{0, excess / size} : place;
}

void DrawnVisuals::onAttach()
{
    if (Skeleton* figure = fighter.spine->spine()) {
        figure->setOpacity(0);
        figure->run(fadeIn(0.2));
    }
    skillName = &fighter.add(make<Label>("", 42));
    skillName->setOutline(2, {255, 0, 0});
    skillName->setZ(10000);
    if (BattleBase* scene = battleScene(); scene && scene->pMap) {
        // The label belongs to the layout of the map, so buffFontFollow has to place it and
        // onCleanup has to remove it. Without a battle map there is no label, which is why the
        // functions for buff texts check buffFont first.
        Label& text = scene->pMap->layout->create<Label>("", 42);
        text.setOutline(2, {255, 0, 0});
        text.setVisible(false);
        text.setZ(1000000);
        text.setFitScale(1 / SMALL_TO_NORMAL_SCALE);
        buffFont = &text;
    }
    // Has no picture of its own: showBuffEffect runs the movement and the fading on it, and
    // buffFontFollow copies its position and opacity to the label on the map.
    buffMoveNode = &fighter.add(make<Node>());
    buffMoveNode->setY(-150);

    for (int number = 1; number <= 10; ++number) {
        const std::string file = battle::textOf(fighter.value[format("particle%d", number)]);
        // Gaps are allowed: a number without a usable name is skipped and the later ones are still
        // read.
        if (file.empty())
            continue;
        const std::string path = format("particle/%s.plist", file);
        Particles& particles = fighter.add(make<Particles>(std::string_view(path)),
            battle::zOf(battle::toInteger(fighter.value[format("p_flayer%d", number)])));
        particles.setSimulationSpace(Particles::SimulationSpace::Grouped);
        // Cancels the scale the fighter has at this moment: at 0.5 the particles get 2.
        particles.setScale(1 / fighter.scale());
        particleList.push_back({&particles, fighter.value[format("p_bone%d", number)].text()});
    }
}

void DrawnVisuals::onEnter()
{
    if (battleScene())
        createBars();
}

void DrawnVisuals::update(double dt)
{
    speakFollow();
    buffFontFollow();
    particleFollow();
    skillNameFollow();
    buffEffectFollow(dt);
    yubeiEffectFollow();
    yinchangEffectFollow();
    yindaoEffectFollow();
    ydtailEffectFollow();
    shifangEffectFollow();
    barFollow();
    skillName->setMirrored(fighter.mirrored());
}

void DrawnVisuals::onCleanup()
{
    // The member is emptied before the first removal, so the loop walks a list of its own that no
    // call can change under it.
    for (const Bubble& bubble : std::exchange(bubblingList, {}))
        if (bubble.node)
            bubble.node->remove();
    for (Node* onMap : {static_cast<Node*>(buffFont.get()), spSkillName.get()})
        if (onMap)
            onMap->remove();
}

// --- speech bubbles ---

void DrawnVisuals::speak(std::string_view text, double wait, double duration, std::string_view bone, int bubbleType,
    double fontSize)
{
    if (!fighter.parent())
        return;
    // Type 0 picks the bubble by team. In the red team, id 2000 gets FAIRY and the others LM.
    // Elsewhere BOSS needs both isNewbieAni() and a main UI that names this fighter as its boss;
    // otherwise it is BL.
    if (bubbleType == 0) {
        constexpr std::int64_t tutorialFairy = 2000;
        const BattleBase* scene = battleScene();
        if (fighter.team == SOILDER_TEAM::RED_TEAM)
            bubbleType = fighter.id == tutorialFairy ? bubbling_type::FAIRY : bubbling_type::LM;
        else
            bubbleType = isNewbieAni() && scene && scene->mainUI->boss() == &fighter
                ? bubbling_type::BOSS
                : bubbling_type::BL;
    }
    const Ref<Widget> bubble = makeWidget<bubblingDialogue>(bubbleType);
    // Stays hidden during the wait: with a wait of 1 and a duration of 2 it appears after one
    // second and is gone after three.
    bubble->setVisible(false);
    if (battleScene())
        bubble->setFitScale(1 / SMALL_TO_NORMAL_SCALE);
    fighter.parent()->add(bubble, MAP_LAYER_ZORER::BUBBLING + (isOnDark ? MAP_LAYER_ZORER::DARK_ORDER_CHANGE : 0));
    bubble->findAttachment<bubblingDialogue>()->setText(text, fontSize);
    // The bubble hangs on the fighter's parent and may outlive this object, so the callback holds
    // a weak pointer and removes the bubble by itself if the visuals are gone.
    bubble->run(sequence({delay(wait), show(), delay(duration), [self = Weak<DrawnVisuals>(this), shown = bubble.get()] {
        if (self)
            self->removeBubblingFromList(*shown);
        else
            shown->remove();
    }}));
    bubblingList.push_back({bubble.get(), std::string(bone)});
    // Places the new bubble at once instead of leaving it at its initial position until the next
    // update.
    speakFollow();
}

void DrawnVisuals::removeBubblingFromList(Node& bubble)
{
    // The entry goes first, because its address is compared with that of the bubble, which
    // remove() may destroy.
    std::erase_if(bubblingList, [&bubble](const Bubble& one) { return one.node.get() == &bubble; });
    bubble.remove();
}

void DrawnVisuals::speakFollow()
{
    for (const Bubble& bubble : bubblingList)
        if (bubble.node) {
            // The scaled height is passed on below, so that the top of the bubble stays in the
            // visible area and not just its foot.
            auto& dialogue = *bubble.node->findAttachment<bubblingDialogue>();
            bubble.node->setPosition(limitToVisibleArea(*fighter.parent(), fighter.getWorldPosOfBone(bubble.bone),
                dialogue.height() * bubble.node->scale()));
            dialogue.setDirection(fighter.getDirection() * (fighter.skewBubbling < 0 ? -1 : 1));
        }
}

void DrawnVisuals::playSound(std::string_view name) { gSound.playBattleEffect(name); }

void DrawnVisuals::onEvent(std::string_view name)
{
    if (parseNumber(name))
        playSound(name);
    else if (CUR_MAP)
        SHAKEING(name, *CUR_MAP);
}

// --- texts of buffs ---

void DrawnVisuals::addBuffEffectList(roleBase* giver, const BuffRow& row)
{
    if (!buffFont)
        return;
    constexpr std::size_t maxWaiting = 4; // further texts would be shown too long after their event
    // The visibility of the label tells whether a text is running. One is on show, four may wait
    // and the rest are dropped, so of six texts arriving together the last is lost. The queue
    // keeps a BuffRef fetched by id, since the caller's row is a plain reference that need not
    // last until its turn.
    const auto showOrQueue = [&](const std::string& text) {
        if (!buffFont->visible())
            showBuffEffect(text, row);
        else if (buffEffectList.size() < maxWaiting)
            buffEffectList.emplace_back(text, battle::buffRow(row.id));
    };
    if (!row.txt.empty())
        showOrQueue(row.txt);
    // Each property holds a text, a column name and a factor that defaults to 1. If
    // getBuffValueByKey returns 0.15 and the factor is 100, the text is formatted with 15. Without
    // a column name the text is shown as it is and not used as a format.
    for (const Value& property : row.propertyDesc.items()) {
        const std::string text = property[0].text();
        const Value column = property[1];
        const double amount = column.isText()
            ? getBuffValueByKey(giver, row, battle::ScaledValue(row.row[column])) * property[2].number(1)
            : 0;
        showOrQueue(column.isText() ? format(text, amount) : text);
    }
}

void DrawnVisuals::showBuffEffect(std::string_view text, const BuffRow& row)
{
    buffFont->setText(text);
    buffFont->setFontSize(row.txtnum > 0 ? row.txtnum : 26);
    buffFont->setColour(colourOf(row.txtcolor1));
    buffFont->setOutline(2, row.txtcolor2.isRecord() ? colourOf(row.txtcolor2) : Colour::hex(0x2a1f33));
    buffFont->setOpacity(0);
    buffFont->setVisible(true);
    buffMoveNode->stopActions();
    buffMoveNode->setOpacity(0);
    // With upordown set the text climbs from -75 to 25, otherwise it sinks from 100 to 0.
    const double distance = row.upordown ? 100 : -100;
    buffMoveNode->setPosition(0, row.upordown ? -75 : 100);
    buffMoveNode->run(sequence({together({fadeIn(0.2), engine::moveBy(0.3, {0, distance})}), delay(0.7), fadeOut(0.1),
        [this] {
            if (buffFont)
                buffFont->setVisible(false);
            if (!buffFont || buffEffectList.empty())
                return;
            // Copied, because pop_front destroys the entry while its text and style are still
            // needed.
            const auto [next, style] = buffEffectList.front();
            buffEffectList.pop_front();
            showBuffEffect(next, *style);
        }}));
}

void DrawnVisuals::buffFontFollow()
{
    if (!buffFont || !buffFont->visible())
        return;
    buffFont->setPosition(fighter.getWorldPosOfBone("shang") + buffMoveNode->position());
    buffFont->setOpacity(buffMoveNode->opacity());
    buffFont->setZ(fighter.z() + 3);
}

void DrawnVisuals::hideBuffText()
{
    // Hiding the label alone would not be enough: the running sequence would go on to bring up the
    // next waiting text.
    buffEffectList.clear();
    if (buffFont)
        buffFont->setVisible(false);
    if (buffMoveNode)
        buffMoveNode->stopActions();
}

// --- hits ---

void DrawnVisuals::shake()
{
    if (!fighter.dead() && fighter.spine->spine())
        AttackShake(*fighter.spine->spine(), fighter.mirrored());
}

// Squashes the figure for a moment and lets it flash for two frames. A blocked hit only squashes it slightly.
void DrawnVisuals::playHitReaction(bool blocked)
{
    Skeleton* figure = fighter.spine->spine();
    if (!figure || fighter.dead())
        return;
    // A hit may arrive in the middle of the previous squash, so the distorted figure is set back
    // to 1 before the new one starts.
    figure->stopActions(squashTag);
    figure->setScale(1);
    // What the width gains the height loses: a full hit gives 1.12 by 0.88, a blocked one 1.04 by
    // 0.96.
    const double wider = blocked ? 1.04 : 1.12;
    figure->run(sequence({scaleTo(0.04, wider, 2 - wider), scaleTo(0.16, 1).ease(backOut)}), squashTag);
    if (blocked || figure->hasActions(flashTag)) // many small hits in a row must not make the figure flicker
        return;
    // A figure shown 400 units high gets a share of 0.5 and, squared, a light of 0.25. Up to 200
    // units the light is 1.
    const double share = std::min(1.0, normalHeight / (figure->bounds().height * figure->scale() * fighter.scale()));
    figure->setLight(share * share); // large figures flash less, because a white giant would light up the whole screen
    // The closing delay keeps flashTag in use after the light has gone out, so further hits cannot
    // start a flash for another 0.3 seconds.
    figure->run(sequence({delay(flashTime), [figure] { figure->setLight(0); }, delay(betweenFlashes)}), flashTag);
}

void DrawnVisuals::createHitEffect(const SkillRef& row)
{
    if (!row || !fighter.parent())
        return;
    for (const battle::Effect& effect : row->hiteffect) {
        const Ref<SP> skeleton = SP::create(effect.res);
        const std::string bone = effect.bones.empty() ? "shang" : effect.bones.front();
        skeleton->setScale(fighter.txscale * effect.scale);
        skeleton->setMirrored(fighter.getDirection() == 1);
        // With bone "-1" the effect stands in the middle of the screen and belongs to the scene,
        // so the fighter's place and z do not matter.
        if (bone == "-1" && fighter.scene()) {
            skeleton->setPosition(middleOfScreen);
            fighter.scene()->add(skeleton, 2);
        } else {
            skeleton->setPosition(fighter.getWorldPosOfBone(bone));
            fighter.parent()->add(skeleton, fighter.z() + battle::zOf(effect.order));
        }
        skeleton->setAnimation(0, effect.animation);
        // The removal waits 0.01 seconds, so the skeleton is not taken away from inside its own
        // completion callback. The effect may outlive the visuals, hence the weak pointer; it is
        // removed either way.
        skeleton->onComplete([self = Weak<DrawnVisuals>(this), shown = skeleton.get()] {
            shown->after(0.01, [self, shown] {
                if (self)
                    self->removeDamageEffectList(*shown);
                shown->remove();
            });
        });
        addDamageEffect(*skeleton);
    }
}

void DrawnVisuals::addDamageEffect(SP& effect) { damageEffectList.emplace_back(&effect); }

void DrawnVisuals::removeDamageEffectList(SP& effect)
{
    // Entries whose effect has vanished in the meantime go too, so the list does not fill up with
    // empty pointers.
    std::erase_if(damageEffectList, [&effect](const Weak<SP>& one) { return !one || one.get() == &effect; });
}

void DrawnVisuals::pauseDamageEffect()
{
    for (const Weak<SP>& effect : damageEffectList)
        if (effect) {
            // Both calls have their counterpart in resumeDamageEffect, so the two functions must
            // be changed together.
            effect->setPaused(true);
            effect->pause();
        }
}

void DrawnVisuals::resumeDamageEffect()
{
    for (const Weak<SP>& effect : damageEffectList)
        if (effect) {
            effect->setPaused(false);
            effect->resume();
        }
}

// --- the fighter's particles ---

void DrawnVisuals::particleFollow()
{
    for (const AttachedParticles& particles : particleList)
        if (particles.follow && particles.node)
            particles.node->setPosition(fighter.getBoneWorldPosition(particles.bone) + fighter.spineNode->position());
}

// Ends the Grouped mode set in onAttach until particleLock restores it, also for particles that do
// not follow a bone.
void DrawnVisuals::particleFree()
{
    for (const AttachedParticles& particles : particleList)
        if (particles.node)
            particles.node->setSimulationSpace(Particles::SimulationSpace::Free);
}

void DrawnVisuals::particleLock()
{
    for (const AttachedParticles& particles : particleList)
        if (particles.node)
            particles.node->setSimulationSpace(Particles::SimulationSpace::Grouped);
}

void DrawnVisuals::showParticles(bool visible)
{
    for (const AttachedParticles& particles : particleList)
        if (particles.node)
            particles.node->setVisible(visible);
}

// --- death ---

void DrawnVisuals::clearOverlays()
{
    myDeadRemoveFontCallback();
    hideBars();
    hideBuffText();
    hideSkillNames();
    removeshifangEffect();
}

void DrawnVisuals::showDead()
{
    hideBuffText();
    hideAllParticle();
    // The marker needs loot that has not been dropped yet, and one already held in enablePick
    // prevents a second if this is called again.
    if (!fighter.dropList.empty() && !fighter.dropped && !enablePick) {
        SP& loot = fighter.add(SP::create("siwang"), lootZ);
        loot.setAnimation(0, "siwang", true);
        enablePick = &loot;
    }
    // The body lies for two seconds, fades for half a second and is then hidden. During
    // isNewbieAni() or with forceShow it stays.
    if (!isNewbieAni() && !fighter.forceShow)
        fighter.spine->spine()->run(sequence({delay(2), fadeOut(0.5), call([this] { fighter.setVisible(false); })}));
}

// The marker goes when the fade ends after 0.3 seconds, but the map gets the drop at once.
void DrawnVisuals::dropLoot()
{
    fighter.spine->run(sequence({fadeOut(0.3), [marker = enablePick] {
        if (marker)
            marker->remove();
    }}));
    if (const BattleBase* scene = battleScene(); scene && scene->pMap)
        scene->pMap->enemyDrop(fighter);
}

void DrawnVisuals::relive()
{
    // getHPPercent() is a fraction while the bar counts to 100: 0.3 becomes 30.
    if (hpbar)
        hpbar->setPercent(fighter.getHPPercent() * 100);
    showAllParticle();
    if (enablePick)
        enablePick->remove();
}
