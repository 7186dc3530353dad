// roleBase is one fighter: the main role, a hero, a monster, a summoned creature, or a mere figure
// on another screen. Each runs itself, step by step; what it is and does comes from its rows.
//
// This class has the rules of a fight. It tells `looks` what there is to see and hear (visuals.h); a battle
// without pictures runs by the same rules, and `looks` then does nothing. Only the skeleton is needed in both:
// missiles start at its bones, and a death is over when its animation ends.
//
// Its code is spread over files by subject, in the order of the blocks below:
//   creation.cpp   who it is, its skeleton, its slots
//   steps.cpp      the step, states, walking, animations, resets
//   damage.cpp      how much a hit does          health.cpp     life, death, rage
//   readiness.cpp  cooldowns, choice of skills  casting.cpp    from the wind-up to the release
//   release.cpp    hits on their way            launches.cpp   missiles and summons with a delay
//   buffs.cpp      how they land, tick and end  modifiers.cpp  what they change
//   triggers.cpp   rules that fire on events
#pragma once

#include "base/random.h"
#include "common/spine.h"
#include "scene/battle/role/visuals.h"

class BattleBase;

// The running battle; null on every other screen.
BattleBase* battleScene();
std::int64_t lessonSkill(std::int64_t number); // lessons have numbers of their own for what main roles and first heroes cast; others stay as they are

class roleBase : public Node, public BattleUnit {
public:
    using BattleUnit::data; // its growth record

    // --- creation.cpp ---
    // `data` is a growth record or missing; a row of `monsterattribute` goes before it. `hue` is
    // missing for the table's. Throws std::runtime_error when the tables lack what it needs.
    static Ref<roleBase> create(std::int64_t roleId, const Value& data = {}, std::int64_t monsterAttrId = 0, std::optional<double> hue = {}, bool forceAttribute = false);
    static Ref<roleBase> create3StageRole(std::int64_t roleId, const Value& data = {}, std::int64_t monsterAttrId = 0, std::optional<double> hue = {}, int huanhua = 1);
    roleBase();
    ~roleBase() override;
    void dispose();

    double getHP() const { return hp; }
    double getHPPercent() const { return fullhp > 0 ? hp / fullhp : 0; } // a share, from 0 to 1
    double getHPrate() const { return getHPPercent(); }
    std::optional<double> standPriFromTalent() const;
    bool CheckTalentExist(std::int64_t id) const;
    int checkSkillLevel(std::int64_t skillId) const;    // 0: not learnt
    int checkHitSkillLevel(std::int64_t skillId) const; // as a hero's level
    bool isSkillLearnt(std::int64_t skillId) const { return skillLevelMap.contains(skillId); }
    SkillRef findSkillValueByID(std::int64_t skillId) const;
    void clearCDAfterOutBattle();
    void checkMyTargetBeforeAttack();

    Vec2 getBoneWorldPosition(std::string_view bone) const;
    Vec2 getBoneWorldPositionWithDirectionAndScale(std::string_view bone) const;
    Vec2 getWorldPosOfBone(std::string_view bone) const;
    Rect getBoundBox() const;
    void setSkin(std::string_view name);
    void setSpineCreateCallBack(std::function<void()> ready) { spineCreate = std::move(ready); }

    Ref<FighterVisuals> visuals = make<FighterVisuals>(); // never null; a DrawnLooks where there are pictures
    std::int64_t id = 0;
    int huanhua = 0, species = 0, team = SOILDER_TEAM::RED_TEAM, state = SOILDER_STATE::STATE_SLEEP;
    double txscale = 1, standPri = 0;
    bool automatic = true; // the record's `auto`: chooses its own skills
    std::string res;
    RoleAttributeCalc attributes; // `calc` points here
    double atk = 0, magic = 0, hp = 0, fullhp = 0, initfullhp = 0, anger = 0;
    int skillPoint = 0, usedSkillPoint = 0, curSkillCostPoint = 0;

    SlotRef normalATKInfo, coreSkill, gushenSkill, qishouInfo; // never null; an id of 0 is an empty one
    std::vector<SlotRef> skillInfo, qteSkill;                  // skillInfo: the highest numbered first
    std::map<int, double> GCD, GCDF;                           // by group: seconds left, and how many there were
    std::map<std::int64_t, int> skillLevelMap, hitSkillLevelMap;
    std::vector<TriggerRef> cfList;
    std::map<std::int64_t, double> cfBuffList; // rules that cool down
    std::map<std::int64_t, std::int64_t> extraSkillMapped;
    SlotRef curSkill, actionSkill;
    RoleWeak target, itarget, killer;
    SkillRef killvalue;

