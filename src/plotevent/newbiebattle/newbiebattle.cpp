/*
 * Directs a battle whose course is fixed: the leader's team falls, the player's character takes
 * his place, and helpers join it against the boss. Timers, finished scripts and callbacks for
 * deaths and used skills each trigger the next step. step() moves the state on from WAIT, which
 * beginFight() sets, to FIGHT, and from WIN to OVER. The story chooses the boss's next skill by
 * blocking and clearing cooldowns, so these calls and the skill callback must fit together.
 * `mainRole` is the leader until changeMainRole(), while `niutou` and `fakeMainRole` keep pointing
 * to the two characters.
 */
#include "plotevent/newbiebattle/newbiebattle.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "data/cfgloader.h"
#include "plotevent/newbiebattle/entrance.h"
#include "plotevent/newbiebattle/firstmainscene.h"
#include "scene/battle/sdtbattle/sdtmainui.h"
#include "scene/scenefun.h"
#include "tools/soundfunc.h"

namespace {

constexpr int red = SOILDER_TEAM::RED_TEAM, blue = SOILDER_TEAM::BLUE_TEAM;
// A cooldown this long works as a switch: the skill stays off until NBclearSkillCD() frees it or a
// new cooldown is set.
constexpr double unlimitedTime = -1, blockedSeconds = 999;
constexpr std::int64_t dragon = 2012;
// The dragon's skills.
constexpr std::int64_t blow = 700, blackFire = 701, swallow = 702, pounce = 703, roar = 704;
constexpr std::int64_t steady = 6032, companions = 6033, tired = 6034, lastLamp = 6035; // buffs
constexpr std::int64_t frostWitch = 2009, frozenField = 41004101, frozenFieldWindUp = 4100410, seenLight = 5103007;

// Reads the [x, y] lists that places() in entrance.cpp has written.
std::vector<Vec2> placesOf(const Value& places)
{
    std::vector<Vec2> made;
    for (const Value& place : places.items())
        made.push_back({place[0].number(), place[1].number()});
    return made;
}

} // namespace

// The name must equal the one that IntroStory::createBattle() passes on.
const screens::Registered<newBieBattle> registered("plotevent/newbieBattle/newBieBattle");

newBieBattle::newBieBattle(const Value& record)
    : modeBattle(record, {}, record["mapId"].id(), BATTLE_TYPE::NEWBIE, static_cast<int>(record["maploop"].integer()))
{
    setName("newBieBattle");
    data = record;
    // Must precede initTeamRole(), after which `mainRole` is expected to be the leader. `niutou`
    // remembers him for the time when `mainRole` is someone else.
    data.set("mainRoleId", data["fakeMainRoleId"]);
    initTeamRole(red, membersOf(data["redTeamData"]), placesOf(data["redTeamPos"]));
    niutou = mainRole.get();
    createControls();
    initTeamRole(blue, membersOf(data["blueTeamData"]), placesOf(data["blueTeamPos"]));
    mainUI->initRedTeamHeroSkill();
    // The boss is the one member of the blue team in the record; front() needs that team not to be
    // empty.
    boss = blueTeamList.front();
    // The boss must be set even if the battle shows no controls, because its death ends the battle.
    if (!mainUI->boss())
        mainUI->setBoss(boss.get());

    // Set before showStart() and createFakeMainRole(), which both calculate with it.
    mainRoleOffSet = canvasSize.width / 2;
    showStart();
    pMap->setScale(1);
    for (double wait = 3; wait > 0; wait -= stepTime) // moves the camera to its place before the scene is shown
        pMap->update(stepTime);
    createFakeMainRole();
    // In this state step() does nothing, so nobody fights until beginFight().
    state = GAME_STATE::NONE;
    talk();
    if (sdtMainUI* hud = controls())
        hud->hideUIForNewbieBattle();
    niutou->setAuto(true);
    addSkipButton(*this, 2, [this] {
        if (!std::exchange(left, true))
            entrance.enterSecondMainScene();
    });
}

// Null if the battle has another kind of controls, so callers must test the result.
sdtMainUI* newBieBattle::controls() const { return dynamic_cast<sdtMainUI*>(mainUI.get()); }

