// The simulated player's tasks, quests, stages and trials.
#include "month/activities.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"

// --- tasks and quests ---

namespace {

// Returns true only if the server accepts the task as finished, so a lost battle does no harm if
// the task turns out to be complete anyway.
bool doTask(SimulatedPlayer& player, Battles& battles, int clue, std::int64_t id)
{
    const Value row = gTask.getCurrentStaticTaskInfo(clue, id);
    if (row["type"].integer() == gCon.TaskType_plot)
        player.send(CLI_TASK_JUQING_OK, {{"taskType", clue}, {"taskId", id}});
    player.copyRoleToClient();
    // The stage in `shiJianDiTu` takes precedence. One from `xiaoGuan` is fought only if the role
    // already has a record of it in MissionData.
    const Value stage = row["shiJianDiTu"].id() != 0 ? row["shiJianDiTu"] : row["xiaoGuan"];
    if (!gTask.IsTaskFinish(clue, id)
        && (stage.id() == row["shiJianDiTu"].id() || !player.role()["MissionData"][stage].missing()))
        // Fights in the task's stage, because the items that the task needs may be found only there.
        battles.fight(stage.id(), {{"taskType", clue}, {"taskId", id}});
    // The battle may have changed the role, so the client's copy is renewed before the task is
    // checked again. This check decides, not the result of fight().
    player.copyRoleToClient();
    if (!gTask.IsTaskFinish(clue, id))
        return false;
    // If the row allows a choice (`keXuan` is 1), the last item listed becomes the choice.
    // Otherwise the value stays unset and is sent like that.
    Value chosenItem;
    for (const auto& [item, number] : row["jiangLiItems"].fields())
        if (row["keXuan"].integer() == 1)
            chosenItem = item;
    if (!isSuccess(player.send(CLI_TASK_FINISH, {{"taskType", clue}, {"taskId", id}, {"itemId", chosenItem}})))
        return false;
    ++player.today.finished;
    return true;
}

} // namespace

bool doTasks(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "tasks");
    bool any = false;
    for (const int clue : {gCon.TaskClueType_Trunk, gCon.TaskClueType_Branch}) {
        player.copyRoleToClient();
        const char* const list = clue == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask";
        // The ids are copied first, because finishing a task can change the list during the loop.
        // doTask() stands to the left of `||` so that it still runs after an earlier success.
        for (const Value& id : gTask.getCurLogicTaskInfo()[list].clone().keysById())
            any = doTask(player, battles, clue, id.id()) || any;
    }
    return any;
}

bool doQuests(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "quests");
    bool any = false;
    // If the server hands out no new quest, the loop goes on with one that the player still holds.
    // It ends when there is neither.
    while (isSuccess(player.send(CLI_GET_NEW_DALIY_TASK)) || player.buff()["NewDaliyTask"]["id"].id() != 0) {
        const Value quest = player.buff()["NewDaliyTask"]["id"].clone();
        // The reward is requested only after a victory. A defeat or a refusal must leave the loop,
        // because a quest that is still held would satisfy the loop's condition again and again.
        if (!battles.fight(cfg("newDaliyTask", quest)["missionId"].id(),
                {{"taskType", gCon.TaskClueType_Daliy}, {"taskId", quest}})
            || !isSuccess(player.send(CLI_NEW_DALIY_TASK_LINGQU, {{"taskId", quest}})))
            return any;
        ++player.today.finished;
        any = true;
    }
    return any;
}

// --- stages ---

bool fightNewStage(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "stages");
    // At most one stage is won per call. If a type has no open stage or its battle fails, the next
    // type gets its turn.
    for (const int type : {DUNGEON_TYPE::NORMAL, DUNGEON_TYPE::HERO, DUNGEON_TYPE::DIFFCULT}) {
        player.copyRoleToClient();
        if (const std::int64_t stage = dungeon::getCurrMissionIdByType(type);
            stage != 0 && !dungeon::isMissionComplete(stage) && battles.fight(stage))
            return true;
    }
    return false;
}

namespace {

// Returns whether one of the items that can be found in a stage fulfils the condition.
template <class F> bool hasDrop(std::int64_t stage, F condition)
{
    // A stage has up to 12 drop columns. An id of 0 marks an empty one, for which the condition is
    // not called.
    for (int at = 1; at <= 12; ++at)
        if (const Value item = cfg("mission", stage)[base::format("dropPropsId%d", at)];
            item.id() != 0 && condition(item))
            return true;
    return false;
}

bool isShard(const Value& item)
{
    constexpr int shards = 30;
    return cfg("object", item)["type"].integer() == shards;
}

} // namespace

