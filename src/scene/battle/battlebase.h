// BattleBase is the frame of every battle: two teams on a map, the clock, the result. Each mode
// derives from it and runs its own states in update().
//
// A battle without pictures runs by the same code: battle::pictures is off, and nothing that is
// mere decoration is made. What decides anything draws from `random`, looks from decoration().
#pragma once

#include "map/map.h"
#include "data/globaldefine.h"
#include "scene/base/basescene.h"
#include "scene/battle/battlehud.h"
#include "scene/battle/item/itembase.h"
#include "scene/battle/role/rolebase.h"

#include "base/random.h"

namespace battle {
inline bool pictures = true; // off: only what the outcome depends on
inline Random random;        // of battles alone; seeded when one begins
} // namespace battle

class BattleBase : public baseScene {
public:
    BattleBase(std::int64_t mapId, std::string_view layout, int type, int loops = 2);
    ~BattleBase() override;

    void onEnter() override;
    void onEnterFinished() override {} // what was loaded for it stays
    void onExit() override;
    void update(double dt) override;
    void onKeyPressed(Key key) override;
    void onKeyReleased(Key key) override;

    // --- teams ---
    RoleList& getTeamList(int team) { return team == SOILDER_TEAM::RED_TEAM ? redTeamList : blueTeamList; }
    void eachRole(const std::function<void(roleBase&)>& act, bool withWaiting = false);
    RoleList& getRoleTeamList(const roleBase& role) { return getTeamList(role.getTeam()); }
    RoleList& getRoleEnemyList(const roleBase& role) { return getTeamList(role.getTeam() == SOILDER_TEAM::RED_TEAM ? SOILDER_TEAM::BLUE_TEAM : SOILDER_TEAM::RED_TEAM); }
    RoleList getRoleTeamListWithoutCallUnit(const roleBase& role);
    RoleList findRoleCallUnit(const roleBase& role);
    bool isTeamAllDead(int team);
    void activeTeam(int team);
    struct Member {
        std::int64_t id;
        Value data;
        std::int64_t arributeId = 0;
    };
    void initTeamRole(int team, const std::vector<Member>& members, const std::vector<Vec2>& places);
    virtual void priLoadBlueTeamImage() {}
    void setState(int next) { state = next; }
    int getState() const { return state; }
    void setTimeScale(double scale);
    void resumeBattleScale();
    void setSkillBeUsedCallBack(std::function<void(roleBase&, std::int64_t)> used) { skillBeUsedFun = std::move(used); }
    void setSkillFinishedCallBack(std::function<void(std::int64_t)> finished) { skillFinishFun = std::move(finished); }
    void setDeadCallback(std::function<void(roleBase&)> died) { deadCallbackFun = std::move(died); }
    void skillBeUsed(roleBase& role, std::int64_t skillId);
    void skillCutTime(roleBase& role, double seconds);
    void HideAllHeadFrame();

    // --- queries.cpp ---
    roleBase* findRoleTarget(roleBase& role);
    roleBase* findRoleTargetBySkill(roleBase& role, const SlotRef& skill, double bonus = 0);
    bool checkRoleThrough(const roleBase& role, const roleBase& other);
    roleBase* findRandTarget(const roleBase& role);
    roleBase* findRandFriend(const roleBase& role);
    roleBase* findClosestEnemy(const roleBase& role, std::optional<Vec2> from = {});
    std::vector<roleBase*> EnemyListWithClose(const roleBase& role);
    roleBase* getFriendMainRole(int team);
    std::vector<roleBase*> findRangeRoleList(const roleBase& role, double x1, double x2, int kind, bool includeSleeping, std::int64_t buffId = 0);
    roleBase* findRole(int team, std::int64_t rolelistId);
    bool checkRoleExist(const std::vector<int>& ids, int team);
    roleBase* getLeftRoleOfTeam(int team);
    roleBase* getRightRoleOfTeam(int team);
    void MaxExistNumCheck(roleBase& summon);
    void BigSKillPause(roleBase& caster);
    void BigSKillResume(roleBase& caster);
    bool iSRoleInPauseList(const roleBase& role) const;
    void pauseAll();
    void resumeAll();
    void pauseAllRole();
    void resumeAllRole();
    void holdControls(roleBase& role, bool held); // of one member of the party
    void pauseUI();
    void resumeUI();
    void FORCE_STAND(bool freeze);
    void cameraFouc(roleBase& role);
    void cameraReset();
    BattleMap::Window getWinCameraPos();
    Vec2 getMapScreenMidPos();
    std::vector<Vec2> getCheerPos();
    void redAura();
    void blueAura();
    void removeAuraWhenRoleDead(roleBase& role);
    void resetRedTeam();
    void resetBlueTeam();
    bool touchRole(Vec2 screenPoint);   // who has fallen, or a chest
    virtual void touchGround() {}       // where nothing is to be had
    void heroAngerFullMornitor();
    void angerUpdate(roleBase& role);
    void hpUpdate(roleBase& role, const HitRecord* hit = nullptr);
    void buffUpdate(roleBase& role);
    void updateSkillEnable(roleBase& role, std::int64_t skillId);
    void checkQTE(roleBase& role);
    void bossSkillHide(roleBase& role, bool hide);
    void addSkillPoint(std::int64_t rolelistId, int change);
    double getTeamMultistrikeInfo(int team);
    double getTeamCritInfo(int team);
    double getTeamPower(int team);
    static bool isGuShenSkill(std::int64_t skillId) { return skillId >= 3000 && skillId <= 4000; }
    bool shouldShowYellow(std::int64_t skillId);

