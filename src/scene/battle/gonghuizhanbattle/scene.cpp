#include "scene/battle/gonghuizhanbattle/scene.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

namespace gonghuizhan {

namespace {

// Key of the main role in the records of remaining health; the keys of heroes are their uids.
constexpr const char* mainRoleKey = "0";

// Seeds the random numbers before the battle is created, because creating its fighters already uses them.
const Value& seedRandom(const Value& fight)
{
    battle::random.reseed(static_cast<std::uint64_t>(fight["seed"].integer()));
    return fight;
}

std::string keyOf(const roleBase& role)
{
    const Value uid = role.data["uid"];
    return uid.id() != 0 ? uid.toText() : mainRoleKey;
}

} // namespace

const screens::Registered<spvpBattle> registered(battleMode::guildWar);

spvpBattle::spvpBattle(const Value& fight)
    : duelBattle(seedRandom(fight), BATTLE_TYPE::UNION_BATTLE,
          {.aura = 801, .escalation = 802, .seconds = cfg("gilde", "gildewarsinglebattletime")["value"].number()})
{
    setName("gonghuizhanBattle");
    initTeam(SOILDER_TEAM::RED_TEAM, fight["redData"], fight["hpdata"][0]);
    initTeam(SOILDER_TEAM::BLUE_TEAM, fight["blueData"], fight["hpdata"][1]);
    prepareTeams();
    redNum = redTeamList.size();
    blueNum = blueTeamList.size();
    redAura();
    begin();
    setAutoFight(*this, 3); // the player's team fights automatically, like the other team
    recordHealth();
    showControls();
}

// Shows only the pause button: viewers of a replay cannot control the fight, but they can leave.
void spvpBattle::showControls()
{
    const auto leaveOnly = [](Node& controls, std::string_view name) -> Node& {
        for (const Ref<Node>& control : controls.children())
            control->setVisible(control->name() == name);
        return childNode(controls, name);
    };
    Node& buttons = leaveOnly(getChildByName("mainUI"), "opraType");
    auto& pause = dynamic_cast<Widget&>(leaveOnly(buttons, "pause"));
    pause.setX(childNode(buttons, "auto1").x());
    pause.onTap([this] {
        BUTTON_SOUND();
        showPauseDialog();
    });
}

// `healthShares` has the share of health (0 to 1) that each fighter had left after the last fight. Heroes that are
// missing in it have died and do not join. In a team's first fight, `healthShares` is not a record, and all fighters
// join with full health.
void spvpBattle::initTeam(int team, const Value& player, const Value& healthShares)
{
    const auto join = [&](const Value& record, const std::string& key) {
        const Value share = healthShares[key];
        if (getTeamList(team).size() >= maxMembers
            || (healthShares.isRecord() && share.missing() && key != mainRoleKey))
            return;
        const Value id = record.has("RoleType") ? record["RoleType"] : record["id"];
        const auto role = createFighter(team, id.id(), record);
        if (!role)
            return;
        role->setHPPercent(share.missing() ? record["hppercent"].number(100) : share.number() * 100);
        getTeamList(team).push_back(role);
        if (team != SOILDER_TEAM::RED_TEAM || mainRole)
            return;
        mainRole = role;
        pMap->setTarget(role.get());
    };
    join(player, mainRoleKey);
    for (const Value& hero : player["unionembattle"].items())
        join(heroOf(player, hero), hero["uid"].toText());
}

// --- remaining health of both teams ---

spvpBattle::Ratios spvpBattle::getCurHpPercent() const
{
    const auto ratio = [](const RoleList& team, std::size_t startCount) {
        double sum = 0;
        for (const auto& role : team)
            sum += role->getHPPercent();
        return startCount > 0 ? sum / static_cast<double>(startCount) : 0;
    };
    return {ratio(redTeamList, redNum), ratio(blueTeamList, blueNum)};
}

void spvpBattle::recordHealth()
{
    const auto [red, blue] = getCurHpPercent();
    hpInfo[0].push(red * 100);
    hpInfo[1].push(blue * 100);
}

Value spvpBattle::recordMemberHPPercent() const
{
    const Value sides = Value::list();
    for (const RoleList* team : {&redTeamList, &blueTeamList}) {
        const Value shares = Value::record();
        for (const auto& role : *team)
            shares.set(keyOf(*role), role->getHPPercent());
        sides.push(shares);
    }
    return sides;
}

void spvpBattle::update(double dt)
{
    constexpr double recordInterval = 5;
    if (BATTLE_CALC_MODE && !std::exchange(battleCalc, BATTLE_CALC_MODE))
        return calculate();
    duelBattle::update(dt);
    fightTime += dt;
    if ((hpRecordTime += dt) <= recordInterval)
        return;
    hpRecordTime -= recordInterval;
    recordHealth();
}

void spvpBattle::handleDecided()
{
    if (battleCalc || !deathAnimationsEnded())
        return;
    constexpr double closingDelay = 2;
    time = closingDelay;
    battleResult = state == GAME_STATE::WIN ? BATTLE_RESULT::VICTORY : BATTLE_RESULT::FAILURE;
    ended = std::exchange(state, GAME_STATE::OVER);
}

void spvpBattle::step(double dt)
{
    if (state == GAME_STATE::OVER)
        return time <= 0 ? sceneFun.popScene() : void();
    duelBattle::step(dt);
}

// --- computing the result without showing the fight ---

Value spvpBattle::result() const
{
    const auto [red, blue] = getCurHpPercent();
    const int end = state == GAME_STATE::OVER ? ended : state;
    double damage[2] = {};
    for (const auto& [key, entry] : statistics)
        damage[entry.team == SOILDER_TEAM::RED_TEAM ? 1 : 0] += entry.damage;
    const int winIndex = end == GAME_STATE::WIN ? 1 : end == GAME_STATE::LOSE ? -1 : 0;
    const double fallenBlue = static_cast<double>(blueNum) - static_cast<double>(blueTeamList.size());
    const double fallenRed = static_cast<double>(redNum) - static_cast<double>(redTeamList.size());
    return Value::record({{"battleTime", fightTime}, {"hpInfo", hpInfo}, {"hpdata", recordMemberHPPercent()},
        {"liushuihao", outInfo["liushuihao"]}, {"winIndex", winIndex}, {"hppercent", Value::list({red, blue})},
        {"killNum", Value::list({fallenBlue, fallenRed})}, {"damage", Value::list({damage[0], damage[1]})}});
}

void spvpBattle::calculate()
{
    while (state != GAME_STATE::WIN && state != GAME_STATE::LOSE && state != GAME_STATE::TIME_OUT)
        director().updateSceneOnce();
    gTime.registerEvent("result_back", "calcWaitScene", {}, result());
    sceneFun.popScene();
}

} // namespace gonghuizhan