// Wins at most one stage per call. True means that something was achieved, which includes merely
// buying runs, so the caller has to call again to use them.
bool repeatStages(SimulatedPlayer& player, Battles& battles, const HeroGrowth& growth)
{
    const Activity activity(player, "again");
    if (player.isSessionOver())
        return false;
    if (player.amountOf(ItemId::DungeonRuns) < 1)
        return player.buy("dungeon runs bought", CLI_BUY_SHUABEN);
    std::vector<std::int64_t> won;
    for (const Value& mission : player.role()["MissionData"].items())
        if (const auto stage = mission["id"].id();
            mission["getStarNum"].integer() > 0 && !dungeon::isOnlyOneTime(stage))
            won.push_back(stage);
    const auto isNeeded = [&growth](const Value& item) { return growth.lacksMaterial(item); };
    // Sorts in descending order: stages with a needed material come first, then those with more
    // experience, where shards count as a bonus of one half. With equal need, 100 experience with
    // shards (150) beats 140 without. The higher id decides a tie.
    std::ranges::sort(won, std::greater(), [&](std::int64_t stage) {
        const double experience = cfg("mission", stage)["mainroleExp"].number();
        return std::tuple(hasDrop(stage, isNeeded), experience * (hasDrop(stage, isShard) ? 1.5 : 1), stage);
    });
    // Stops at the first stage that succeeds, so the order from the sort above decides which one
    // is repeated.
    return std::ranges::any_of(won, [&](std::int64_t stage) {
        // Buys more attempts only if the stage has shards of heroes.
        if (player.role()["MissionData"][stage]["count"].number() >= cfg("mission", stage)["performNumMax"].number()
            && !(hasDrop(stage, isShard)
                && player.buy("stage attempts bought", CLI_BUY_BOSS_COUNT, {{"missionId", stage}})))
            return false;
        // If possible, sweeps the stage, which means that it is won without a battle.
        const bool swept = isSuccess(player.send(CLI_SHUA_BEN_START, {{"id", stage}, {"count", 1}}));
        player.today.swept += swept;
        // Where sweeping is refused, only a stage of the type DIFFCULT is worth a real battle. For
        // other types the search moves on to the next stage.
        return swept || (dungeon::getTypeByMissionId(stage) == DUNGEON_TYPE::DIFFCULT && battles.fight(stage));
    });
}

// Returns true only if a trial was won. Starting a harvest at the end still returns false, and a
// later call collects it through the check of `Type`.
bool tryTrials(SimulatedPlayer& player, Battles& battles)
{
    const Activity activity(player, "trials");
    const Value state = player.buff()["ShiLian"];
    if (state["Type"].integer() != 0 && !player.sendAndCount("harvests", CLI_SHILIAN_END, {{"win", 1}}))
        return false; // the heroes are still harvesting
    std::vector<std::pair<std::int64_t, Value>> trials; // ids of the stage and the trial
    Value best;
    for (const Value& row : cfg("Trial").items())
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            // Difficulties count from 1 to 5, but the list of stars starts at index 0. `best` ends
            // up as the last trial in table order that has a star, at its highest such difficulty.
            const auto stars = state["MissionData"][row["ID"].toText()]["Star"][difficulty - 1].integer();
            if (stars > 0)
                best = Value::record({{"id", row["ID"]}, {"nandu", difficulty}});
            // Trials with three stars have nothing left to gain, and those above the player's
            // level are left out.
            if (stars < 3 && row[base::format("mission%dLevel", difficulty)].integer() <= player.level())
                trials.emplace_back(row[base::format("mission%d", difficulty)].id(), row["ID"]);
        }
    std::ranges::sort(trials, std::greater(), [](const auto& trial) { return trial.first; });
    // Whether there is anything to do is tested first, so that no stamina is bought in vain.
    if ((trials.empty() && best.missing())
        || (player.amountOf(ItemId::Stamina) < 30 && !player.buy("stamina", CLI_SHILIAN_BUY)))
        return false;
    if (std::ranges::any_of(trials, [&](const auto& trial) {
            return battles.fight(trial.first, {{"shiLian", trial.second}});
        }))
        return true;
    // No trial was won, so the stamina goes into harvesting at `best`. The number sent is how many
    // times the cost fits into the stamina: 70 stamina at a cost of 30 would give 2.
    if (!best.missing())
        player.send(CLI_SHILIAN_START,
            {{"id", best["id"]}, {"nandu", best["nandu"]},
                {"type", std::floor(player.amountOf(ItemId::Stamina) / rule("expedition_cost"))}});
    return false;
}
