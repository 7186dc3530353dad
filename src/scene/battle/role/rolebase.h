// roleBase is one fighter: the main role, a hero, a monster or a summoned creature. Other screens use it to show a
// figure. It updates itself in each time step, and its properties come from table rows.
//
// This class has the rules of a fight. It reports everything that can be seen or heard to `visuals` (visuals.h). A
// battle without pictures has the same rules, but `visuals` does nothing. The skeleton is needed in both cases:
// missiles start at its bones, and a death has ended when its animation has ended.
//
// The code is in these files, in the order of the blocks below:
//   creation.cpp   attributes, skeleton, skill slots
//   steps.cpp      the step, states, walking, animations, resets
//   damage.cpp     the amount of damage and healing
//   health.cpp     health, death, rage
//   readiness.cpp  cooldowns, choice of skills
//   casting.cpp    the phases of a cast, from the preparation to the release
//   release.cpp    hits and their targets
//   launches.cpp   missiles and summoned creatures that start with a delay
//   buffs.cpp      adding, updating and removing buffs
//   modifiers.cpp  how buffs change attributes
//   triggers.cpp   rules that fire at events
#pragma once

#include "base/random.h"
#include "common/spine.h"
#include "scene/battle/role/visuals.h"

class BattleBase;

// Returns the running battle, or null on all other screens.
BattleBase* battleScene();
// Converts the number of a skill in a tutorial script to the skill's id, with the table `lessonskill`. Numbers that are
// not in this table are already skill ids and are returned unchanged.
std::int64_t lessonSkill(std::int64_t number);

class roleBase : public Node, public BattleUnit {
public:
    using BattleUnit::data; // growth record: the fighter's level, stars, skills, talents and so on

    // --- creation.cpp ---
    // Creates a fighter. Its attributes come from the row `monsterAttrId` of the table `monsterattribute`, or if that
    // is 0, from the growth record `data`. `hue` (in degrees) replaces the hue in the table; -1 removes the colours.
    // With `forceAttribute`, the record already contains the final attributes. Throws std::runtime_error if the tables
    // lack a row that the fighter needs.
    static Ref<roleBase> create(std::int64_t roleId, const Value& data = {}, std::int64_t monsterAttrId = 0,
        std::optional<double> hue = {}, bool forceAttribute = false);
    // Creates a figure for screens that only show it. Its level and quality stage are fixed, unless `monsterAttrId`
    // names a row of `monsterattribute`. Only the field `Rarity` (such as silver or gold) is read from `data`.
    // `huanhua` is the number of the outfit.
    static Ref<roleBase> create3StageRole(std::int64_t roleId, const Value& data = {}, std::int64_t monsterAttrId = 0,
        std::optional<double> hue = {}, int huanhua = 1);
    roleBase();
    ~roleBase() override;
    void dispose();

    double getHP() const { return hp; }
    double getHPPercent() const { return fullhp > 0 ? hp / fullhp : 0; } // a share, from 0 to 1
    double getHPrate() const { return getHPPercent(); }
    std::optional<double> standPriFromTalent() const;
    bool CheckTalentExist(std::int64_t id) const;
    int checkSkillLevel(std::int64_t skillId) const; // 0: not learnt
    // The hero level that corresponds to the skill's level. A buff's chance to hit depends on it.
    int checkHitSkillLevel(std::int64_t skillId) const;
    bool isSkillLearnt(std::int64_t skillId) const { return skillLevelMap.contains(skillId); }
    SkillRef findSkillValueByID(std::int64_t skillId) const;
    void clearCDAfterOutBattle();
    void checkMyTargetBeforeAttack();

    Vec2 getBoneWorldPosition(std::string_view bone) const;
    Vec2 getBoneWorldPositionWithDirectionAndScale(std::string_view bone) const;
    Vec2 getWorldPosOfBone(std::string_view bone) const;
    Rect getBoundBox() const;
    void setSkin(std::string_view name);
    void setSpineCreateCallBack(std::function<void()> callback) { spineCreate = std::move(callback); }

