// sdtMainUI contains the controls of a battle: the main role's skills, the heroes' portraits, buttons for automatic
// fighting and speed, the clock, and the boss's panel. Its functions are in these files:
//   sdtmainui.cpp  the frame and the control buttons     skillbar.cpp   skills and skill points
//   portraits.cpp  heroes and the main role's health     castbars.cpp   progress of casts, buffs
//   bosspanel.cpp  the boss
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/battlebase.h"
#include "scene/battle/sdtbattle/cooldownoverlay.h"

#include "engine/scroll.h"

class sdtMainUI : public baseUI, public BattleHud {
public:
    sdtMainUI(const Ref<Widget>& root, BattleBase& scene);

    bool hasControls() const override { return true; }
    Node* node() override { return this; }
    void update(double dt) override;

    // --- the frame ---
    void showUI() override;
    void hideUI() override;
    bool isShow() const override { return shown_; }
    void hideMainRoleUI() override;
    void showMainRoleUI() override;
    void hideUIForNewbieBattle();
    void hideUIForNewBie();

    // --- control buttons ---
    void hideShalou() override;
    void setBattleTime(std::string_view text) override;
    void showGo() override;
    void hideGo() override;
    void forbidfasterButton() override;
    bool restoreAuto(int stage) override;
    void restoreFaster(int stage) override;
    void autoCallBack(int from, bool silent = false); // handles a tap on the button "auto1", "auto2" or "auto3"
    void faterCallBack(int from, bool silent = false);
    void setBoxCount(int count) override;
    void setGoldCount(int count) override;
    Vec2 objFlyDst() const override;
    Vec2 coinFlyDst() const override;
    double topBarHeight() const override { return barsAbove_; }

    // --- skillbar.cpp ---
    void updateSkillUI(std::size_t count);
    void updateGushenSkillUI();
    void skillCoodDown(roleBase& role, const SlotRef& slot = {}) override;
    void skillCutTime(roleBase& role, double seconds) override;
    void ClearSkillCD(std::int64_t skillId) override;
    void NextSkillFreeCD(std::int64_t skillId) override;
    void freeSP(std::int64_t skillId) override;
    void chantFast(std::int64_t skillId) override;
    void updateSkillEnable(roleBase& role, std::int64_t skillId) override;
    void RoleHeadSkillPointUpdate() override;
    void showMPInfo(bool shown) override;
    void keyboardPressd(int slot, bool down) override;

    // --- portraits.cpp ---
    void initRedTeamHeroSkill() override;
    void disableHeroSkill(roleBase& role) override;
    void enableHeroSkill(roleBase& role) override;
    void pauseHeroUI(roleBase& role) override;
    void resumeHeroUI(roleBase& role) override;
    void MainRoleHeadHPUpdate(roleBase& role) override;
    void updateHeroHP(roleBase& role, const HitRecord* hit) override;
    void updateHeroBuff(roleBase& role) override;
    void updateRageMarks() override;
    void angerUpdate(roleBase& role) override;
    void HIDE_HERO_HEAD() override;
    void SHOW_HERO_HEAD() override;
    void showHerolHead(std::int64_t rolelistId) override;
    void hideHerolHead(std::int64_t rolelistId) override;
    void hideHeroSkillItem();

    // --- castbars.cpp ---
    void yinchangBegin(roleBase& role) override;
    void yinchangEnd(roleBase& role) override;
    void yinchangCancel(roleBase& role) override;
    void yinchangInterrupt(roleBase& role) override;
    void yindaoBegin(roleBase& role) override;
    void yindaoEnd(roleBase& role) override;
    void yindaoCancel(roleBase& role) override;
    void yindaoShuaxin() override;
    void updateTempBuff() override;
    void pauseMainRoleUI() override;
    void resumeMainRoleUI() override;