void newBieBattle::createControls()
{
    mainUI = makeBattleHud(*this);
    // The controls exist from the start but stay hidden until firstUltimate() shows them.
    if (sdtMainUI* hud = controls())
        hud->setVisible(false);
    mainUI->hideShalou();
}

// On a canvas 1280 wide the offset is 640 and the two values are 640 and 1920. The player's
// character stands at 640 + 640 = 1280, halfway between them.
void newBieBattle::showStart() { pMap->setModel(MAP_ENUM::WIN, Vec2{mainRoleOffSet, mainRoleOffSet + canvasSize.width}); }

// Adds the player's character to the scene. It belongs to no team yet, so nobody attacks it.
void newBieBattle::createFakeMainRole()
{
    constexpr double depth = 370;
    const Vec2 place{canvasSize.width / 2 + mainRoleOffSet, depth};
    fakeMainRole = roleBase::create(data["mainRoleIdStatic"].id(), {}, 10001);
    // The talent decides the standing priority; the role's own value is the fallback.
    fakeMainRole->standPri = fakeMainRole->standPriFromTalent().value_or(fakeMainRole->value["standpri"].number());
    fakeMainRole->setPosition(place);
    pMap->layout->add(fakeMainRole, pMap->zForY(depth));
    // Without pictures the character is still created, because the story needs it; just the
    // arrival effect and its sound are left out.
    if (!battle::pictures)
        return;
    gSound.playFullPathEffect("sound/effect/animation/84");
    SP& arrival = pMap->layout->add(SP::create("cs"), pMap->zForY(depth));
    arrival.setPosition(place);
    arrival.setAnimation(0, "1");
    arrival.onComplete([&arrival] { arrival.remove(); });
}

void newBieBattle::step(double dt)
{
    switch (state) {
    // Lasts for a single step: both teams wake up together and the fight begins.
    case GAME_STATE::WAIT:
        activeTeam(blue);
        activeTeam(red);
        state = GAME_STATE::FIGHT;
        resumeUI();
        break;
    case GAME_STATE::FIGHT: bossCrazyMornitor(dt); break;
    case GAME_STATE::WIN: // also if the player's team has died, because the story always ends well
        // Changed before the script starts, because the next step would otherwise start it again.
        state = GAME_STATE::OVER;
        gFun.plotEvent->endPlot();
        entrance.startGameEndScript(*this);
        break;
    default: break;
    }
}

// --- the player's character arrives ---

void newBieBattle::talk()
{
    fakeMainRole->visuals->speak("就是这儿？", 2, 1.35);
    after(3.5, [this] { fakeMainRole->setDirection(-1); });
    after(4.1, [this] { fakeMainRole->setDirection(1); });
    after(4.5, [this] { beginFight(); });
    after(6, [this] {
        fakeMainRole->visuals->speak("！", 0, 0.75);
        fakeMainRole->visuals->speak("喂！等等我！", 1.2, 1.5);
        fakeMainRole->visuals->speak("……", 10, 3);
    });
    // The callbacks come four seconds after the fight has begun, so a swallow before that moment
    // doesn't trigger the leader's death.
    after(8.5, [this] {
        pMap->setModel(MAP_ENUM::FOLLOW);
        setDeadCallback([this](roleBase& role) {
            // Reacts to the leader's first death only. The deaths that partyFalls() causes come
            // through here as well and must not throw anyone back.
            if (&role == niutou.get() && !mainRolechanged && !std::exchange(isLeaderDead, true))
                throwLeaderBack();
        });
        setSkillBeUsedCallBack([this](roleBase&, std::int64_t skill) {
            if (skill == swallow)
                swallowParty();
        });
        entrance.startBossTalkScript(*this);
    });
}

void newBieBattle::beginFight()
{
    fakeMainRole->visuals->speak("队伍呢？", 0, 1.5);
    // The next step() sees this state and activates both teams.
    state = GAME_STATE::WAIT;
    for (const auto& role : redTeamList) {
        const bool isLeader = role == niutou;
        // The second argument is the duration. On the clock of talk() the buffs start at 4.5
        // seconds, so "steady" ends at 7.5 for the others and "lastLamp" at 13.5 for the leader.
        role->addBuff(isLeader ? lastLamp : steady, isLeader ? 9 : 3, 0, role.get());
        role->addBuff(companions, unlimitedTime, 0, role.get());
    }
}

