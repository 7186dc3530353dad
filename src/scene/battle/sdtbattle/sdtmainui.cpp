/*
 * Sets up the battle controls and keeps them current. The constructor finds the widgets, connects
 * the buttons and places the panels outside the screen; showUI() and hideUI() then slide them in
 * and out by relative moves, with flags that stop a repeated call from moving a panel twice.
 * update() advances cooldowns, buffs, cast bars and the boss's panel in every state of the battle,
 * but skill buttons and portrait tints only during the fight. Taps on the automatic and speed
 * buttons step through three modes, and restoring a mode uses the same handlers. makeBattleHud()
 * chooses which controls a scene gets.
 */
#include "scene/battle/sdtbattle/sdtmainui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "rules/roleattribute.h"
#include "scene/battle/spvpbattle/mainui.h"
#include "scene/common/playerheader.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/tapguard.h"

namespace {

// Used both for placing the panels outside and for sliding them in, so that the two moves cancel
// out: -500 + 500 brings a panel back to its place in the layout.
constexpr double slideDistance = 500; // in points
// Lets updateWarningGlow() find and stop its own pulse without touching other actions on the node.
constexpr int pulseTag = 7;
constexpr double lowHealth = 0.3;

} // namespace

sdtMainUI::sdtMainUI(const Ref<Widget>& root, BattleBase& scene)
    : baseUI(root, &scene), battle_(&scene), duel_(scene.type == BATTLE_TYPE::JINGJICHANG)
{
    initCastBar(chant_, "yinchang");
    initCastBar(channel_, "yindao");
    attackBar_ = &child<LoadingBar>(childNode(part("atktime"), "normalbg"), "LoadingBar");
    attackBar_->setPercent(0);
    gcdStart_ = childNode(childNode(part("atktime"), "gcdbg"), "gcd").position();
    childNode(part("atktime"), "gcdbg").setOpacity(0);

    ListView& skillList = part<ListView>("skillList");
    // The reference must be taken before removeItems(), because it keeps the item alive once the
    // list is empty. The portrait model below follows the same order.
    skillModel_ = skillList.item(0);
    skillList.removeItems();
    // The newbie animation gets two buttons whatever the main role has. Otherwise there is one for
    // each skill, or none without a main role.
    updateSkillUI(isNewbieAni() ? 2 : mainRole() ? mainRole()->skillInfo.size() : 0);
    updateGushenSkillUI();
    ListView& heroes = child<ListView>(part("leftteambg"), "heroSkillList");
    portraitModel_ = heroes.item(0);
    heroes.removeItems();

    for (int which = 1; which <= 3; ++which) {
        child<Widget>(part("opraType"), format("auto%d", which)).onTap([this, which] { autoCallBack(which); });
        child<Widget>(part("opraType"), format("fast%d", which)).onTap([this, which] { faterCallBack(which); });
    }
    showOnly("auto", 1);
    showOnly("fast", 1);
    child<Widget>(part("opraType"), "pause").onTap([this] { pauseTapped(); });
    Widget& go = part<Widget>("gogogo");
    go.onTouch([this](Widget&, TouchPhase phase) {
        if (phase != TouchPhase::Began)
            return;
        battle_->GO();
        hideGo();
    });
    hideGo();

    buffs_ = buffSlots(part("tempbuff"));
    bossBuffs_ = buffSlots(childNode(part("bosslayout"), "bossbuff"));
    updateTempBuff();
    const Value row = cfg("specializationlist", getCurSpecialization());
    // The timer is hidden only by an explicit 0 in the table. A missing row or an empty column
    // leaves it visible.
    showsAttackTimer_ = row.missing() || row["showcmatbar"].integer(1) != 0;
    childNode(part("atktime"), "normalbg").setVisible(showsAttackTimer_);
    setBoxCount(0);
    setGoldCount(0);
    if (mainRole()) {
        binding<rolehead>(part("roleHead"));
        MainRoleHeadHPUpdate(*mainRole());
        updateSkillEnable(*mainRole(), 0);
        RoleHeadSkillPointUpdate();
    }

    // All panels start outside the screen. showUI() slides them in.
    slide({"opraType", "atktime", "skillList", "tempbuff", "mpbg", "gushen", "dock"}, {0, -slideDistance}, 0);
    // "bosslayout" is placed outside here too, but showUI() does not slide it in with the others.
    // Its position is tracked separately by isBossPanelVisible_.
    slide({"roleHead", "drop", "bt_shalou", "bosslayout", "top"}, {0, slideDistance}, 0);
    slide({"leftteambg"}, {-slideDistance, 0}, 0);
    part("bosslayout").setVisible(false);
    part("bossscdbg").setVisible(false);
    setUpdating(true);
}

