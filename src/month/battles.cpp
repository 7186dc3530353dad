#include "month/battles.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/gameconfigdata.h"
#include "scene/base/basescene.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"

namespace {

// Returns the items that a task has put on the map, as if the player had collected all of them.
Value chestItems(const Value& request)
{
    const Value items = Value::list();
    const bool isMainTask = request["taskType"].integer() == gCon.TaskClueType_Trunk;
    const Value task = cfg(isMainTask ? "zhuxiantask" : "zhixiantask", request["taskId"]);
    for (const auto& [id, count] : task["caiJiItems"].fields())
        items.push(Value::record({{"id", id}, {"count", count}}));
    return items;
}

// Lets the client handle the server's last packets before a battle begins.
void letClientCatchUp(SimulatedPlayer& player)
{
    player.copyRoleToClient();
    for (int steps = 30; steps > 0; --steps)
        director().step();
}

// Returns the part of the party's health that is left. `fullHealth` must be the same variable in the whole battle: it
// keeps the full health of all members, because those who have fallen are no longer in the list.
double remainingHealth(const BattleBase& battle, double& fullHealth)
{
    double left = 0, full = 0;
    for (const Ref<roleBase>& role : battle.redTeamList)
        if (!role->isSummon()) {
            left += role->hp;
            full += role->fullhp;
        }
    fullHealth = std::max(fullHealth, full);
    return fullHealth > 0 ? left / fullHealth : 0;
}

// Sets the grade, stars, skills and equipment of a hero or the main role back to those of an older record. The level
// stays.
void restoreGrowth(const Value& role, const Value& before)
{
    if (before.isRecord())
        for (const char* field : {"QualityLv", "Stage", "Star", "StarStage", "Rarity", "StudiedSkill", "StudiedTalent",
                 "glyphsGroup", "FuMo", "UpStageEquip"})
            role.set(field, before[field]);
}

} // namespace

Battles::Battles(SimulatedPlayer& player, const HeroGrowth& growth, const std::string& triesPath)
    : player_(player), growth_(growth), triesFile_(triesPath)
{
    gFun.plotEvent = this;
    gFun.simNet = this;
    director().replace(make<baseScene>()); // battles are opened in front of this scene
    director().step();
}

void Battles::startDay(int number)
{
    winsWithoutFighting_ = number <= player_.options.won;
    defeats_.clear(); // battles that were lost may be tried again on a new day
}

// Sends a request of the client to the server, and returns the replies.
std::vector<Value> Battles::getSimData(const Value& request)
{
    // Commands that end a battle.
    constexpr Command endCommands[] = {
        CLI_MISSION_END, CLI_LMSD_END, CLI_QIYU_ZHANDOU, CLI_WORLDBOSS_END, CLI_GONGHUI_MISSION_END};
    if (usesOldGrowth_)
        return {};
    if (request.has("collectItems"))
        request.set("collectItems", chestItems_); // reports that the player has opened all chests on the map
    const Value reply = player_.sendWithoutDelay(request);
    if (std::ranges::find(endCommands, request["cmd"].integer()) != std::end(endCommands))
        endReply_ = reply.clone();
    return {reply};
}

// --- battles in stages ---

bool Battles::fight(std::int64_t stage, SimulatedPlayer::Fields purpose)
{
    const Value heroes = player_.lineUp();
    sPVEEmbattle = heroes.clone();
    const double force = gPLAYER.getPveZhandouli();
    DayResults& today = player_.today;
    if (player_.isSessionOver())
        return false;
    if (const auto& [lastForce, times] = defeats_[stage]; times > 1 && force < lastForce * 1.03)
        return today.stuckAt = base::format("stage %d needs more power than %d", stage, std::floor(force)), false;
    const Value request = Value::record(purpose);
    request.set("cmd", CLI_MISSION_START);
    request.set("missionId", stage);
    request.set("mercenaryList", heroes);
    const Value start = player_.sendWithoutDelay(request);
    if (!isSuccess(start))
        return false;
    chestItems_ = chestItems(request);
    if (winsWithoutFighting_) {
        constexpr double usualSeconds = 50;
        player_.clock.advance(usualSeconds);
        ++today.won;
        return isSuccess(player_.send(CLI_MISSION_END,
            {{"hash", start["hash"]}, {"win", 1}, {"collectItems", chestItems_}}));
    }
    const Value setUp = Value::record({{"hash", start["hash"]}, {"zdInfo", start["zdInfo"]}, {"missionId", stage},
        {"carry", Value::list()}, {"mercenaryList", heroes}, {"dropList", start["dropList"].clone()}});
    for (const auto& [field, name] : {std::pair("taskType", "taskType"), std::pair("taskId", "taskId"),
             std::pair("shiLian", "shiLianId"), std::pair("huanJing", "huanjingId")})
        if (request.has(field))
            setUp.set(name, request[field]);
    letClientCatchUp(player_);
    const Outcome outcome = playStage(stage, setUp.has("huanjingId") ? battleMode::dreamland : battleMode::stage,
        setUp);
    const bool won = outcome.won && isSuccess(endReply_);
    if (constexpr double reserve = 1000; won)
        player_.buy("last chests", CLI_MISSION_BAOXIANG,
            {{"id", endReply_["baoXiang"][endReply_["Star"].integer()]["id"]}}, reserve);
    ++(won ? today.won : today.lost);
    today.seconds += outcome.seconds;
    today.health += won ? outcome.health : 0;
    defeats_[stage] = {force, won ? 0 : defeats_[stage].second + 1};
    if (player_.options.fights)
        std::printf("    %lld %s, level %lld, force %.0f, %zu heroes, %.0f s, %.0f %% health\n",
            static_cast<long long>(stage), won ? "won" : "LOST", static_cast<long long>(player_.level()), force,
            heroes.size(), outcome.seconds, outcome.health * 100);
    return won;
}