// --- the team dies ---

void newBieBattle::swallowParty()
{
    constexpr double secondsUntilHit = 0.9;
    // Removed at once, so that a second swallow can't start the same scene again.
    setSkillBeUsedCallBack({});
    after(secondsUntilHit, [this] {
        // Sets the health directly, so the leader dies whatever damage the skill does. deadCheck()
        // then reports the death, which leads to throwLeaderBack().
        niutou->hp = 0;
        niutou->deadCheck();
    });
}

void newBieBattle::throwLeaderBack()
{
    constexpr double distance = 390, flightSpeed = 1200, lyingSeconds = 3;
    showStart();
    niutou->forceShow = true;
    niutou->skewBubbling = -1;
    niutou->setAniEventCallback([this](const std::string& event) {
        if (event == "chuisi")
            lastWords();
    });
    const Vec2 place = fakeMainRole->position() + Vec2{distance, 0};
    // Keeps the speed the same for any distance: 600 units take 600 / 1200 = 0.5 seconds.
    const double seconds = (place - niutou->position()).length() / flightSpeed;
    // The depth is corrected after landing, when the final y is reached. changeMainRole() at the
    // end covers the case that the talk isn't over by then.
    niutou->run(sequence({jumpTo(seconds, place, canvasSize.height / 4),
        [this] { niutou->setZ(pMap->zForY(niutou->y())); }, delay(lyingSeconds), [this] { changeMainRole(); }}));
    // Delayed so that the leader's deadCheck(), from which this call comes, can finish before the
    // others die.
    after(0, [this] { partyFalls(); });
}

// Kills the rest of the leader's team. The battle then counts as lost, so the boss stops fighting while the player's
// character takes over the leader's badge.
void newBieBattle::partyFalls()
{
    // Loops over a copy, because a death may change redTeamList.
    const RoleList rest = redTeamList;
    for (const auto& role : rest) {
        role->hp = 0;
        role->deadCheck();
    }
    checkGameResult();
}

void newBieBattle::lastWords()
{
    // Removed first, so that the event can't start the talk twice. The paused animation holds the
    // pose until niutouGone() resumes it.
    niutou->setAniEventCallback({});
    niutou->spine->pause();
    // `entrance` outlives this scene and keeps the function, so a plain `this` could dangle after
    // a skip. The weak reference turns a late call into nothing.
    entrance.setNiutouTalkEndFun([self = Weak<newBieBattle>(this)] {
        if (self)
            self->cowTalkEnd();
    });
    entrance.startniuTouTalkScript(*this);
}

void newBieBattle::changeMainRole()
{
    constexpr double waitSeconds = 12000;
    constexpr std::size_t keptSkills = 3;
    // Two paths lead here, the timer of throwLeaderBack() and cowTalkEnd(); the first one does the
    // work.
    if (std::exchange(mainRolechanged, true))
        return;
    // Taken while the leader still lies there; dropItem() puts the badge at this place.
    mainRolePos = niutou->getWorldPosOfBone("shang");
    mainRole = fakeMainRole;
    redTeamList.push_back(fakeMainRole);
    data.set("mainRoleId", data["mainRoleIdStatic"]);
    fakeMainRole->setState(SOILDER_STATE::STATE_CHONGFENG);
    // Long enough to hold the character in this state through the scene with the badge.
    // chengjiuEnd() later sets a shorter time.
    fakeMainRole->stateTime = waitSeconds;
    fakeMainRole->setAuto(true);
    pMap->setTarget(fakeMainRole.get());
    auto& skills = fakeMainRole->skillInfo;
    // Keeps the last three skills: of five, the first two go. Without the test, a shorter list
    // would give an iterator before its beginning.
    if (skills.size() > keptSkills)
        skills.erase(skills.begin(), skills.end() - keptSkills);
    if (sdtMainUI* hud = controls()) {
        hud->updateSkillUI(keptSkills);
        hud->initRedTeamHeroSkill();
        hud->hideHeroSkillItem();
    }
    NBsetSkillCD(dragon, pounce, blockedSeconds, blue);
}

// --- the badge ---

