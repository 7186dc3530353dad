/*
 * Runs a battle with waves of enemies, from building the teams to reporting the result. Each
 * update() runs the base class first, then the clock, the current step and the server's packets. A
 * victory goes through win(), waitCheer() and cheer() to end(true), and a defeat through lose() to
 * end(false). These phases return early until their condition is met, and they share waitTime as
 * their timer. addControls() creates mainUI, so it must run before the functions for the boss, the
 * clock and the end.
 */
#include "scene/battle/modebattle.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/download/downloadpromptui.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "net/gnet.h"
#include "progress/battlehelpers.h"
#include "scene/scenefun.h"
#include "tools/soundfunc.h"

namespace {

// Left and right edge of the part of the map that the camera shows until it follows the player's team.
const Vec2 openingWindow{640 - 640 / SMALL_TO_NORMAL_SCALE, 640 + 640 / SMALL_TO_NORMAL_SCALE};

// Summoned creatures never cheer. Apart from the main role, a fighter needs isHero to be 1.
bool canCheer(const roleBase& role)
{
    return !role.isSummon() && (role.isMainRole() || role.value["isHero"].integer() == 1);
}

// Returns true if the battle is decided but its result has not been reported yet.
bool isEnding(int state)
{
    return state == GAME_STATE::WIN || state == GAME_STATE::WAIT_CHEER || state == GAME_STATE::CHEER
        || state == GAME_STATE::LOSE;
}

} // namespace

modeBattle::modeBattle(const Value& setUp, const Value& mission, std::int64_t map, int kind, int loops)
    : BattleBase(map, "ui_STDBattle/S_SDTScene", kind, loops), outInfo(setUp)
{
    hmission = mission;
    missionId = setUp["missionId"].id();
    // Empty slots are skipped, but the others keep their number: a mission with only wave1 and
    // wave3 gets two entries, for waves 1 and 3.
    for (int slot = 1; slot <= 3; ++slot)
        if (const Value id = mission[format("wave%d", slot)]; id.id())
            wavelist.push(Value::record({{"wave", slot}, {"id", id}}));
}

void modeBattle::update(double dt)
{
    BattleBase::update(dt);
    if (BATTLE_SCENE.get() != this)
        return;
    time -= dt;
    step(dt);
    // While the battle is ending, packets are not handed to receive(). OVER does not count as
    // ending, so the reply to the report gets through.
    if (!gNet.pdata.missing() && !isEnding(state))
        receive(gNet.pdata);
}

// --- teams ---

Ref<roleBase> modeBattle::createFighter(int team, std::int64_t id, const Value& record, std::int64_t attribute, bool forced)
{
    // A fighter whose creation throws a runtime_error is logged and left out, and the battle goes
    // on without it. Callers must therefore check for null.
    try {
        const auto role = roleBase::create(id, record, attribute, {}, forced);
        role->standPri = role->standPriFromTalent().value_or(role->value["standpri"].number());
        role->setTeam(team);
        return role;
    } catch (const std::runtime_error& error) {
        logError("fighter %d cannot join the battle: %s", id, error.what());
        return nullptr;
    }
}

void modeBattle::addPlayerTeam(const Value& heroes)
{
    const Value own = gROLEDATA["RoleData"];
    if (const auto leader = createFighter(SOILDER_TEAM::RED_TEAM, own["RoleType"].id(), own, own["attriId"].id())) {
        mainRole = leader;
        leader->setAuto(false);
        pMap->setTarget(leader.get());
        redTeamList.push_back(leader);
    }
    // The size test counts the leader, too. Heroes without a record and heroes that cannot be
    // created use up no place, so later ones can move up.
    for (const Value& uid : heroes.items())
        if (const Value record = sMercenaryData.getItemByKey(uid); record.isRecord() && redTeamList.size() < maxMembers)
            if (const auto hero = createFighter(SOILDER_TEAM::RED_TEAM, record["id"].id(), record,
                    record["attriId"].id()))
                redTeamList.push_back(hero);
}

void modeBattle::placeTeam(RoleList& team, const Value& formation, double from, int direction)
{
    const auto places = gBattle.createPosFromStandId(formation);
    // The fighter with the highest standPri gets the first place, and equal ones keep their order
    // in the team.
    std::ranges::stable_sort(team, std::greater(), [](const auto& role) { return role->standPri; });
    for (std::size_t i = 0; i < std::min(team.size(), places.size()); ++i) {
        team[i]->qishouTime = 0;
        // The direction mirrors the formation: with from = 1000, direction = -1 and a place at x =
        // 120, the fighter stands at 880.
        team[i]->setPosition(from + direction * places[i].x, places[i].y);
        pMap->layout->add(team[i], pMap->zForY(places[i].y));
    }
}

