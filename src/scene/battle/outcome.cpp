#include "scene/battle/battlebase.h"

#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "data/globaldefine.h"

// --- who has won ---

// Called after each hit that kills a fighter. If both teams die at the same time, the player has lost.
void BattleBase::checkGameResult()
{
    if (state != GAME_STATE::FIGHT || resultPending)
        return;
    const bool lost = isTeamAllDead(SOILDER_TEAM::RED_TEAM), won = isTeamAllDead(SOILDER_TEAM::BLUE_TEAM);
    const bool bossDead = mainUI->boss() && mainUI->boss()->dead();
    switch (type) {
    case BATTLE_TYPE::SINGLE_DT:
    case BATTLE_TYPE::UNION_BOSS:
        if (lost)
            handleStageLost();
        else if (won || bossDead)
            handleWaveWon();
        return;
    case BATTLE_TYPE::WORLD_BOSS:
    case BATTLE_TYPE::JINGJICHANG:
    case BATTLE_TYPE::UNION_BATTLE:
        if (lost || won)
            handleDuelEnd(lost ? GAME_STATE::LOSE : GAME_STATE::WIN);
        return;
    case BATTLE_TYPE::DREAMLAND:
        if (lost || won)
            handleDreamlandWaveEnd(lost);
        return;
    case BATTLE_TYPE::NEWBIE: return won || bossDead ? handleIntroWon() : lost ? handleIntroLost() : void();
    default: return;
    }
}

void BattleBase::handleStageLost()
{
    // If the boss has a dialogue for its victory, the battle's state changes to LOSE only after this dialogue.
    resultPending = true;
    time = 6;
    resetBlueTeam();
    clearWaitJoinBattleList();
    resumeBattleScale();
    afterBossTalk(3, GAME_STATE::LOSE);
}

void BattleBase::handleWaveWon()
{
    resultPending = true;
    mainUI->hideUI();
    resetRedTeam();
    pauseUI(); // also pauses the cooldowns of skills; must come after resetRedTeam(), which can resume them
    time = 6;
    if (createdWaves() == static_cast<int>(wavelist.size())) {
        killAllBlueTeam();
        hideAllCallUnit();
        resumeBattleScale();
        clearWaitJoinBattleList();
        return afterBossTalk(2, GAME_STATE::WIN);
    }
    killAllBlueTeam();
    if (!autoFight)
        mainUI->showGo();
    applyResult(GAME_STATE::WAIT_GO);
    resumeBattleScale();
    waitGoTime = 0;
    chufanum += std::exchange(addwave, false) ? 2 : 1;
    dealchufa();
    clearWaitJoinBattleList();
}

void BattleBase::afterBossTalk(int number, int result)
{
    const auto talk = [this, number, result] {
        if (!bossTalk(number, [this, result] { applyResult(result); }))
            applyResult(result);
    };
    if (slowMotion && hasBossTalk(number))
        afterSlowMotion = talk; // the boss's death is shown first
    else
        talk();
}

void BattleBase::applyResult(int result)
{
    resultPending = false;
    state = result;
}

void BattleBase::stopEverybody()
{
    mainUI->hideUI();
    resetBlueTeam();
    resetRedTeam();
    hideAllCallUnit();
}

void BattleBase::handleDuelEnd(int result)
{
    time = 6;
    state = result;
    if (type == BATTLE_TYPE::WORLD_BOSS && result == GAME_STATE::WIN)
        pauseUI();
    stopEverybody();
    resumeBattleScale();
    clearWaitJoinBattleList();
}

void BattleBase::handleDreamlandWaveEnd(bool lost)
{
    const bool last = lost || wave == static_cast<int>(wavelist.size());
    time = last ? 6 : 3;
    state = lost ? GAME_STATE::LOSE : last ? GAME_STATE::WIN : GAME_STATE::MACHINE_WAIT;
    if (last) {
        if (!lost)
            pauseUI();
        stopEverybody();
        resumeBattleScale();
    } else {
        mainUI->hideUI();
        resetRedTeam();
        pauseUI();
        hideAllCallUnit();
        resumeBattleScale();
    }
    resetDijing();
    clearWaitJoinBattleList();
}

// In the scripted first battle of a new player, the player wins even if both teams die at the same time.
void BattleBase::handleIntroWon()
{
    state = GAME_STATE::WIN;
    killAllBlueTeam();
    mainUI->hideUI();
    pauseUI();
    resetRedTeam();
    clearWaitJoinBattleList();
}

void BattleBase::handleIntroLost()
{
    if (roleBase* boss = mainUI->boss()) {
        boss->endMove();
        boss->setState(SOILDER_STATE::STATE_SLEEP);
    }
    state = mainRolechanged ? GAME_STATE::WIN : GAME_STATE::OVER;
    clearWaitJoinBattleList();
}