void newBieBattle::niutouGone()
{
    // The fade starts at 1.2 seconds and takes 0.5, so the badge appears at 1.7, just when the
    // leader has vanished.
    after(1, [this] { niutou->spine->resume(); });
    after(1.2, [this] { niutou->spine->run(fadeOut(0.5)); });
    after(1.7, [this] { dropItem(); });
}

void newBieBattle::dropItem()
{
    const Ref<SP> badge = SP::create("kaichang_huiji");
    badge->setPosition(mainRolePos);
    pMap->droplayout->add(badge);
    badge->setAnimation(0, "kaichang_huiji");
    drop = badge;
}

void newBieBattle::cowTalkEnd()
{
    constexpr double towardsBadge = 200;
    // The player's own role must be the main role before it can walk. throwLeaderBack() also calls changeMainRole(),
    // but only after some seconds, and a player who taps fast is here earlier.
    changeMainRole();
    // Set before the walk starts, so that its end can't be missed. The callback removes itself,
    // because later walks must not lead to the badge again.
    mainRole->setMoveEndCallback([this] {
        mainRole->setMoveEndCallback({});
        after(0.5, [this] { moveToDrop(); });
    });
    // The leader has landed 390 to the right of the character, so after 200 it stops 190 short of
    // him.
    mainRole->moveBy({towardsBadge, 0});
}

void newBieBattle::moveToDrop()
{
    gSound.playFullPathEffect("sound/effect/animation/lcjl");
    // The badge may not be there yet if the walk ends early. The story then goes on without its
    // animation.
    if (drop) {
        drop->setAnimation(0, "kaichang_huiji1");
        drop->onComplete([badge = drop] {
            if (badge)
                badge->remove();
        });
    }
    after(1, [this] { showAchievement(); });
}

void newBieBattle::showAchievement()
{
    constexpr double visibleSeconds = 2;
    const Ref<Node> box = screens::panel("ach_get_ach_layer", seenLight);
    // Held back until chengjiuEnd(), which must follow, or messages would stay blocked.
    sceneFun.blockMessage(true);
    add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    box->setVisible(true);
    if (const auto panel = dynamic_cast<baseUI*>(box.get()))
        panel->showScaleEffect(box->findDeep("Panel_main"));
    achLayer = box;
    after(visibleSeconds, [this] { chengjiuEnd(); });
}

void newBieBattle::chengjiuEnd()
{
    constexpr double stareSeconds = 12;
    sceneFun.blockMessage(false);
    if (achLayer)
        achLayer->remove();
    after(0.5, [this] {
        boss->visuals->speak("下一盏。", 4.4, 1.5, "shuohua");
        mainRole->visuals->speak("还是热的。", 2, 0.9);
        mainRole->visuals->speak("它、它过来了！", 3.8, 2.3);
    });
    after(1, [this] {
        // Wakes the boss, who stopped when the battle counted as lost.
        activeTeam(blue);
        state = GAME_STATE::FIGHT;
        // changeMainRole() has already blocked "pounce". With these three blocked too, "blow" is
        // the one skill of the five that is left, and beatAwaySkill() waits for it.
        for (const std::int64_t skill : {blackFire, swallow, roar})
            NBsetSkillCD(dragon, skill, blockedSeconds, blue);
        NBclearSkillCD(dragon, blow, true, blue);
        setSkillBeUsedCallBack([this](roleBase&, std::int64_t skill) { beatAwaySkill(skill); });
    });
    after(2.5, [this] {
        // Makes "jingya" (surprise) the idle animation, because a fighter plays every other animation only once.
        const std::string idle = std::exchange(mainRole->daijiName, "jingya");
        mainRole->play(mainRole->daijiName);
        mainRole->setState(SOILDER_STATE::STATE_CHONGFENG);
        // Replaces the long waiting time from changeMainRole(). The old idle animation returns
        // after the same 12 seconds, that is 14.5 seconds after this method was called.
        mainRole->stateTime = stareSeconds;
        after(stareSeconds, [this, idle] { mainRole->daijiName = idle; });
    });
}

// --- the four veterans, who help the player's character against the boss ---

