// FighterVisuals is the interface through which the rules of a fight report what can be seen or heard of a fighter,
// besides its skeleton: numbers, words, bars, effects and sounds. No function returns anything, so visuals cannot
// influence the fight.
//
// In this class, every function does nothing. Fighters in a battle without pictures have such an object, so the rules
// need not check for one. DrawnVisuals (drawnvisuals.h) shows everything.
#pragma once

#include "scene/battle/records.h"

class FighterVisuals : public Attachment {
public:
    // Shows a speech bubble above a bone. If `bubbleType` is 0, the fighter's team decides which bubble is used.
    virtual void speak(std::string_view /*text*/, double /*delay*/ = 0, double /*duration*/ = 2,
        std::string_view /*bone*/ = "touding", int /*bubbleType*/ = 0, double /*fontSize*/ = 0)
    {
    }
    virtual void playSound(std::string_view /*name*/) {}
    // Handles an event of an animation. `name` is the number of a sound, or the name of a row in the table `shake`,
    // which shakes the map.
    virtual void onEvent(std::string_view /*name*/) {}

    // --- numbers and words above the head ---
    virtual void createFont(const HitRecord&, bool /*damage*/) {}
    virtual void showCritical() {} // shows the word for a critical hit above the newest number
    virtual void showOverKill() {}
    virtual void angerAddFont(double /*amount*/) {}
    virtual void addShowSkillNameToList(const SkillRef&) {}
    virtual void addBuffEffectList(roleBase* /*giver*/, const BuffRow&) {} // shows the texts of the buff
    virtual void hideBuffText() {}

    // --- bars above the head ---
    virtual void showHealthBar() {} // shows the bar for some seconds
    virtual void hideBars() {}
    virtual void updateBars(double /*dt*/) {}
    virtual void updateSKillPoint(int /*lit*/) {}

    // --- hits ---
    virtual void createHitEffect(const SkillRef&) {}
    virtual void shake() {}
    virtual void playHitReaction(bool /*blocked*/) {}
    virtual void pauseDamageEffect() {}
    virtual void resumeDamageEffect() {}

    // --- casting: preparation (yubei), chant (yinchang), channel (yindao), release (shifang) ---
    virtual void showPreEffect(const SkillRow&) {}
    virtual void yubeiBegin(const SkillRow&) {}
    virtual void createYubeEffect(const SkillRef&) {}
    virtual void yinchangBegin(const SlotRef&) {}
    virtual void createyinchangEffect(const SlotRef&) {}
    virtual void yinchangCancel() {} // called whenever a chant ends, not only when it is interrupted
    virtual void yindaoBegin(const SlotRef&) {}
    virtual void yindaoRefresh() {}
    virtual void yindaoCancel() {} // called whenever a channelled skill ends, not only when it is interrupted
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

    // --- the fighter's particles, and the darkness during an ultimate ---
    virtual void particleFree() {}
    virtual void particleLock() {}
    virtual void onDark() {} // the fighter is drawn above the darkened map
    virtual void underDark() {} // undoes onDark()

    // --- death ---
    virtual void clearOverlays() {} // called when the fighter has died or is removed
    virtual void showDead() {}
    virtual void dropLoot() {}
    virtual void relive() {}
};
