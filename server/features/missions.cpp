#include "server/commands.h"
#include "server/features/stages.h"
#include "server/features/tasks.h"
#include "server/fights.h"

#include "base/json.h"
#include "rules/commands.h"
#include "rules/killtasks.h"

#include <algorithm>
#include <cmath>

// Fights on stages: the campaign, trials, the dreamland, and fights for tasks.

namespace server {

dungeon::PlayerProgress dungeonProgress(Player& player)
{
    const Value role = player.role();
    return {.table = [&player](std::string_view name) { return player.tables(name); },
        .chapters = role.ensureRecord("ChapterData"),
        .maps = role.ensureRecord("MissionMapData"),
        .missions = role.ensureRecord("MissionData"),
        .runsLeft = player.buff().ensureRecord("ShuaBen"),
        .level = player.level(),
        .roleType = role["RoleType"].integer()};
}

namespace {

constexpr int victory = 1, maxChests = 4;
enum TaskType : int { Main = 1, Side = 2, Daily = 3000 };

Value itemRecord(const Value& id, double count) { return Value::record({{"id", id}, {"count", count}}); }

// --- kinds of fights: their conditions, and what a victory changes ---

// Returns the main or side task for which a fight takes place, or a missing value.
Value taskOf(Player& player, const Value& fight);

// Returns whether the player can't fight on a stage any more. Ordinary stages can be won only once. After that, the
// player can fight there again only for a task that is not done yet.
bool isClosed(Player& player, const Value& fight, dungeon::Id stage)
{
    const Value task = taskOf(player, fight);
    return dungeon::isOnlyOneTime(stage) && dungeon::isMissionComplete(stage)
        && (!task.isRecord() || isDone(player, fight["taskType"].integer() == Main, task));
}

// A victory on a stage costs a dungeon run. Players have a limited number of runs, which regenerate. Some stages can
// also be won only a limited number of times a day. Refuses if the player has no runs or victories left. This is
// checked when a fight begins, and again after a victory. The run is only charged then, and the player may have used up
// all runs during the fight.
void requireRuns(Player& player, dungeon::Id stage)
{
    const Value progress = player.role()["MissionData"][stage], row = player.row("mission", stage);
    const Value runs = player.buff()["ShuaBen"];
    player.regenerate();
    const bool isLimited = !dungeon::isOnlyOneTime(stage);
    if (!progress.isRecord() || runs["ShuaXinCount"].number() < 1
        || (isLimited && progress["count"].number() >= row["performNumMax"].number())
        || (dungeon::getTypeByMissionId(stage) == 3 && runs["JingYingCount"].number() < 1))
        refuse();
}

void beginStage(Player& player, const Value& fight)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    dungeon::tryOpenDungeons();
    const auto stage = dungeon::progressIdOf(fight["missionId"].id());
    requireRuns(player, stage);
    if (isClosed(player, fight, stage))
        refuse();
}

void winStage(Player& player, const Value& fight, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    requireRuns(player, dungeon::progressIdOf(fight["missionId"].id()));
    dungeon::setPveDungeonBattleReturn(fight["missionId"].id(), static_cast<int>(reply["Star"].integer()));
}

Value taskOf(Player& player, const Value& fight)
{
    const auto type = fight["trial"].id() != 0 || fight["dream"].id() != 0 ? 0 : fight["taskType"].integer();
    return type == Main || type == Side ? player.tables(type == Main ? "zhuxiantask" : "zhixiantask", fight["taskId"])
                                        : Value();
}

// Adds the items that enemies only drop while the player has a certain task.
void addTaskDrops(Player& player, const Value& task, const Value& enemies)
{
    constexpr int dropTask = 1;
    if (task["type"].integer() != dropTask)
        return;
    for (const Value& enemy : enemies.items())
        for (const Value& item : player.drop(task["killMonster"][enemy["monsterId"].toText()]["diaoLuoId"]).items()) {
            item.set("task", 1);
            enemy["dropList"].push(item);
        }
}

// Refuses unless the player can begin a fight for a task. The stage of such a fight can be outside the campaign. In
// that case, the task's column `shiJianDiTu` has the stage's id.
void beginTask(Player& player, const Value& fight)
{
    const bool isMainTask = fight["taskType"].integer() == Main;
    const Value task = player.row(isMainTask ? "zhuxiantask" : "zhixiantask", fight["taskId"]);
    const auto stage = fight["missionId"].id();
    const bool isOutsideCampaign = task["shiJianDiTu"].id() == stage;
    if (!isOpenTask(player, isMainTask, task)
        || (!isOutsideCampaign && task["xiaoGuan"].id() != dungeon::progressIdOf(stage)))
        refuse();
    if (!isOutsideCampaign)
        beginStage(player, fight);
}
void winTask(Player& player, const Value& fight, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    if (player.role()["MissionData"][dungeon::progressIdOf(fight["missionId"].id())].isRecord())
        winStage(player, fight, reply);
}

void beginDailyTask(Player& player, const Value& fight)
{
    const Value task = player.buff()["NewDaliyTask"];
    if (task["id"].id() != fight["taskId"].id() || task["State"].integer() != 0
        || player.row("newDaliyTask", fight["taskId"])["missionId"].id() != fight["missionId"].id())
        refuse();
}
void winDailyTask(Player& player, const Value&, const Value&) { player.buff().ensureRecord("NewDaliyTask").set("State", 1); }

struct FightKind {
    bool (*matches)(const Value& request);
    void (*begin)(Player&, const Value& fight);
    void (*win)(Player&, const Value& fight, const Value& reply);
};
constexpr FightKind fightKinds[] = {
    {[](const Value& request) { return request["huanJing"].id() != 0; }, beginDream, winDream},
    {[](const Value& request) { return request["shiLian"].id() != 0; }, beginTrial, winTrial},
    {[](const Value& request) { return request["taskType"].integer() == Daily; }, beginDailyTask, winDailyTask},
    {[](const Value& request) { return request["taskType"].integer() != 0; }, beginTask, winTask},
    {[](const Value&) { return true; }, beginStage, winStage},
};

} // namespace

