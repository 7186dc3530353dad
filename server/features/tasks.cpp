#include "server/features/tasks.h"

#include "server/commands.h"
#include "server/features/packs.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/killtasks.h"

#include <algorithm>

// Main tasks, side tasks and daily quests: when they are done, and their rewards.

namespace server {

namespace {

enum Kind : int { Main = 1, Side = 2 };
enum Type : int { Stage, Drops, Collect, Event, Story, Request };

const char* tableOf(bool main) { return main ? "zhuxiantask" : "zhixiantask"; }

bool isUnlocked(Player& player, const Value& finished, const Value& task)
{
    const Value stage = task["limitMission"];
    return finished[task["id"]].missing() && task["openYinDaoTask"].integer() == 1 && task["limitLev"].integer() <= player.level()
        && (stage.id() == 0 || player.role()["MissionData"][stage]["getStarNum"].integer() > 0);
}

// Returns the items that the player hands over when the task is finished, or a missing value.
Value itemsToHandOver(const Value& task)
{
    const auto type = task["type"].integer();
    return type == Drops || type == Collect || type == Request ? task[type == Collect ? "caiJiItems" : "needItems"] : Value();
}

struct Task {
    Task(Player& player, const Value& request)
        : main(request["taskType"].integer() == Main), id(request["taskId"]), row(player.row(tableOf(main), id)),
          finished(player.role().ensureRecord(main ? "TrunkTaskFinished" : "BranchTaskFinished")),
          current(player.role().ensureRecord("CurTaskInfo").ensureRecord(main ? "TrunkTask" : "BranchTask"))
    {
        if ((!main && request["taskType"].integer() != Side) || !isOpenTask(player, main, row))
            refuse();
    }
    bool main;
    Value id, row, finished, current;
};

void finish(Player& player, const Value& request, const Value& reply)
{
    const Task task(player, request);
    const Value things = task.row["jiangLiItems"], chosen = request["itemId"];
    const bool choice = task.row["keXuan"].integer() == 1;
    if (choice && things[chosen.toText()].missing())
        refuse();
    if (!isDone(player, task.main, task.row))
        refuse();
    for (const auto& [thing, count] : itemsToHandOver(task.row).fields())
        player.pay(Value(thing).id(), count.number());
    // Collects the cards of heroes that the player already has. The client needs this list, because it shows other
    // rewards for these cards.
    const Value known = Value::list();
    for (const auto& [thing, count] : things.fields())
        if (!choice || Value(thing).id() == chosen.id()) {
            if (const Value role = player.tables("object", thing)["role_id"]; role.id() != 0 && player.findHero(role.id()).isRecord())
                known.push(Value(thing).id());
            player.give(Value(thing).id(), count.number());
        }
    reply.set("known", known);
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
    if (task.main && task.current[task.id].missing())
        giveStoryPack(player, task.id);
    task.current.set(task.id.toText(), 1);
    reply.set("taskType", request["taskType"]);
    reply.set("taskId", request["taskId"]);
}

// --- daily quests: {id, Count, State, Lately}; `Count` includes the open quest, `Lately` holds the last few ids ---

std::int64_t drawQuest(Player& player)
{
    constexpr std::size_t remembered = 4; // no day of five asks for the same twice while there are others
    const Value lately = player.buff().ensureRecord("NewDaliyTask").ensureList("Lately");
    std::vector<Value> fit, others;
    for (const Value& quest : player.tables("newDaliyTask").items())
        if (quest["lowestLvl"].integer() <= player.level() && player.level() <= quest["highestLvl"].integer()) {
            fit.push_back(quest);
            if (!anyOf(lately, [&](const Value& one) { return one == quest["ID"]; }))
                others.push_back(quest);
        }
    if (fit.empty())
        refuse();
    const Value next = drawRow(player.random, others.empty() ? fit : others, "weight")["ID"];
    lately.push(next);
    if (lately.size() > remembered)
        lately.removeAt(0);
    return next.id();
}

void startDailyQuest(Player& player, const Value&, const Value& reply)
{
    const Value today = player.buff().ensureRecord("NewDaliyTask");
    // Daily quests are fights, which a player without heroes would lose.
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

// Finishes the open quest. With `count`, the player pays to finish that many quests at once: the open one, and further
// ones that the client never shows.
void finishDaily(Player& player, const Value& request, const Value& reply)
{
    const Value today = player.buff()["NewDaliyTask"], done = Value::list({today["id"]});
    if (today["id"].id() == 0)
        refuse();
    const bool atOnce = request["count"].integer() > 0;
    if (atOnce) {
        constexpr int batch = 10;
        const auto count = player.count(request["count"], batch);
        if (player.vip("newDTQuickFinish1") < 1 || (count > 1 && player.vip("newDTQuickFinish10") < 1))
            refuse();
        if (player.vip("newDTQuickFinishFree") < 1)
            player.pay(Diamonds, player.tables.rule("newDaliyTaskCost") * static_cast<double>(count));
        if (count > 1)
            player.useUp("DataBuff.NewDaliyTask.Count", player.vip("newDTDoCount"), static_cast<double>(count - 1));
        while (static_cast<std::int64_t>(done.size()) < count)
            done.push(drawQuest(player));
    } else if (today["State"].integer() != 1) {
        refuse();
    }
    for (const Value& quest : done.items())
        giveDailyReward(player, quest);
    today.set("id", 0);
    today.set("State", 0);
    reply.set("count", atOnce ? Value(done.size()) : Value(0));
    reply.set("list", done);
    reply.set("Count", today["Count"]);
}

// Migration: tutorial tasks now use the ids of some stage tasks, and these stage tasks have the next higher ids.
// Players who are far above the level of a tutorial task don't have to do it.
void migrateTaskIds(Player& player)
{
    constexpr std::int64_t first = 140, last = 350, step = 10, longPast = 5;
    const Value finished = player.role().ensureRecord("TrunkTaskFinished"), current = player.role().ensureRecord("CurTaskInfo").ensureRecord("TrunkTask");
    for (auto id = first; id <= last; id += step) {
        for (const Value& known : {finished, current})
            if (const Value state = known[id]; !state.missing()) {
                known.set(std::to_string(id + 1), state);
                known.remove(std::to_string(id));
            }
        if (player.level() >= player.tables("zhuxiantask", id)["limitLev"].integer() + longPast)
            finished.set(std::to_string(id), 0);
    }
}

// Migration for tutorial tasks that were added later. Players who are far above the level of such a task don't have to
// do it.
void skipLessons(Player& player)
{
    constexpr std::int64_t longPast = 5;
    for (const char* lesson : {"14", "89"})
        if (player.level() >= player.tables("zhuxiantask", lesson)["limitLev"].integer() + longPast)
            player.role().ensureRecord("TrunkTaskFinished").set(lesson, 0);
}

// Migration: a new task was added in the middle of the chain. Players who were already past this point don't have to go
// back to it.
void skipNewTask(Player& player)
{
    if (const Value finished = player.role().ensureRecord("TrunkTaskFinished"); finished.has("151"))
        finished.set("88", 0);
}

const Feature tasks([] {
    addRoleMigration(6, migrateTaskIds);
    addRoleMigration(7, skipLessons);
    addRoleMigration(8, skipNewTask);
    onCommand(CLI_TASK_FINISH, finish);
    onCommand(CLI_TASK_JUQING_OK, finishStory);
    onCommand(CLI_GET_NEW_DALIY_TASK, startDailyQuest);
    onCommand(CLI_NEW_DALIY_TASK_LINGQU, finishDaily);
    onNewDay([](Player& player) {
        const Value today = player.buff().ensureRecord("NewDaliyTask");
        today.set("Count", today["id"].id() != 0 ? 1 : 0); // the open quest counts as the first one of the new day
    });
});

} // namespace

bool isOpenTask(Player& player, bool main, const Value& task)
{
    const Value tasks = player.tables(tableOf(main)), finished = player.role()[main ? "TrunkTaskFinished" : "BranchTaskFinished"];
    if (!isUnlocked(player, finished, task))
        return false;
    std::size_t left = tasks.size(); // prevents an endless loop if the tasks form a circle
    for (Value before = tasks[task["previousId"]]; before.isRecord() && left > 0; before = tasks[before["previousId"]], --left)
        if (isUnlocked(player, finished, before))
            return false;
    return true;
}

bool isDone(Player& player, bool main, const Value& task)
{
    const Value things = itemsToHandOver(task), left = player.role()["CurTaskInfo"][main ? "TrunkTask" : "BranchTask"][task["id"]], foes = task["killMonster"];
    if (things.isRecord()) {
        for (const auto& [thing, count] : things.fields())
            if (player.amountOf(Value(thing).id()) < count.number())
                return false;
        return true;
    }
    if (task["type"].integer() == Story)
        return !left.missing();
    if (foes.isRecord() && !foes.empty()) {
        for (const auto& [foe, count] : foes.fields())
            if (left[foe].number(1) > 0)
                return false;
        return true;
    }
    return player.role()["MissionData"][task["xiaoGuan"]]["getStarNum"].integer() > 0;
}

void countSweep(Player& player, const Value& stage, const Value& foes)
{
    for (const Kind kind : {Main, Side})
        for (const Value& task : player.tables(tableOf(kind == Main)).items())
            if (task["xiaoGuan"] == stage && isOpenTask(player, kind == Main, task))
                countKills(player.role(), kind, task, foes, {}, true);
}

} // namespace server