    // Set by whoever makes it.
    bool isBoss = false, nottarget = false, forceShow = false;
    Ref<roleBase> summoner; // the record's `owner`: who called it. Kept, since its strength goes on counting
    bool isSummon() const { return summoned; }
    void setOwner(roleBase& caller); // from then on it inherits
    bool isMainRole() const { return createValue == 2; } // by its class, on either side
    int createValue = 0;
    bool summoned = false;
    double qishouTime = 0, skewBubbling = 1, callLifeTime = 0, overKill = 0;
    Value dropList;
    bool dropped = false; // has left its loot
    double deadTime = 0;  // for how long it lies still
    int index = 0;

    // --- steps.cpp ---
    void update(double dt) override;
    void setState(int next, bool force = false);
    int getState() const { return state; }
    bool dead() const { return state == SOILDER_STATE::STATE_DEAD; }
    void setTeam(int side);
    int getTeam() const { return team; }
    void setDirection(int direction); // 1: to the right
    int getDirection() const { return mirrored() ? -1 : 1; }
    void setAuto(bool on) { automatic = on; }
    double getRadius() const { return radius; }
    double getAtkMaxRadius() const;

    void moveTo(Vec2 point);
    void moveBy(Vec2 offset) { moveTo(position() + offset); }
    void endMove();
    bool isMoving() const { return moveEndPoint != Vec2(); }
    void setMoveEndCallback(std::function<void()> done) { moveEndFun = std::move(done); }
    void moveToEnemy();
    void moveBeforeCastBuff();
    void gotoCheerPos(Vec2 point);
    void setInitYPos(double y) { initPosY = y; }
    void notForBattle() { isNotForBattle = true; }
    void playHomeIdle(); // not for battle either, and in a better mood

    void play(std::string_view animation, bool loop = false, double timeScale = 1);
    std::string getCurAnimationName() const { return spine ? spine->getCurAnimationName() : ""; }
    void setAniEventCallback(std::function<void(const std::string&)> heard) { eventCallFun = std::move(heard); }
    void setAniCompleteCallback(std::function<void(const std::string&)> heard) { completeCallFun = std::move(heard); }
    void onComplete(const std::string& animation);
    void onEnd(const std::string& animation);
    void onEvent(const std::string& name);

    void reset();
    void deadreset();
    void menualReset();
    void stunReset();
    void targetDeadReset();
    void forceStand();
    void resetGCDG();
    void resetGCDWithStaticSecond(double seconds);
    void removeDisengagingBuff();
    void DeadremoveBuff();
    void deform(const ActiveBuff& buff);
    void cancelDeform();
    bool isCasting() const { return chantTime > 0 || yd_lastTime > 0; }
    bool interrupt(); // false: there was nothing to break off
    void relive(roleBase* caster, double hpRatio, std::int64_t buffId);
    void fadeRemove();
    void setLifeTime(double seconds) { lifeTime = seconds; }
    void Pause();
    void Resume();
    bool isPause() const { return ting; }
    void onEnter() override;
    void onCleanup() override;

    SP* spine = nullptr;
    Node* spineNode = nullptr;
    double targetFigureOffset = 0, figureOffset = 0; // of its place: where its figure should stand, and does
    double speed = 0, initspeed = 0, radius = 0, initPosY = 0, headheight = 0;
    Vec2 moveEndPoint, moveStep;
    struct Drift {
        double speed, time;
    };
    std::vector<Drift> movebyList;
    std::function<void()> moveEndFun, spineCreate;
    std::function<void(const std::string&)> completeCallFun, eventCallFun;
    std::string daijiName, paoName, zouName, shangName, dangName, siName, stunName, winName, chongfengName, chantName;
    std::string curName, topAni, afterTopAni;
    bool isloop = false, afterTopLoop = false, ting = false, relived = false, isNotForBattle = false;
    double afterTopScale = 1;
    double stateTime = 0, lockTime = 0, checkTargetTime = 0, lifeTime = 0, reliveTime = 0, beatTime = 0;
    double yzTime = -1;  // stiff; -1: not
    bool frozen = false; // a stun holds its skeleton still
    SP* deformer = nullptr;

