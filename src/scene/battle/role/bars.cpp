// The bars above a fighter's head: its health, its skill points, and the progress of a chant (the time before a skill
// takes effect) or of a channelled skill.
#include "scene/battle/role/drawnvisuals.h"

#include "data/gamesetting.h"
#include "scene/base/baseui.h"
#include "scene/battle/battlebase.h"
#include "tools/soundfunc.h"

#include "engine/sprite.h"

#include <algorithm>

namespace {

// Seconds for which showHealthBar keeps the bars visible. updateBars counts the time down.
constexpr double barTime = 5;

// Shows a chant or channel bar. Testing `group` alone is enough, because createBars sets the
// group, its bar and its icon together, and all three stay null until it has run.
void showBar(Node* group, LoadingBar* bar, Node* icon, const std::string& picture, double percent)
{
    if (!group)
        return;
    group->setVisible(true);
    bar->setPercent(percent);
    // A skill without an icon name leaves the picture of the previous skill in place.
    if (Sprite* sprite = dynamic_cast<Sprite*>(icon); sprite && !picture.empty())
        sprite->setPicture("images/skill/" + picture);
}

void playLoop(sound::Handle& playing, const std::string& name) { playing = gSound.playBattleEffect(name, true); }
// Resets the handle while stopping, so a second stop passes sound::none instead of a handle that
// has already been stopped.
void stop(sound::Handle& playing) { gSound.stop(std::exchange(playing, sound::none)); }

} // namespace

void DrawnVisuals::createBars()
{
    // The bars are built once; a later call keeps the existing nodes.
    if (hpbarBG)
        return;
    const Ref<Widget> layout = widgetLayout("ui_STDBattle/teamheadhp");
    hpbarBG = &child(*layout, "hpbg");
    hpbarBG->moveInto(fighter);
    // Cancels the fighter's own scale, which the bar inherits as a child: a fighter at scale 2
    // gets a bar at 0.5, so the bar appears at its normal size.
    hpbarBG->setScale(1 / fighter.scale());
    const bool red = fighter.team == SOILDER_TEAM::RED_TEAM;
    // The layout holds a green and a red bar. The red team shows the green one, other fighters the
    // red one, and `hpbar` points into the one that is shown.
    for (const auto& [name, own] : {std::pair{"hpgreen", red}, {"hpred", !red}}) {
        Node& bar = child(*hpbarBG, name);
        bar.setVisible(own);
        if (own)
            hpbar = &child<LoadingBar>(bar, "hpbar");
    }
    hpbar->setPercent(fighter.getHPPercent() * 100);
    hpbarBG->setMirrored(!red);
    hpbarBG->setVisible(false);
    pointBg = &child(*hpbarBG, "pointbg");
    const int kind = battleScene() ? battleScene()->type : 0;
    // In these three kinds of battle, fighters outside the red team do not show skill points.
    pointBg->setVisible(red
        || (kind != BATTLE_TYPE::SINGLE_DT && kind != BATTLE_TYPE::WORLD_BOSS && kind != BATTLE_TYPE::UNION_BOSS));
    updateSKillPoint(fighter.skillPoint);
    yindaobg = &child(*hpbarBG, "yindao");
    yindaobar = &child<LoadingBar>(*yindaobg, "bar");
    yindaoicon = &child(*yindaobg, "icon");
    yinchangbg = &child(*hpbarBG, "yinchang");
    yinchangbar = &child<LoadingBar>(*yinchangbg, "bar");
    yinchangicon = &child(*yinchangbg, "icon");
}

// Lights the marks from mp1 up to `lit`: 3 shows mp1 to mp3, and 0 hides all five.
void DrawnVisuals::updateSKillPoint(int lit)
{
    if (!pointBg)
        return;
    for (int number = 1; number <= 5; ++number)
        child(child(*pointBg, format("mp%d", number)), "mp").setVisible(number <= lit);
}

void DrawnVisuals::showHealthBar()
{
    if (hpbar)
        hpbar->setPercent(fighter.getHPPercent() * 100);
    showBars(barTime);
}

