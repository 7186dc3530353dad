#include "scene/battle/battlebase.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/gamesetting.h"
#include "data/globaldefine.h"
#include "progress/battlehelpers.h"
#include "scene/battle/resultscreen.h"
#include "scene/scenefun.h"
#include "tools/profilestools.h"

#include "native/device.h"

namespace {

constexpr int behindTheControls = -1;
constexpr double spreadInterval = 0.3;

bool isNewSecond(double before, double after) { return std::floor(before) != std::floor(after); }

} // namespace

// The type conversion is safe, because only this class sets BATTLE_SCENE.
BattleBase* battleScene() { return static_cast<BattleBase*>(BATTLE_SCENE.get()); }

BattleBase::BattleBase(std::int64_t map, std::string_view layout, int kind, int loops)
    : baseScene(layout), type(kind), mapId(map)
{
    itemManager.clear();
    BATTLE_SCENE = Weak<Node>(this);
    if (battle::pictures) {
        Panel& black = add(make<Panel>(canvasSize), behindTheControls);
        black.setColour({0, 0, 0});
    }
    pMap = &add(BattleMap::create(mapId, loops), behindTheControls);
    pMap->setBattle(this);
    pMap->setScale(SMALL_TO_NORMAL_SCALE);
    skillPauseEnable = type != BATTLE_TYPE::JINGJICHANG && type != BATTLE_TYPE::UNION_BATTLE;
    showFriendFont = gLocal.getSystemConfigParam("config_fight_damage").boolean(true);
    showFriendSkillName = gLocal.getSystemConfigParam("config_skill_tips").boolean(true);
    listen({.began = [this](const Touch& touch) {
        if (type != BATTLE_TYPE::SINGLE_DT || !touchRole(touch.position))
            touchGround();
        return true;
    }});
}

BattleBase::~BattleBase() = default;

void BattleBase::onEnter()
{
    BATTLE_SCENE = Weak<Node>(this);
    baseScene::onEnter();
    if (!mainUI->hasControls() || !mainUI->restoreAuto(static_cast<int>(gPLAYER.getAutoFightStage())))
        return;
    if (!forbbidFaster)
        mainUI->restoreFaster(static_cast<int>(gPLAYER.getFaterOpen()));
    mainUI->showMPInfo(mainRole && mainRole->id == 500);
}

void BattleBase::onExit()
{
    if (BATTLE_SCENE.get() == this)
        BATTLE_SCENE = nullptr;
    slowMotion = false;
    director().setTimeScale(DEFAULT_SPEED); // restores the normal speed for the next scene
    gBattle.openLoadingbar(false);
    baseScene::onExit();
}

void BattleBase::update(double dt)
{
    heroAngerFullMornitor();
    WaitJoinBattleListMornitor(dt);
    waitReliveMornitor(dt);
    if (state == GAME_STATE::FIGHT && !lockbattletime) {
        runClock(dt);
        if ((secondsSinceSpread += dt) > spreadInterval) {
            secondsSinceSpread = 0;
            spreadOut(redTeamList, 1);
            spreadOut(blueTeamList, -1);
        }
    } else if (state == GAME_STATE::WAIT_CHEER)
        for (const auto& role : redTeamList)
            role->setZ(pMap->zForY(role->y()));
}

// Counts the battle's clock (`battleTime`) down and ends the battle when it reaches 0. A battle without a time limit
// never sets this clock, so it is below 0 from the first time step on and ends nothing.
void BattleBase::runClock(double dt)
{
    const double before = battleTime;
    battleTime -= dt;
    if (battleTime < 0 || !isNewSecond(before, battleTime))
        return;
    const int left = static_cast<int>(battleTime);
    if (type == BATTLE_TYPE::SINGLE_DT || type == BATTLE_TYPE::WORLD_BOSS || type == BATTLE_TYPE::UNION_BOSS)
        mainUI->setBattleTime(format("%02d:%02d", left / 60, left % 60));
    if (left > 0)
        return;
    if (type != BATTLE_TYPE::UNION_BATTLE) {
        state = GAME_STATE::LOSE;
        time = 1;
        resumeBattleScale();
        return;
    }
    state = GAME_STATE::TIME_OUT;
    time = 2;
    resetBlueTeam();
    resetRedTeam();
    hideAllCallUnit();
}

// --- teams ---

RoleList BattleBase::getRoleTeamListWithoutCallUnit(const roleBase& role)
{
    RoleList heroes;
    for (const auto& member : getRoleTeamList(role))
        if (member->value["isHero"].integer() == 1)
            heroes.push_back(member);
    return heroes;
}

RoleList BattleBase::findRoleCallUnit(const roleBase& role)
{
    RoleList summons;
    for (const auto& member : getRoleTeamList(role))
        if (member->isSummon() && member->summoner.get() == &role)
            summons.push_back(member);
    return summons;
}

bool BattleBase::isTeamAllDead(int team)
{
    return std::ranges::all_of(getTeamList(team), [](const auto& role) { return role->isSummon() || role->nottarget; });
}

