/*
 * Links the rows of the two task tables into chains and works out which tasks are current.
 * updateCurTask() builds the chains if needed, lets pick() choose at most one task per chain,
 * computes its state with progress(), and stores the results in `current_`. Queries such as
 * IsTaskFinish() and getCurTaskString() read `current_`, so they show the state of the last
 * update. nextMainTask() relies on the finish marks that pick() sets in the chains.
 */
#include "progress/task.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "tools/formulatools.h"
#include "tools/stringtools.h"

#include <algorithm>
#include <set>

namespace {

constexpr int clueTypes[] = {1, 2}; // main tasks, side tasks

Value table(int clueType) { return cfg(clueType == gCon.TaskClueType_Trunk ? "zhuxiantask" : "zhixiantask"); }

// Returns the column that has the conditions of tasks of this type; "" if they have none.
const char* conditionColumn(std::int64_t type)
{
    // The task type is the index. The range check keeps other types from reading outside the
    // array.
    constexpr const char* columns[] = {"killMonster", "needItems", "caiJiItems", "killMonster", "", "needItems"};
    return type >= 0 && type <= 5 ? columns[type] : "";
}

bool needsItems(std::int64_t type)
{
    return type == gCon.TaskType_enemyCollectionProps || type == gCon.TaskType_collect
        || type == gCon.TaskType_professional;
}

// A chain starts at a row without `previousId` and follows `nextId`. If 1 leads to 2 and 2 to 3,
// the chain is 1, 2, 3. It ends at id 0, at an id without a row, or at an id that it already
// contains.
std::vector<TaskChains::Chain> build(int clueType)
{
    std::vector<TaskChains::Chain> chains;
    const Value tasks = table(clueType);
    for (const Value& first : tasks.keysById()) {
        if (tasks[first]["previousId"].id() != 0)
            continue;
        TaskChains::Chain& chain = chains.emplace_back();
        std::set<std::int64_t> seen; // prevents an endless loop if the table links tasks in a circle
        for (std::int64_t id = first.id(); id != 0 && tasks[id].isRecord() && seen.insert(id).second;
            id = tasks[id]["nextId"].id())
            chain.push_back({id});
    }
    return chains;
}

} // namespace

void TaskChains::init()
{
    trunk_ = build(gCon.TaskClueType_Trunk);
    branch_ = build(gCon.TaskClueType_Branch);
}

// pick() sets finish marks but does not clear them. Building the chains again removes them, and
// the next pick() restores them from the player's data.
void TaskChains::dispose()
{
    reloadCfgTable("zhuxiantask");
    reloadCfgTable("zhixiantask");
    init();
    gFun.taskPanel->dispose();
}

Value TaskChains::getCurrentStaticTaskInfo(int clueType, const Value& id) const { return table(clueType)[id]; }

// --- current tasks ---

std::vector<std::int64_t> TaskChains::pick(int clueType)
{
    const Value finished = gPLAYER.getFinishTaskInfo(clueType), tasks = table(clueType);
    std::vector<std::int64_t> picked;
    for (Chain& chain : clueType == gCon.TaskClueType_Trunk ? trunk_ : branch_) {
        // An entry that was once marked stays finished, even if the player's data no longer lists
        // it.
        for (Entry& entry : chain)
            entry.isFinish = entry.isFinish || !finished[entry.id].missing();
        // Finds the first entry that passes all tests. A `limitMission` of 0 means that no stage
        // has to be won first.
        const auto open = std::ranges::find_if(chain, [&tasks](const Entry& entry) {
            const Value row = tasks[entry.id];
            const auto stage = row["limitMission"].id();
            return !entry.isFinish && row["openYinDaoTask"].integer() == 1
                && row["limitLev"].integer() <= gPLAYER.getRoleLevel()
                && (stage == 0 || dungeon::isMissionComplete(stage));
        });
        if (open != chain.end())
            picked.push_back(open->id);
    }
    return picked;
}