    // --- bosspanel.cpp ---
    void resetBossUI() override;
    void setBossCrazyTime(double seconds) override;
    void setBossInfoByID(std::int64_t rolelistId) override;
    void setBossHpnum(int layers, int shownLayers) override;
    void BossHeadUpUpdate(roleBase& boss) override;
    void ShowBossUI() override;
    void bossSkillHide(bool broken) override;
    void updateBossBuff() override;

protected:
    // The button of one of the main role's skills.
    struct SkillButton {
        Widget* skill = nullptr;
        Sprite *picture = nullptr, *frame = nullptr, *pressed = nullptr, *queued = nullptr;
        SP* highlight = nullptr; // glows when the skill is ready, or when its next use is free or faster
        std::unique_ptr<CooldownOverlay> cooldown;
        std::int64_t id = 0;
        SlotRef slot;
    };
    struct Portrait {
        Node* item = nullptr;
        RoleWeak role;
        Sprite *head = nullptr, *frame = nullptr;
        LoadingBar *health = nullptr, *rage = nullptr;
        Node* glow = nullptr;
        SP *hurt = nullptr, *rageEffect = nullptr, *full = nullptr;
        std::unique_ptr<CooldownOverlay> cooldown;
    };
    struct BuffSlot {
        Node* node = nullptr;
        Sprite* icon = nullptr;
        Label *time = nullptr, *layers = nullptr;
        std::string shownIcon;
        double left = 0;
        int shownTime = -1;
        bool blinking = false;
    };
    // Casting bar of the player's own character (the main role). It fills during a chant (the time before a skill takes
    // effect), and empties while a skill is channelled.
    struct CastBar {
        Node* root = nullptr;
        Node* bg = nullptr;
        LoadingBar* bar = nullptr;
        Label *time = nullptr, *name = nullptr;
        Sprite* icon = nullptr;
        double full = 0, now = 0;
        bool running = false;
        void show(const SkillRow& row, double seconds, double from);
        void write();
        void fadeAway(double after, double seconds);
    };

    Node& part(std::string_view name) const { return childNode(*rootLayout(), name); }
    template <class T> T& part(std::string_view name) const { return child<T>(*rootLayout(), name); }
    roleBase* mainRole() const { return battle_->mainRole.get(); }
    bool canMainRoleAct() const;
    void slide(std::initializer_list<const char*> names, Vec2 distance, double seconds, bool in = false);
    void moveMainRolePart(bool in, double seconds);
    void updateWarningGlow();
    bool checkLevel(const char* rule, const char* text, bool silent) const;
    void showOnly(const char* name, int which);
    void pauseTapped();

    SkillButton makeButton(Widget& skill, const SkillRow& row, double width);
    SkillButton* button(std::int64_t skillId);
    void skillTouched(SkillButton& button, TouchPhase phase);
    void cast(SkillButton& button);
    virtual void hideAllYellow();
    void showCooldown(SkillButton& button, double seconds, bool used);
    bool hasPointsFor(const SkillButton& button) const;
    double opacityOf(const SkillButton& button) const;
    void mark(SkillButton& button);
    static void showHighlight(SkillButton& button);
    // Skills of the same group share a cooldown. Returns the groups whose cooldown starts when the skill `used` is
    // cast, with the seconds for each.
    static std::map<int, double> startedCooldowns(const roleBase& role, const SkillRow& used);
    void updateSkillButtons(); // called in each time step of a fight

    Portrait* portrait(const roleBase& role);
    void buildPortrait(Node& item, roleBase& role);
    void floatNumber(Portrait& portrait, const HitRecord& hit);
    void updatePortraitTints();

    void initCastBar(CastBar& bar, std::string_view name);
    void moveCastBars(double dt);
    void gcdCooldown(double seconds);
    std::vector<BuffSlot> buffSlots(Node& parent);
    void fillBuffs(std::vector<BuffSlot>& slots, const roleBase& role, bool ofBoss);
    bool countBuffs(std::vector<BuffSlot>& slots, double dt); // returns true when a buff has expired

    LoadingBar& enrageBar() const;
    void moveBossHealthBar(double dt);
    void countEnrage(double dt);
    void watchBossCasts();
    void bossSkillCDUpdate(const SkillRow& row, double left, double total);

    BattleBase* battle_;
    const bool duel_; // true in an arena fight, which has no loot and no boss
    bool shown_ = false, isMainPartVisible_ = false, isBossPanelVisible_ = false, mainRolePause_ = false;
    bool showsAttackTimer_ = true, godCooldownShown_ = false;
    double slideTime_ = 1, barsAbove_ = BattleHud::topBarHeight();

    std::vector<std::unique_ptr<SkillButton>> skills_;
    std::unique_ptr<SkillButton> oldGodButton_;
    // Id of a skill that was tapped shortly before it was ready, or 0. The skill is cast as soon as it is ready.
    std::int64_t queuedSkillId_ = 0;
    std::vector<std::unique_ptr<Portrait>> portraits_;
    Ref<Node> skillModel_, portraitModel_;

    CastBar chant_, channel_;
    LoadingBar* attackBar_ = nullptr;
    double attackSpeed_ = 0;
    Vec2 gcdStart_;
    std::vector<BuffSlot> buffs_, bossBuffs_;

    int bossLayers_ = 1, bossLayersShown_ = 1, bossFrontBar_ = 0;
    double bossFill_ = 100, bossFollow_ = 100, bossFollowWait_ = 0, crazyTime_ = 0, crazyFull_ = 0;
    std::int64_t bossSkill_ = 0;
    std::string bossTime_;
};

