/*
 * Runs a dream battle as a chain of states. step() handles the states that wait for a time or for
 * walking enemies, while callbacks of animations handle the rest. The constructor places both
 * teams and adds the scenery; startWave() then leads to begin(), directly or, in the machine
 * dream, through the giant's button and the enemies' walk. Between waves, the closing gate calls
 * nextWave(), which refills blueTeamList, and the opened gate calls startWave() again. `state`,
 * `wave` and `enemyIndex` connect these steps.
 */
#include "scene/battle/dreamlandbattle/dreamlandbattle.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "tools/soundfunc.h"

namespace {

constexpr int playersFormation = 1;
// In the battle mode "machine dream", enemies start this far to the right of their places and walk in.
constexpr double walkInDistance = 700;
constexpr double beforeFight = 2; // in seconds

// Converts a position on the screen to a position on the map. The pictures of the gate and the machines have screen
// positions.
Vec2 onMap(double x, double y) { return Vec2{x, y} * (1 / SMALL_TO_NORMAL_SCALE); }

Value levelOf(const Value& setUp) { return cfg("dreamland_level", setUp["huanjingId"]); }

} // namespace

// This object is constructed when the program starts and registers the class under the name that
// BattleModule::begin() receives as the mode.
const screens::Registered<dreamlandBattle> registered(battleMode::dreamland);

// The base class is constructed before level_, so its arguments have to call levelOf() themselves.
// The map comes from the dream's row and not from the mission, because a dream may have no
// mission.
dreamlandBattle::dreamlandBattle(const Value& setUp)
    : modeBattle(setUp, cfg("mission", setUp["missionId"]), cfg("dreamland", levelOf(setUp)["dreamlandid"])["map"].id(),
          BATTLE_TYPE::DREAMLAND),
      huanjingTypeId(static_cast<int>(levelOf(setUp)["dreamlandid"].integer())), level_(levelOf(setUp))
{
    setName("dreamlandBattle");
    wave = 1;
    // This single entry also keeps addMask() from being called. Its id is not used by
    // initBlueTeam(), which reads `wavelist` only if there is a mission.
    if (missionId == 0) // without a mission, there is one wave: the enemies that the server has sent in `dropList`
        wavelist.push(Value::record({{"wave", 1}, {"id", 1}}));
    initRedTeam();
    initBlueTeam();
    addControls();
    mainUI->hideShalou();
    if (battle::pictures && !hmission.missing())
        gSound.playBgMusic(hmission["bgmusic"].view());
    // begin() calls resumeUI() when the fight starts.
    pauseUI();
    fixCamera();
    if (huanjingTypeId == MACHINE)
        addGate();
    if (wavelist.size() > 1)
        addMask();
    if (huanjingTypeId == MACHINE)
        gFun.plotEvent->execPlotScriptByFile("plotevent/tutorial/battle_DreamLand", [] {}, this);
}

// --- the teams ---

void dreamlandBattle::initRedTeam()
{
    addPlayerTeam(outInfo["mercenaryList"]);
    placeTeam(redTeamList, playersFormation, 0);
    // Remembers the places of the first line-up, to which resetRedTeamPos() returns the survivors
    // before each further wave.
    for (const auto& role : redTeamList)
        dreamLandPos.push_back({role, role->position()});
    prepareStatistics(SOILDER_TEAM::RED_TEAM);
}

void dreamlandBattle::resetRedTeamPos()
{
    // The references are weak, so a fighter may be gone by now. The drawing order depends on y and
    // is therefore set together with the position.
    for (const Place& place : dreamLandPos)
        if (place.role && !place.role->dead()) {
            place.role->setPosition(place.at);
            place.role->setZ(pMap->zForY(place.at.y));
        }
}