// --- drops and chests ---

Value drawStageDrops(Player& player, const Value& mission)
{
    // For each overkill (a last hit with far more damage than needed), the player gets this share of the stage's gold.
    constexpr double overkillShare = 0.05;
    const Value enemies = Value::list();
    for (int wave = 1; wave <= 3; ++wave) {
        const Value row = player.tables("enemyWave", mission[base::format("wave%d", wave)]);
        for (int slot = 1; slot <= 5; ++slot)
            if (const Value enemy = row[base::format("enemy%d", slot)]; enemy.id() != 0)
                enemies.push(Value::record({{"wave", wave}, {"monsterId", enemy},
                    {"dropList", player.drop(row[base::format("enemyDrop%d", slot)])},
                    {"overKill", std::floor(mission["battlegold"].number() * overkillShare)}}));
    }
    return enemies;
}

// Returns four chests. Each contains one of the stage's four rewards, and no reward is in more than two chests, so that
// the player can choose between different rewards. Better rewards are more likely with more stars.
Value drawVictoryChests(Player& player, const Value& mission, std::int64_t stars)
{
    const Value row = player.row("Chest", mission["chestId"]), chests = Value::list();
    std::vector<Value> rewards;
    for (int reward = 1; reward <= 4; ++reward)
        rewards.push_back(Value::record({{"id", row[base::format("prop%dID", reward)]},
            {"count", row[base::format("prop%dnum", reward)]},
            {"weight", row[base::format("prop%dstar%d", reward, stars)]}}));
    while (chests.size() < maxChests) {
        const Value reward = drawRow(player.random, rewards, "weight");
        for (const Value& chest : chests.items())
            if (chest["id"] == reward["id"])
                reward.set("weight", 0);
        chests.push(itemRecord(reward["id"], reward["count"].number()));
    }
    return chests;
}

