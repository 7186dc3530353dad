// BattleHud is the interface through which a battle updates the controls on top of it. A battle that is only computed
// and not shown has no controls. It has a BattleHud whose functions do nothing, so callers need not check for this
// case.
//
// The keys Back and Escape open the panel that is registered as "battlePause" (see common/screens.h). The panel is
// created with the text of BattleBase::leavingWarning(), or with a missing value if there is no warning.
#pragma once

#include "scene/battle/records.h"

class BattleHud {
public:
    virtual ~BattleHud() = default;
    virtual bool hasControls() const { return false; } // false if the battle has no controls
    // Returns the node of the controls, or null if the battle has no controls. Loot flies to positions in the
    // coordinates of this node.
    virtual Node* node() { return nullptr; }

    double moveTime = 1; // seconds in which the panels slide in or out
    virtual void showUI() {}
    virtual void hideUI() {}
    virtual bool isShow() const { return false; }
    virtual void hideShalou() {}
    virtual void setBattleTime(std::string_view) {}
    virtual void showGo() {}
    virtual void hideGo() {}
    virtual void forbidfasterButton() {}
    // Height of the strip at the upper screen edge that the controls cover. Texts that float above fighters stay below
    // it.
    virtual double topBarHeight() const { return 130; }

    // The boss of the current wave, or null. It is also stored in battles that are only computed and not shown, because
    // the boss's death ends the wave.
    roleBase* boss() const { return boss_.get(); }
    virtual void setBoss(const RoleWeak& role) { boss_ = role; }
    virtual void resetBossUI() {}
    virtual void setBossCrazyTime(double) {}
    virtual void setBossInfoByID(std::int64_t) {}
    virtual void setBossHpnum(int, int) {}
    virtual void BossHeadUpUpdate(roleBase&) {}
    virtual void ShowBossUI() {}
    virtual void bossSkillHide(bool) {}

    virtual void initRedTeamHeroSkill() {}
    virtual void linkRedUserToHead() {}
    virtual void showMPInfo(bool) {}
    virtual void RoleHeadSkillPointUpdate() {}
    virtual void disableHeroSkill(roleBase&) {}
    virtual void enableHeroSkill(roleBase&) {}
    virtual void hideMainRoleUI() {}
    virtual void showMainRoleUI() {}
    virtual void pauseMainRoleUI() {}
    virtual void resumeMainRoleUI() {}
    virtual void pauseHeroUI(roleBase&) {}
    virtual void resumeHeroUI(roleBase&) {}
    virtual void MainRoleHeadHPUpdate(roleBase&) {}
    virtual void updateHeroHP(roleBase&, const HitRecord*) {}
    virtual void updateRageMarks() {} // called in each time step; marks the portraits of heroes whose rage is full
    virtual void angerUpdate(roleBase&) {}

    virtual void skillCoodDown(roleBase&, const SlotRef& = {}) {}
    virtual void skillCutTime(roleBase&, double) {}
    virtual void ClearSkillCD(std::int64_t) {}
    virtual void NextSkillFreeCD(std::int64_t) {}
    virtual void freeSP(std::int64_t) {}
    virtual void chantFast(std::int64_t) {}
    virtual void updateSkillEnable(roleBase&, std::int64_t) {}
    virtual void checkQTE() {}
    virtual void updateTempBuff() {}
    virtual void updateHeroBuff(roleBase&) {}
    virtual void updateBossBuff() {}

    virtual void yinchangBegin(roleBase&) {}
    virtual void yinchangEnd(roleBase&) {}
    virtual void yinchangCancel(roleBase&) {}
    virtual void yinchangInterrupt(roleBase&) {}
    virtual void yindaoBegin(roleBase&) {}
    virtual void yindaoEnd(roleBase&) {}
    virtual void yindaoCancel(roleBase&) {}
    virtual void yindaoShuaxin() {}

    virtual void keyboardPressd(int, bool) {}
    // Restores the automatic mode (1: manual, 2: half automatic, 3: fully automatic). Returns false if the controls
    // have no button for this mode.
    virtual bool restoreAuto(int) { return false; }
    virtual void restoreFaster(int) {}

    // Plot scripts use these to hide and show the heroes' portraits.
    virtual void HIDE_HERO_HEAD() {}
    virtual void SHOW_HERO_HEAD() {}
    virtual void showHerolHead(std::int64_t) {}
    virtual void hideHerolHead(std::int64_t) {}

    virtual Vec2 objFlyDst() const { return {}; }
    virtual Vec2 coinFlyDst() const { return {}; }
    virtual void setBoxCount(int) {}
    virtual void setGoldCount(int) {}

private:
    RoleWeak boss_;
};

class BattleBase;
// Creates the controls on the "mainUI" node of the scene's layout.
std::shared_ptr<BattleHud> makeBattleHud(BattleBase& scene);