// Shows the death of a boss in slow motion.
void BattleBase::slowDown()
{
    constexpr double slow = 0.3, seconds = 1;
    slowMotion = true;
    director().setTimeScale(slow);
    after(seconds, [this] {
        slowMotion = false;
        resumeBattleScale();
        if (const auto next = std::exchange(afterSlowMotion, {}))
            next();
    });
}

// --- removing fighters ---

void BattleBase::removeRoleFromList(roleBase& role)
{
    const Ref<roleBase> removed(&role);
    if (const auto callback = deadCallbackFun)
        callback(role);
    mainUI->disableHeroSkill(role);
    removeAuraWhenRoleDead(role);
    role.deadreset();
    for (const RoleList* team : {&redTeamList, &blueTeamList})
        if (const auto aiming = std::ranges::find(*team, &role, [](const auto& one) { return one->getTarget(); });
            aiming != team->end())
            // Only the first fighter of each team that aims at `role` loses its target here. The others notice by
            // themselves that it is dead.
            (*aiming)->setTarget(nullptr);
    itemManager.targetDeadCheck(role);
    role.visuals->particleLock();
    if (std::erase(redTeamList, removed) > 0 && !redTeamList.empty()) {
        pMap->setTarget(redTeamList.front().get());
        if (!role.isSummon())
            ++myManDeadNum;
    }
    if (&role == mainRole.get())
        mainUI->hideMainRoleUI();
    // Adds the enemy to the list unless it is there already, because an enemy that is revived and dies again counts
    // only once.
    const auto addOnce = [&role](std::vector<int>& list) {
        const bool isNew = !battle::contains(list, role.index);
        if (isNew)
            list.push_back(role.index);
        return isNew;
    };
    if (role.getTeam() == SOILDER_TEAM::BLUE_TEAM && role.index != 0) {
        addOnce(killedEnemyList);
        if (role.isOverKill && addOnce(overKillList))
            overKillGoldNum += role.overKill;
    }
    std::erase(blueTeamList, removed);
    if (isPanelBoss(role, {BATTLE_TYPE::SINGLE_DT, BATTLE_TYPE::NEWBIE}))
        slowDown();
}

void BattleBase::killAllBlueTeam()
{
    const RoleList team = blueTeamList;
    for (auto role = team.rbegin(); role != team.rend(); ++role) {
        (*role)->hp = 0;
        (*role)->deadCheck();
    }
}

void BattleBase::hideAllCallUnit()
{
    RoleList summons;
    for (const RoleList* team : {&redTeamList, &blueTeamList})
        std::ranges::copy_if(*team, std::back_inserter(summons), [](const auto& role) { return role->isSummon(); });
    for (const auto& role : summons) {
        role->fadeRemove();
        removeRoleFromList(*role);
    }
}

// --- summoned creatures that have not joined yet ---

void BattleBase::pushRoleToWaitJoinBattleList(const Ref<roleBase>& role, double delay)
{
    role->setState(SOILDER_STATE::STATE_SLEEP);
    role->setVisible(false);
    waitJoinBattleList.push_back({role, delay});
}

void BattleBase::WaitJoinBattleListMornitor(double dt)
{
    if (waitJoinBattleList.empty())
        return;
    for (DelayedRole& waiting : waitJoinBattleList)
        waiting.time -= dt;
    // Searches the list again after each creature, because a creature that joins can change the list.
    const auto due = [this] {
        return std::ranges::find_if(waitJoinBattleList, [](const DelayedRole& one) { return one.time <= 0; });
    };
    for (auto next = due(); next != waitJoinBattleList.end(); next = due()) {
        const Ref<roleBase> summon = next->role;
        waitJoinBattleList.erase(next);
        joinBattle(*summon);
    }
}

void BattleBase::joinBattle(roleBase& summon)
{
    summon.setState(SOILDER_STATE::STATE_ACTIVE);
    getRoleTeamList(summon).push_back(&summon);
    summon.setVisible(true);
    summon.setLifeTime(summon.callLifeTime);
    summon.spine->stopActions();
    summon.spine->setOpacity(0);
    summon.spine->run(fadeIn(0.5));
    if (!pauseRole.empty())
        summon.Pause(); // an ultimate is pausing all other fighters
    MaxExistNumCheck(summon);
    redAura();
    blueAura();
    if (roleBase* caller = summon.summoner.get())
        cfCheck({.src = caller, .target = &summon, .gate = CF_CHECK_TYPE::CFTP_CALL, .call = &summon});
}

void BattleBase::clearWaitJoinBattleList()
{
    for (const DelayedRole& one : std::exchange(waitJoinBattleList, {}))
        one.role->remove();
    // Summoned creatures appear a moment after the cast, even if their summoner has fallen meanwhile. Cancels those that
    // are still to come. Otherwise, the hounds of a defeated boss would stand among the celebrating winners.
    for (const auto& fallen : waitReliveList)
        fallen->callRoleList.clear();
}