bool sdtMainUI::canMainRoleAct() const
{
    const roleBase* role = mainRole();
    return role && !role->dead() && role->getState() != SOILDER_STATE::STATE_SLEEP;
}

void sdtMainUI::update(double dt)
{
    // Tried in each step while an id is queued and the role can act, even when the role's own bars
    // are paused.
    if (queuedSkillId_ && canMainRoleAct())
        mainRole()->roleAction(queuedSkillId_);
    updateWarningGlow();
    // A pause of the main role stops its buffs, attack timer and cast bars together. The boss's
    // buffs follow the boss's own pause below.
    if (!mainRolePause_) {
        if (countBuffs(buffs_, dt))
            updateTempBuff();
        // attackSpeed_ is in percent per second: at 50, a step of 0.02 seconds adds 1 percent.
        if (showsAttackTimer_ && mainRole())
            attackBar_->setPercent(attackBar_->percent() + attackSpeed_ * dt);
        moveCastBars(dt);
    }
    if (boss() && !boss()->isPause() && countBuffs(bossBuffs_, dt))
        updateBossBuff();
    for (const auto& button : skills_)
        button->cooldown->update();
    if (oldGodButton_)
        oldGodButton_->cooldown->update();
    for (const auto& portrait : portraits_)
        portrait->cooldown->update();
    moveBossHealthBar(dt);
    countEnrage(dt);
    constexpr int castBar = 54; // height of the bar for the boss's next skill, below its health bar
    const Node& cast = part("bossscdbg");
    // The height follows the fading of the cast bar, so what depends on it moves smoothly instead
    // of jumping. At an opacity of 51 the bar counts for 54 * 51 / 255 = 10.8.
    barsAbove_ = BattleHud::topBarHeight() + (cast.visible() ? castBar * cast.opacity() / 255.0 : 0);
    const bool fights = battle_->getState() == GAME_STATE::FIGHT;
    for (const char* mine : {"skillList", "gushen"})
        // Skills are visible before the fight starts, but dark until they can be used.
        part(mine).setTint(fights ? Colour{255, 255, 255} : Colour{110, 110, 130});
    if (!fights)
        return;
    if (boss() && !boss()->dead())
        watchBossCasts();
    updateSkillButtons();
    updatePortraitTints();
}

// Makes the edges of the screen glow while the main role has little health left or the boss is enraged.
void sdtMainUI::updateWarningGlow()
{
    Node& glow = part("bossanger");
    const bool raging = enrageBar().percent() >= 100;
    const bool weak = mainRole() && !mainRole()->dead() && mainRole()->getHPPercent() <= lowHealth;
    if (battle_->getState() == GAME_STATE::FIGHT && !battle_->isDecided() && (raging || weak)) {
        // One pulse lasts a second and does not repeat itself; the first step after its end starts
        // the next. Without this check every step would add another fade.
        if (!glow.hasActions(pulseTag))
            glow.run(sequence({fadeIn(0.5), fadeOut(0.5)}), pulseTag);
    } else if (glow.hasActions(pulseTag)) {
        // Only a running pulse needs this, since one that has ended by itself has already faded
        // out.
        glow.stopActions(pulseTag);
        glow.setOpacity(0);
    }
}

// --- sliding in and out ---

void sdtMainUI::slide(std::initializer_list<const char*> names, Vec2 distance, double seconds, bool in)
{
    for (const char* name : names) {
        Node& node = part(name);
        // Both ways of moving are relative, so moves in and out must alternate or the panel drifts
        // away. With 0 seconds the shift happens at once, as the constructor needs it.
        if (seconds <= 0)
            node.addOffset(distance);
        else
            node.run(moveBy(seconds, distance).ease(in ? Ease(sineOut) : Ease(sineIn)));
    }
}

void sdtMainUI::moveMainRolePart(bool in, double seconds)
{
    // Acts only when the state changes. The first call with true slides the parts up by 500, and a
    // second one finds the flag already set and does nothing.
    if (std::exchange(isMainPartVisible_, in) != in)
        slide({"skillList", "atktime", "mpbg", "gushen"}, {0, in ? slideDistance : -slideDistance}, seconds, in);
}