// Starts with 0 for each condition and then fills in what is known. Where data about the current
// tasks is missing, it returns early with these starting values.
Value TaskChains::progress(int clueType, const Value& row)
{
    const auto type = row["type"].integer();
    const char* column = conditionColumn(type);
    const Value conditions = *column ? row[column] : Value(), info = Value::record({{"id", row["id"]}});
    if (*column)
        info.set("conType", needsItems(type) ? gCon.TaskConditionsType_prop : gCon.TaskConditionsType_role);
    const bool hasConditions = conditions.isRecord() && !conditions.empty();
    const Value list = Value::record();
    for (const auto& [key, need] : conditions.fields())
        list.set(key, Value::record({{"have", 0}, {"need", need}}));
    // The last loop changes `list` after it was stored here, so this code relies on `info` and
    // `list` sharing one record. Tasks without conditions get the number 0 instead.
    info.set("list", hasConditions ? list : Value(0));

    const Value reported = gROLEDATA["RoleData"]["CurTaskInfo"];
    if (reported.isNull())
        return info;
    // With no enemies to count, winning the stage is enough to finish such a task.
    if (type == gCon.TaskType_pveDungeonEnemy && !hasConditions) {
        info.set("list", gPLAYER.isMissionFinished(row["xiaoGuan"]) ? 1 : 0);
        return info;
    }
    const Value reportedTasks = reported[clueType == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask"];
    if (reportedTasks.isNull())
        return info;
    // A plot task counts as finished as soon as the reported data has an entry for it.
    if (type == gCon.TaskType_plot && !reportedTasks[row["id"]].missing())
        info.set("list", 1);
    for (const auto& [key, condition] : list.fields()) {
        const double need = condition["need"].number();
        // Items are counted in the player's possession and capped at the need: with 8 owned and 5
        // needed, the task shows 5.
        if (needsItems(type))
            condition.set("have", std::min(need, getHavePropNum(key.id())));
        else if (const Value left = reportedTasks[row["id"]][key]; !left.missing())
            condition.set("have", std::max(0.0, need - left.number()));
    }
    return info;
}

// Replaces the whole record of each task type, so tasks that are no longer current disappear from
// it.
void TaskChains::updateCurTask()
{
    if (trunk_.empty() && branch_.empty())
        init();
    for (const int clueType : clueTypes) {
        const Value all = Value::record();
        for (const auto id : pick(clueType))
            all.set(std::to_string(id), progress(clueType, table(clueType)[id]));
        current_.set(clueType == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask", all);
    }
}

// --- queries ---

bool TaskChains::IsTaskFinish(int clueType, const Value& id) const
{
    const Value info = infos(clueType)[id.toText()];
    return info.missing() || isDone(info);
}

// `list` is either a number, with 1 for finished, or a record in which each condition must be met.
// progress() stores 0 instead of an empty record, which would count as finished here.
bool TaskChains::isDone(const Value& info)
{
    const Value list = info["list"];
    if (!list.isRecord())
        return list.integer() == 1;
    for (const Value& condition : list.items())
        if (condition["have"].number() < condition["need"].number())
            return false;
    return true;
}

// The column that names the stage depends on the task's type; types without such a column never
// match. Main tasks are searched first, so they win if a side task needs the same stage.
TaskChains::TaskOfStage TaskChains::getMissionTask(const Value& missionId) const
{
    for (const int clueType : clueTypes)
        for (const Value& id : infos(clueType).keysById()) {
            const Value row = table(clueType)[id];
            const auto type = row["type"].integer();
            const char* column = type >= 0 && type <= 2 ? "xiaoGuan" : type == gCon.TaskType_othenEnemy ? "shiJianDiTu" : "";
            if (*column && row[column].id() == missionId.id())
                return {clueType, id.id()};
        }
    return {};
}

// A stage that can be repeated, or that is not yet won, stays open. Otherwise it closes if no
// current task needs it, or if the task found for it is done.
bool TaskChains::isClosed(const Value& missionId) const
{
    const dungeon::Id stage = dungeon::progressIdOf(missionId.id());
    if (!dungeon::isOnlyOneTime(stage) || !dungeon::isMissionComplete(stage))
        return false;
    const TaskOfStage task = getMissionTask(stage);
    // The progress is computed again, because `current_` may be older than the last victory in this stage.
    return task.clueType == 0 || isDone(progress(task.clueType, table(task.clueType)[task.id]));
}

Value TaskChains::nextMainTask() const
{
    for (const Chain& chain : trunk_)
        for (const Entry& entry : chain)
            if (const Value row = table(gCon.TaskClueType_Trunk)[entry.id];
                !entry.isFinish && row["openYinDaoTask"].integer() == 1)
                return row;
    return {};
}

// Within one type, a finished task goes before open ones. Main tasks go before side tasks, so the
// text of an open main task hides a finished side task.
std::string TaskChains::getCurTaskString() const
{
    for (const int clueType : clueTypes) {
        std::string openTaskText;
        for (const Value& id : infos(clueType).keysById()) {
            const Value row = table(clueType)[id];
            if (IsTaskFinish(clueType, id))
                return row["taskMessBack"].text();
            if (openTaskText.empty())
                openTaskText = row["taskMessFront"].text();
        }
        if (!openTaskText.empty())
            return openTaskText;
    }
    return "";
}

Ref<RichText> TaskChains::FormatRichTextForTask(int clueType, const Value& id, double width, double height,
    double size) const
{
    // The loop below writes progress into the elements. It works on a clone, so that the table's
    // row keeps its own text.
    const Value description = table(clueType)[id]["miaoShu"].clone(), list = infos(clueType)[id.toText()]["list"];
    if (description.isText()) {
        const auto text = make<RichText>(width, size > 0 ? size : 20);
        text->add(description.view());
        return text;
    }
    if (!description.isRecord())
        return {};
    // Elements with a class whose ID matches a condition show its progress, such as "3/10". The
    // others keep their text.
    for (const Value& element : description["element"].items())
        if (const Value condition = list[element["ID"].toText()]; element.has("class") && condition.isRecord())
            element.set("text", format("%d/%d", condition["have"].integer(), condition["need"].integer()));
    return FormatRichText(description, width, height, size);
}