// --- battles in other modes ---

Value Battles::setUpFor(const Value& stage)
{
    sPVEEmbattle = player_.lineUp();
    return Value::record({{"missionId", stage}, {"carry", Value::list()}, {"mercenaryList", sPVEEmbattle.clone()},
        {"dropList", Value::list()}});
}

bool Battles::fightInMode(const char* place, const char* mode, const Value& setUp)
{
    letClientCatchUp(player_);
    const Outcome outcome = mode == std::string_view(battleMode::stage)
        ? playStage(setUp["missionId"].id(), mode, setUp)
        : playBattle(mode, setUp);
    DayResults& today = player_.today;
    today.seconds += outcome.seconds;
    ++(outcome.won ? today.won : today.lost);
    today.health += outcome.health;
    if (player_.options.fights)
        std::printf("    %s %lld: %s, level %lld, %.0f s, %.0f %% health\n", place,
            static_cast<long long>(setUp["missionId"].id()), outcome.won ? "won" : "LOST",
            static_cast<long long>(player_.level()), outcome.seconds, outcome.health * 100);
    return outcome.won;
}

bool Battles::fightInArena(const Value& heroes, const Value& opponent)
{
    constexpr int none = 2, won = 0; // values of gPvpResult
    const Ref<Scene> scene = screens::scene(battleMode::arena,
        Value::record({{"missionId", 4}, {"redList", heroes}, {"blueData", opponent},
            {"type", BATTLE_TYPE::JINGJICHANG}}));
    setAutoFight(dynamic_cast<modeBattle&>(*scene), 3);
    gPvpResult = none;
    sceneFun.pushScene(scene);
    playWhile([] { return gPvpResult == none; });
    director().step(); // the battle closes its scene itself
    director().step();
    return std::exchange(gPvpResult, none) == won;
}

// --- playing ---

// Lets the battle continue as long as `isRunning` returns true. Gives up after 15 minutes. Returns the battle's length
// in seconds.
double Battles::playWhile(const std::function<bool()>& isRunning)
{
    constexpr double maxSeconds = 900;
    const double began = clock::wall();
    while (isRunning() && clock::wall() - began < maxSeconds) {
        player_.clock.advance(stepTime);
        director().step();
    }
    return clock::wall() - began;
}

Battles::Outcome Battles::playBattle(const char* mode, const Value& setUp)
{
    const Ref<Scene> scene = screens::scene(mode, setUp);
    modeBattle& battle = dynamic_cast<modeBattle&>(*scene);
    setAutoFight(battle, usesOldGrowth_ && !player_.options.taps ? 1 : 3);
    sceneFun.pushScene(scene);
    double health = 0, fullHealth = 0;
    endReply_ = {};
    const double seconds = playWhile([&] {
        if (battle.battleResult == 0)
            health = remainingHealth(battle, fullHealth);
        return endReply_.missing() && !(usesOldGrowth_ && battle.battleResult != 0);
    });
    const Outcome outcome{battle.battleResult == BATTLE_RESULT::VICTORY, seconds, health};
    sceneFun.popScene();
    director().step();
    return outcome;
}

// Plays a battle. Only the first battle in each stage is counted in `tries`, because it shows how hard the stage is.
Battles::Outcome Battles::playStage(std::int64_t stage, const char* mode, const Value& setUp)
{
    if (!foughtStages_.insert(stage).second)
        return playBattle(mode, setUp);
    if (player_.options.behind > 0)
        tryWithOldGrowth(stage, mode, setUp);
    const Outcome outcome = playBattle(mode, setUp);
    tries.count(stage, true, outcome.won);
    return outcome;
}

// Plays the battle with a weaker team: the heroes have the grades, stars, skills and equipment that they had `behind`
// levels ago. Only the client plays it, and sends nothing to the server.
void Battles::tryWithOldGrowth(std::int64_t stage, const char* mode, const Value& setUp)
{
    const MonthOptions& options = player_.options;
    const Value record = player_.onServer.record.clone();
    const Value before = growth_.recordAtLevel(player_.level() - options.behind);
    restoreGrowth(record["RoleData"], before);
    for (const Value& hero : record["RoleData"]["MercenaryData"].items())
        restoreGrowth(hero, before["MercenaryData"][hero["uid"]]);
    if (options.keeps)
        triesFile_ << FirstTryCounts::write({stage, mode, setUp, player_.onServer.record, record});
    player_.replaceClientCopy(record);
    usesOldGrowth_ = true;
    const Outcome outcome = playBattle(mode, setUp.clone());
    usesOldGrowth_ = false;
    player_.copyRoleToClient();
    player_.excludeSeconds(outcome.seconds);
    tries.count(stage, false, outcome.won);
    ++player_.today.fightsWhenBehind;
    if (options.fights)
        std::printf("    %lld behind: %s, %.0f s, %.0f %% health\n", static_cast<long long>(stage),
            outcome.won ? "won" : "LOST", outcome.seconds, outcome.health * 100);
    if (!outcome.won)
        player_.today.lostWhenBehind += base::format(" %d", stage);
}
