#include "server/features/tasks.h"

#include "server/commands.h"
#include "server/features/packs.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/killtasks.h"

#include <algorithm>

// Main tasks, side tasks and daily quests: their conditions and rewards.

namespace server {

namespace {

enum TaskKind : int { Main = 1, Side = 2 };
// The values of the column `type` in the tables of main and side tasks.
enum TaskType : int { Stage, CollectDrops, CollectOnStage, Event, Story, DeliverItems };

const char* tableOf(bool isMainTask) { return isMainTask ? "zhuxiantask" : "zhixiantask"; }

bool isUnlocked(Player& player, const Value& finished, const Value& task)
{
    const Value stage = task["limitMission"];
    return finished[task["id"]].missing() && task["openYinDaoTask"].integer() == 1
        && task["limitLev"].integer() <= player.level()
        && (stage.id() == 0 || player.role()["MissionData"][stage]["getStarNum"].integer() > 0);
}

// Returns the items that the player hands over when the task is finished, or a missing value.
Value itemsToHandOver(const Value& task)
{
    const auto type = task["type"].integer();
    return type == CollectDrops || type == CollectOnStage || type == DeliverItems
        ? task[type == CollectOnStage ? "caiJiItems" : "needItems"]
        : Value();
}

// The task that a request names. The constructor refuses if the task is not open.
struct Task {
    Task(Player& player, const Value& request)
        : isMainTask(request["taskType"].integer() == Main), id(request["taskId"]),
          row(player.row(tableOf(isMainTask), id)),
          finished(player.role().ensureRecord(isMainTask ? "TrunkTaskFinished" : "BranchTaskFinished")),
          current(player.role().ensureRecord("CurTaskInfo").ensureRecord(isMainTask ? "TrunkTask" : "BranchTask"))
    {
        if ((!isMainTask && request["taskType"].integer() != Side) || !isOpenTask(player, isMainTask, row))
            refuse();
    }
    bool isMainTask;
    Value id, row, finished, current;
};

void finish(Player& player, const Value& request, const Value& reply)
{
    const Task task(player, request);
    const Value rewards = task.row["jiangLiItems"], chosen = request["itemId"];
    const bool isChoice = task.row["keXuan"].integer() == 1;
    if (isChoice && rewards[chosen.toText()].missing())
        refuse();
    if (!isDone(player, task.isMainTask, task.row))
        refuse();
    for (const auto& [item, count] : itemsToHandOver(task.row).fields())
        player.pay(Value(item).id(), count.number());
    // Collects the cards of heroes that the player already has. The client needs this list, because it shows other
    // rewards for these cards.
    const Value ownedCards = Value::list();
    for (const auto& [item, count] : rewards.fields())
        if (!isChoice || Value(item).id() == chosen.id()) {
            if (const Value role = player.tables("object", item)["role_id"];
                role.id() != 0 && player.findHero(role.id()).isRecord())
                ownedCards.push(Value(item).id());
            player.give(Value(item).id(), count.number());
        }
    reply.set("known", ownedCards);
    player.give(Gold, task.row["jinBi"].number());
    player.give(Diamonds, task.row["keJin"].number());
    player.addExp(task.row["jingYan"].number());
    task.finished.set(task.id.toText(), 0);
    task.current.remove(task.id.toText());
    player.reportDeed(Deed::FinishTask, 1, task.id);
    for (const char* field : {"taskType", "taskId", "itemId"})
        if (request.has(field))
            reply.set(field, request[field]);
}

void finishStory(Player& player, const Value& request, const Value& reply)
{
    if (request["taskId"].id() == 0 && request["TiaoZhanCount"].integer() == 1)
        return winStoryFight(player);
    const Task task(player, request);
    if (task.row["type"].integer() != Story)
        refuse();
    if (task.isMainTask && task.current[task.id].missing())
        giveStoryPack(player, task.id);
    task.current.set(task.id.toText(), 1);
    reply.set("taskType", request["taskType"]);
    reply.set("taskId", request["taskId"]);
}

// --- daily quests: {id, Count, State, Lately}; `Count` includes the open quest, and `Lately` has the ids of today's
// last quests ---

std::int64_t drawQuest(Player& player)
{
    // The ids of the last four quests are saved, so that these quests are only chosen again if there are no others.
    constexpr std::size_t maxSaved = 4;
    const Value lastQuests = player.buff().ensureRecord("NewDaliyTask").ensureList("Lately");
    std::vector<Value> allQuests, newQuests;
    for (const Value& quest : player.tables("newDaliyTask").items())
        if (quest["lowestLvl"].integer() <= player.level() && player.level() <= quest["highestLvl"].integer()) {
            allQuests.push_back(quest);
            if (!anyOf(lastQuests, [&](const Value& id) { return id == quest["ID"]; }))
                newQuests.push_back(quest);
        }
    if (allQuests.empty())
        refuse();
    const Value next = drawRow(player.random, newQuests.empty() ? allQuests : newQuests, "weight")["ID"];
    lastQuests.push(next);
    if (lastQuests.size() > maxSaved)
        lastQuests.removeAt(0);
    return next.id();
}

void startDailyQuest(Player& player, const Value&, const Value& reply)
{
    const Value today = player.buff().ensureRecord("NewDaliyTask");
    // Refuses players without heroes, because daily quests are fights, which these players would lose.
    if (today["id"].id() != 0 || player.role()["MercenaryData"].empty())
        refuse();
    player.useUp("DataBuff.NewDaliyTask.Count", player.vip("newDTDoCount"));
    today.set("id", drawQuest(player));
    today.set("State", 0);
    reply.set("NewDaliyTask", today);
}

void giveDailyReward(Player& player, const Value& quest)
{
    const Value row = player.row("newDaliyTask", quest);
    player.give(Gold, row["jinBi"].number());
    player.addExp(row["jingYan"].number());
    if (row["rewardunit"].id() != 0)
        player.giveSet(row["rewardunit"]);
}

// Finishes the open quest. If the request has a `count`, the player pays to finish this number of quests at once: the
// open quest, and further quests that the client never shows.
void finishDaily(Player& player, const Value& request, const Value& reply)
{
    const Value today = player.buff()["NewDaliyTask"], quests = Value::list({today["id"]});
    if (today["id"].id() == 0)
        refuse();
    const bool isQuickFinish = request["count"].integer() > 0;
    if (isQuickFinish) {
        constexpr int maxQuests = 10;
        const auto count = player.count(request["count"], maxQuests);
        if (player.vip("newDTQuickFinish1") < 1 || (count > 1 && player.vip("newDTQuickFinish10") < 1))
            refuse();
        if (player.vip("newDTQuickFinishFree") < 1)
            player.pay(Diamonds, player.tables.rule("newDaliyTaskCost") * static_cast<double>(count));
        if (count > 1)
            player.useUp("DataBuff.NewDaliyTask.Count", player.vip("newDTDoCount"), static_cast<double>(count - 1));
        while (static_cast<std::int64_t>(quests.size()) < count)
            quests.push(drawQuest(player));
    } else if (today["State"].integer() != 1) {
        refuse();
    }
    for (const Value& quest : quests.items())
        giveDailyReward(player, quest);
    today.set("id", 0);
    today.set("State", 0);
    reply.set("count", isQuickFinish ? Value(quests.size()) : Value(0));
    reply.set("list", quests);
    reply.set("Count", today["Count"]);
}

// Migration: the ids of some stage tasks now belong to tutorial tasks, so these stage tasks have moved to the next
// higher ids. Players who are far above the level of a tutorial task don't have to do it.
void migrateTaskIds(Player& player)
{
    constexpr std::int64_t firstId = 140, lastId = 350, step = 10, levelTolerance = 5;
    const Value finished = player.role().ensureRecord("TrunkTaskFinished");
    const Value current = player.role().ensureRecord("CurTaskInfo").ensureRecord("TrunkTask");
    for (auto id = firstId; id <= lastId; id += step) {
        for (const Value& tasks : {finished, current})
            if (const Value state = tasks[id]; !state.missing()) {
                tasks.set(std::to_string(id + 1), state);
                tasks.remove(std::to_string(id));
            }
        if (player.level() >= player.tables("zhuxiantask", id)["limitLev"].integer() + levelTolerance)
            finished.set(std::to_string(id), 0);
    }
}

// Migration for tutorial tasks that were added later. Players who are far above the level of such a task don't have to
// do it.
void skipLessons(Player& player)
{
    constexpr std::int64_t levelTolerance = 5;
    for (const char* lesson : {"14", "89"})
        if (player.level() >= player.tables("zhuxiantask", lesson)["limitLev"].integer() + levelTolerance)
            player.role().ensureRecord("TrunkTaskFinished").set(lesson, 0);
}

// Migration: a new task was added between other main tasks. Players who have already finished a later task don't have
// to do it.
void skipNewTask(Player& player)
{
    if (const Value finished = player.role().ensureRecord("TrunkTaskFinished"); finished.has("151"))
        finished.set("88", 0);
}

const Feature taskFeature([] {
    addRoleMigration(6, migrateTaskIds);
    addRoleMigration(7, skipLessons);
    addRoleMigration(8, skipNewTask);
    onCommand(CLI_TASK_FINISH, finish);
    onCommand(CLI_TASK_JUQING_OK, finishStory);
    onCommand(CLI_GET_NEW_DALIY_TASK, startDailyQuest);
    onCommand(CLI_NEW_DALIY_TASK_LINGQU, finishDaily);
    onNewDay([](Player& player) {
        const Value today = player.buff().ensureRecord("NewDaliyTask");
        const bool hasOpenQuest = today["id"].id() != 0; // it counts as the first one of the new day
        today.set("Count", hasOpenQuest ? 1 : 0);
        // Yesterday's quests may come again. Otherwise, the order would be the same each day if only a few quests fit
        // the player's level.
        today.set("Lately", hasOpenQuest ? Value::list({today["id"]}) : Value::list());
    });
});

} // namespace

bool isOpenTask(Player& player, bool isMainTask, const Value& task)
{
    const Value tasks = player.tables(tableOf(isMainTask));
    const Value finished = player.role()[isMainTask ? "TrunkTaskFinished" : "BranchTaskFinished"];
    if (!isUnlocked(player, finished, task))
        return false;
    std::size_t maxSteps = tasks.size(); // prevents an endless loop if the tasks form a circle
    for (Value earlier = tasks[task["previousId"]]; earlier.isRecord() && maxSteps > 0;
        earlier = tasks[earlier["previousId"]], --maxSteps)
        if (isUnlocked(player, finished, earlier))
            return false;
    return true;
}

bool isDone(Player& player, bool isMainTask, const Value& task)
{
    const Value items = itemsToHandOver(task);
    const Value progress = player.role()["CurTaskInfo"][isMainTask ? "TrunkTask" : "BranchTask"][task["id"]];
    const Value enemies = task["killMonster"];
    if (items.isRecord()) {
        for (const auto& [item, count] : items.fields())
            if (player.amountOf(Value(item).id()) < count.number())
                return false;
        return true;
    }
    if (task["type"].integer() == Story)
        return !progress.missing();
    if (enemies.isRecord() && !enemies.empty()) {
        for (const auto& [enemy, count] : enemies.fields())
            if (progress[enemy].number(1) > 0)
                return false;
        return true;
    }
    return player.role()["MissionData"][task["xiaoGuan"]]["getStarNum"].integer() > 0;
}

void countSweep(Player& player, const Value& stage, const Value& enemies)
{
    for (const TaskKind kind : {Main, Side})
        for (const Value& task : player.tables(tableOf(kind == Main)).items())
            if (task["xiaoGuan"] == stage && isOpenTask(player, kind == Main, task))
                countKills(player.role(), kind, task, enemies, {}, true);
}

} // namespace server