    Ref<FighterVisuals> visuals = make<FighterVisuals>(); // never null; a DrawnVisuals in battles with pictures
    std::int64_t id = 0;
    int huanhua = 0, species = 0, team = SOILDER_TEAM::RED_TEAM, state = SOILDER_STATE::STATE_SLEEP;
    double txscale = 1, standPri = 0;
    bool automatic = true; // the fighter chooses its skills itself
    std::string res;
    RoleAttributeCalc attributes; // BattleUnit::calc points to this object
    double atk = 0, magic = 0, hp = 0, fullhp = 0, initfullhp = 0, anger = 0;
    int skillPoint = 0, usedSkillPoint = 0, curSkillCostPoint = 0;

    SlotRef normalATKInfo, coreSkill, gushenSkill, qishouInfo; // never null; an id of 0 means an empty slot
    // `skillInfo` has the learnt skills in reverse order of the columns `skill1`, `skill2` ... of `rolelist`.
    std::vector<SlotRef> skillInfo, qteSkill;
    std::map<int, double> GCD, GCDF; // by cooldown group: the seconds left, and the full duration
    std::map<std::int64_t, int> skillLevelMap, hitSkillLevelMap;
    std::vector<TriggerRef> cfList;
    std::map<std::int64_t, double> cfBuffList; // triggers that are cooling down, with the seconds left
    std::map<std::int64_t, std::int64_t> extraSkillMapped;
    SlotRef curSkill, actionSkill;
    RoleWeak target, itarget, killer;
    SkillRef killvalue;

    // Set by the code that creates the fighter.
    bool isBoss = false, nottarget = false, forceShow = false;
    // The fighter that has summoned this one; kept in memory, because its attributes are needed even after its death.
    Ref<roleBase> summoner;
    bool isSummon() const { return summoned; }
    void setOwner(roleBase& caller); // sets the summoner, whose attributes a summoned creature can inherit
    bool isMainRole() const { return createValue == 2; } // true for the main roles of both teams
    int createValue = 0;
    bool summoned = false;
    double qishouTime = 0, skewBubbling = 1, callLifeTime = 0, overKill = 0;
    Value dropList;
    bool dropped = false; // the loot has been dropped
    double deadTime = 0;  // seconds since the death animation has ended
    int index = 0;

    // --- steps.cpp ---
    void update(double dt) override;
    void setState(int next, bool force = false);
    int getState() const { return state; }
    bool dead() const { return state == SOILDER_STATE::STATE_DEAD; }
    void setTeam(int side);
    int getTeam() const { return team; }
    void setDirection(int direction); // 1: to the right, -1: to the left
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
    void playHomeIdle(); // for screens outside battles: plays the idle animation "zaijia" if the skeleton has it

    void play(std::string_view animation, bool loop = false, double timeScale = 1);
    std::string getCurAnimationName() const { return spine ? spine->getCurAnimationName() : ""; }
    void setAniEventCallback(std::function<void(const std::string&)> callback) { eventCallFun = std::move(callback); }
    void setAniCompleteCallback(std::function<void(const std::string&)> callback) { completeCallFun = std::move(callback); }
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
    bool interrupt(); // returns false if there was no cast to interrupt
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
    // The visible figure can be moved sideways, so that figures do not hide each other. These are its wanted and its
    // current horizontal distance from the fighter's position.
    double targetFigureOffset = 0, figureOffset = 0;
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
    double yzTime = -1;  // seconds for which the fighter cannot move because of a hit; -1: it can move
    bool frozen = false; // a stun has paused the skeleton
    SP* deformer = nullptr;