void modeBattle::addControls()
{
    mainUI = makeBattleHud(*this);
    redAura();
    mainUI->linkRedUserToHead();
    mainUI->initRedTeamHeroSkill();
    for (const auto& role : redTeamList)
        angerUpdate(*role);
}

// --- the boss ---

void modeBattle::showBoss(roleBase& role, const Value& row)
{
    role.isBoss = true;
    crazyTime = row["enrageTime"].number();
    crazyBuff = row["enrageBuff"].id();
    mainUI->resetBossUI();
    mainUI->setBoss(&role);
    mainUI->setBossCrazyTime(crazyTime);
    mainUI->setBossInfoByID(role.id);
    mainUI->setBossHpnum(static_cast<int>(row["bosshpnum"].integer()), static_cast<int>(row["bosshpnummax"].integer()));
    mainUI->BossHeadUpUpdate(role);
}

void modeBattle::bossCrazyMornitor(double dt)
{
    // Seconds before the boss's rage at which the alarm sounds. The countdown stands still while
    // the boss sleeps or is paused.
    constexpr double warning = 10;
    roleBase* boss = mainUI->boss();
    if (crazyTime <= 0 || !boss || boss->getState() == SOILDER_STATE::STATE_SLEEP || boss->isPause())
        return;
    // The flag is tested last but one and set by the same expression, so it stays false until the
    // warning time is reached and then lets the alarm through once.
    if (crazyTime <= warning && !std::exchange(playedCrazySound, true) && battle::pictures)
        gSound.playBattleEffect("baojing");
    crazyTime -= dt;
    if (crazyTime >= 0)
        return;
    crazyTime = 0;
    boss->addBuff(crazyBuff, -1, 0, boss);
}

// Sets the remaining health in the next time step, because the buffs of both teams change the boss's full health first.
void modeBattle::setSharedHealth(roleBase& boss, std::int64_t attribute, double remaining)
{
    // For example, an attribute100 of 20000 and a BossExtraHP of 1.5 give a full health of 30000.
    // Without BossExtraHP the factor is 1.
    const Value row = cfg("monsterattribute", attribute);
    boss.initfullhp = boss.fullhp = boss.hp = row["attribute100"].number() * row["BossExtraHP"].number(1);
    boss.after(0, [this, &boss, remaining] {
        boss.hp = remaining;
        mainUI->BossHeadUpUpdate(boss);
    });
}

void modeBattle::setClock(double seconds)
{
    // battleTime keeps its fraction, but the display cuts it off: 125.7 seconds appear as 02:05.
    battleTime = seconds;
    mainUI->setBattleTime(format("%02d:%02d", static_cast<int>(battleTime) / 60, static_cast<int>(battleTime) % 60));
}

void modeBattle::fixCamera() { pMap->setModel(MAP_ENUM::WIN, openingWindow); }

// --- the end ---

RoleList modeBattle::cheeringMembers() const
{
    RoleList members;
    std::ranges::copy_if(redTeamList, std::back_inserter(members), [](const auto& role) { return canCheer(*role); });
    return members;
}

// Adds up dt over several calls and returns true once the time is reached. With seconds = 0.5 and
// dt = 0.2 that is the third call. The timer is emptied then, so the next phase starts from zero.
bool modeBattle::hasWaited(double seconds, double dt)
{
    waitTime = waitTime.value_or(0) + dt;
    if (*waitTime < seconds)
        return false;
    waitTime.reset();
    return true;
}

void modeBattle::win(double dt)
{
    if (waitTalkOver)
        return;
    // An empty timer marks the first call, which fires the trigger and moves the camera. Setting
    // it to 0 keeps later calls from doing this again.
    if (!waitTime) {
        waitTime = 0;
        chufanum = 9;
        dealchufa();
        const BattleMap::Window window = getWinCameraPos();
        pMap->setModel(MAP_ENUM::WIN, Vec2{window.left, window.right});
        return;
    }
    if (!hasWaited(1.5, dt))
        return;
    pMap->moveChestsInto(getWinCameraPos());
    pMap->showChestHints();
    const std::vector<Vec2> places = getCheerPos();
    const RoleList members = cheeringMembers();
    for (std::size_t i = 0; i < std::min(members.size(), places.size()); ++i)
        members[i]->gotoCheerPos(places[i]);
    // The state has to change in this same step. hasWaited() has just emptied the timer, so
    // another call of win() would start from the beginning.
    state = GAME_STATE::WAIT_CHEER;
}

