// DrawnVisuals shows the texts, bars and effects of a fighter and plays its sounds. Texts, bars and effects move with
// the fighter. The code is in these files:
//   visuals.cpp   speech bubbles, texts of buffs, hits, particles, death
//   overlays.cpp  numbers and words above the head; draws the fighter above the darkened map
//   bars.cpp      bars above the head
//   effects.cpp   skills and buffs
#pragma once

#include "scene/battle/role/visuals.h"

#include "common/spine.h"
#include "engine/controls.h"
#include "engine/label.h"
#include "engine/particles.h"
#include "engine/sound.h"

#include <deque>

// Returns `place`, or a lower position if a text of this height would reach the controls at the top of the screen.
Vec2 limitToVisibleArea(const Node& parent, Vec2 place, double height);

class DrawnVisuals : public FighterVisuals {
public:
    explicit DrawnVisuals(roleBase& role) : fighter(role) {}
    void onAttach() override;
    void onEnter() override;
    // Called after the fighter's own update, because bars and effects are placed at the fighter's new position.
    void update(double dt) override;
    void onCleanup() override;

    // --- visuals.cpp ---
    void speak(std::string_view text, double delay, double duration, std::string_view bone, int bubbleType,
        double fontSize) override;
    void playSound(std::string_view name) override;
    void onEvent(std::string_view name) override;
    void addBuffEffectList(roleBase* giver, const BuffRow& row) override;
    void hideBuffText() override;
    void createHitEffect(const SkillRef& row) override;
    void shake() override;
    void playHitReaction(bool blocked) override;
    void pauseDamageEffect() override;
    void resumeDamageEffect() override;
    void particleFree() override;
    void particleLock() override;
    void clearOverlays() override;
    void showDead() override;
    void dropLoot() override;
    void relive() override;

    Weak<Label> buffFont; // this label is a child of the map, not of the fighter

    // --- overlays.cpp ---
    void createFont(const HitRecord& hit, bool damage) override;
    void showCritical() override;
    void showOverKill() override;
    void angerAddFont(double amount) override;
    void addShowSkillNameToList(const SkillRef& row) override;
    // Whether a banner with a skill's name is shown.
    bool hasSkillBanner() const { return spSkillName && spSkillName->visible(); }
    void onDark() override;
    void underDark() override;

    // --- bars.cpp ---
    void showHealthBar() override;
    void hideBars() override;
    void updateBars(double dt) override;
    void updateSKillPoint(int lit) override;
    void yinchangBegin(const SlotRef& slot) override;
    void yinchangCancel() override;
    void yindaoBegin(const SlotRef& slot) override;
    void yindaoRefresh() override;
    void yindaoCancel() override;

    Node *hpbarBG = nullptr, *pointBg = nullptr, *yindaobg = nullptr, *yinchangbg = nullptr;

    // --- effects.cpp ---
    void showPreEffect(const SkillRow& row) override;
    void yubeiBegin(const SkillRow& row) override;
    void createYubeEffect(const SkillRef& row) override;
    void createyinchangEffect(const SlotRef& slot) override;
    void createydtailEffect(const SlotRef& slot) override;
    void createShifangEffect(const SkillRef& row, roleBase* anchor, roleBase* mark) override;
    void showGodSkill(const SkillRef& row) override;
    void removeyindaoEffect() override;
    void removeshifangEffect() override;
    void showBuff(ActiveBuffRecord& buff) override;
    void fadeBuff(ActiveBuffRecord& buff) override;
    void showAllBuff() override { showBuffEffects(true); }
    void updateRoleEffectColor() override;
    void udpateRoleEffectScale(double seconds) override;
    void showInfection(roleBase& from, std::string_view effect, double effectScale) override;

private:
    roleBase& fighter;

    // --- visuals.cpp ---
    void removeBubblingFromList(Node& bubble);
    void speakFollow();
    void showBuffEffect(std::string_view text, const BuffRow& row);
    void buffFontFollow();
    void addDamageEffect(SP& effect);
    void removeDamageEffectList(SP& effect);
    void particleFollow();
    void hideAllParticle() { showParticles(false); }
    void showAllParticle() { showParticles(true); }
    void showParticles(bool visible);

    struct Bubble {
        Weak<Node> node;
        std::string bone;
    };
    std::vector<Bubble> bubblingList;
    std::deque<std::pair<std::string, BuffRef>> buffEffectList; // texts that are shown later, one after another
    Node* buffMoveNode = nullptr;
    std::vector<Weak<SP>> damageEffectList;
    struct AttachedParticles {
        Weak<Particles> node;
        std::string bone;
        bool follow = true;
    };
    std::vector<AttachedParticles> particleList;
    Weak<Node> enablePick; // marks a dead fighter that has loot

    // --- overlays.cpp ---
    void myDeadRemoveFontCallback() { fontList.clear(); }
    void showSkillName(const SkillRef& row);
    void hideSkillNames();
    void skillNameFollow();
    // Position for new texts: above the fighter's head, or above the banner with a skill's name.
    Vec2 textPosition() const;
    void changeZ(double zChange);

    std::vector<Weak<Node>> fontList;
    Vec2 newestNumberPosition; // position at which the newest number has appeared
    Label* skillName = nullptr;
    Weak<Node> spSkillName;
    Weak<Label> skillNametxt;
    std::deque<SkillRef> skillNameList;
    bool isOnDark = false;

    // --- bars.cpp ---
    void createBars();
    void showBars(double seconds);
    void barFollow();
    void yinchangEnd();
    void yindaoEnd();

    LoadingBar *hpbar = nullptr, *yindaobar = nullptr, *yinchangbar = nullptr;
    Node *yindaoicon = nullptr, *yinchangicon = nullptr;
    double hpTime = 0; // seconds until the bars hide
    bool byindao = false, byinchang = false;
    double yindaofulltime = 0, yindaocurtime = 0, yinchangfulltime = 0, yinchangcurtime = 0;
    sound::Handle yindaoSoundId = sound::none, yinchangSoundId = sound::none;

    // --- effects.cpp ---
    using Effects = std::vector<Weak<itemBase>>;
    itemBase& addEffect(Effects& phase, const Ref<itemBase>& effect, const battle::Effect& settings,
        std::string_view bone, roleBase& bearer, double order);
    void addEffects(Effects& phase, const SkillRef& row, const std::vector<battle::Effect>& effects, bool loops,
        double defaultZ, double timeScale = 1);
    void createyindaoEffect(const SlotRef& slot);
    void yubeiEffectFollow();
    void yinchangEffectFollow();
    void yindaoEffectFollow();
    void ydtailEffectFollow();
    void shifangEffectFollow();
    void removeyubeiEffect();
    void removeyinchangEffect();
    void createBuffEffects(ActiveBuffRecord& buff);
    void buffEffectFollow(double dt);
    void clearBuffAnimation();
    void hideAllBuff() { showBuffEffects(false); }
    void showBuffEffects(bool visible);
    void tint(const BuffRow& row);

    Effects yubeiEffect, yinchangEffect, yindaoEffect, ydtailEffect, shifangEffect;
    std::int64_t ycid = 0; // id of the skill that `yinchangEffect` belongs to
};
