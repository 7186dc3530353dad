/*
 * Shows a fighter's speech bubbles, buff texts, hit effects and the bars over its head. Places
 * come from bones of the skeleton, which getWorldPosOfBone turns into the parent's coordinates.
 * Bubbles and buff texts do not move with the fighter by themselves, so speakFollow and
 * buffFontFollow have to be called again as it moves. A hit enters through displayDamage, which
 * chooses the animation and calls createHitEffect and giveWay. Without `battle::pictures`,
 * bubbles, hit effects and shaking are left out.
 */
#include "scene/battle/role/rolebase.h"

#include "data/gamesetting.h"
#include "scene/battle/battlebase.h"
#include "scene/common/bubblingdialogue.h"
#include "tools/anitools.h"

#include "engine/screen.h"

#include <algorithm>

namespace {

constexpr Vec2 middleOfScreen{LOGIC_SIZE.width / 2, LOGIC_SIZE.height / 2};
constexpr int squashing = 0x5a, flashing = 0x5b; // tags of what a blow does to the figure
constexpr double flashTime = 2 * stepTime, betweenFlashes = 0.3, person = 200;

Colour colourOf(const Value& cell) { return {int(cell["r"].integer(255)), int(cell["g"].integer(255)), int(cell["b"].integer(255))}; }

} // namespace

Vec2 inSight(const Node& parent, Vec2 place, double height)
{
    // `over` is how far the top edge sticks out in screen units, `size` the screen length of one
    // unit of the parent. With 30 and 1.5, the place is lowered by 20. A parent scaled to 0 leaves
    // it unchanged.
    const BattleBase* battle = battleScene();
    const Rect band = screen::visibleBand();
    const double over = parent.toScreen(place + Vec2{0, height}).y - (band.y + band.height - (battle ? battle->mainUI->barsAbove() : 0));
    const double size = parent.toScreen({0, 1}).y - parent.toScreen({0, 0}).y;
    return over > 0 && size > 0 ? place - Vec2{0, over / size} : place;
}

// --- where it is ---

Vec2 roleBase::getBoneWorldPosition(std::string_view bone) const { return spine ? spine->getBoneWorldPosition(bone) * spine->scale() : Vec2(); }

Vec2 roleBase::getBoneWorldPositionWithDirectionAndScale(std::string_view bone) const
{
    if (!spine || !spine->spine())
        return {};
    const Vec2 place = spine->getBoneWorldPosition(bone) + spineNode->position();
    return {place.x * scale() * getDirection(), place.y * scale()};
}

