#include "scene/battle/wavebattle.h"

#include "common/glocal.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "progress/battlehelpers.h"
#include "tools/soundfunc.h"

namespace {

constexpr int maxPlaces = 99; // maximum number of places in a formation
constexpr double openingSeconds = 2.6; // time for the opening skills
// Values for waves whose table row has no such column. The distances are in points, and the time limit is in seconds.
constexpr double defaultSpawnDistance = 1000, defaultActivationDistance = 600, defaultTimeLimit = 300;
constexpr double defaultEdge = 256;
const double walkInLine = canvasSize.width / 3; // the team stops at this x to cast its opening skills

} // namespace

waveBattle::waveBattle(const Value& setUp, const Value& mission, std::string_view waves, std::int64_t map, int kind)
    : modeBattle(setUp, mission, map, kind, static_cast<int>(mission["maploop"].integer(2))), waves_(waves)
{
}

void waveBattle::begin()
{
    if (const Value shownDialogues = gLocal.getRoleParam({"missionBossTalk"});
        shownDialogues.isRecord() && !BOSS_ALWAYS_TALK)
        bossTalkData = shownDialogues;
    initRedTeam();
    addControls();
    setClock(waveRow(1)["timeLimit"].number(defaultTimeLimit)); // the clock is visible before it starts to run
    if (battle::pictures)
        gSound.playBgMusicDirect(hmission["bgmusic"].view());
    pauseUI();
    chufanum = 1;
    dealchufa();
    fixCamera();
    priLoadBlueTeamImage();
}

Value waveBattle::cfgRow(const Value& id) const { return cfg(waves_, id); }

// --- the teams ---

void waveBattle::initRedTeam()
{
    addPlayerTeam(outInfo["mercenaryList"]);
    placeTeam(redTeamList, 1, ROLE_STAND_OUT_SCREEN);
    initRedTeamNum = static_cast<int>(redTeamList.size());
    prepareStatistics(SOILDER_TEAM::RED_TEAM);
}

void waveBattle::initBlueTeam(int number)
{
    clearWaitRelive();
    std::erase_if(blueTeamList, [](const auto& role) {
        if (role->dead())
            role->remove();
        return role->dead();
    });
    const Value row = waveRow(number), plan = outInfo["dropList"];
    RoleList enemies;
    Ref<roleBase> last;
    for (int slot = 1, listed = 0; slot <= maxMembers; ++slot) {
        const std::int64_t id = row[format("enemy%d", slot)].id();
        const std::int64_t attribute = row[format("enemy%d_content", slot)].id();
        if (id == 0)
            continue;
        ++listed;
        ++enemyIndex; // counted even if the enemy cannot be created, because it is the index in `dropList`
        const auto role = createFighter(SOILDER_TEAM::BLUE_TEAM, id, {}, attribute);
        if (!role)
            continue;
        role->index = enemyIndex;
        if (const Value loot = plan[enemyIndex - 1]; loot.isRecord()) {
            role->dropList = loot["dropList"];
            role->overKill = loot["overKill"].number();
        }
        last = role;
        const double share = initialHealthShare(*role);
        if (share < 0)
            continue;
        role->hp *= share;
        enemies.push_back(role);
        if (listed != row["bossPlace"].integer())
            continue;
        adaptBoss(*role, attribute);
        showBoss(*role, row);
    }
    if (enemies.empty() && last)
        enemies.push_back(last);
    placeTeam(enemies, row["standid"],
        pMap->getLeftPosbyWave(static_cast<int>(wavelist[number - 1]["wave"].integer())));
    blueTeamList.insert(blueTeamList.end(), enemies.begin(), enemies.end());
    prepareStatistics(SOILDER_TEAM::BLUE_TEAM);
}

void waveBattle::priLoadBlueTeamImage()
{
    for (const Value& one : wavelist.items())
        for (int slot = 1; slot <= maxMembers; ++slot)
            gBattle.priLoadRoleRes(cfgRow(one["id"])[format("enemy%d", slot)]);
}

// --- creating and activating the next wave ---

double waveBattle::findRefreshPosLeft(int number) const
{
    const Value row = waveRow(number), formation = cfg("initpos", row["standid"]);
    if (row.missing())
        return defaultEdge;
    double left = 9999;
    for (int k = 1; k <= maxPlaces; ++k) {
        const double x = formation[format("x%d", k)].number();
        if (x == 0)
            break;
        left = std::min(left, x);
    }
    return left;
}

// Returns the x at which a fighter triggers the next wave. It is to the left of the wave's formation. `distance` is the
// name of the column that contains the distance between them. `cached` stores this x until the wave becomes active.
double waveBattle::triggerX(std::optional<double>& cached, const char* distance, double defaultDistance)
{
    if (!cached)
        cached = pMap->getLeftPosbyWave(wave + 1) + findRefreshPosLeft(wave + 1)
            - waveRow(wave + 1)[distance].number(defaultDistance);
    return *cached;
}

// Returns the active enemy that is nearest to the next wave (the one with the greatest x), or null.
const roleBase* waveBattle::enemyNearestToNextWave() const
{
    const roleBase* nearest = nullptr;
    for (const auto& role : blueTeamList)
        if (role->getState() != SOILDER_STATE::STATE_SLEEP && (!nearest || role->x() > nearest->x()))
            nearest = role.get();
    return nearest;
}