    // --- damage.cpp ---
    HitRecord getDamage(const SkillRef& row, roleBase& attacker, bool tick = false, double extraSP = 0, const TriggerResultRecord* modifiers = nullptr);
    HitRecord getCure(const SkillRef& row, roleBase& healer, const TriggerResultRecord* modifiers = nullptr, bool tick = false);
    double getBasicDamage(const SkillRow& row) const;
    bool isHit(roleBase& victim, const HitRecord& hit);
    double skillHitRate(const SkillRow& row, const roleBase& victim, bool byRoleLevel) const;
    void dodge(roleBase& attacker, const SkillRef& row);
    void nothit(roleBase& caster, const SkillRef& row);
    Vec2 findEnemyCenterPos() const;
    Vec2 findEnemyRandPos() const;

    // --- health.cpp ---
    double roleHurt(HitRecord& hit, bool tick = false);
    double hurt(HitRecord& hit, bool tick = false);
    void roleCure(HitRecord& heal);
    void roleCureIndirect(HitRecord& heal);
    void setHP(double amount);
    void setHPPercent(double percent); // 0 to 100
    void updateHPBar(const HitRecord* hit = nullptr);
    void displayDamage(roleBase* source, const SkillRef& row, bool blocked, bool extraHit, double amount, bool fromBuff);
    void deadCheck(bool force = false);
    void clearHit() { hitList.clear(); }
    void setAnger(double amount);
    void lostHpAddAnger(double lost);
    void userSkillAddAnger(const SkillRow& row);
    void killEnemyAddAnger(roleBase& killed);
    bool isAllEnemyDown() const;
    void setTarget(roleBase* who) { target = who; }
    roleBase* getTarget() const { return target.get(); }

    bool isOverKill = false;

    // --- readiness.cpp ---
    SlotRef getReadySkill();
    SlotRef isCoreSkillReady(bool force = false);
    SlotRef isSkillReady(std::int64_t skillId, bool ignoreCD = false);
    bool isSPEnought(const SlotRef& slot) const;
    int getReduceSP(const SlotRef& slot) const;
    bool useSkillHPCheck(const SkillRow& row) const;
    bool checkSkillSilence(const SkillRow& row) const;
    bool checkOutcontrol() const { return state == SOILDER_STATE::STATE_STUN || state == SOILDER_STATE::STATE_DEFORM; }
    void usedSkillEffectGCD(const SlotRef& slot);
    void timeMornitor(double dt);
    void skillTimeMornitor(double dt);
    void cfBuffListCheck(double dt);
    std::map<int, double> hcList; // by a missile's number: when it may hit again

    // --- casting.cpp ---
    bool roleAction(std::int64_t skillId = 0, bool force = false); // 0: its own choice; true when something began
    void useSkill(std::int64_t skillId, roleBase* victim, std::function<void()> done = {});
    void Atkupdate(double dt);
    void specialYindaoMornitor(double dt);
    void checkRandomAtk(const SlotRef& slot);
    void dealYubei(const SlotRef& slot);
    void dealYinchang(const SlotRef& slot);
    void dealYindao(const SlotRef& slot);
    void dealShifang(const SlotRef& slot, bool tick = false);
    double actionSpeed(const SkillRow& row) const; // of what follows a release

    double yubeiTime = -1, chantTime = -1, chantFullTime = 0, yd_lastTime = -1, yd_tailTime = -1; // -1: not in that phase
    double yd_interval = 0, yd_firstTime = 0, yd_curTime = 0, yd_ycTime = 0;
    int yd_times = 0;
    struct BackgroundChannel {
        double lastTime = 0, interval = 0, firstTime = 0, curTime = 0;
        int times = 0;
        SlotRef skill;
    };
    std::optional<BackgroundChannel> no_yd;
    bool beginSkill = false;
    std::function<void()> skillcb;