Vec2 roleBase::getWorldPosOfBone(std::string_view bone) const
{
    // Example: a bone at {10, 80}, with a spine scale of 1 and no offset of `spineNode`, ends at
    // {385, 220} for a fighter at {400, 100} with scale 1.5 and direction -1.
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

Vec2 roleBase::findEnemyCenterPos() const
{
    BattleBase* scene = battleScene();
    std::optional<Rect> box; // width and height hold the far corner
    if (scene)
        for (const Ref<roleBase>& enemy : scene->getRoleEnemyList(*this)) {
            if (enemy->nottarget)
                continue;
            const Vec2 place = enemy->position();
            box = box ? Rect{std::min(box->x, place.x), std::min(box->y, place.y), std::max(box->width, place.x), std::max(box->height, place.y)}
                      : Rect{place.x, place.y, place.x, place.y};
        }
    // This is the middle of the box around the enemies, not their average: x values of 100, 120
    // and 400 give 250. If no enemy can be targeted, the result is {0, 0}.
    return box ? Vec2{(box->x + box->width) / 2, (box->y + box->height) / 2} : Vec2();
}

void roleBase::setSkin(std::string_view name) { spine->setSkin(name); }

// --- what it says ---

void roleBase::speak(std::string_view text, double wait, double duration, std::string_view bone, int bubbleType, double fontSize)
{
    if (!battle::pictures || !parent())
        return;
    if (bubbleType == 0) {
        constexpr std::int64_t guide = 2000;
        const BattleBase* scene = battleScene();
        if (team == SOILDER_TEAM::RED_TEAM)
            bubbleType = id == guide ? bubbling_type::FAIRY : bubbling_type::LM;
        else
            bubbleType = isNewbieAni() && scene && scene->mainUI->boss() == this ? bubbling_type::BOSS : bubbling_type::BL;
    }
    const Ref<Widget> bubble = makeWidget<bubblingDialogue>(bubbleType);
    bubble->setVisible(false);
    if (battleScene())
        bubble->setShrink(1 / SMALL_TO_NORMAL_SCALE);
    parent()->add(bubble, MAP_LAYER_ZORER::BUBBLING + (isOnDark ? MAP_LAYER_ZORER::DARK_ORDER_CHANGE : 0));
    bubble->attached<bubblingDialogue>()->setText(text, fontSize);
    // The sequence runs on the bubble, which belongs to the parent and can outlive the fighter, so
    // the fighter is held weakly. The plain pointer to the bubble is enough, as the bubble runs
    // the sequence itself.
    bubble->run(sequence({delay(wait), show(), delay(duration), [self = Weak<roleBase>(this), shown = bubble.get()] {
        if (self)
            self->removeBubblingFromList(*shown);
        else
            shown->remove();
    }}));
    bubblingList.push_back({bubble.get(), std::string(bone)});
    speakFollow();
}

void roleBase::removeBubblingFromList(Node& bubble)
{
    std::erase_if(bubblingList, [&bubble](const Bubble& one) { return one.node.get() == &bubble; });
    bubble.remove();
}

void roleBase::speakFollow()
{
    for (const Bubble& bubble : bubblingList)
        if (bubble.node) {
            auto& words = *bubble.node->attached<bubblingDialogue>();
            bubble.node->setPosition(inSight(*parent(), getWorldPosOfBone(bubble.bone), words.height() * bubble.node->scale()));
            words.setDirection(getDirection() * (skewBubbling < 0 ? -1 : 1));
        }
}

// --- what its buffs say ---

void roleBase::addBuffEffectList(roleBase* giver, const BuffRow& row)
{
    if (!buffFont)
        return;
    constexpr std::size_t patience = 4; // later ones would tell of what is long over
    // For a buff with six texts and a free font, the first is shown, four wait and the sixth is
    // dropped.
    const auto tell = [&](const std::string& text) {
        if (!buffFont->visible())
            showBuffEffect(text, row);
        else if (buffEffectList.size() < patience)
            buffEffectList.emplace_back(text, battle::buffRow(row.id));
    };
    if (!row.txt.empty())
        tell(row.txt);
    for (const Value& one : row.propertyDesc.items()) {
        const std::string text = one[0].text();
        const Value column = one[1];
        // An entry holds a text, a column and a factor, which is 1 if missing. A column value of
        // 0.25 with a factor of 100 puts 25 into the text. If the column is not a text, the
        // entry's text is shown unchanged.
        const double amount = column.isText() ? getBuffValueByKey(giver, row, battle::Scaled(row.row[column])) * one[2].number(1) : 0;
        tell(column.isText() ? format(text, amount) : text);
    }
}

void roleBase::showBuffEffect(std::string_view text, const BuffRow& row)
{
    buffFont->setText(text);
    buffFont->setFontSize(row.txtnum > 0 ? row.txtnum : 26);
    buffFont->setColour(colourOf(row.txtcolor1));
    buffFont->setOutline(2, row.txtcolor2.isRecord() ? colourOf(row.txtcolor2) : Colour::hex(0x2a1f33));
    // The font stays transparent until buffFontFollow copies place and opacity from
    // `buffMoveNode`, which carries the animation. Otherwise it would appear for a moment at its
    // old place.
    buffFont->setOpacity(0);
    buffFont->setVisible(true);
    // An old sequence that is still running would hide the new text when it ends.
    buffMoveNode->stopActions();
    buffMoveNode->setOpacity(0);
    const double way = row.upordown ? 100 : -100;
    buffMoveNode->setPosition(0, row.upordown ? -75 : 100);
    // One text takes 1.1 seconds: 0.3 to move, 0.7 to stand and 0.1 to fade out. It moves from -75
    // to 25, or from 100 to 0. The font is hidden before the queue is checked, so that after an
    // empty queue the next text is shown directly.
    buffMoveNode->run(sequence({together({fadeIn(0.2), engine::moveBy(0.3, {0, way})}), delay(0.7), fadeOut(0.1), [this] {
        if (buffFont)
            buffFont->setVisible(false);
        if (!buffFont || buffEffectList.empty())
            return;
        const auto [next, style] = buffEffectList.front();
        buffEffectList.pop_front();
        showBuffEffect(next, *style);
    }}));
}

void roleBase::buffFontFollow()
{
    if (!buffFont || !buffFont->visible())
        return;
    buffFont->setPosition(getWorldPosOfBone("shang") + buffMoveNode->position());
    buffFont->setOpacity(buffMoveNode->opacity());
    buffFont->setZ(z() + 3);
}

void roleBase::hideBuffText()
{
    buffEffectList.clear();
    if (buffFont)
        buffFont->setVisible(false);
    if (buffMoveNode)
        buffMoveNode->stopActions();
}

// --- how it takes a blow ---

void roleBase::displayDamage(roleBase* source, const SkillRef& row, bool blocked, bool extraHit, double amount, bool fromBuff)
{
    // The callback is taken out before it is called, so that later hits do not repeat it and a new
    // one set during the call is kept. Extra hits trigger it too, as they are sorted out only
    // afterwards.
    if (source && source->beginSkill && source->skillcb) {
        source->beginSkill = false;
        std::exchange(source->skillcb, {})();
    }
    if (extraHit)
        return;
    const BattleBase* scene = battleScene();
    if (amount > 0)
        createHitEffect(row || !source || !source->curSkill ? row : source->curSkill->value, source);
    const bool byMainRole = source && scene && source == scene->mainRole.get();
    // While another animation than `daijiName` is shown, the skeleton only shakes, unless the main
    // role hits a fighter that is no boss and has `isdaduan` 1. Damage from buffs does not start
    // an animation here.
    if (showing() == daijiName || (byMainRole && !isBoss && value["isdaduan"].integer() == 1)) {
        if (!fromBuff)
            play(blocked ? dangName : shangName);
    } else if (battle::pictures && !dead() && amount > 0 && spine->spine()) {
        AttackShake(*spine->spine(), mirrored());
    }
    if (amount > 0 && !fromBuff)
        giveWay(blocked);
}

// Bright for two frames, and flattened for a moment; a blow that was blocked only jolts.
void roleBase::giveWay(bool blocked)
{
    Skeleton* figure = battle::pictures ? spine->spine() : nullptr;
    if (!figure || dead())
        return;
    // Without this reset, a hit during the last squash would start from a half-changed scale. The
    // height loses what the width gains: 1.12 by 0.88, or 1.04 by 0.96 for a blocked hit.
    figure->stopActions(squashing);
    figure->setScale(1);
    const double wider = blocked ? 1.04 : 1.12;
    figure->run(sequence({scaleTo(0.04, wider, 2 - wider), scaleTo(0.16, 1).ease(backOut)}), squashing);
    if (blocked || figure->acting(flashing)) // many small blows must not flicker
        return;
    // Figures up to 200 high flash at full light; one of 400 gets a share of 0.5 and so a light of
    // 0.25.
    const double share = std::min(1.0, person / (figure->bounds().height * figure->scale() * scale()));
    figure->setLight(share * share); // a white giant would light up the whole screen
    // The last delay only keeps the tag in use, so that acting() holds off the next flash for
    // another 0.3 seconds.
    figure->run(sequence({delay(flashTime), [figure] { figure->setLight(0); }, delay(betweenFlashes)}), flashing);
}

void roleBase::createHitEffect(const SkillRef& row, roleBase*)
{
    if (!battle::pictures || !row || !parent())
        return;
    for (const battle::Effect& effect : row->hiteffect) {
        const Ref<SP> made = SP::create(effect.res);
        const std::string bone = effect.bones.empty() ? "shang" : effect.bones.front();
        made->setScale(txscale * effect.scale);
        made->setMirrored(getDirection() == 1);
        if (bone == "-1" && scene()) {
            made->setPosition(middleOfScreen);
            scene()->add(made, 2);
        } else {
            made->setPosition(getWorldPosOfBone(bone));
            parent()->add(made, z() + battle::zOf(effect.order));
        }
        made->setAnimation(0, effect.animation);
        made->onComplete([self = Weak<roleBase>(this), shown = made.get()] {
            // The short wait keeps the effect from being removed inside its own completion
            // callback. The effect has to go even if the fighter no longer exists.
            shown->after(0.01, [self, shown] {
                if (self)
                    self->removeDamageEffectList(*shown);
                shown->remove();
            });
        });
        addDamageEffect(*made);
    }
}

void roleBase::addDamageEffect(SP& effect) { damageEffectList.emplace_back(&effect); }

void roleBase::removeDamageEffectList(SP& effect)
{
    std::erase_if(damageEffectList, [&effect](const Weak<SP>& one) { return !one || one.get() == &effect; });
}

void roleBase::pauseDamageEffect()
{
    for (const Weak<SP>& effect : damageEffectList)
        if (effect) {
            effect->setPaused(true);
            effect->pause();
        }
}

void roleBase::resumeDamageEffect()
{
    for (const Weak<SP>& effect : damageEffectList)
        if (effect) {
            effect->setPaused(false);
            effect->resume();
        }
}

void roleBase::fadeRemove()
{
    if (battle::pictures && spine->spine())
        spine->spine()->run(fadeOut(0.3));
    // Waits exactly as long as the fade lasts, so both times have to change together.
    run(sequence({delay(0.3), removeSelf()}));
}

// --- over its head ---

void roleBase::createBars()
{
    if (hpbarBG)
        return;
    const Ref<Widget> layout = widgetLayout("ui_STDBattle/teamheadhp");
    hpbarBG = &child(*layout, "hpbg");
    hpbarBG->moveInto(*this);
    // The inverse scale keeps the bars at the same size on a larger fighter: a scale of 2 is met
    // with 0.5.
    hpbarBG->setScale(1 / scale());
    const bool red = team == SOILDER_TEAM::RED_TEAM;
    for (const auto& [name, own] : {std::pair{"hpgreen", red}, {"hpred", !red}}) {
        Node& bar = child(*hpbarBG, name);
        bar.setVisible(own);
        if (own)
            hpbar = &child<LoadingBar>(bar, "hpbar");
    }
    hpbar->setPercent(getHPPercent() * 100);
    hpbarBG->setMirrored(!red);
    hpbarBG->setVisible(false);
    pointBg = &child(*hpbarBG, "pointbg");
    const int kind = battleScene() ? battleScene()->type : 0;
    pointBg->setVisible(red || (kind != BATTLE_TYPE::SINGLE_DT && kind != BATTLE_TYPE::WORLD_BOSS && kind != BATTLE_TYPE::UNION_BOSS));
    // Has to follow the assignment of `pointBg`, without which updateSKillPoint returns at once.
    // It shows points set before the bars existed.
    updateSKillPoint(skillPoint);
    yindaobg = &child(*hpbarBG, "yindao");
    yindaobar = &child<LoadingBar>(*yindaobg, "bar");
    yindaoicon = &child(*yindaobg, "icon");
    yinchangbg = &child(*hpbarBG, "yinchang");
    yinchangbar = &child<LoadingBar>(*yinchangbg, "bar");
    yinchangicon = &child(*yinchangbg, "icon");
}

void roleBase::updateSKillPoint(int lit)
{
    if (!pointBg)
        return;
    // With `lit` 3, mp1 to mp3 are on and mp4 and mp5 off; values above 5 light all five.
    for (int number = 1; number <= 5; ++number)
        child(child(*pointBg, format("mp%d", number)), "mp").setVisible(number <= lit);
}