void DrawnVisuals::showBars(double seconds)
{
    constexpr std::int64_t withoutBar = 2012;
    const BattleBase* scene = battleScene();
    // Keeps the longer of the two times, so a hit during a long chant does not shorten the
    // display: with 8 seconds left, a call with 5 leaves 8.
    hpTime = std::max(hpTime, seconds);
    const bool filmed = isNewbieAni() && (fighter.isBoss || (scene && scene->mainRole.get() == &fighter));
    if (hpbarBG && !filmed && fighter.id != withoutBar) {
        hpbarBG->setVisible(true);
        barFollow();
    }
}

void DrawnVisuals::hideBars()
{
    if (hpbarBG)
        hpbarBG->setVisible(false);
}

void DrawnVisuals::barFollow()
{
    if (!hpbarBG)
        return;
    // In this kind of battle a living fighter's bar is switched on again here, even after its
    // display time has run out.
    if (const BattleBase* scene = battleScene(); scene && scene->type == BATTLE_TYPE::UNION_BATTLE && !fighter.dead())
        hpbarBG->setVisible(true);
    if (hpbarBG->visible())
        hpbarBG->setPosition(fighter.getBoneWorldPosition("touding") + fighter.spineNode->position());
}

void DrawnVisuals::updateBars(double dt)
{
    // The time is reduced only while it is above 0, so hideBars runs once, in the step that
    // reaches 0.
    if (hpTime > 0 && (hpTime -= dt) <= 0)
        hideBars();
    if (byindao) {
        // The end is tested before the time is reduced, so the bar is set to 0 percent one step
        // before it disappears.
        if (yindaocurtime <= 0)
            yindaoEnd();
        yindaocurtime = std::max(0.0, yindaocurtime - dt);
        if (yindaobar)
            yindaobar->setPercent(100 * yindaocurtime / yindaofulltime);
    }
    if (byinchang) {
        if (yinchangcurtime >= yinchangfulltime)
            yinchangEnd();
        yinchangcurtime += dt;
        if (yinchangbar)
            yinchangbar->setPercent(100 * yinchangcurtime / yinchangfulltime);
    }
}

// --- a chant ---

void DrawnVisuals::yinchangBegin(const SlotRef& slot)
{
    playLoop(yinchangSoundId, slot->value->chantSound);
    byinchang = true;
    yinchangfulltime = fighter.chantTime;
    yinchangcurtime = 0;
    showBar(yinchangbg, yinchangbar, yinchangicon, slot->value->icon, 0);
    // The chant bar is a child of the health bar's node, so that node must stay visible at least
    // as long as the chant.
    showBars(yinchangfulltime);
}

void DrawnVisuals::yinchangCancel()
{
    yinchangEnd();
    stop(yinchangSoundId);
}

void DrawnVisuals::yinchangEnd()
{
    byinchang = false;
    if (yinchangbg)
        yinchangbg->setVisible(false);
    removeyinchangEffect();
}

// --- a channel ---

void DrawnVisuals::yindaoBegin(const SlotRef& slot)
{
    byindao = true;
    // Unlike a chant, whose bar fills up, a channel starts at 100 percent and counts down.
    yindaofulltime = yindaocurtime = fighter.yd_lastTime;
    showBar(yindaobg, yindaobar, yindaoicon, slot->value->icon, 100);
    showBars(yindaofulltime);
    playLoop(yindaoSoundId, slot->value->ydSound);
    createyindaoEffect(slot);
}

void DrawnVisuals::yindaoRefresh()
{
    // Shifts the remaining time by the change in length, so it must run before the old length is
    // overwritten. With 2 of 3 seconds left and a new length of 4, 3 of 4 seconds are left.
    yindaocurtime += fighter.yd_lastTime - yindaofulltime;
    yindaofulltime = fighter.yd_lastTime;
}

// yindaoEnd leaves the sound alone, so breaking off a channel must also stop the loop here.
void DrawnVisuals::yindaoCancel()
{
    yindaoEnd();
    stop(yindaoSoundId);
}

void DrawnVisuals::yindaoEnd()
{
    byindao = false;
    if (yindaobg)
        yindaobg->setVisible(false);
    removeyindaoEffect();
}