namespace {

void beginMission(Player& player, const Value& request, const Value& reply)
{
    const Value mission = player.row("mission", request["missionId"]);
    checkLineUp(player, request["mercenaryList"]);
    // Saves the line-up, because other players can see it, and the player's other devices load it.
    player.record.set("PVEEmabattleData", request["mercenaryList"].clone());
    const Value fight = Value::record({{"missionId", mission["id"]}, {"heroes", request["mercenaryList"]},
        {"trial", request["shiLian"]}, {"dream", request["huanJing"]}, {"began", player.clock.now()},
        {"taskId", request["taskId"]}, {"taskType", request["taskType"]}});
    const auto kind = std::ranges::find_if(fightKinds,
        [&request](const FightKind& candidate) { return candidate.matches(request); });
    kind->begin(player, fight);
    fight.set("way", kind - std::begin(fightKinds));
    fight.set("plan", drawStageDrops(player, mission));
    addTaskDrops(player, taskOf(player, fight), fight["plan"]);
    reply.set("missionId", mission["id"]);
    reply.set("hash", beginFight(player, "mission", fight));
    reply.set("zdInfo", base::writeJson(Value::record({{"missionId", mission["id"]}, {"time", player.clock.now()}})));
    reply.set("dropList", fight["plan"]);
    reply.set("nanDu", fight["difficulty"].integer(1));
}

// --- the end of a fight ---

void giveExperience(Player& player, const Value& fight, const Value& mission, const Value& reply)
{
    const double exp = mission["mainroleExp"].number();
    player.addExp(exp, false); // `false`, because the client adds the experience by itself on the victory screen
    reply.set("roleExp", exp);
    const Value heroes = Value::record();
    for (const Value& uid : fight["heroes"].items()) {
        const Value hero = player.hero(uid);
        const double oldExp = hero["Exp"].number();
        player.withoutPushes([&] { player.addHeroExp(uid.view(), mission["heroExp"].number()); });
        heroes.set(uid, hero["Exp"].number() - oldExp);
    }
    reply.set("heroExp", heroes);
}

// Returns the extra gold for overkills (last hits with far more damage than needed). `overkills` lists the enemies that
// were killed by such a hit, by their position in `enemies`, counted from 1.
double goldForOverkills(const Value& enemies, const Value& overkills)
{
    double gold = 0;
    for (std::size_t at = 0; at < enemies.size(); ++at)
        if (overkills.indexOf(at + 1) >= 0)
            gold += enemies[at]["overKill"].number();
    return gold;
}

// Gives the items that the player has collected for a task during the fight, but not more than there were on the stage.
void giveCollected(Player& player, const Value& task, const Value& collected)
{
    for (const auto& [id, available] : task["caiJiItems"].fields()) {
        double count = 0;
        for (const Value& item : collected.items())
            if (item["id"].id() == id.id())
                count += std::max(0.0, std::floor(item["count"].number()));
        player.give(id, std::min(count, available.number()));
    }
}

// Reports special deeds of a fight, such as a victory in which nobody has fallen.
void reportFeats(Player& player, const Value& fight, const Value& mission, std::int64_t stars)
{
    constexpr double longFightSeconds = 300;
    if (player.clock.now() - fight["began"].number() >= longFightSeconds)
        player.reportDeed(Deed::LongFight);
    if (stars == maxStars)
        player.reportDeed(Deed::CleanVictory);
    if (stars > 0 && mission["boss"].id() != 0 && fight["heroes"].size() <= 1)
        player.reportDeed(Deed::SmallParty);
}

// After a victory, gives the contents of the first chests, one for each star of the victory. The player can buy the
// other chests with openChest().
void offerChests(Player& player, const Value& chests, const Value& stars)
{
    if (chests.empty())
        return;
    for (int at = 0; at < stars.integer(); ++at)
        player.give(chests[at]["id"], chests[at]["count"].number());
    beginFight(player, "chests", Value::record({{"left", chests.clone()}, {"free", stars}, {"opened", stars}}));
}

void endMission(Player& player, const Value& request, const Value& reply)
{
    const Value fight = endFight(player, "mission", request["hash"]);
    const Value mission = player.row("mission", fight["missionId"]), enemies = fight["plan"];
    const bool hasWon = request["win"].integer() == victory;
    const Value task = taskOf(player, fight);
    if (hasWon) {
        const auto fallenHeroes = std::clamp<std::int64_t>(request["deathCount"].integer(), 0, maxStars - 1);
        reply.set("Star", maxStars - fallenHeroes);
        reply.set("dropPropList", Value::list());
        for (const auto& [id, count] :
            {std::pair{Gold, mission["battlegold"].number()}, {Essence, mission["essence"].number()}})
            if (count > 0)
                reply["dropPropList"].push(itemRecord(id, count));
        reply.set("baoXiang", drawVictoryChests(player, mission, reply["Star"].integer()));
        giveExperience(player, fight, mission, reply);
        fightKinds[fight["way"].integer()].win(player, fight, reply);
        for (const Value& enemy : enemies.items())
            player.give(enemy["dropList"]);
        player.give(reply["dropPropList"]);
        player.give(Gold, goldForOverkills(enemies, request["overKillList"]));
        offerChests(player, reply["baoXiang"], reply["Star"]);
        giveCollected(player, task, request["collectItems"]);
    }
    if (hasWon)
        player.reportDeed(fight["dream"].id() != 0 ? Deed::EnterDreamland : Deed::ClearStage, 1, fight["missionId"]);
    reportFeats(player, fight, mission, hasWon ? reply["Star"].integer() : 0);
    for (std::size_t at = 0; at < enemies.size(); ++at)
        if (hasWon || request["killEnemyList"].indexOf(at + 1) >= 0)
            player.reportDeed(Deed::KillMonster, 1, enemies[at]["monsterId"]);
    if (task.isRecord()) {
        const bool isStageFinished = player.role()["MissionData"][fight["missionId"].id()]["getStarNum"].integer() > 0;
        countKills(player.role(), static_cast<int>(fight["taskType"].integer()), task, enemies,
            hasWon ? Value() : request["killEnemyList"], isStageFinished);
    }
}

// Opens another chest of the last victory, for diamonds.
void openChest(Player& player, const Value& request, const Value& reply)
{
    const Value chests = player.account["fights"][player.record["UserID"]];
    const auto opened = chests["opened"].integer();
    if (chests["kind"].view() != "chests" || opened >= maxChests
        || chests["left"][opened]["id"].id() != request["id"].id())
        refuse();
    const double price = player.tables.rule(base::format("pveOpenBoxCost_%d", opened - chests["free"].integer() + 1));
    player.pay(Diamonds, price);
    player.give(request["id"], chests["left"][opened]["count"].number());
    chests.set("opened", opened + 1);
    reply.set("KeJin", price);
}

} // namespace