    // --- damage.cpp ---
    HitRecord getDamage(const SkillRef& row, roleBase& attacker, bool tick = false, double extraSP = 0,
        const TriggerResultRecord* modifiers = nullptr);
    HitRecord getCure(const SkillRef& row, roleBase& healer, const TriggerResultRecord* modifiers = nullptr,
        bool tick = false);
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
    void setTarget(roleBase* role) { target = role; }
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
    std::map<int, double> hcList; // by a missile's `serialNum`: the seconds until it can hit this fighter again

    // --- casting.cpp ---
    // Returns whether a cast has begun; if `skillId` is 0, the fighter chooses the skill itself.
    bool roleAction(std::int64_t skillId = 0, bool force = false);
    void useSkill(std::int64_t skillId, roleBase* victim, std::function<void()> done = {});
    void Atkupdate(double dt);
    void specialYindaoMornitor(double dt);
    void checkRandomAtk(const SlotRef& slot);
    void dealYubei(const SlotRef& slot);
    void dealYinchang(const SlotRef& slot);
    void dealYindao(const SlotRef& slot);
    void dealShifang(const SlotRef& slot, bool tick = false);
    // Speed of the release animation, which depends on the fighter's haste.
    double actionSpeed(const SkillRow& row) const;

    // Seconds left in the phases of a cast: `yubeiTime` in the preparation, `chantTime` in the chant, `yd_tailTime`
    // after a channelled skill. -1: the fighter is not in this phase.
    // A channelled skill lasts `yd_lastTime` seconds, of which `yd_curTime` have passed. It takes effect after
    // `yd_firstTime` seconds, and then every `yd_interval` seconds. `yd_ycTime`: how much triggers have extended it.
    double yubeiTime = -1, chantTime = -1, chantFullTime = 0, yd_lastTime = -1, yd_tailTime = -1;
    double yd_interval = 0, yd_firstTime = 0, yd_curTime = 0, yd_ycTime = 0;
    int yd_times = 0;
    // A channelled skill that takes effect in the background, while the fighter can already act again. The fields have
    // the same meaning as those with the prefix `yd_` above. `no_yd` is empty if there is no such skill.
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
    void instantHit(const SkillRef& row, roleBase* victim, double extraSP = 0, std::optional<Vec2> srcPos = {},
        bool tick = false);
    void saveDelayHit(DelayedHitRecord hit) { hitList.push_back(std::move(hit)); }
    void deadsaveDelayHit(DelayedHitRecord hit) { deadhitList.push_back(std::move(hit)); }
    void delayHitMornitor(double dt, std::vector<DelayedHitRecord>& list);
    std::vector<RoleWeak> findSkillTarget(const SkillRow& row, roleBase* victim, std::optional<Vec2> srcPos, Random& random);
    roleBase* findHPLowestRole();

    std::vector<DelayedHitRecord> hitList, deadhitList; // deadhitList: hits that still happen after the fighter's death

    // --- launches.cpp ---
    void callInfoMornitor(double dt, std::vector<LaunchRecord>& list);
    void callRoleMornitor(double dt);
    std::vector<LaunchRecord> callList, deadcallList;
    std::vector<SummonRecord> callRoleList;

    // --- buffs.cpp ---
    // `seconds` of -1 means that the buff does not end. `byLevel` decides whether the buff can miss: 0: never, 1: the
    // chance depends on the giver's level in the skill, 2: on the giver's own level.
    void addBuff(std::int64_t buffId, double seconds, double dotDamage = 0, roleBase* giver = nullptr,
        const SkillRef& skill = {}, std::optional<double> layers = {}, double hotRate = 1, int byLevel = 0);
    // Returns whether the buff must be added to the list, and whether its text is shown.
    std::pair<bool, bool> buffShow(ActiveBuffRecord& added);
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
    // Copies a buff of `from` to this fighter.
    void buffinfect(const ActiveBuffRecord& buff, roleBase& from, std::string_view effect, double effectScale);
    void copyBuff(const ActiveBuffRecord& buff); // adds the buff with the arguments with which it was first given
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
    std::pair<bool, bool> checkBuffStun() const; // {is stunned, the stun also pauses the skeleton}
    bool checkIgnoreBeatback() const;
    bool checkIgnoreinterrupt() const;
    double checkBuffAbsorb(double amount); // returns the damage that the shields have not absorbed
    double getTeamBuffAbsorb(roleBase* source, const SkillRef& skill, double amount);
    void reciveCureFromOwner();
    void reciveHurtFromOwner(const HitRecord& hit);