void sdtMainUI::showUI()
{
    if (std::exchange(shown_, true))
        return;
    slideTime_ = moveTime;
    resetBossUI();
    slide({"roleHead", "drop", "bt_shalou", "top"}, {0, -slideDistance}, slideTime_, true);
    slide({"leftteambg"}, {slideDistance, 0}, slideTime_, true);
    slide({"tempbuff", "opraType", "dock"}, {0, slideDistance}, slideTime_, true);
    // The controls of a dead main role stay outside; hideUI() makes the same check before sliding
    // them out.
    if (mainRole() && !mainRole()->dead())
        moveMainRolePart(true, slideTime_);
    part("drop").setVisible(!boss() && !duel_);
    // Runs once, for a cooldown that was already counting when the controls first appeared. The
    // button is tested first, so the flag stays unset as long as there is no button.
    if (oldGodButton_ && !std::exchange(godCooldownShown_, true) && mainRole()->gushenSkill->curCD > 0)
        showCooldown(*oldGodButton_, mainRole()->gushenSkill->curCD, false);
}

// At a time scale of 0.25, slideTime_ becomes a quarter of moveTime, which again takes moveTime in
// real seconds. A scale above 1 counts as 1, so faster fighting also speeds up the slide.
void sdtMainUI::hideUI()
{
    if (!std::exchange(shown_, false))
        return;
    // Slides the controls at their normal speed, even during the slow motion after a boss's death.
    slideTime_ = moveTime * std::min(1.0, director().timeScale());
    slide({"roleHead", "drop", "bt_shalou", "top"}, {0, slideDistance}, slideTime_);
    slide({"leftteambg"}, {-slideDistance, 0}, slideTime_);
    slide({"tempbuff", "opraType", "dock"}, {0, -slideDistance}, slideTime_);
    if (mainRole() && !mainRole()->dead())
        moveMainRolePart(false, slideTime_);
    if (std::exchange(isBossPanelVisible_, false))
        slide({"bosslayout"}, {0, slideDistance}, slideTime_);
    bossSkillHide(false);
    if (boss())
        part("crazycd").setVisible(false);
}

void sdtMainUI::hideMainRoleUI() { moveMainRolePart(false, slideTime_); }
void sdtMainUI::showMainRoleUI() { moveMainRolePart(true, slideTime_); }

// Changes only the visibility. Positions and shown_ stay as they are, so later slides still start
// from the right place.
void sdtMainUI::hideUIForNewbieBattle()
{
    for (const char* name : {"opraType", "skillList", "atktime", "tempbuff"})
        part(name).setVisible(false);
    hideHeroSkillItem();
}

void sdtMainUI::hideUIForNewBie()
{
    resetBossUI();
    for (const char* name :
        {"opraType", "roleHead", "drop", "atktime", "skillList", "bt_shalou", "leftteambg", "tempbuff", "dock", "top"})
        part(name).setVisible(false);
    if (mainRole())
        mainRole()->setAuto(true);
}

// --- automatic fighting and speed ---

void sdtMainUI::showOnly(const char* name, int which)
{
    // Numbers start at 1, so 0 for `which` hides all three buttons, as forbidfasterButton() does.
    for (int number = 1; number <= 3; ++number)
        childNode(part("opraType"), format("%s%d", name, number)).setVisible(number == which);
    tapGuard().acceptQuickTaps(); // quick taps must also reach the button that has just replaced another one
}

bool sdtMainUI::checkLevel(const char* name, const char* text, bool silent) const
{
    const double needed = rule(name);
    if (gROLEDATA["RoleData"]["Lev"].number() >= needed)
        return true;
    if (!silent)
        sceneFun.toast(Value(needed).toText() + text);
    return false;
}

// Steps from mode 1 to 2, 2 to 3 and 3 to 1. `from` is the mode whose button was tapped, not the
// one wanted. If the role's level is too low for mode 2, nothing changes.
void sdtMainUI::autoCallBack(int from, bool silent)
{
    if (!mainRole())
        return;
    int next = from % 3 + 1;
    if (next == 2 && !checkLevel("autofightlevel", "级开放半自动战斗功能", silent))
        return;
    if (next == 3 && !checkLevel("autofightlevel2", "级开放全自动战斗功能", silent)) {
        if (silent)
            return;
        // A player in mode 2 without access to mode 3 goes back to manual, as there would
        // otherwise be no way out of mode 2. A silent call leaves the mode alone instead.
        next = 1;
    }
    mainRole()->setAuto(next > 1);
    battle_->autoFight = next > 1;
    battle_->fullAuto = next == 3;
    gPLAYER.setAutoFightState(next);
    showOnly("auto", next);
    // Without a tap on the go button, automatic fighting must send the team on itself.
    if (next > 1)
        battle_->GO();
}

