#include "scene/battle/wavebattle.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "rules/battlehelpers.h"
#include "tools/soundfunc.h"

namespace {

constexpr int mostPlaces = 99, mostEnemies = 5;
constexpr double openingSkills = 2.6, // seconds until the march begins
    otherwiseSpawn = 1000, otherwiseActive = 600, otherwiseLimit = 300, otherwiseEdge = 256;

// The camera's fixed window at the beginning, and the line that the party walks in to.
const Vec2 openingWindow{640 - 640 / SMALL_TO_NORMAL_SCALE, 640 + 640 / SMALL_TO_NORMAL_SCALE};
const double walkInLine = canvasSize.width / 3;

bool isCheering(const roleBase& role)
{
    return !role.isSummon() && (role.value["createValue"].integer() == 2 || role.value["isHero"].integer() == 1);
}

} // namespace

waveBattle::waveBattle(const Value& setUp, const Value& mission, std::string_view waves, std::int64_t map, int kind)
    : BattleBase(map, "ui_STDBattle/S_SDTScene", kind, static_cast<int>(mission["maploop"].integer(2))), outInfo(setUp), waves_(waves)
{
    hmission = mission;
    missionId = setUp["missionId"].id();
    for (int slot = 1; slot <= 3; ++slot)
        if (const Value id = mission[format("wave%d", slot)]; id.id())
            wavelist.push(Value::record({{"wave", slot}, {"id", id}}));
}

void waveBattle::begin()
{
    initRedTeam();
    if (makeBattleHud)
        mainUI = makeBattleHud(*this);
    redAura();
    mainUI->linkRedUserToHead();
    mainUI->initRedTeamHeroSkill();
    for (const auto& role : redTeamList)
        angerUpdate(*role);
    if (battle::pictures)
        gSound.playBgMusicDirect(hmission["bgmusic"].view());
    pauseUI();
    chufanum = 1;
    dealchufa();
    pMap->setModel(MAP_ENUM::WIN, openingWindow);
    priLoadBlueTeamImage();
}

Value waveBattle::cfgRow(const Value& id) const { return cfg(waves_, id); }

// --- the teams ---

roleBase& waveBattle::addRed(std::int64_t id, const Value& record)
{
    const auto role = roleBase::create(id, record, record["attriId"].id());
    role->standPri = role->standPriFromTalent().value_or(role->value["standpri"].number());
    role->setTeam(SOILDER_TEAM::RED_TEAM);
    redTeamList.push_back(role);
    return *role;
}

void waveBattle::initRedTeam()
{
    const Value own = gROLEDATA["RoleData"];
    roleBase& leader = addRed(own["RoleType"].id(), own);
    mainRole = &leader;
    leader.setAuto(false);
    for (const Value& uid : outInfo["mercenaryList"].items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord() && redTeamList.size() < mostEnemies)
            addRed(hero["id"].id(), hero);
    place(redTeamList, cfg("initpos", 1), ROLE_STAND_OUT_SCREEN);
    pMap->setTarget(&leader);
    initRedTeamNum = static_cast<int>(redTeamList.size());
    prepareStatistics(SOILDER_TEAM::RED_TEAM);
}

// In their order in the formation, the one who stands in front first.
void waveBattle::place(RoleList& newcomers, const Value& formation, double origin)
{
    std::ranges::stable_sort(newcomers, std::greater(), [](const auto& role) { return role->standPri; });
    for (std::size_t i = 0; i < newcomers.size(); ++i) {
        const int k = static_cast<int>(i) + 1;
        const Vec2 point{formation[format("x%d", k)].number() + origin, formation[format("y%d", k)].number()};
        newcomers[i]->qishouTime = 0;
        newcomers[i]->setPosition(point);
        pMap->layout->add(newcomers[i], pMap->zAt(point.y));
    }
}