    // --- outcome.cpp ---
    void removeRoleFromList(roleBase& role);
    void killAllBlueTeam();
    void hideAllCallUnit();
    void checkGameResult();
    void prepareStatistics(int team);
    BattleStatistics* getRoleTJData(const roleBase& role);
    void printBtStatic();
    void pushRoleToWaitJoinBattleList(const Ref<roleBase>& role, double delay);
    void clearWaitJoinBattleList();
    void WaitJoinBattleListMornitor(double dt);
    void pushToWaitRelive(roleBase& role);
    void waitReliveMornitor(double dt);
    void clearWaitRelive();
    void reliveRolefirst(roleBase& caster, double ratio, std::int64_t buffId);
    void reliveRolelast(roleBase& caster, double ratio, std::int64_t buffId);
    void reliveAll(roleBase& caster, double ratio, std::int64_t buffId);

    // --- plothooks.cpp ---
    void NBclearSkillCD(std::int64_t rolelistId, std::int64_t skillId, bool clearGCD, int team = SOILDER_TEAM::RED_TEAM);
    void NBsetSkillCD(std::int64_t rolelistId, std::int64_t skillId, double seconds, int team = SOILDER_TEAM::RED_TEAM);
    roleBase* NBAddRoleToBattle(std::int64_t rolelistId, std::int64_t monsterAttrId, double x, double y, int team = SOILDER_TEAM::RED_TEAM);
    void NBroleBeginFight(roleBase& role);
    void NBroleMoveTo(roleBase& role, double x, double y);
    void NBsetRage(std::int64_t rolelistId, double value = 100);
    void speak(int team, std::int64_t rolelistId, std::string_view text, double delay = 0, double duration = 2, std::string_view bone = "touding");
    // A boss's lines, `dialogue1` to 3 of the mission: when it is met, has fallen, has won. Each is
    // heard once in a player's life, while the battle stands still. False when there is nothing to say.
    bool bossTalk(int number, std::function<void()> done);
    bool speaks(int number) const; // there is somebody to say it, and it is new
    void bossTalkWhenMet(); // for each step of a fight
    void dealchufa();       // in stages: runs the task's script for the moment `chufanum`
    void teach();

    // --- what modes provide ---
    virtual void resetDijing() {}
    virtual void GO() {}
    virtual int wavesMet() const { return wave; }
    Value hmission, data, bossTalkData = Value::record(), chufajiaoben;
    bool bosstalked = false, waitTalkOver = false; // the latter: a script about the end still runs
    std::int64_t missionId = 0;
    Value wavelist = Value::list();
    bool mainRolechanged = false;

    // --- its state ---
    int type, state = GAME_STATE::WAIT, wave = 0, waitDeleteNum = 0, chufanum = 0;
    std::int64_t mapId;
    BattleMap* pMap = nullptr;
    RoleList redTeamList, blueTeamList;
    RoleWeak mainRole, nbRole;
    std::shared_ptr<BattleHud> mainUI = std::make_shared<BattleHud>(); // never null
    double time = 1, battleTime = 0, crazyTime = 0, timeScale = 1, waitGoTime = 0;
    std::int64_t crazyBuff = 0;
    bool lockbattletime = false, addwave = false, skillPauseEnable = true, showFriendFont = true, showFriendSkillName = true;
    std::optional<bool> autoFight; // unset until the controls have said it
    bool fullAuto = false, forbbidFaster = false, god = false, dog = false, testMode = false;
    int boxCount = 0, goldCount = 0, enemyIndex = 0, myManDeadNum = 0, initRedTeamNum = 0;
    std::vector<int> killedEnemyList, overKillList;
    double overKillGoldNum = 0;
    std::vector<Weak<Node>> headFrameList;
    std::map<std::pair<int, std::int64_t>, BattleStatistics> statistics; // by team and rolelist id
    struct Waiting {
        Ref<roleBase> role;
        double time;
    };
    std::vector<Waiting> waitJoinBattleList;
    RoleList waitReliveList;
    struct Pausing {
        RoleWeak role;
        bool holds = true;
    };
    std::vector<Pausing> pauseRole; // whose ultimates stop everybody else, in order
    std::function<void(roleBase&, std::int64_t)> skillBeUsedFun;
    std::function<void(std::int64_t)> skillFinishFun;
    std::function<void(roleBase&)> deadCallbackFun;

    void showPauseDialog();  // the pause button; not once the fight is decided
    void goBack();           // the keys Back and Escape: not before the newcomer's time is over
    bool isDecided() const;
    virtual bool counts(const roleBase& /*victim*/) const { return true; } // what he loses is told in the report
    virtual const char* leavingCosts() const { return nullptr; } // in the player's words; nothing, where only a victory is paid for

private:
    void runClock(double dt);
    void spreadOut(const RoleList& team, int forward);
    void showAsBoss(roleBase& role);
    void resetTeam(int team);
    void resumeControls();
    void aura(int team, const char* ofMission);
    bool showsAsBoss(const roleBase& role, std::initializer_list<int> types) const;
    double average(int team, double (*chance)(const roleBase&));

    void stageLost();
    void stageWaveWon();
    void afterBossTalk(int number, int result);
    void decide(int result);
    void allStandStill();
    void duelOver(int result);
    void dreamlandWaveOver(bool lost);
    void filmWon();
    void filmLost();
    void slowDown();
    void resetSpeed();
    void joinBattle(roleBase& summon);
    static bool holdsLoot(const roleBase& fallen); // and lies still
    void dropLoot(roleBase& fallen);
    void reliveBeside(const Ref<roleBase>& role, roleBase& caster, double ratio, std::int64_t buffId, double aside);

    double sinceSpread = 0;
    std::function<void()> whenFallen;
    bool slowMotion = false, deciding = false, heldInFight = false;
};