    // --- release.cpp ---
    void shifangLogic(const SlotRef& slot, SkillRef row = {}, bool tick = false);
    void instantHit(const SkillRef& row, roleBase* victim, double extraSP = 0, std::optional<Vec2> srcPos = {}, bool tick = false);
    void saveDelayHit(DelayedHitRecord hit) { hitList.push_back(std::move(hit)); }
    void deadsaveDelayHit(DelayedHitRecord hit) { deadhitList.push_back(std::move(hit)); }
    void delayHitMornitor(double dt, std::vector<DelayedHitRecord>& list);
    std::vector<RoleWeak> findSkillTarget(const SkillRow& row, roleBase* victim, std::optional<Vec2> srcPos, Random& random);
    roleBase* findHPLowestRole();

    std::vector<DelayedHitRecord> hitList, deadhitList; // the second goes on after its death

    // --- launches.cpp ---
    void callInfoMornitor(double dt, std::vector<LaunchRecord>& list);
    void callRoleMornitor(double dt);
    std::vector<LaunchRecord> callList, deadcallList;
    std::vector<SummonRecord> callRoleList;

    // --- buffs.cpp ---
    // `seconds` of -1: for good. `byLevel`: 1 rolls by the giver's level in the skill, 2 by his own.
    void addBuff(std::int64_t buffId, double seconds, double dotDamage = 0, roleBase* giver = nullptr, const SkillRef& skill = {},
        std::optional<double> layers = {}, double hotRate = 1, int byLevel = 0);
    std::pair<bool, bool> buffShow(ActiveBuffRecord& coming); // is it a record of its own; does its text show
    bool checkBuffImmunity(const BuffRow& row) const;
    bool checkbuffdispel(const BuffRow& row);
    bool checkSilence() const;
    void addBuffUIcheck(const BuffRow& row);
    void updateFullhp();
    double getRoleScale() const;
    void buffMornitor(double dt);
    void buffRemoveMornitor();
    void removeBuffById(std::int64_t buffId, double count = 1, bool dispel = false);
    ActiveBuff checkBuffIdExist(std::int64_t buffId, double minLayers = 0) const;
    double dotquickEffect(const roleBase& giver, int damageType) const;
    void skillUsedRemoveBuff(const SlotRef& slot);
    void HurtCutMornitor();
    void clearAllBuff();
    void buffinfect(const ActiveBuffRecord& buff, roleBase& from, std::string_view effect, double effectScale); // onto this one
    void copyBuff(const ActiveBuffRecord& buff); // as it was first given
    void changeSkillPoint(int change);
    std::vector<ActiveBuff> buffList;

    // --- modifiers.cpp ---
    double getAtkUpResult(double base) const;
    double getMagicUpResult(double base) const;
    double haste(double base) const override;
    double multistrike(double base) const override;
    Change critChange() const override;
    Change block(double base) const override;
    Change armorChange() const override;
    Change ignoresArmor() const override;
    double checkHitRate() const;
    double checkDodgeRate() const;
    double getCritParamAdd() const;
    double checkGetCritiCutRate() const;
    double checkRangeAtkCut() const;
    double getDamageDvRate(int damageType) const;
    double getDamageAddRate(int damageType) const;
    double getBuffCureAddRate() const;
    double getBuffgetCureAddRate() const;
    double getNormalAtkHaste() const;
    double getChantHaster() const;
    bool CheckSPFree(std::int64_t skillId) const;
    bool checkignoreCD(std::int64_t skillId) const;
    bool checkChantFaster(std::int64_t skillId) const;
    double checkgcdresult(std::int64_t skillId) const;
    std::pair<bool, bool> checkBuffStun() const; // stunned, locked
    bool checkIgnoreBeatback() const;
    bool checkIgnoreinterrupt() const;
    double checkBuffAbsorb(double amount); // what is left of it
    double getTeamBuffAbsorb(roleBase* source, const SkillRef& skill, double amount);
    void reciveCureFromOwner();
    void reciveHurtFromOwner(const HitRecord& hit);

    // --- triggers.cpp: cfCheck() and its like are free functions there ---
    bool cfdang = false; // one of its strikes was blocked

private:
    // --- creation.cpp ---
    static Value monsterRecord(std::int64_t roleId, std::int64_t monsterAttrId);
    void initialize(std::int64_t roleId, const Value& record, std::optional<double> hue);
    void readSkillLevels();
    void readRow();
    void updateStrength();
    void createFigure(std::optional<double> hue);
    void setAnimationMixes();
    void fillSlots();
    void fillSlot(RoleSkillRecord& slot, const SkillRow& row);
    void fillGodSlot();
    void fillNormalAttack();
    std::vector<std::int64_t> talents; // of both kinds