void waveBattle::initBlueTeam(int number)
{
    clearWaitRelive();
    std::erase_if(blueTeamList, [](const auto& role) {
        if (role->dead())
            role->remove();
        return role->dead();
    });
    const Value row = waveRow(number);
    const Value plan = outInfo["dropList"];
    RoleList coming;
    Ref<roleBase> last;
    for (int slot = 1, listed = 0; slot <= mostEnemies; ++slot) {
        const Value id = row[format("enemy%d", slot)];
        if (!id.id())
            continue;
        const auto role = roleBase::create(id.id(), {}, row[format("enemy%d_content", slot)].id());
        role->standPri = role->value["standpri"].number();
        role->index = ++enemyIndex;
        role->setTeam(SOILDER_TEAM::BLUE_TEAM);
        if (const Value loot = plan[enemyIndex - 1]; loot.isRecord()) {
            role->dropList = loot["dropList"];
            role->overKill = loot["overKill"].number();
        }
        last = role;
        const double share = lifeLeft(*role);
        ++listed;
        if (share < 0)
            continue;
        role->hp *= share;
        coming.push_back(role);
        if (listed == row["bossPlace"].integer())
            showBoss(*role, row);
    }
    if (coming.empty() && last)
        coming.push_back(last);
    place(coming, cfg("initpos", row["standid"]), pMap->getLeftPosbyWave(static_cast<int>(wavelist[number - 1]["wave"].integer())));
    blueTeamList.insert(blueTeamList.end(), coming.begin(), coming.end());
    prepareStatistics(SOILDER_TEAM::BLUE_TEAM);
}

void waveBattle::showBoss(roleBase& role, const Value& row)
{
    role.isBoss = true;
    crazyTime = row["enrageTime"].number();
    crazyBuff = row["enrageBuff"].id();
    mainUI->resetBossUI();
    mainUI->setBoss(&role);
    mainUI->setBossCrazyTime(crazyTime);
    mainUI->setBossInfoByID(role.id);
    mainUI->setBossHpnum(static_cast<int>(row["bosshpnum"].integer()), static_cast<int>(row["bosshpnummax"].integer()));
    adaptBoss(role, row);
    mainUI->BossHeadUpUpdate(role);
}

void waveBattle::priLoadBlueTeamImage()
{
    for (const Value& one : wavelist.items())
        for (int slot = 1; slot <= mostEnemies; ++slot)
            gBattle.priLoadRoleRes(cfgRow(one["id"])[format("enemy%d", slot)]);
}

// --- waves that come near ---

double waveBattle::findRefreshPosLeft(int number) const
{
    const Value row = waveRow(number), formation = cfg("initpos", row["standid"]);
    if (row.missing())
        return otherwiseEdge;
    double left = 9999;
    for (int k = 1; k <= mostPlaces; ++k) {
        const double x = formation[format("x%d", k)].number();
        if (x == 0)
            break;
        left = std::min(left, x);
    }
    return left;
}

// Where the next wave's formation begins, less a distance of its row; worked out once a wave.
double waveBattle::line(std::optional<double>& known, const char* distance, double otherwise)
{
    if (!known)
        known = pMap->getLeftPosbyWave(wave + 1) + findRefreshPosLeft(wave + 1) - waveRow(wave + 1)[distance].number(otherwise);
    return *known;
}

// True once the next wave stands on the map.
bool waveBattle::checkRefreshNextWave()
{
    if (wave >= static_cast<int>(wavelist.size()))
        return false;
    if (refresh)
        return true;
    const roleBase *red = pMap->getRightRole(SOILDER_TEAM::RED_TEAM), *blue = pMap->getRightRole(SOILDER_TEAM::BLUE_TEAM);
    if (!(red && red->x() > line(refreshPos, "refreshdis", otherwiseSpawn)) && !(blue && blue->x() > line(msrefreshPos, "monsterrefreshdis", otherwiseSpawn)))
        return false;
    initBlueTeam(wave + 1);
    blueAura();
    redAura();
    return refresh = true;
}