void newBieBattle::beatAwaySkill(std::int64_t skillId)
{
    // First stage: "blow" switches itself off and frees "swallow", which leads to the second stage
    // below. "blackFire" returns after 7 seconds.
    if (skillId == blow) {
        pMap->setModel(MAP_ENUM::FOLLOW);
        NBclearSkillCD(dragon, swallow, false, blue);
        NBsetSkillCD(dragon, blow, 99999, blue);
        NBsetSkillCD(dragon, blackFire, 7, blue);
        boss->addBuff(tired, 5, 0, boss.get());
        // Makes the main role invulnerable until the end of the battle.
        after(1.5, [this] { mainRole->addBuff(steady, unlimitedTime, 0, mainRole.get()); });
    } else if (skillId == swallow) {
        NBclearSkillCD(dragon, swallow, true, blue);
        // Ends the chain, so that later skills of the boss don't call the helpers again.
        setSkillBeUsedCallBack({});
        after(1.8, [this] { yrrShow(); });
    }
}

void newBieBattle::healMainRole()
{
    constexpr double healthPercent = 80;
    SP& light = pMap->layout->add(SP::create("zhiliaobo_beidaji_color_cx"), mainRole->z() + 1);
    light.setPosition(mainRole->position());
    light.setAnimation(0, "1");
    light.onComplete([&light] { light.remove(); });
    // Takes a percentage from 0 to 100, whereas getHPPercent() gives a fraction, as the
    // calculation in woundBoss() shows.
    mainRole->setHPPercent(healthPercent);
}

void newBieBattle::woundBoss(double percentLeft)
{
    constexpr double secondsUntilHit = 2;
    after(secondsUntilHit, [this, percentLeft] {
        // Tested when the hit lands, because the health can change during the delay. With
        // `percentLeft` = 30, a boss at 0.5 (50 percent) drops to 30, and one at 0.2 stays at 20.
        // A dead boss must not get health back.
        if (!boss->dead() && boss->getHPPercent() * 100 > percentLeft)
            boss->setHPPercent(percentLeft);
    });
}

void newBieBattle::yrrShow()
{
    constexpr double startDistance = 650, arrivalSeconds = 1.33;
    constexpr std::pair<std::int64_t, double> distances[] = {{2009, 550}, {2010, 650}, {2008, 750}, {2011, 850}};
    clearWaitRelive();
    // initTeamRole() gives out the places of the formation, so the character's own place is saved
    // here and restored afterwards, together with its depth.
    const Vec2 place = mainRole->position();
    initTeamRole(red, membersOf(data["redTeamData1"]), placesOf(data["redTeamPos"]));
    mainRole->setPosition(place);
    mainRole->setZ(pMap->zForY(place.y));
    for (const auto& role : redTeamList) {
        if (role == mainRole.get())
            continue;
        // A common starting place for all helpers; the loop over `distances` then sets the final x
        // of those it finds.
        role->setX(place.x - startDistance);
        role->setState(SOILDER_STATE::STATE_WAIT_RELIVE, true);
        role->play(role->daijiName, true);
        role->reliveTime = arrivalSeconds;
    }
    if (sdtMainUI* hud = controls()) {
        hud->initRedTeamHeroSkill();
        hud->hideHeroSkillItem();
    }
    for (const auto& [id, distance] : distances)
        if (roleBase* role = findRole(red, id)) {
            // With the character at x = 2000, role 2009 stands at 1450, 2010 at 1350, 2008 at 1250
            // and 2011 at 1150.
            role->setX(place.x - distance);
            role->setInitYPos(role->y());
        }
    after(0.01, [this] { firstUltimate(); });
}

void newBieBattle::firstUltimate()
{
    if (roleBase* witch = findRole(red, frostWitch)) {
        witch->roleAction(frozenField, true);
        witch->setState(SOILDER_STATE::STATE_ATTACK);
    }
    // Waits for the wind-up time from the configuration plus a small margin: a value of 1.5 gives
    // 1.6 seconds. The script and the controls thus appear after the wind-up, even if the witch
    // wasn't found.
    after(cfg("skill", frozenFieldWindUp)["yubeiTime"].number() + 0.1, [this] {
        entrance.startPoltScript(*this);
        if (sdtMainUI* hud = controls())
            hud->setVisible(true);
        mainUI->showUI();
        mainUI->ShowBossUI();
    });
}