void dreamlandBattle::initBlueTeam()
{
    // Clears away the dead of the previous wave. Living members stay in the list, such as the
    // giant, which is added only once.
    std::erase_if(blueTeamList, [](const auto& role) {
        if (role->dead())
            role->remove();
        return role->dead();
    });
    // `wave` counts from 1 and `wavelist` from 0. enemyIndex is not reset between waves, because
    // `dropList` covers the enemies of the whole battle.
    const Value plan = outInfo["dropList"], row = missionId != 0 ? cfg("enemyWave", wavelist[wave - 1]["id"]) : Value();
    RoleList enemies;
    const auto join = [&](std::int64_t id, std::int64_t attribute) {
        // Counts the enemy before it is created. If creation fails, its entry in `dropList` is
        // skipped too, and the next enemies still get their own loot.
        ++enemyIndex;
        const auto role = createFighter(SOILDER_TEAM::BLUE_TEAM, id, {}, attribute, true);
        if (!role)
            return;
        role->index = enemyIndex;
        role->dropList = plan[enemyIndex - 1]["dropList"];
        enemies.push_back(role);
    };
    if (missionId != 0) {
        for (int slot = 1; slot <= maxMembers; ++slot)
            if (const std::int64_t id = row[format("enemy%d", slot)].id(); id != 0)
                join(id, row[format("enemy%d_content", slot)].id());
    } else {
        // Without a mission, the enemies' strength depends on the player's level. The column
        // follows from the attribute of the enemy's specialization, where `affectAPAttriId` goes
        // before `affectSPAttriId`: if they are 0 and 4, the column is `attribute4`.
        const Value strengths = cfg("dreamland_enemy_attribute", gPLAYER.getRoleLevel());
        for (const Value& enemy : plan.items()) {
            const Value school = cfg("specializationlist", cfg("rolelist", enemy["monsterId"])["specialization"]);
            const std::int64_t attackAttribute = school["affectAPAttriId"].integer();
            const auto attribute = attackAttribute != 0 ? attackAttribute : school["affectSPAttriId"].integer();
            join(enemy["monsterId"].id(), strengths[format("attribute%d", attribute)].id());
        }
    }
    // Places only the new enemies, so that the giant keeps its position. In the machine dream they
    // start 700 further right, the distance that blueTeamMove() takes back.
    placeTeam(enemies, playersFormation, canvasSize.width + (huanjingTypeId == MACHINE ? walkInDistance : 0), -1);
    blueTeamList.insert(blueTeamList.end(), enemies.begin(), enemies.end());
    prepareStatistics(SOILDER_TEAM::BLUE_TEAM);
}

// --- scenery ---

void dreamlandBattle::addGate()
{
    constexpr std::int64_t gateBuff = 6032;
    dijing = createFighter(SOILDER_TEAM::BLUE_TEAM, level_["specialenemyid"].id(), {},
        level_["specialenemyattribult"].id(), true);
    if (!dijing)
        return;
    // Base of the drawing order for the giant and the door. The giant gets 1000 more and the door
    // 999 more, so the giant is drawn in front of the door.
    const int front = pMap->getZOrderOfMapLayer(1);
    dijing->index = ++enemyIndex;
    dijing->nottarget = true;
    dijing->setScale(0.95 * dijing->scaleX(), dijing->scaleY());
    dijing->setPosition(onMap(944.2, -40.52));
    pMap->layout->add(dijing, front + 1000);
    dijing->topAni = "shang";
    dijing->setAniEventCallback([this](const std::string& name) { anievent(name); });
    // The giant's animation sends an event when the giant has pushed the button that opens the enemies' door. If the
    // animation has no such event, the door opens when the animation ends.
    dijing->setAniCompleteCallback([this](const std::string& name) { anievent(name); });
    blueTeamList.push_back(dijing);
    dijing->addBuff(gateBuff, -1, 0, dijing.get());
    // Without pictures, spGear and spDoor stay null, which is why they are checked before each
    // use.
    if (!battle::pictures)
        return;
    const auto addPart = [](Node& parent, const char* name, Vec2 place, double scale, double z) {
        SP& part = parent.add(SP::create(name), z);
        part.setPosition(place);
        part.setScale(scale);
        return &part;
    };
    spGear = addPart(*pMap, "fkfmj_chilun", onMap(1050, 662), 1.3, pMap->getZOrderOfMapLayer(2) + 1);
    spDoor = addPart(*pMap->layout, "fkfmj_men", onMap(996.4, 474.92), 1.33, front + 999);
}

void dreamlandBattle::addMask()
{
    maskSpine = &add(SP::create("ui_0418"), LOCAL_ZORDER_SCENE_UI_TOP);
    maskSpine->setPosition(canvasSize.width / 2, canvasSize.height / 2);
    maskSpine->setVisible(false);
    // Animation "1" closes the gate and "2" opens it. The end of "1" leads to nextWave(), which
    // starts "2"; the end of "2" hides the gate and starts the wave.
    maskSpine->registerSpineEventHandler([this](const Skeleton::EventInfo& event) {
        if (event.animation == "1")
            return nextWave();
        maskSpine->setVisible(false);
        startWave();
    }, SP::Event::Complete);
}