// Moves the figures of a team apart. Fighters with the same range stop at the same x, where their figures would hide
// each other. Only the visible figures move. The positions with which the fight is computed stay the same.
void BattleBase::spreadOut(const RoleList& team, int forward)
{
    // Figures that would hide each other form a group and are placed side by side. `backShare` is the part of the
    // group's width that is behind the average position of its fighters. The rest is in front of it, towards the
    // enemies.
    constexpr double maxSpacing = 105, minMove = 25, backShare = 0.8;
    // Minimum distance to a boss, in widths of the boss; a nearer figure would be hidden by the boss.
    constexpr double bossDistance = 1.8;
    std::vector<roleBase*> line;
    for (const auto& role : team)
        if (!role->isBoss && !role->nottarget && !role->isMoving())
            line.push_back(role.get());
    // Summoned creatures stand behind the heroes.
    std::ranges::stable_sort(line, {},
        [=](const roleBase* role) { return role->x() - (role->isSummon() ? forward * maxSpacing : 0); });
    double front = std::numeric_limits<double>::infinity();
    if (!line.empty() && &team == &redTeamList)
        for (const auto& enemy : blueTeamList)
            if (enemy->isBoss && !enemy->nottarget && enemy->x() > line.back()->x())
                front = std::min(front, enemy->x() - bossDistance * enemy->getBoundBox().width);
    // Fighters must stay to the right of the portraits while the camera does not move.
    constexpr double portraitsWidth = 200;
    const double edge = &team == &redTeamList && pMap->model == MAP_ENUM::WIN
        ? pMap->getCameraPos().left + portraitsWidth
        : -std::numeric_limits<double>::infinity();
    const double spacing = std::clamp((front - edge) / static_cast<double>(std::max<std::size_t>(line.size(), 2) - 1),
        maxSpacing * 2 / 3, maxSpacing);
    struct Group {
        double sum;
        int count;
    };
    const auto width = [=](const Group& group) { return spacing * (group.count - 1); };
    const auto left = [=](const Group& group) {
        const double shareOnTheLeft = forward > 0 ? backShare : 1 - backShare;
        const double wanted = group.sum / group.count - width(group) * shareOnTheLeft;
        return std::max(edge, std::min(wanted, front - width(group)));
    };
    const auto touches = [=](const Group& group, const Group& next) {
        return left(next) - left(group) - width(group) < spacing;
    };
    // Forms groups of figures that are drawn side by side. Each group is placed around the average x of its fighters,
    // and groups that would touch are merged.
    std::vector<Group> groups;
    for (const roleBase* role : line) {
        groups.push_back({role->x(), 1});
        while (groups.size() > 1 && touches(groups[groups.size() - 2], groups.back())) {
            const Group last = groups.back();
            groups.pop_back();
            groups.back() = {groups.back().sum + last.sum, groups.back().count + last.count};
        }
    }
    auto next = line.begin();
    for (const Group& group : groups)
        for (int at = 0; at < group.count; ++at, ++next)
            if (const double wanted = left(group) + spacing * at - (*next)->x();
                std::abs(wanted - (*next)->targetFigureOffset) > minMove)
                (*next)->targetFigureOffset = wanted;
}

void BattleBase::activeTeam(int team)
{
    const RoleList sleepers = getTeamList(team);
    for (const auto& role : sleepers) {
        if (role->getState() != SOILDER_STATE::STATE_SLEEP)
            continue;
        role->setState(SOILDER_STATE::STATE_ACTIVE);
        if (team == SOILDER_TEAM::BLUE_TEAM)
            role->visuals->particleFree();
    }
    if (team == SOILDER_TEAM::BLUE_TEAM && mainUI->boss())
        mainUI->ShowBossUI();
}

void BattleBase::initTeamRole(int team, const std::vector<Member>& members, const std::vector<Vec2>& places)
{
    RoleList& list = getTeamList(team);
    for (std::size_t i = 0; i < members.size(); ++i) {
        const auto role = roleBase::create(members[i].id, members[i].data, members[i].arributeId);
        role->standPri = role->standPriFromTalent().value_or(role->value["standpri"].number());
        role->setTeam(team);
        pMap->layout->add(role);
        if (team == SOILDER_TEAM::RED_TEAM && members[i].id == data["mainRoleId"].id()) {
            mainRole = role;
            role->setAuto(false);
            pMap->setTarget(role.get());
        }
        if (team == SOILDER_TEAM::BLUE_TEAM && static_cast<std::int64_t>(i) + 1 == data["bossplace"].integer())
            setUpBoss(*role);
        list.push_back(role);
    }
    std::ranges::stable_sort(list, std::greater(), [](const auto& role) { return role->standPri; });
    for (std::size_t i = 0; i < std::min(list.size(), places.size()); ++i) {
        list[i]->qishouTime = 0;
        list[i]->setPosition(places[i]);
        list[i]->setZ(pMap->zForY(places[i].y));
    }
}