// True when it has just woken.
bool waveBattle::checkActiveNextWave()
{
    const roleBase *red = pMap->getRightRole(SOILDER_TEAM::RED_TEAM), *blue = pMap->getRightRole(SOILDER_TEAM::BLUE_TEAM);
    const bool met = (red && red->x() > line(activePos, "activedis", otherwiseActive)) || (state == GAME_STATE::FORWARD && ifRedTeamHaveTarget())
        || (blue && blue->x() > line(msactivePos, "monsteractivedis", otherwiseActive));
    if (!met)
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

void waveBattle::bossCrazyMornitor(double dt)
{
    constexpr double warning = 10;
    roleBase* boss = mainUI->boss();
    if (crazyTime <= 0 || !boss || boss->getState() == SOILDER_STATE::STATE_SLEEP || boss->isPause())
        return;
    if (crazyTime <= warning && !std::exchange(playedCrazySound, true) && battle::pictures)
        gSound.playBattleEffect("baojing");
    crazyTime -= dt;
    if (crazyTime >= 0)
        return;
    crazyTime = 0;
    boss->addBuff(crazyBuff, -1, 0, boss);
}

// --- its states, one step each ---

void waveBattle::update(double dt)
{
    BattleBase::update(dt);
    if (BATTLE_SCENE.get() != this)
        return;
    time -= dt;
    step(dt);
}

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
    if (std::ranges::none_of(redTeamList, [](const auto& role) { return role->x() >= walkInLine; }))
        return;
    for (const auto& role : redTeamList) {
        role->stopActions();
        role->play(role->daijiName, true);
        role->setState(SOILDER_STATE::STATE_QISHOU);
    }
    time = openingSkills;
    state = GAME_STATE::FORWARD;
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
    if (!checkRefreshNextWave())
        return;
    showHud();
    if (!checkActiveNextWave())
        return;
    itemManager.removeLastBattleItems();
    setClock();
    activeTeam(SOILDER_TEAM::RED_TEAM);
    state = GAME_STATE::FIGHT;
    resumeUI();
    chufanum += chufanum == 1 ? 1 : 2;
    dealchufa();
}

void waveBattle::fight(double dt)
{
    if (time > 0 || bossSpeaksFirst())
        return;
    bossCrazyMornitor(dt);
    if (!checkRefreshNextWave())
        return;
    showHud();
    if (!checkActiveNextWave())
        return;
    setClock();
    chufanum += addwave ? 3 : 2;
    dealchufa();
    addwave = true;
}

void waveBattle::showHud()
{
    if (!mainUI->isShow())
        mainUI->showUI();
}

void waveBattle::setClock()
{
    battleTime = waveRow(wave)["timeLimit"].number(otherwiseLimit);
    mainUI->setBattleTime(format("%02d:%02d", static_cast<int>(battleTime) / 60, static_cast<int>(battleTime) % 60));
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

std::vector<Ref<roleBase>> waveBattle::cheering() const
{
    std::vector<Ref<roleBase>> members;
    std::ranges::copy_if(redTeamList, std::back_inserter(members), [](const auto& role) { return isCheering(*role); });
    return members;
}

void waveBattle::win(double dt)
{
    constexpr double before = 1.5;
    if (waitTalkOver)
        return;
    if (!waitTime) {
        waitTime = 0;
        chufanum = 9;
        dealchufa();
        const BattleMap::Window window = getWinCameraPos();
        pMap->setModel(MAP_ENUM::WIN, Vec2{window.left, window.right});
        return;
    }
    *waitTime += dt;
    if (*waitTime <= before)
        return;
    const std::vector<Vec2> places = getCheerPos();
    const auto members = cheering();
    for (std::size_t i = 0; i < std::min(members.size(), places.size()); ++i)
        members[i]->gotoCheerPos(places[i]);
    waitTime.reset();
    state = GAME_STATE::WAIT_CHEER;
}

void waveBattle::waitCheer(double dt)
{
    constexpr double before = 0.5;
    const auto members = cheering();
    if (!std::ranges::all_of(members, [](const auto& role) { return role->getState() == SOILDER_STATE::STATE_WAIT_CHEER; }))
        return;
    waitTime = waitTime.value_or(0) + dt;
    if (*waitTime <= before || isNewbieAni())
        return;
    for (const auto& role : members)
        role->play(role->winName, true);
    if (battle::pictures) {
        gSound.fadeOutMusic(3);
        gSound.playBattleEffect("zhandouhuanhu");
    }
    waitTime = 0;
    state = GAME_STATE::CHEER;
}

constexpr double beforeReport = 2.5;

void waveBattle::cheer(double dt)
{
    waitTime = waitTime.value_or(0) + dt;
    if (*waitTime < beforeReport)
        return;
    if (isNewbieAni())
        mainUI->hideUI();
    else
        report(true);
    finished();
}

void waveBattle::lose(double dt)
{
    if (waitTalkOver)
        return;
    if (!waitTime) {
        waitTime = 0;
        chufanum = 10;
        dealchufa();
        return;
    }
    *waitTime += dt;
    if (*waitTime < beforeReport)
        return;
    mainUI->hideUI();
    resetRedTeam();
    resetBlueTeam();
    if (!isNewbieAni())
        report(false);
    finished();
}