void sdtMainUI::faterCallBack(int from, bool silent)
{
    int next = from % 3 + 1;
    if (next == 2 && !checkLevel("battleFaste_un_lv", "级开放加速功能", silent))
        return;
    if (next == 3 && !checkLevel("battleFaste_un_lv2", "级开放三级加速功能", silent)) {
        if (silent)
            return;
        next = 1;
    }
    gPLAYER.setFasterState(next);
    showOnly("fast", next);
    // The rules hold the increase over normal speed, so a rate of 0.5 gives a time scale of 1.5.
    battle_->setTimeScale(next == 1 ? 1 : 1 + rule(next == 2 ? "battleFasteRate" : "battleFasteRate2"));
}

// Restores an automatic mode. `stage` is 1 for manual, 2 for half automatic and 3 for fully automatic fighting. Only
// the button of the current mode is visible, and a tap on it switches to the next mode. So this function acts like a
// tap on the button of the mode before `stage`.
bool sdtMainUI::restoreAuto(int stage)
{
    // For stage 1 the call passes 3, and 3 % 3 + 1 is 1; for stage 3 it passes 2, which leads to
    // 3. Being silent, it shows no message if the level is too low.
    autoCallBack(stage == 1 ? 3 : stage - 1, true);
    return true;
}

void sdtMainUI::restoreFaster(int stage) { faterCallBack(stage == 1 ? 3 : stage - 1, true); }

void sdtMainUI::forbidfasterButton()
{
    battle_->forbbidFaster = true;
    showOnly("fast", 0);
    // Moves the pause button to the place of the speed button, which is hidden now.
    childNode(part("opraType"), "pause").setX(childNode(part("opraType"), "fast1").x());
}

void sdtMainUI::pauseTapped()
{
    // Ignores a tap while the game is already paused, so no second dialog opens.
    if (director().paused())
        return;
    BUTTON_SOUND();
    const double level = rule("NewbieEndLevel");
    if (gROLEDATA["RoleData"]["Lev"].number() < level)
        return sceneFun.toast(format("暂停功能%d级开放", static_cast<int>(level)));
    battle_->showPauseDialog();
}

void sdtMainUI::showGo()
{
    Widget& go = part<Widget>("gogogo");
    go.setVisible(true);
    go.setTouchable(true);
    Node& picture = childNode(go, "img");
    // showGo() can be called while the picture is still blinking. Stopping the endless fade first
    // keeps a second one from running beside it.
    picture.stopActions();
    picture.setOpacity(255);
    picture.run(forever(sequence({fadeTo(0.5, 90), fadeTo(0.5, 255)})));
}

void sdtMainUI::hideGo()
{
    Widget& go = part<Widget>("gogogo");
    childNode(go, "img").stopActions();
    go.setVisible(false);
    go.setTouchable(false);
}

void sdtMainUI::hideShalou() { part("bt_shalou").setVisible(false); }
void sdtMainUI::setBattleTime(std::string_view text) { child<Label>(part("bt_shalou"), "time").setText(text); }
void sdtMainUI::setBoxCount(int count)
{
    child<Label>(childNode(part("drop"), "bt_objbg"), "num").setText(std::to_string(count));
}
void sdtMainUI::setGoldCount(int count)
{
    child<Label>(childNode(part("drop"), "bt_coinbg"), "num").setText(std::to_string(count));
}
Vec2 sdtMainUI::objFlyDst() const
{
    return fromScreen(childNode(childNode(part("drop"), "bt_objbg"), "box").centreInScreenSpace());
}
Vec2 sdtMainUI::coinFlyDst() const
{
    return fromScreen(childNode(childNode(part("drop"), "bt_coinbg"), "goldicon").centreInScreenSpace());
}

// Without pictures the scene gets a plain BattleHud, so callers can use the result in either case.
// An arena fight gets MainUI, and other battles get sdtMainUI.
std::shared_ptr<BattleHud> makeBattleHud(BattleBase& scene)
{
    if (!battle::pictures)
        return std::make_shared<BattleHud>();
    const Ref<Widget> root(&scene.getChildByName<Widget>("mainUI"));
    const Ref<sdtMainUI> hud = scene.type == BATTLE_TYPE::JINGJICHANG
        ? Ref<sdtMainUI>(make<MainUI>(root, scene))
        : make<sdtMainUI>(root, scene);
    scene.add(hud);
    hud->setVisible(true);
    // The deleter holds a reference, so the controls stay valid as long as this pointer is used.
    return {hud.get(), [keepAlive = hud](BattleHud*) {}};
}
