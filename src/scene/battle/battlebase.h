// BattleBase is the base class of all battles: two teams on a map, a clock and a result. Each game mode derives a class
// from it and runs its own states in update().
//
// If battle::pictures is false, nothing is drawn. The same code then still decides the outcome, but purely decorative
// nodes are not created. Everything that affects the outcome takes its random numbers from battle::random. Decoration
// takes them from base::visualRandom(), so that it cannot change the outcome.
#pragma once

#include "map/map.h"
#include "data/globaldefine.h"
#include "scene/base/basescene.h"
#include "scene/battle/battlehud.h"
#include "scene/battle/item/itembase.h"
#include "scene/battle/role/rolebase.h"

#include "base/random.h"

namespace battle {
inline bool pictures = true; // false: nothing is drawn, only the outcome is computed
inline Random random;        // for all decisions that affect the outcome; seeded before each battle
}                            // namespace battle

class BattleBase : public baseScene {
public:
    BattleBase(std::int64_t mapId, std::string_view layout, int type, int loops = 2);
    ~BattleBase() override;

    void onEnter() override;
    // Does nothing, because the inherited function would release the skeletons and pictures that the loading screen has
    // loaded.
    void onEnterFinished() override {}
    void onExit() override;
    void update(double dt) override;
    void onKeyPressed(Key key) override;
    void onKeyReleased(Key key) override;

    // --- teams ---
    RoleList& getTeamList(int team) { return team == SOILDER_TEAM::RED_TEAM ? redTeamList : blueTeamList; }
    void forEachRole(const std::function<void(roleBase&)>& act, bool withWaiting = false);
    RoleList& getRoleTeamList(const roleBase& role) { return getTeamList(role.getTeam()); }
    RoleList& getRoleEnemyList(const roleBase& role)
    {
        return getTeamList(role.getTeam() == SOILDER_TEAM::RED_TEAM ? SOILDER_TEAM::BLUE_TEAM : SOILDER_TEAM::RED_TEAM);
    }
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
    void setSkillBeUsedCallBack(std::function<void(roleBase&, std::int64_t)> callback)
    {
        skillBeUsedFun = std::move(callback);
    }
    void setSkillFinishedCallBack(std::function<void(std::int64_t)> finished) { skillFinishFun = std::move(finished); }
    void setDeadCallback(std::function<void(roleBase&)> callback) { deadCallbackFun = std::move(callback); }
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
    // `kind` chooses the team: 0: the enemies of `role`, 1: its own team, 2: both teams, 3: fighters of both teams who
    // have the buff `buffId`.
    std::vector<roleBase*> findRangeRoleList(const roleBase& role, double x1, double x2, int kind, bool includeSleeping,
        std::int64_t buffId = 0);
    roleBase* findRole(int team, std::int64_t rolelistId);
    bool checkRoleExist(const std::vector<int>& ids, int team);
    // Mind the names: getLeftRoleOfTeam() returns the fighter with the greatest x (the rightmost one), and
    // getRightRoleOfTeam() the one with the smallest x.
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
    // Pauses or resumes the controls for this member of the player's team.
    void setControlsPaused(roleBase& role, bool paused);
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
    // Takes the loot of a dead enemy or opens a chest at this point. Returns false if there is neither.
    bool touchRole(Vec2 screenPoint);
    virtual void touchGround() {} // called for taps on the map that collect nothing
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
    void NBclearSkillCD(std::int64_t rolelistId, std::int64_t skillId, bool clearGCD,
        int team = SOILDER_TEAM::RED_TEAM);
    void NBsetSkillCD(std::int64_t rolelistId, std::int64_t skillId, double seconds, int team = SOILDER_TEAM::RED_TEAM);
    roleBase* NBAddRoleToBattle(std::int64_t rolelistId, std::int64_t monsterAttrId, double x, double y,
        int team = SOILDER_TEAM::RED_TEAM);
    void NBroleBeginFight(roleBase& role);
    void NBroleMoveTo(roleBase& role, double x, double y);
    void NBsetRage(std::int64_t rolelistId, double value = 100);
    void speak(int team, std::int64_t rolelistId, std::string_view text, double delay = 0, double duration = 2,
        std::string_view bone = "touding");
    // Pauses the battle and shows a dialogue of the boss. `number` chooses the mission's column: `dialogue1` when the
    // boss is met, `dialogue2` when it is defeated, `dialogue3` when it has won. `done` is called after the dialogue.
    // Returns false, without calling `done`, if there is no such dialogue or the player has already seen it.
    bool bossTalk(int number, std::function<void()> done);
    // Whether there is a boss with this dialogue, and the player has not seen it yet.
    bool hasBossTalk(int number) const;
    void showBossTalkWhenInSight(); // called in each time step of a fight; shows `dialogue1` once the boss is in sight
    // Runs the plot script that the current task has for this moment of the battle. `chufanum` is the number of the
    // moment. 1: the battle starts; 2 to 8: a wave of enemies begins or has been defeated; 9: the player has won; 10:
    // the player has lost. Only stages of the campaign have such scripts.
    void dealchufa();
    void startDueLesson();