// Sets up the next wave while the closed gate (maskSpine) hides the battle.
void dreamlandBattle::nextWave()
{
    maskSpine->setAnimation(0, "2");
    mainUI->showUI();
    // Must come before initBlueTeam(), which uses `wave` to choose the enemies.
    ++wave;
    resetRedTeamPos();
    initBlueTeam();
    if (spDoor)
        spDoor->setAnimation(0, "fkfmj_men1", true);
    if (spGear)
        spGear->setAnimation(0, "fkfmj_chilun1", true);
}

void dreamlandBattle::startWave()
{
    if (huanjingTypeId != MACHINE)
        return begin();
    // anievent() accepts the button only in this state. If the giant could not be created,
    // anievent() is called directly, so that the wave starts anyway.
    state = GAME_STATE::NONE;
    if (dijing)
        dijing->play("anniu");
    else
        anievent("anniu");
}

void dreamlandBattle::anievent(const std::string& name)
{
    // One push of the button can be reported twice, by the event and by the end of the animation.
    // The first report changes the state, so the second has no effect.
    if (name != "anniu" || state != GAME_STATE::NONE)
        return;
    if (spDoor)
        spDoor->setAnimation(0, "fkfmj_men");
    if (spGear)
        spGear->setAnimation(0, "fkfmj_chilun");
    state = GAME_STATE::ENEMYWALK;
    blueTeamMove();
}

void dreamlandBattle::blueTeamMove()
{
    // The giant is in the same list but has to stay at its button.
    for (const auto& role : blueTeamList)
        if (role != dijing)
            role->moveBy({-walkInDistance, 0});
}

void dreamlandBattle::resetDijing()
{
    if (!dijing)
        return;
    dijing->setState(SOILDER_STATE::STATE_SLEEP);
    dijing->reset();
}

// --- states ---

void dreamlandBattle::begin()
{
    activeTeam(SOILDER_TEAM::RED_TEAM);
    activeTeam(SOILDER_TEAM::BLUE_TEAM);
    state = GAME_STATE::FIGHT;
    mainUI->showUI();
    resumeUI();
}

void dreamlandBattle::step(double dt)
{
    // The usual path is WAIT, STATE_WAIT_CASTBUFF, in the machine dream also NONE and ENEMYWALK,
    // and then FIGHT. States without a case, such as NONE and WAIT_MASK_DOWN, are left by
    // callbacks and not by step().
    switch (state) {
    case GAME_STATE::WAIT:
        if (time > 0)
            return;
        forEachRole([](roleBase& role) { role.setState(SOILDER_STATE::STATE_QISHOU); });
        time = beforeFight;
        state = GAME_STATE::STATE_WAIT_CASTBUFF;
        // Shows the controls before the fight starts, because a short wave could be over before they have slid in.
        mainUI->showUI();
        return;
    case GAME_STATE::STATE_WAIT_CASTBUFF: return time > 0 ? void() : startWave();
    case GAME_STATE::ENEMYWALK:
        // A single enemy that is still walking delays the fight for both teams.
        return std::ranges::any_of(blueTeamList, [](const auto& role) { return role->isMoving(); }) ? void() : begin();
    case GAME_STATE::MACHINE_WAIT:
        if (time > 0)
            return;
        time = 1;
        maskSpine->setVisible(true);
        maskSpine->setAnimation(0, "1");
        // Leaves MACHINE_WAIT at once, because otherwise the next steps could start the closing
        // animation again.
        state = GAME_STATE::WAIT_MASK_DOWN;
        return;
    case GAME_STATE::WIN: return win(dt);
    case GAME_STATE::WAIT_CHEER: return waitCheer(dt);
    case GAME_STATE::CHEER: return cheer(dt);
    case GAME_STATE::LOSE: return lose(dt);
    default: return;
    }
}

void dreamlandBattle::report(bool) { missionEnd_.sendBattleEndMessage(); }

void dreamlandBattle::receive(const Value& packet)
{
    // Packets that missionEnd_ does not handle go on to AnalyPack().
    if (!missionEnd_.receive(packet))
        AnalyPack(packet);
}

// Handles the event that the player has new dungeon runs: bought ones, regenerated ones, or those of a new day.
void dreamlandBattle::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "dungenonTimeAdd")
        missionEnd_.handleNewRuns();
}