void modeBattle::waitCheer(double dt)
{
    // Collected anew in each call, so a member who has left redTeamList in the meantime does not
    // hold up the cheering.
    const RoleList members = cheeringMembers();
    if (!std::ranges::all_of(members,
            [](const auto& role) { return role->getState() == SOILDER_STATE::STATE_WAIT_CHEER; }))
        return;
    if (isNewbieAni() || !hasWaited(0.5, dt))
        return;
    beginCheer(members);
    state = GAME_STATE::CHEER;
}

void modeBattle::beginCheer(const RoleList& members)
{
    for (const auto& role : members)
        role->play(role->winName, true);
    if (!battle::pictures)
        return;
    gSound.fadeOutMusic(3);
    gSound.playBattleEffect("zhandouhuanhu");
}

void modeBattle::touchGround()
{
    // In the state WIN a touch counts only after the first call of win(), which sets waitTime.
    const bool celebrates = (state == GAME_STATE::WIN && waitTime) || state == GAME_STATE::WAIT_CHEER
        || state == GAME_STATE::CHEER;
    // True while a fallen enemy still has items that it has not dropped. The cheering cannot be
    // skipped until then.
    const bool loot = std::ranges::any_of(waitReliveList, [](const auto& fallen) {
        return fallen->getTeam() == SOILDER_TEAM::BLUE_TEAM && !fallen->dropped && !fallen->dropList.empty();
    });
    if (!celebrates || (type != BATTLE_TYPE::SINGLE_DT && type != BATTLE_TYPE::DREAMLAND) || isNewbieAni()
        || waitTalkOver || loot || pMap->hasClosedChests())
        return;
    // If the team is already cheering, beginCheer() must not run again, or the music would fade
    // and the cheer would sound a second time.
    if (state != GAME_STATE::CHEER) {
        const RoleList members = cheeringMembers();
        for (const auto& role : members)
            role->stopActions(); // stops members who are still walking to the places where they cheer
        beginCheer(members);
    }
    // Set before end(), because the victory record takes its "hurried" field from this flag.
    cheeringSkipped = true;
    end(true);
}

constexpr double reportDelay = 2.5;

void modeBattle::cheer(double dt)
{
    if (hasWaited(reportDelay, dt))
        end(true);
}

void modeBattle::lose(double dt)
{
    if (waitTalkOver)
        return;
    if (!waitTime) {
        waitTime = 0;
        chufanum = 10;
        dealchufa();
        return;
    }
    if (!hasWaited(reportDelay, dt))
        return;
    mainUI->hideUI();
    resetRedTeam();
    resetBlueTeam();
    end(false);
}

// Ends the battle without setting a result or calling report(), unlike end().
void modeBattle::stop()
{
    state = GAME_STATE::OVER;
    resetRedTeam();
    resetBlueTeam();
    mainUI->hideUI();
}

void modeBattle::end(bool won)
{
    state = GAME_STATE::OVER;
    if (isNewbieAni())
        return mainUI->hideUI();
    // Must be set before report(), because MissionEnd reads it for the message to the server.
    battleResult = won ? BATTLE_RESULT::VICTORY : BATTLE_RESULT::FAILURE;
    report(won);
}

void modeBattle::showMessageAndLeave(std::string_view text)
{
    const auto box = make<downLoadPromptUI>(text);
    // Without the close button, the confirm button is the box's way out, and it leaves the battle
    // scene.
    box->setVisibleCloseButton(false);
    box->setSureCallback([] { sceneFun.popScene(); });
    add(box, LOCAL_ZORDER_NET);
}

Node* modeBattle::showResult(std::string_view name, const Value& result)
{
    const Ref<Node> screen = screens::panel(name, result);
    add(screen, LOCAL_ZORDER_SCENE_UI_TOP);
    screen->setVisible(true);
    // The pointer does not own the screen. MissionEnd keeps it as a weak reference, so that it
    // notices when the screen is gone.
    return screen.get();
}

Value listOf(const std::vector<int>& numbers)
{
    const Value list = Value::list();
    for (const int number : numbers)
        list.push(number);
    return list;
}