    // --- triggers.cpp; cfCheck() and other free functions are declared below the class ---
    bool cfdang = false; // the victim has blocked the hit for which triggers are being checked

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
    std::vector<std::int64_t> talents; // learnt talents and passive skills

    // --- steps.cpp, in the order in which update() calls them ---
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
    // Throws the fighter, who has just been killed by the skill `row`, into the air and away from the attacker.
    void throwBody(const SkillRow& row, const roleBase* source);
    void knockBack(const HitRecord& hit);
    void driftFrom(const roleBase* source, double distance, double seconds);
    double restore(HitRecord& heal); // returns the health that was really restored

    // --- readiness.cpp ---
    bool isInRange(const SkillRow& row) const; // whether the target is within the skill's range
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
    void pauseOthers(bool enabled);
    void endChant(const SlotRef& slot);
    void endChannel(const SlotRef& slot);

    // --- release.cpp ---
    void launchTracing(const SkillRef& row, double extraSP, double pace);
    void throwBomb(const SkillRef& row, double seconds);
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
    void updateSize(); // changes the fighter's scale to the one that its buffs give
    // Updates a buff that does its total damage (`dotdamage`) in several parts. Does the next part when it is due.
    void tickPool(ActiveBuffRecord& buff, double dt);
    void tickPeriodically(ActiveBuffRecord& buff, double dt);
    void tickSkill(ActiveBuffRecord& buff, double part, bool closing);
    // Heals or damages the fighter by a share of its full health, if the buff has such an effect. `part` is 1 for a
    // whole interval, or less for the rest of an interval when the buff ends (`closing`).
    void tickShare(ActiveBuffRecord& buff, double part, bool closing);
    void tickCast(const ActiveBuffRecord& buff);
    TriggerResultRecord checkOwnerTriggers(const ActiveBuffRecord& buff, int gate, double amount = 0);
    void endBuff(const ActiveBuff& buff);
    // Copies the buff to another fighter. `toWhom` is 1 for a random friend, 2 for a random enemy, or another value for
    // nobody.
    void spread(const ActiveBuffRecord& buff, int toWhom, std::string_view effect, double effectScale);
    void removeBuffs(const std::vector<ActiveBuff>& buffs);

    // --- modifiers.cpp ---
    // Returns how much one point of a rating (such as haste) is worth at the fighter's level. `parameter` is the
    // rating's column in the table `roleLevel`.
    double perRating(const char* parameter) const;
    double ratingOf(battle::ScaledValue BuffRow::* column, const char* parameter) const;
    // Returns the first buff for this skill that `helps` accepts, or null.
    template <class F> const BuffRow* buffForSkill(std::int64_t skillId, F helps) const;
    mutable Value levelRow; // row of `roleLevel`; stored, because the level does not change during a battle
};

// Some values of a skill, buff or trigger grow with the level of a skill. These functions return such a value for the
// level that the fighter `role` has in this skill. Buffs and triggers belong to the skill that their row names.
double getSkillValueByKey(const roleBase* role, const SkillRow& row, const battle::ScaledValue& column);
double getBuffValueByKey(const roleBase* role, const BuffRow& row, const battle::ScaledValue& column);
double getCFValueByKey(const roleBase* role, const TriggerRow& rule, const battle::ScaledValue& column);
TriggerResultRecord cfCheck(const TriggerCallRecord& call);
int getBuffType(std::int64_t buffId);
