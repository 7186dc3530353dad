// FighterVisuals is told by the rules of a fight what there is to see and hear of a fighter, besides its skeleton:
// numbers, words, bars, effects and sounds. The rules never ask it for anything.
//
// Here every function does nothing. That is what a fighter has in a battle without pictures, so the rules need
// not check for one. DrawnLooks (drawnvisuals.h) shows it all.
#pragma once

#include "scene/battle/records.h"

class FighterVisuals : public Attachment {
public:
    // A speech bubble over a bone. A `bubbleType` of 0 chooses by the fighter's side.
    virtual void speak(std::string_view /*text*/, double /*delay*/ = 0, double /*duration*/ = 2, std::string_view /*bone*/ = "touding", int /*bubbleType*/ = 0, double /*fontSize*/ = 0) {}
    virtual void playSound(std::string_view /*name*/) {}
    virtual void onEvent(std::string_view /*name*/) {} // of an animation: a sound, or a row of `shake`

    // --- numbers and words over its head ---
    virtual void createFont(const HitRecord&, bool /*damage*/) {}
    virtual void showCritical() {} // over the newest number
    virtual void showOverKill() {}
    virtual void angerAddFont(double /*amount*/) {}
    virtual void addShowSkillNameToList(const SkillRef&) {}
    virtual void addBuffEffectList(roleBase* /*giver*/, const BuffRow&) {} // the buff's texts
    virtual void hideBuffText() {}

    // --- bars over its head ---
    virtual void showHealthBar() {} // for some seconds
    virtual void hideBars() {}
    virtual void updateBars(double /*dt*/) {}
    virtual void updateSKillPoint(int /*lit*/) {}

    // --- blows ---
    virtual void createHitEffect(const SkillRef&) {}
    virtual void shake() {}
    virtual void playHitReaction(bool /*blocked*/) {}
    virtual void pauseDamageEffect() {}
    virtual void resumeDamageEffect() {}

    // --- casting: wind-up (yubei), chant (yinchang), channel (yindao), release (shifang) ---
    virtual void showPreEffect(const SkillRow&) {}
    virtual void yubeiBegin(const SkillRow&) {}
    virtual void createYubeEffect(const SkillRef&) {}
    virtual void yinchangBegin(const SlotRef&) {}
    virtual void createyinchangEffect(const SlotRef&) {}
    virtual void yinchangCancel() {} // also when the chant has come to its end
    virtual void yindaoBegin(const SlotRef&) {}
    virtual void yindaoRefresh() {}
    virtual void yindaoCancel() {} // also when the channel has come to its end
    virtual void removeyindaoEffect() {}
    virtual void createydtailEffect(const SlotRef&) {}
    virtual void createShifangEffect(const SkillRef&, roleBase* /*anchor*/, roleBase* /*mark*/ = nullptr) {}
    virtual void showGodSkill(const SkillRef&) {}
    virtual void removeshifangEffect() {}

    // --- buffs ---
    virtual void showBuff(ActiveBuffRecord&) {}
    virtual void fadeBuff(ActiveBuffRecord&) {}
    virtual void showAllBuff() {}
    virtual void updateRoleEffectColor() {}
    virtual void udpateRoleEffectScale(double /*seconds*/) {}
    virtual void showInfection(roleBase& /*from*/, std::string_view /*effect*/, double /*effectScale*/) {}

    // --- its own particles, and the darkness of an ultimate ---
    virtual void particleFree() {}
    virtual void particleLock() {}
    virtual void onDark() {} // the fighter is drawn above the darkened map
    virtual void underDark() {}

    // --- death ---
    virtual void clearOverlays() {} // it has fallen, or was summoned and the wave is over
    virtual void showDead() {}
    virtual void dropLoot() {}
    virtual void relive() {}
};
