/*
 * Lets plot scripts act on a running battle: they change cooldowns and rage, add and move
 * fighters, make them speak, and hold the fight while a boss talks. Fighters are looked up with
 * findRole(), which also finds the fallen ones in `waitReliveList`. A boss dialogue pauses the
 * whole battle and continues it when the dialogue reports its end. dealchufa() runs the script
 * chosen by `chufanum`, and the end of that script can start a tutorial.
 */
#include "scene/battle/battlebase.h"

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "plotevent/tutorial/battle_lessons.h"
#include "scene/battle/bosstalk.h"

// Functions with which plot scripts change a battle. They do nothing if the fighter or the skill does not exist.

std::int64_t lessonSkill(std::int64_t number) { return cfg("lessonskill", number)["skill"].id(number); }

void BattleBase::NBclearSkillCD(std::int64_t rolelistId, std::int64_t skillId, bool clearGCD, int team)
{
    skillId = lessonSkill(skillId);
    roleBase* role = findRole(team, rolelistId);
    if (!role)
        return;
    if (const auto slot = std::ranges::find(role->skillInfo, skillId, [](const SlotRef& one) { return one->id; });
        slot != role->skillInfo.end()) {
        (*slot)->curCD = 0;
        // `GCD` is kept per group `gcdg`, so this also ends the wait of the fighter's other skills
        // in that group.
        if (clearGCD)
            role->GCD[(*slot)->value->gcdg] = 0;
    }
    if (mainRole && mainRole->id == rolelistId && !mainRole->dead())
        mainUI->ClearSkillCD(skillId);
}

void BattleBase::NBsetSkillCD(std::int64_t rolelistId, std::int64_t skillId, double seconds, int team)
{
    skillId = lessonSkill(skillId);
    roleBase* role = findRole(team, rolelistId);
    if (!role)
        return;
    const auto slot = std::ranges::find(role->skillInfo, skillId, [](const SlotRef& one) { return one->id; });
    if (slot == role->skillInfo.end())
        return;
    (*slot)->curCD = seconds;
    // skillCoodDown() below is given the fighter but no skill, so the slot is recorded in
    // `curSkill` first.
    role->curSkill = *slot;
    if (role != mainRole.get())
        return;
    mainUI->skillCoodDown(*role);
    mainUI->updateSkillEnable(*role, skillId);
    mainUI->RoleHeadSkillPointUpdate();
}

// Adds a fighter, which does nothing until NBroleBeginFight() is called.
roleBase* BattleBase::NBAddRoleToBattle(std::int64_t rolelistId, std::int64_t monsterAttrId, double x, double y, int team)
{
    const auto role = roleBase::create(rolelistId, {}, monsterAttrId);
    role->standPri = role->value["standpri"].number();
    role->setTeam(team);
    getTeamList(team).push_back(role);
    // `x` counts from the left edge of the current view: with the edge at 500, an `x` of 300 puts
    // the fighter at 800. `y` is used unchanged.
    role->setPosition(pMap->getCameraPos().left + x, y);
    pMap->layout->add(role, pMap->zForY(y));
    return role.get();
}

void BattleBase::NBroleBeginFight(roleBase& role) { role.setState(SOILDER_STATE::STATE_ACTIVE); }
void BattleBase::NBroleMoveTo(roleBase& role, double x, double y) { role.moveTo({pMap->getCameraPos().left + x, y}); }

void BattleBase::NBsetRage(std::int64_t rolelistId, double value)
{
    roleBase* role = findRole(SOILDER_TEAM::RED_TEAM, rolelistId);
    if (!role)
        return;
    role->anger = value;
    angerUpdate(*role);
}

void BattleBase::speak(int team, std::int64_t rolelistId, std::string_view text, double delay, double duration,
    std::string_view bone)
{
    if (roleBase* role = findRole(team, rolelistId))
        role->visuals->speak(text, delay, duration, bone);
}

// --- dialogues of bosses and plot scripts of tasks ---

bool BattleBase::hasBossTalk(int number) const
{
    return battle::pictures && mainUI->boss() && !hmission[format("dialogue%d", number)].empty()
        && !bossTalkData.has(format("%d_%d", missionId, number));
}

// Returns false without calling `done` if there is nothing to show, so the caller must then do the
// follow-up itself, as afterBossTalk() does.
bool BattleBase::bossTalk(int number, std::function<void()> done)
{
    if (!hasBossTalk(number))
        return false;
    // Marked before the dialogue opens, so hasBossTalk() is false from here on, even if the
    // dialogue is not read to its end.
    bossTalkData.set(format("%d_%d", missionId, number), 1);
    gLocal.setRoleParam(bossTalkData, {"missionBossTalk"});
    pauseAll();
    const Value lines = hmission[format("dialogue%d", number)];
    add(make<BossTalk>(lines, [this, done = std::move(done)] {
        // Runs before resumeAll(), so a state that `done` sets is already in force when the
        // fighters move again.
        done();
        resumeAll();
    }), LOCAL_ZORER_NEWBIE_LAYER + 1);
    return true;
}

void BattleBase::showBossTalkWhenInSight()
{
    constexpr double inSight = 1180;
    if (bosstalked || !mainUI->boss() || mainUI->boss()->toScreen({}).x >= inSight)
        return;
    bosstalked = true;
    // Holds `time` at infinity during the dialogue, whose end sets it to 0. Without a dialogue the
    // old value is put back at once.
    const double previousTime = std::exchange(time, std::numeric_limits<double>::infinity());
    if (!bossTalk(1, [this] { time = 0; }))
        time = previousTime;
}

void BattleBase::dealchufa()
{
    constexpr int won = 9;
    if (type != BATTLE_TYPE::SINGLE_DT)
        return;
    // Must be set before the script starts, because the callback clears it.
    waitTalkOver = chufanum >= won;
    // `chufanum` counts from 1, so 3 runs chufajiaoben[2]. The weak reference lets the script
    // outlast the battle.
    gFun.plotEvent->execPlotScriptByID(chufajiaoben[chufanum - 1], [self = Weak<BattleBase>(this)] {
        if (!self)
            return;
        self->waitTalkOver = false;
        self->startDueLesson();
    }, this);
}

// Starts the tutorial that is due in this fight, for example about a feature that the player's new level has unlocked.
void BattleBase::startDueLesson()
{
    constexpr int firstMet = 2, autoFightGuide = 77777;
    if (state != GAME_STATE::FIGHT || !battle::pictures || !gFun.taskPanel->areTutorialsEnabled())
        return;
    if (chufanum == firstMet && gPLAYER.getRoleLevel() == cfg("commondata", "autofightlevel")["value"].integer()
        && gLocal.getRoleParam({"autoFightGuild"}).integer() != 1) {
        gLocal.setRoleParam(1, {"autoFightGuild"});
        gFun.plotEvent->execPlotScriptByID(autoFightGuide, {}, this);
    } else if (const std::string lesson = dueLesson(*this); !lesson.empty()) {
        gFun.plotEvent->execPlotScriptByFile(lesson, {}, this);
    }
}