void BattleBase::setUpBoss(roleBase& role)
{
    if (!mainUI->hasControls())
        return;
    mainUI->resetBossUI();
    mainUI->setBoss(&role);
    role.isBoss = true;
    crazyTime = data["bossCrazyTime"].number();
    crazyBuff = data["bossCrazyBuff"].id();
    mainUI->setBossCrazyTime(crazyTime);
    mainUI->setBossInfoByID(role.id);
    mainUI->setBossHpnum(static_cast<int>(data["bosshpnum"].integer()), static_cast<int>(data["shownum"].integer()));
    mainUI->BossHeadUpUpdate(role);
}

// --- speed and keys ---

void BattleBase::setTimeScale(double scale)
{
    timeScale = DEFAULT_SPEED > 1 ? DEFAULT_SPEED : scale;
    resumeBattleScale();
}

// Sets the game's speed. The player's choice only applies to the fight. When the fight is decided, the game runs at its
// normal speed, also if the player returns from another screen to the result.
void BattleBase::resumeBattleScale()
{
    if (!slowMotion)
        director().setTimeScale(isDecided() ? DEFAULT_SPEED : timeScale);
}

void BattleBase::onKeyReleased(Key key)
{
    if (key >= Key::Digit1 && key <= Key::Digit5)
        return mainUI->keyboardPressd(1 + static_cast<int>(key) - static_cast<int>(Key::Digit1), false);
    if (key == Key::Escape || key == Key::Back)
        return goBack();
    if (!MY_SHOW_SVN_VERSION)
        return;
    // Where the test fighter appears that developers can add with the key 7, and where it walks after the key 8.
    constexpr double besideTheEdge = 100, ahead = 500, depth = 340;
    switch (key) {
    case Key::Digit7: nbRole = NBAddRoleToBattle(31013, 1050411, besideTheEdge, depth); return;
    case Key::Digit8: return nbRole ? NBroleMoveTo(*nbRole, ahead, depth) : void();
    case Key::Digit9: return nbRole ? NBroleBeginFight(*nbRole) : void();
    case Key::F1: return printBtStatic();
    case Key::F9: return gProfiles.clean();
    case Key::F10: return gProfiles.printlog();
    default: return;
    }
}

void BattleBase::goBack()
{
    if (isNewbieAni() || gPLAYER.isNewBie() || name() == "digScene" || director().paused())
        return;
    for (const Ref<Node>& panel : children())
        if (auto* result = dynamic_cast<ResultScreen*>(panel.get()))
            // While a tutorial is running, the key does nothing. The tutorial shows which button to tap, and another
            // button could lead to a screen on which the tutorial can't continue.
            return plotEventFunc.isNewBie() ? void() : result->pressPageButton();
    showPauseDialog();
}

// Returns whether the battle is won or lost, even if the result is not shown yet.
bool BattleBase::isDecided() const
{
    switch (state) {
    case GAME_STATE::WIN:
    case GAME_STATE::WAIT_CHEER:
    case GAME_STATE::CHEER:
    case GAME_STATE::LOSE:
    case GAME_STATE::TIME_OUT:
    case GAME_STATE::OVER: return true;
    default: return resultPending;
    }
}

void BattleBase::showPauseDialog()
{
    if (director().paused() || isDecided())
        return;
    const char* const costs = leavingWarning();
    add(screens::panel("battlePause", costs ? Value(costs) : Value()), LOCAL_ZORDER_GAME_PAUSE).setVisible(true);
}

void BattleBase::onKeyPressed(Key key)
{
    if (native::platform() != "windows" || !MY_SHOW_SVN_VERSION)
        return;
    const auto toggle = [](bool& flag, std::string_view on, std::string_view off) {
        flag = !flag;
        logInfo("battle", "%s", flag ? on : off);
    };
    switch (key) {
    case Key::Home: return pauseAll();
    case Key::End: return resumeAll();
    case Key::G: return toggle(god, "上帝模式", "正常模式");
    case Key::D: return toggle(dog, "dog模式", "取消dog模式");
    case Key::T: return toggle(testMode, "测试模式", "取消测试模式");
    default: return;
    }
}

// --- reports from skills ---

void BattleBase::skillBeUsed(roleBase& role, std::int64_t skillId)
{
    if (const auto callback = skillBeUsedFun)
        callback(role, skillId);
    if (role.getTeam() != SOILDER_TEAM::RED_TEAM)
        return;
    mainUI->skillCoodDown(role);
    if (&role != mainRole.get())
        return;
    mainUI->updateSkillEnable(role, skillId);
    mainUI->RoleHeadSkillPointUpdate();
}

void BattleBase::skillCutTime(roleBase& role, double seconds)
{
    if (role.getTeam() == SOILDER_TEAM::RED_TEAM)
        mainUI->skillCutTime(role, seconds);
}

void BattleBase::HideAllHeadFrame()
{
    for (const auto& frame : std::exchange(headFrameList, {}))
        if (frame)
            frame->remove();
}