// --- dead fighters ---

void BattleBase::pushToWaitRelive(roleBase& role)
{
    if (role.isSummon())
        role.after(2, [&role] { role.remove(); });
    else
        waitReliveList.emplace_back(&role);
}

bool BattleBase::hasLoot(const roleBase& fallen)
{
    return fallen.getTeam() == SOILDER_TEAM::BLUE_TEAM && !fallen.dropped && fallen.getCurAnimationName().empty();
}

void BattleBase::dropLoot(roleBase& fallen)
{
    fallen.dropped = true;
    fallen.visuals->dropLoot();
}

void BattleBase::waitReliveMornitor(double dt)
{
    for (const auto& role : waitReliveList)
        if (hasLoot(*role) && (role->deadTime += dt) > 1)
            dropLoot(*role);
}

// Drops the loot of dead enemies before they are removed, because the next wave can come before their death animations
// have ended.
void BattleBase::clearWaitRelive()
{
    for (const auto& role : waitReliveList)
        if (role->getTeam() == SOILDER_TEAM::BLUE_TEAM && !role->dropped)
            dropLoot(*role);
    std::erase_if(waitReliveList, [](const auto& role) { return role->getTeam() == SOILDER_TEAM::BLUE_TEAM; });
}

void BattleBase::reliveBeside(const Ref<roleBase>& role, roleBase& caster, double ratio, std::int64_t buffId, double yOffset)
{
    constexpr double behind = 100;
    std::erase(waitReliveList, role);
    role->relive(&caster, ratio, buffId);
    mainUI->enableHeroSkill(*role);
    if (!isNewbieAni()) {
        role->setPosition(caster.x() - behind * caster.getDirection(), BattleMap::clampToGround(caster.y() + yOffset));
        role->setZ(pMap->zForY(role->y()));
        role->setInitYPos(role->y()); // a hit that throws the fighter into the air lets it land here
    }
    getRoleTeamList(*role).push_back(role);
    if (!pauseRole.empty())
        role->Pause();
    redAura();
    blueAura();
}

void BattleBase::reliveRolefirst(roleBase& caster, double ratio, std::int64_t buffId)
{
    const auto first = std::ranges::find(waitReliveList, caster.getTeam(),
        [](const auto& role) { return role->getTeam(); });
    if (!caster.isSummon() && first != waitReliveList.end())
        reliveBeside(Ref<roleBase>(*first), caster, ratio, buffId, 0);
}

void BattleBase::reliveRolelast(roleBase& caster, double ratio, std::int64_t buffId)
{
    reliveRolefirst(caster, ratio, buffId);
}

void BattleBase::reliveAll(roleBase& caster, double ratio, std::int64_t buffId)
{
    if (caster.isSummon())
        return;
    const RoleList fallen = waitReliveList;
    for (auto role = fallen.rbegin(); role != fallen.rend(); ++role) {
        if ((*role)->getTeam() != caster.getTeam())
            continue;
        const double distance = static_cast<double>(battle::random.integer(0, 100));
        reliveBeside(*role, caster, ratio, buffId, battle::random.integer(0, 1) == 1 ? -distance : distance);
    }
}

// --- statistics ---

void BattleBase::prepareStatistics(int team)
{
    for (const auto& role : getTeamList(team))
        statistics[{team, role->id}] = {.role = role.get(), .team = team, .power = std::max(role->atk, role->magic)};
}

// Returns the statistics of a fighter. The actions of a summoned creature count for its summoner.
BattleStatistics* BattleBase::getRoleTJData(const roleBase& role)
{
    const roleBase* fighter = role.isSummon() ? role.summoner.get() : &role;
    const auto found = fighter ? statistics.find({fighter->getTeam(), fighter->id}) : statistics.end();
    return found == statistics.end() ? nullptr : &found->second;
}

void BattleBase::printBtStatic()
{
    const auto print = [](char mark, int count, const std::string& text) {
        const std::string frame(static_cast<std::size_t>(count), mark);
        logInfo("battle", "%s", frame + text + frame);
    };
    print('@', 15, "战斗统计开始");
    for (const auto& [key, entry] : statistics) {
        if (entry.team != SOILDER_TEAM::RED_TEAM)
            continue;
        const Value row = cfg("rolelist", key.second);
        if (row.missing())
            break;
        print('*', 6, row["name"].text());
        logInfo("battle", "伤害总计:%d", std::floor(entry.damage));
        logInfo("battle", "有效伤害:%d", std::floor(entry.effectDamage));
        logInfo("battle", "治疗总计:%d", std::floor(entry.cure));
        logInfo("battle", "有效治疗:%d", std::floor(entry.effectCure));
    }
    print('#', 15, "战斗统计结束");
}
