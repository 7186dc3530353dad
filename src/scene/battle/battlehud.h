// What a battle tells the controls over it. A battle without controls, such as a replay, has a
// BattleHud that does nothing, so whoever calls need not ask.
//
// Back and Escape open the panel "battlePause" of common/screens.h, made with its text or nothing.
#pragma once

#include "scene/battle/records.h"

class BattleHud {
public:
    virtual ~BattleHud() = default;
    virtual bool there() const { return false; } // false: a battle without controls
    virtual Node* node() { return nullptr; }     // what flies to the counters is added here

    double moveTime = 1; // of its panels, when they slide in or out
    virtual void showUI() {}
    virtual void hideUI() {}
    virtual bool isShow() const { return false; }
    virtual void hideShalou() {}
    virtual void setBattleTime(std::string_view) {}
    virtual void showGo() {}
    virtual void hideGo() {}
    virtual void forbidfasterButton() {}
    virtual double barsAbove() const { return 130; } // so much of the upper edge is its own: what floats over fighters stays below

    roleBase* boss() const { return boss_.get(); } // decides about waves, so it is known without controls, too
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
    virtual void heroAngerFull() {}      // each step: marks on portraits whose rage is full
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
    virtual bool restoreAuto(int) { return false; }  // 1 by hand, 2 half, 3 fully automatic; false: it has no such button
    virtual void restoreFaster(int) {}

    // Portraits, for plot scripts.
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
std::shared_ptr<BattleHud> makeBattleHud(BattleBase& scene); // on the "mainUI" node of its layout
