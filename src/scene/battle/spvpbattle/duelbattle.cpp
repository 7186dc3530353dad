/*
 * Runs a duel as a chain of states that step advances: the fighters walk in, play their opening
 * skills during a countdown, fight, and are then handed to handleDecided until the derived class
 * ends it. Before that, prepareTeams places both teams and begin gives the first buffs. Beside the
 * states, update keeps its own clock for the buffs that make long fights end. The countdown and
 * step share time: the one sets it to 0, the other waits for that.
 */
#include "scene/battle/spvpbattle/duelbattle.h"

#include "engine/layout.h"

namespace {

constexpr std::int64_t duelMap = 15;
constexpr int duelFormation = 2;
// portraitsWidth: all fighters stand further right by this distance, because portraits cover the left edge. walkInLine:
// the countdown starts when a fighter of the left team has reached this x.
const double portraitsWidth = 100, walkInLine = canvasSize.width / 4 + portraitsWidth;

} // namespace

duelBattle::duelBattle(const Value& setUp, int kind, Rules rules) : modeBattle(setUp, {}, duelMap, kind), rules_(rules) {}

Value duelBattle::heroOf(const Value& player, const Value& hero)
{
    // Works on a copy, so that the old gods do not end up in the caller's record. A player without
    // any gets an empty record.
    const Value strengthened = hero.clone();
    strengthened.set("GuShen", player["GuShen"].isRecord() ? player["GuShen"] : Value::record());
    return strengthened;
}

void duelBattle::begin()
{
    blueAura();
    addBuffToAll(rules_.aura);
}

void duelBattle::addBuffToAll(std::int64_t buff)
{
    for (const RoleList& team : {redTeamList, blueTeamList})
        for (const auto& role : team)
            role->addBuff(buff, -1, 0, role.get());
}

void duelBattle::prepareTeams()
{
    placeTeam(redTeamList, duelFormation, ROLE_STAND_OUT_SCREEN + portraitsWidth);
    // The shift has the same sign for both teams, so the distance between them stays the same.
    placeTeam(blueTeamList, duelFormation, canvasSize.width - ROLE_STAND_OUT_SCREEN + portraitsWidth, -1);
    for (const int team : {SOILDER_TEAM::RED_TEAM, SOILDER_TEAM::BLUE_TEAM}) {
        scheduleOpeningSkills(getTeamList(team));
        prepareStatistics(team);
    }
}

// Delays the opening skills so that they end one after the other at equal intervals, as early as possible.
void duelBattle::scheduleOpeningSkills(const RoleList& team)
{
    constexpr double interval = 0.575;
    const auto lock = [](const roleBase& role) { return *role.qishouInfo ? role.qishouInfo->value->locktime : 0; };
    double longest = 0;
    // A skill may start at 0 at the earliest, so the one that needs the most lead sets the start
    // for all. Lock times 1, 2 and 0.5 give 1.425 as the longest; the skills start at 0.425, 0 and
    // 2.075 and end at 1.425, 2 and 2.575. A fighter without a skill counts as 0 but keeps his
    // place.
    for (std::size_t i = 0; i < team.size(); ++i)
        longest = std::max(longest, lock(*team[i]) - static_cast<double>(i) * interval);
    for (std::size_t i = 0; i < team.size(); ++i)
        team[i]->qishouTime = static_cast<double>(i) * interval + longest - lock(*team[i]);
}

void duelBattle::update(double dt)
{
    constexpr double escalationStart = 30, escalationInterval = 1;
    modeBattle::update(dt);
    // The scene is checked after the base update, which may have replaced it. The second sum grows
    // only once the first has passed 30.
    if (BATTLE_SCENE.get() != this || (addbuffTime += dt) <= escalationStart
        || (addbuffDis += dt) <= escalationInterval)
        return;
    addbuffDis = 0;
    addBuffToAll(rules_.escalation);
}

void duelBattle::step(double)
{
    switch (state) {
    case GAME_STATE::WAIT:
        forEachRole([](roleBase& role) { role.moveToEnemy(); });
        state = GAME_STATE::STATE_WAIT_CASTBUFF;
        return;
    case GAME_STATE::STATE_WAIT_CASTBUFF: return walkIn();
    case GAME_STATE::FORWARD:
        if (time > 0)
            return;
        forEachRole([](roleBase& role) { role.setState(SOILDER_STATE::STATE_ACTIVE); });
        state = GAME_STATE::FIGHT;
        return;
    case GAME_STATE::FIGHT: return showTime();
    case GAME_STATE::WIN:
    case GAME_STATE::LOSE:
    case GAME_STATE::TIME_OUT: return handleDecided();
    default: return;
    }
}

void duelBattle::walkIn()
{
    // One fighter of the left team is enough to stop both teams.
    if (std::ranges::none_of(redTeamList, [](const auto& role) { return role->x() >= walkInLine; }))
        return;
    forEachRole([](roleBase& role) {
        role.endMove();
        role.setState(SOILDER_STATE::STATE_QISHOU);
    });
    // Sets time well above 0 before the state changes; otherwise FORWARD could start the fight at
    // once.
    countDown();
    state = GAME_STATE::FORWARD;
}

void duelBattle::countDown()
{
    constexpr double clockDelay = 1.5, maxSeconds = 400;
    time = maxSeconds;
    Widget& board = add(loadLayout("ui_STDBattle/L_countDown"), LOCAL_ZORDER_SCENE_UI_TOP);
    board.setPosition(0, (canvasSize.height - 720) / 2);
    SP& numbers = board.add(SP::create("ui_0001"));
    numbers.setPosition(canvasSize.width / 2, 360);
    numbers.setAnimation(0, "1");
    numbers.onComplete([this, &board] {
        time = 0;
        board.remove();
    });
    board.after(clockDelay, [this] {
        setClock(rules_.seconds);
        handleFightStart();
    });
}

void duelBattle::showTime()
{
    // Writes the label only when the whole second changes. 125.7 seconds show as 02:05, and less
    // than 0 as 00:00.
    if (const int left = static_cast<int>(std::max(0.0, battleTime)); std::exchange(shownTime_, left) != left)
        mainUI->setBattleTime(format("%02d:%02d", left / 60, left % 60));
}