bool waveBattle::checkRefreshNextWave()
{
    if (wave >= static_cast<int>(wavelist.size()))
        return false;
    if (refresh)
        return true;
    const roleBase *red = pMap->getRightRole(SOILDER_TEAM::RED_TEAM), *blue = enemyNearestToNextWave();
    if (!(red && red->x() > triggerX(refreshPos, "refreshdis", defaultSpawnDistance))
        && !(blue && blue->x() > triggerX(msrefreshPos, "monsterrefreshdis", defaultSpawnDistance)))
        return false;
    initBlueTeam(wave + 1);
    blueAura();
    redAura();
    return refresh = true;
}

bool waveBattle::checkActiveNextWave()
{
    const roleBase *red = pMap->getRightRole(SOILDER_TEAM::RED_TEAM), *blue = enemyNearestToNextWave();
    const bool reached = (red && red->x() > triggerX(activePos, "activedis", defaultActivationDistance))
        || (state == GAME_STATE::FORWARD && ifRedTeamHaveTarget())
        || (blue && blue->x() > triggerX(msactivePos, "monsteractivedis", defaultActivationDistance));
    if (!reached)
        return false;
    activeTeam(SOILDER_TEAM::BLUE_TEAM);
    ++wave;
    refresh = false;
    refreshPos = msrefreshPos = activePos = msactivePos = std::nullopt;
    return true;
}

bool waveBattle::ifRedTeamHaveTarget() const
{
    return std::ranges::any_of(redTeamList, [](const auto& role) { return role->target && !role->target->dead(); });
}

// --- one time step in each state ---

void waveBattle::step(double dt)
{
    switch (state) {
    case GAME_STATE::WAIT: return march();
    case GAME_STATE::STATE_WAIT_CASTBUFF: return walkIn();
    case GAME_STATE::FORWARD: return forward();
    case GAME_STATE::FIGHT: return fight(dt);
    case GAME_STATE::WAIT_GO: return waitGo(dt);
    case GAME_STATE::WIN: return win(dt);
    case GAME_STATE::WAIT_CHEER: return waitCheer(dt);
    case GAME_STATE::CHEER: return cheer(dt);
    case GAME_STATE::LOSE: return lose(dt);
    default: return;
    }
}

void waveBattle::march()
{
    beforeMarch();
    mainUI->setBoss(nullptr);
    if (wave == 0) {
        for (const auto& role : redTeamList)
            role->moveBeforeCastBuff();
        state = GAME_STATE::STATE_WAIT_CASTBUFF;
        return;
    }
    activeTeam(SOILDER_TEAM::RED_TEAM);
    state = GAME_STATE::FORWARD;
    forward();
}

void waveBattle::walkIn()
{
    checkRefreshNextWave();
    if (std::ranges::none_of(redTeamList, [](const auto& role) { return role->x() >= walkInLine; }))
        return;
    for (const auto& role : redTeamList) {
        role->stopActions();
        role->play(role->daijiName, true);
        role->setState(SOILDER_STATE::STATE_QISHOU);
    }
    time = openingSeconds;
    state = GAME_STATE::FORWARD;
    // Shows the controls before the fight starts, because a short wave could be over before they have slid in.
    showHud();
}

void waveBattle::forward()
{
    if (time > 0 || __lockQishou)
        return;
    if (!std::exchange(qishouOver, true)) {
        for (const auto& role : redTeamList)
            role->setState(SOILDER_STATE::STATE_ACTIVE);
        pMap->setModel(MAP_ENUM::FOLLOW);
    }
    if (!updateNextWave())
        return;
    showHud();
    itemManager.removeLastBattleItems();
    activeTeam(SOILDER_TEAM::RED_TEAM);
    state = GAME_STATE::FIGHT;
    resumeUI();
    chufanum += chufanum == 1 ? 1 : 2;
    startWave();
}

void waveBattle::fight(double dt)
{
    if (time > 0)
        return;
    showBossTalkWhenInSight();
    if (time > 0)
        return;
    bossCrazyMornitor(dt);
    if (!updateNextWave())
        return;
    chufanum += addwave ? 3 : 2;
    addwave = true;
    startWave();
}

bool waveBattle::updateNextWave()
{
    if (!checkRefreshNextWave())
        return false;
    if (type == BATTLE_TYPE::SINGLE_DT)
        showHud(); // shows the controls as soon as the next wave is on the map
    return checkActiveNextWave();
}

void waveBattle::showHud()
{
    if (mainUI->isShow())
        return;
    mainUI->moveTime = 0.7;
    mainUI->showUI();
}

// Starts the clock and the plot script of a wave. All enemies of the wave may already be dead: a missile can hit them
// before the wave is active, or they have died together with the boss of the wave before. Then the battle's result is
// checked at once.
void waveBattle::startWave()
{
    setClock(waveRow(wave)["timeLimit"].number(defaultTimeLimit));
    dealchufa();
    if (isTeamAllDead(SOILDER_TEAM::BLUE_TEAM))
        checkGameResult();
}

void waveBattle::waitGo(double dt)
{
    waitGoTime = std::max(0.0, waitGoTime - dt);
    if ((waitDeleteNum <= 0 || time <= 0) && (autoFight || waitGoTime == 0))
        GO();
}

void waveBattle::GO()
{
    if (state != GAME_STATE::WAIT_GO)
        return;
    time = 0;
    state = GAME_STATE::WAIT;
    mainUI->hideGo();
}