    // --- what modes provide ---
    virtual void resetDijing() {}
    virtual void GO() {}
    virtual int createdWaves() const { return wave; }
    Value hmission, data, bossTalkData = Value::record(), chufajiaoben;
    bool bosstalked = false, waitTalkOver = false; // waitTalkOver: a plot script about the result is still running
    std::int64_t missionId = 0;
    Value wavelist = Value::list();
    bool mainRolechanged = false;

    // --- state ---
    int type, state = GAME_STATE::WAIT, wave = 0, waitDeleteNum = 0, chufanum = 0;
    std::int64_t mapId;
    BattleMap* pMap = nullptr;
    RoleList redTeamList, blueTeamList;
    RoleWeak mainRole, nbRole;
    std::shared_ptr<BattleHud> mainUI = std::make_shared<BattleHud>(); // never null
    double time = 1, battleTime = 0, crazyTime = 0, timeScale = 1, waitGoTime = 0;
    std::int64_t crazyBuff = 0;
    bool lockbattletime = false, addwave = false, skillPauseEnable = true, showFriendFont = true;
    bool showFriendSkillName = true;
    std::optional<bool> autoFight; // has no value until the controls or setAutoFight() have set it
    // `god` and `dog` are test modes for developers. With `god`, the main role cannot die and kills with each hit. With
    // `dog`, each hit on the player's team kills.
    bool fullAuto = false, forbbidFaster = false, god = false, dog = false, testMode = false;
    int boxCount = 0, goldCount = 0, enemyIndex = 0, myManDeadNum = 0, initRedTeamNum = 0;
    std::vector<int> killedEnemyList, overKillList;
    double overKillGoldNum = 0;
    std::vector<Weak<Node>> headFrameList;
    // The damage and healing that each fighter has done. The key is the team and the role's `rolelist` id.
    std::map<std::pair<int, std::int64_t>, BattleStatistics> statistics;
    struct DelayedRole {
        Ref<roleBase> role;
        double time;
    };
    std::vector<DelayedRole> waitJoinBattleList;
    RoleList waitReliveList;
    struct PausingCaster {
        RoleWeak role;
        bool isPausing = true;
    };
    // Fighters whose ultimates pause all other fighters, in the order of their casts.
    std::vector<PausingCaster> pauseRole;
    std::function<void(roleBase&, std::int64_t)> skillBeUsedFun;
    std::function<void(std::int64_t)> skillFinishFun;
    std::function<void(roleBase&)> deadCallbackFun;

    void showPauseDialog(); // for the pause button; does nothing once the result is decided
    void goBack();          // for the keys Back and Escape; does nothing during the tutorial
    bool isDecided() const;
    // Returns whether damage to this fighter counts in the damage ranking.
    virtual bool countsInRanking(const roleBase& /*victim*/) const { return true; }
    // Returns a warning for the pause dialog that says what the player loses by leaving, or null if the player loses
    // nothing.
    virtual const char* leavingWarning() const { return nullptr; }

private:
    void runClock(double dt);
    void spreadOut(const RoleList& team, int forward);
    void setUpBoss(roleBase& role);
    void resetTeam(int team);
    void resumeControls();
    void aura(int team, const char* missionColumn);
    bool isPanelBoss(const roleBase& role, std::initializer_list<int> types) const;
    double average(int team, double (*chance)(const roleBase&));

    void handleStageLost();
    void handleWaveWon();
    void afterBossTalk(int number, int result);
    void applyResult(int result);
    void stopEverybody();
    void handleDuelEnd(int result);
    void handleDreamlandWaveEnd(bool lost);
    void handleIntroWon();
    void handleIntroLost();
    void slowDown();
    void joinBattle(roleBase& summon);
    // Returns whether a dead enemy still has its loot and its death animation has ended.
    static bool hasLoot(const roleBase& fallen);
    void dropLoot(roleBase& fallen);
    void reliveBeside(const Ref<roleBase>& role, roleBase& caster, double ratio, std::int64_t buffId, double yOffset);

    double secondsSinceSpread = 0;
    std::function<void()> afterSlowMotion;
    bool slowMotion = false, resultPending = false, wasFrozenInFight = false;
};