    // --- steps.cpp, in the order of a step ---
    void move(double dt);
    void drift(double dt);
    void updateStiffness(double dt);
    void updateWalkAnimation(double dt, const BattleBase* scene);
    void limitToMap(const BattleBase& scene);
    void expire();
    void updateTarget(double dt, BattleBase* scene);
    void actByState(double dt);
    void recoverFromStun();
    void moveFigureAside(double dt);
    double figureDisplacement() const;
    bool mustWalkBack(double step) const;
    const std::string& shownAnimation() const;
    void finishDeath();
    void finishDeathEarly();
    void stopCasting();
    void reportInterruption();
    void resumeOthers();
    void resumeSkeleton();

    // --- health.cpp ---
    bool canBeHurt() const;
    void loseHealth(const HitRecord& hit);
    void throwBody(const SkillRow& row, const roleBase* source);
    void knockBack(const HitRecord& hit);
    void driftFrom(const roleBase* source, double distance, double seconds);
    double restore(HitRecord& heal); // what was really missing

    // --- readiness.cpp ---
    bool isInRange(const SkillRow& row) const; // its target
    bool isGroupReady(int group) const;
    bool hasPointsFor(const SlotRef& slot) const;
    bool isUsable(const SlotRef& slot) const;
    SlotRef bestSkill() const;
    bool hasFallenFriend(const SkillRow& row) const;
    bool hasDebuffedFriend(const SkillRow& row) const;

    // --- casting.cpp ---
    SlotRef chooseSkill();
    SlotRef prepareOrderedSkill(std::int64_t skillId, bool force);
    void begin(const SlotRef& slot);
    void startUltimate(const SkillRow& row);
    void startCooldown(const SlotRef& slot);
    void pauseOthers(bool wanted);
    void endChant(const SlotRef& slot);
    void endChannel(const SlotRef& slot);

    // --- release.cpp ---
    void launchTracing(const SkillRef& row, double extraSP, double pace);
    void explode(const SkillRef& row, double seconds);
    void charge(const SkillRef& row, double extraSP, bool tick);
    void callBack(const SkillRef& row);
    void applyHit(const DelayedHitRecord& hit);

    // --- launches.cpp ---
    void summonCreature(const SummonRecord& summon, std::size_t at);
    double limitedToOwnSide(const roleBase& creature, double place) const;

    // --- buffs.cpp ---
    bool passesResistance(const BuffRow& row, roleBase* giver, const SkillRef& skill, int byLevel);
    double shieldStrength(const BuffRow& row, const roleBase* giver) const;
    void applyBuff(const ActiveBuff& buff);
    void updateSize(); // to the size that its buffs give it
    void tickPool(ActiveBuffRecord& buff, double dt);
    void tickPeriodically(ActiveBuffRecord& buff, double dt);
    void tickSkill(ActiveBuffRecord& buff, double part, bool closing);
    void tickShare(ActiveBuffRecord& buff, double part, bool closing);
    void tickCast(const ActiveBuffRecord& buff);
    TriggerResultRecord checkOwnerTriggers(const ActiveBuffRecord& buff, int gate, double amount = 0);
    void endBuff(const ActiveBuff& buff);
    void spread(const ActiveBuffRecord& buff, int toWhom, std::string_view effect, double effectScale);
    void removeBuffs(const std::vector<ActiveBuff>& gone);

    // --- modifiers.cpp ---
    double perRating(const char* parameter) const; // what a point of a rating is worth at its level
    double ratingOf(battle::ScaledValue BuffRow::* column, const char* parameter) const;
    template <class F> const BuffRow* buffForSkill(std::int64_t skillId, F helps) const; // the first buff that helps this skill so
    mutable Value levelRow; // of `roleLevel`: it stays through the battle
};

double getSkillValueByKey(const roleBase* role, const SkillRow& row, const battle::ScaledValue& column); // by its learnt level
double getBuffValueByKey(const roleBase* role, const BuffRow& row, const battle::ScaledValue& column);
double getCFValueByKey(const roleBase* role, const TriggerRow& rule, const battle::ScaledValue& column);
TriggerResultRecord cfCheck(const TriggerCallRecord& call);
int getBuffType(std::int64_t buffId);
