/*
 * Runs one fight of the player's team against a single boss whose remaining health comes from the
 * server. The constructor creates both teams and leaves the UI paused. After that, step moves the
 * state from WAIT through the opening skills to FIGHT, and after a win or a loss it waits a little
 * before it calls end. report sends the boss's remaining health and the damage done, and the
 * server's answer arrives in receive, where ended turns it into the result screen or a message.
 * The server can also break into a running fight, so the handlers check the state and stop the
 * fight if needed.
 */
#include "scene/battle/worldbossbattle/worldbossbattle.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/scenefun.h"
#include "tools/soundfunc.h"

namespace {

constexpr int playersFormation = 1;
// Buff that adds 1% to the damage. It is added once for each percent that the player has bought.
constexpr std::int64_t onePercentMoreDamage = 10109;
constexpr double beforeOpening = 2, beforeReport = 2.5; // in seconds

// Returns the additional damage that the player has bought against this boss today, in percent.
std::int64_t boughtDamagePercent(const Value& boss)
{
    return gROLEDATA["DataBuff"]["WorldBoss"]["data"][boss.toText()]["BuyShangHaiRate"].integer();
}

} // namespace

const screens::Registered<worldBossBattle> registered(battleMode::worldBoss);

worldBossBattle::worldBossBattle(const Value& setUp)
    : modeBattle(setUp, cfg("mission", setUp["missionId"]), cfg("mission", setUp["missionId"])["mapId"].id(),
          BATTLE_TYPE::WORLD_BOSS)
{
    setName("worldBossBattle");
    // There are no further waves: initBlueTeam reads the first entry of `wavelist` and nothing in
    // step creates another enemy.
    wave = 1;
    initRedTeam();
    addControls();
    initBlueTeam();
    forbbidFaster = true;
    mainUI->forbidfasterButton();
    redAura();
    blueAura();
    constexpr double halfRage = 50;
    for (const auto& role : redTeamList) {
        role->setAnger(halfRage);
        // With 3 percent bought, each fighter gets the buff three times. The auras have been
        // applied before this.
        for (auto percent = boughtDamagePercent(outInfo["idx"]); percent > 0; --percent)
            role->addBuff(onePercentMoreDamage, -1, 0, role.get());
    }
    if (battle::pictures)
        gSound.playBgMusic(hmission["bgmusic"].view());
    // The UI stays paused during the opening skills, until begin resumes it.
    pauseUI();
    fixCamera();
}

void worldBossBattle::initRedTeam()
{
    addPlayerTeam(outInfo["embattle"]);
    // The hired hero takes a free place after the player's own fighters, so a full team fights
    // without him. He must join before placeTeam and prepareStatistics, which work on the finished
    // list.
    if (outInfo["takeyb"].boolean() && redTeamList.size() < maxMembers) {
        const std::int64_t heroId = outInfo["ybId"].id(), attributeId = outInfo["ybAttiId"].id();
        if (const auto hired = createFighter(SOILDER_TEAM::RED_TEAM, heroId, {}, attributeId, true))
            redTeamList.push_back(hired);
    }
    placeTeam(redTeamList, playersFormation, 0);
    prepareStatistics(SOILDER_TEAM::RED_TEAM);
}

void worldBossBattle::initBlueTeam()
{
    boss = createFighter(SOILDER_TEAM::BLUE_TEAM, outInfo["bossId"].id(), {}, outInfo["bossAttiId"].id(), true);
    if (!boss)
        return;
    boss->index = ++enemyIndex;
    boss->dropList = outInfo["dropList"][0]["dropList"];
    blueTeamList.push_back(boss);
    placeTeam(blueTeamList, playersFormation, canvasSize.width, -1);
    // The boss starts with the health that the server sent, not with full health. report subtracts
    // from the same number to get the damage.
    setSharedHealth(*boss, outInfo["bossAttiId"].id(), outInfo["hp"].number());
    const Value row = cfg("enemyWave", wavelist[0]["id"]);
    showBoss(*boss, row);
    setClock(row["timeLimit"].number());
    prepareStatistics(SOILDER_TEAM::BLUE_TEAM);
}