void winStoryFight(Player& player)
{
    constexpr std::int64_t heroesInFight[] = {31001, 31002, 31003};
    const Value finished = player.role().ensureRecord("TrunkTaskFinished");
    for (const Value& row : player.tables("storyfight").items()) {
        const Value stage = row["missionId"];
        if (row["lent"].integer() != 1 || !finished[row["id"]].missing())
            continue;
        if (player.role()["MissionData"][stage]["getStarNum"].integer() > 0)
            return;
        {
            const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
            dungeon::tryOpenFirstDungeon();
            dungeon::setPveDungeonBattleReturn(stage.id(), static_cast<int>(row["star"].integer()));
        }
        const Value chests = Value::list();
        for (int at = 1; at <= maxChests; ++at)
            chests.push(itemRecord(ItemId::AdvanceStone, row[base::format("chest%d", at)].number()));
        offerChests(player, chests, row["star"]);
        for (const char* column : {"prop1", "prop2"})
            player.give(row[column], 1);
        player.give(Gold, row["gold"].number() + row["carriedGold"].number());
        player.give(Essence, player.tables("mission", stage)["essence"].number());
        player.addExp(player.tables("mission", stage)["mainroleExp"].number());
        player.withoutPushes([&] {
            for (const Value& hero : player.role()["MercenaryData"].items())
                if (std::ranges::find(heroesInFight, hero["id"].id()) != std::end(heroesInFight))
                    player.addHeroExp(hero["uid"].view(), row["heroExp"].number());
        });
        return player.reportDeed(Deed::ClearStage, 1, stage);
    }
}

namespace {

const Feature missions([] {
    onCommand(CLI_MISSION_START, beginMission);
    onCommand(CLI_MISSION_END, endMission);
    onCommand(CLI_MISSION_BAOXIANG, openChest);
    onDeed([](Player& player, Deed deed, double, const Value&) {
        const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
        if (deed == Deed::ReachLevel)
            dungeon::tryOpenDungeons();
    });
});

} // namespace

} // namespace server
