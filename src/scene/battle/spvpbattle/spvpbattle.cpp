/*
 * Runs an arena fight from building both teams in the constructor to leaving the scene. onEnter()
 * pauses the fight until handleFightStart() resumes it. Once the winner is known, handleDecided()
 * stores the result and sets the state to OVER, which makes the next step() pop the scene.
 */
#include "scene/battle/spvpbattle/spvpbattle.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/scenefun.h"

const screens::Registered<spvpBattle> registered(battleMode::arena);

spvpBattle::spvpBattle(const Value& setUp)
    : duelBattle(setUp, BATTLE_TYPE::JINGJICHANG, {.aura = 901, .escalation = 902, .seconds = 120})
{
    setName("spvpBattle");
    addPlayerTeam(outInfo["redList"]);
    initBlueTeam();
    prepareTeams();
    addControls();
    begin();
}

void spvpBattle::initBlueTeam()
{
    const Value opponent = outInfo["blueData"], heroes = opponent["PVPEmabattleData"];
    const auto join = [this](const Value& record) {
        if (blueTeamList.size() < maxMembers)
            if (const auto role = createFighter(SOILDER_TEAM::BLUE_TEAM, record["RoleType"].id(), record))
                blueTeamList.push_back(role);
    };
    // The opponent joins before the heroes, so the limit of `maxMembers` can only leave out
    // heroes.
    join(opponent);
    for (const Value& hero : heroes.items())
        join(heroOf(opponent, hero));
}

void spvpBattle::onEnter()
{
    duelBattle::onEnter();
    pauseUI();
}

void spvpBattle::handleFightStart()
{
    mainUI->showUI();
    resumeUI();
}

void spvpBattle::handleDecided()
{
    if (!deathAnimationsEnded())
        return;
    // Both results are derived from `state`, so it may change to OVER only after them.
    gPvpResult = state == GAME_STATE::WIN ? 0 : 1;
    battleResult = state == GAME_STATE::WIN ? BATTLE_RESULT::VICTORY : BATTLE_RESULT::FAILURE;
    state = GAME_STATE::OVER;
}

void spvpBattle::step(double dt)
{
    if (state == GAME_STATE::OVER)
        return sceneFun.popScene();
    duelBattle::step(dt);
}