void worldBossBattle::step(double dt)
{
    switch (state) {
    case GAME_STATE::WAIT:
        // `time` is not changed here while it runs down; this state just waits for it. Then the
        // opening skills start, and the next state waits `beforeOpening` seconds in the same way.
        if (time > 0)
            return;
        forEachRole([](roleBase& role) { role.setState(SOILDER_STATE::STATE_QISHOU); });
        time = beforeOpening;
        state = GAME_STATE::STATE_WAIT_CASTBUFF;
        return;
    case GAME_STATE::STATE_WAIT_CASTBUFF: return time > 0 ? void() : begin();
    case GAME_STATE::FIGHT: return bossCrazyMornitor(dt);
    // This case runs in each step until the wait below is over, so the camera window is worked out
    // anew each time. It then shares the wait with LOSE, where the state still tells the two
    // results apart.
    case GAME_STATE::WIN: {
        const BattleMap::Window window = getWinCameraPos();
        pMap->setModel(MAP_ENUM::WIN, Vec2{window.left, window.right});
        [[fallthrough]];
    }
    case GAME_STATE::LOSE:
        if (hasWaited(beforeReport, dt))
            end(state == GAME_STATE::WIN);
        return;
    default: return;
    }
}

void worldBossBattle::begin()
{
    activeTeam(SOILDER_TEAM::RED_TEAM);
    activeTeam(SOILDER_TEAM::BLUE_TEAM);
    state = GAME_STATE::FIGHT;
    mainUI->showUI();
    resumeUI();
}

void worldBossBattle::report(bool won)
{
    // If the boss had 1000 health at the start and has 400 now, the report says 400 left and 600
    // damage. After a win, nothing is left and the whole starting health counts as damage.
    const double before = outInfo["hp"].number(), left = won || !boss ? 0 : boss->hp;
    gNet.SendPack(Value::record({{"cmd", CLI_WORLDBOSS_END}, {"id", outInfo["idx"]},
        {"BuyShangHaiRate", boughtDamagePercent(outInfo["idx"])}, {"Hp", left}, {"ShangHai", before - left},
        {"Flag", outInfo["flag"]}, {"forceValue", gPLAYER.getPveZhandouli()}, {"uidList", sPVEEmbattle.clone()}}));
}

void worldBossBattle::receive(const Value& packet)
{
    switch (packet["cmd"].integer()) {
    case CLI_WORLDBOSS_END: return ended(packet);
    case CLI_WORLDBOSS_DIE: return handleBossDefeated();
    default: return AnalyPack(packet);
    }
}

// Called when another player has defeated the boss. The damage that has been done so far counts.
void worldBossBattle::handleBossDefeated()
{
    // The fight is already over, so the news of the boss's death must not end it a second time.
    if (state == GAME_STATE::OVER)
        return;
    stop();
    sceneFun.toast("世界BOSS倒下了，本场伤害计入排名！");
    // Must be set before the server's answer arrives, because ended uses it to delay the result
    // screen.
    isBossDead = true;
    end(false);
}

// Handles the server's message that ends the fight. All players also get it when the boss's time has expired, so it can
// arrive in the middle of a fight.
void worldBossBattle::ended(const Value& packet)
{
    // The first of these messages decides the outcome. Later ones are ignored, so the result is
    // not shown twice.
    if (std::exchange(isBossEnd, true))
        return;
    if (state != GAME_STATE::OVER)
        stop();
    constexpr double readSeconds = 2.3; // time to read the message about the boss's death before the result covers it
    switch (resultOf(packet)) {
    // Without the boss's death there is no message to read, so the delay is 0.
    case 0: after(isBossDead ? readSeconds : 0, [this] { showResult("worldBossOver"); }); return;
    case 7: return showMessageAndLeave("数据异常,点击退出战斗。");
    case 8: return showMessageAndLeave("BOSS已经被别人击杀了...,点击退出战斗。");
    default: return showMessageAndLeave("结算失败,点击退出战斗。");
    }
}
