/*
 * Sends the requests that finish tasks, applies the server's replies to the role's data and the
 * city, and starts the scripts that guide the player through tasks. A reply enters through
 * messageUpdata(), which passes finished tasks to one of two handlers; these close the panel,
 * update the records and open a reward popup, whose closing triggers the level check. The tutorial
 * part depends on two remembered tasks: setGuideTaskInfo() must come before guideFrontTaskPlot(),
 * and plotTaskBegin() before plotTaskEndCallBack().
 */
#include "scene/task/task_data.h"

#include "common/glocal.h"
#include "common/ploteventfunc.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "plotevent/ploteventdefine.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/mainui.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "scene/task/quickfinishui.h"
#include "scene/task/taskfacts.h"
#include "scene/task/taskfinishui.h"
#include "scene/task/taskmainui.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>

TaskData task_data;

namespace {

void registerCityEvent(std::string_view event, const Value& data = {}) { gTime.registerEvent(event, "mainScene", {}, data); }

void runPlot(const Value& id)
{
    // An id of 0 in a task table means that there is no script, so callers can pass the cell
    // unchecked.
    if (id.id() != 0)
        gFun.plotEvent->execPlotScriptByID(id, [] {});
}

// The maximum number of times that a tutorial leads the player back to a fight that they have lost. After that, the
// player can level up first, or do something else.
constexpr int maxReturnsToFight = 1;
// Defeats are counted separately for each task, in the role's stored parameters.
// guideBehindTaskPlot() raises the count.
int defeatCount(const Value& task)
{
    return static_cast<int>(gLocal.getRoleParam({"guidedDefeats", task.toText()}).integer());
}

taskMainUI* panelIn(const Weak<Node>& node) { return dynamic_cast<taskMainUI*>(node.get()); }

} // namespace

// --- the panel ---

void TaskData::showTaskUI(mainScene& scene)
{
    // One panel at a time: a second call does nothing while the first panel exists.
    if (panel_)
        return;
    // The |= only ever unfolds the group; outside a tutorial the player's own choice stays.
    TrunkListUnfold |= plotEventFunc.isNewBie(); // tutorials point at main tasks, so this group must be unfolded
    taskMainUI& panel = scene.add(make<taskMainUI>(scene), LOCAL_ZORDER_SCENE_UI_TOP - 1);
    panel_ = &panel;
    panel.setVisible(true);
    panel.showScaleEffect(&panel.getChildByName("PanelBase"));
}

void TaskData::hideTaskUI()
{
    // Without an open panel the method stops here, so the guided task is kept too.
    taskMainUI* const panel = panelIn(panel_);
    if (!panel)
        return;
    guidedTask_ = {};
    panel->close();
    // The owner is read after close(), so this relies on the panel still existing at that point.
    if (const auto city = dynamic_cast<mainScene*>(panel->owner()))
        city->updateNPCStatus();
}

void TaskData::closeTaskUI()
{
    if (panel_)
        panel_->remove();
    // Cleared at once so that showTaskUI() can open a new panel straight away.
    panel_ = nullptr;
}

void TaskData::showQuickFinishUI()
{
    const auto dialog = make<quickFinishiUI>(sceneFun.getCurScene());
    sceneFun.current()->add(dialog, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
    // Kept so that handleDailyQuestsFinished() can remove the box when the reply arrives.
    quickFinish_ = dialog.get();
}

// --- requests and replies ---

void TaskData::sendFinishTaskMessage(int taskType, std::int64_t taskId, const Value& itemId)
{
    const Value request = Value::record({{"cmd", CLI_TASK_FINISH}, {"taskType", taskType}, {"taskId", taskId}});
    // The field is left out, not sent as null, when the task needs no item.
    if (!itemId.isNull())
        request.set("itemId", itemId);
    // Only the main city has this bar. If the server refuses the request, messageUpdata() lifts
    // the freeze.
    if (const auto city = dynamic_cast<mainScene*>(sceneFun.getCurScene()))
        city->mainui->freezeMoneyDisplay(true); // the money bar must not show the reward before it has been animated
    gNet.SendPack(request);
}

void TaskData::sendFinishDaliyTaskMessage(std::int64_t taskId)
{
    // The quick finish box sends the same command with `count` in place of `taskId`, so both kinds
    // of reply arrive in handleDailyQuestsFinished().
    gNet.SendPack(Value::record({{"cmd", CLI_NEW_DALIY_TASK_LINGQU}, {"taskId", taskId}}));
}

// Returns true for CLI_TASK_FINISH and CLI_TASK_JUQING_OK, even when they were refused. The two
// daily quest commands return false although they are handled here.
bool TaskData::messageUpdata(const Value& reply, mainScene& scene)
{
    const std::int64_t command = reply["cmd"].integer();
    const bool done = isSuccess(reply);
    if (!done && (command == CLI_TASK_FINISH || command == CLI_TASK_JUQING_OK || command == CLI_NEW_DALIY_TASK_LINGQU))
        logWarning("the server refused %s with result %s", commandName(static_cast<int>(command)),
            reply["result"].toText());
    // A refused CLI_TASK_JUQING_OK is logged without a toast.
    if (!done && (command == CLI_TASK_FINISH || command == CLI_NEW_DALIY_TASK_LINGQU))
        sceneFun.toast("没能完成任务，请再试一次");
    switch (command) {
    case CLI_TASK_FINISH:
        // A refusal brings no reward to animate, so the bar frozen by sendFinishTaskMessage() is
        // released here.
        done ? handleTaskFinished(reply, scene) : scene.mainui->freezeMoneyDisplay(false);
        return true;
    case CLI_TASK_JUQING_OK:
        if (done) {
            gTask.updateCurTask();
            scene.updateNPCStatus();
        }
        return true;
    case CLI_GET_NEW_DALIY_TASK:
        if (taskMainUI* const panel = panelIn(panel_))
            panel->newDaliyTaskBack(reply);
        return false;
    case CLI_NEW_DALIY_TASK_LINGQU:
        if (done)
            handleDailyQuestsFinished(reply, scene);
        return false;
    default: return false;
    }
}

void TaskData::handleTaskFinished(const Value& reply, mainScene& scene)
{
    closeTaskUI();
    const int type = static_cast<int>(reply["taskType"].integer());
    showTaskFinishUI(scene, type, reply["taskId"].id(), reply);
    gPLAYER.getFinishTaskInfo(type).set(reply["taskId"].toText(), 0);
    if (reply["data"].isRecord())
        gPLAYER.setTaskResetData(reply);
    gLocal.setRoleParam(Value::record(), {"BATTLE"});
    // Runs after the records above have changed, so that the current tasks are worked out from the
    // new state; the NPCs and buttons are refreshed last because they follow from it.
    gTask.updateCurTask();
    scene.updateNPCStatus();
    scene.bottomNode->updateBtnState();
}

void TaskData::handleDailyQuestsFinished(const Value& reply, mainScene& scene)
{
    const Value quest = gROLEDATA.ensureRecord("DataBuff").ensureRecord("NewDaliyTask");
    quest.set("id", 0);
    quest.set("State", 0);
    // `Count` and the `count` tested below are different keys. Without a `Count` in the reply, the
    // stored number stays.
    if (reply["Count"].isNumber())
        quest.set("Count", reply["Count"]);
    // Deletes the record of the last fight. Otherwise the same quest would count as won when the player gets it again.
    gLocal.setRoleParam(Value::record(), {"BATTLE"});
    closeTaskUI();
    // The box is absent when the quest was finished by its id and not through the quick finish
    // offer.
    if (quickFinish_)
        quickFinish_->remove();
    // A count of 0 means one quest finished in the normal way, which gets the popup for a task.
    // From 1 upwards, the rewards of the whole list are shown in one box.
    if (reply["count"].integer() == 0)
        return showTaskFinishUI(scene, gCon.TaskClueType_Daliy, reply["list"][0].id());
    registerCityEvent("goldChange");
    // The gold event is registered before the box opens, but experience and the level check wait
    // until it closes, so a level-up does not cover the rewards.
    NewGetPropsUI::open(rewardsOf(reply["list"])).setCloseCallBack([](bool) {
        registerCityEvent("expAdd");
        registerCityEvent("checkLevelUp", Value::record({{"fromTask", true}}));
    });
}

void TaskData::showTaskFinishUI(mainScene& scene, int taskType, std::int64_t taskId, const Value& reply)
{
    taskfinishui& popup = scene.add(make<taskfinishui>(scene, taskType, taskId, reply), LOCAL_ZORDER_SCENE_UI_TOP - 1);
    popup.setVisible(true);
    // The level check waits for the end of the popup, and carries the task's id along.
    popup.setEndCallFun([taskId] {
        registerCityEvent("checkLevelUp", Value::record({{"fromTask", true}, {"taskId", taskId}}));
    });
}

// --- tutorials ---

bool TaskData::guideTaskPlot()
{
    // The result tells whether a tutorial is running after the call.
    if (!tutorialsEnabled)
        return false;
    if (plotEventFunc.isNewBie())
        return true; // a tutorial is already running
    // Main tasks are tried before side tasks, each in the order of their ids, and the search ends
    // at the first tutorial that starts.
    for (const char* chain : {"TrunkTask", "BranchTask"})
        for (const Value& id : gTask.getCurLogicTaskInfo()[chain].keysById()) {
            const bool isMainTask = chain == std::string_view("TrunkTask");
            const auto clueType = isMainTask ? gCon.TaskClueType_Trunk : gCon.TaskClueType_Branch;
            const Value row = cfg(isMainTask ? "zhuxiantask" : "zhixiantask", id);
            const Value stage = row["limitMission"];
            // A stage id of 0 means that no stage has to be completed first. With
            // maxReturnsToFight at 1, a task lost once is still offered; after two defeats it is
            // skipped until it is finished.
            if (startedTutorials_.contains(id.id()) || row["limitLev"].integer() > gPLAYER.getRoleLevel()
                || row["openYinDaoTask"].integer() != 1 || (stage.id() != 0 && !dungeon::isMissionComplete(stage.id()))
                || row["currTaskId"].id() == 0
                || (defeatCount(id) > maxReturnsToFight && !gTask.IsTaskFinish(clueType, id.id())))
                continue;
            if (beginTutorial(row))
                return true;
        }
    return false;
}

bool TaskData::beginTutorial(const Value& row)
{
    // execPlotScriptByID() reports no result here, so a start is recognised by a change of the
    // current plot event.
    const plotEventBase* const previous = plotEventFunc.getCurrentPlotEvent();
    runPlot(row["currTaskId"]);
    if (plotEventFunc.getCurrentPlotEvent() == previous)
        return false; // the tutorial has nothing to show yet
    topbuttonbarcontrl.removeTopBarLayer(); // the top bar would cover the buttons to which the tutorial points
    closeTaskUI();
    // Marked only after a real start, so a tutorial that had nothing to show can be tried again by
    // a later guideTaskPlot().
    startedTutorials_.insert(row["id"].id());
    plotEventFunc.setTaskID(row["id"].id());
    return true;
}

void TaskData::guideFrontTaskPlot()
{
    // Only main and side tasks have such a script; for another type nothing runs.
    if (guidedTask_.type == gCon.TaskClueType_Trunk || guidedTask_.type == gCon.TaskClueType_Branch)
        if (const Value row = gTask.getCurrentStaticTaskInfo(guidedTask_.type, guidedTask_.id);
            row["openYinDaoTask"].integer() == 1)
            runPlot(row["taskQianId"]);
}

void TaskData::guideBehindTaskPlot(const Value& row)
{
    if (row["openYinDaoTask"].integer() != 1 || row["taskHouId"].id() == 0)
        return;
    if (plotEventFunc.getBattleResult() == BATTLE_RESULT::FAILURE) {
        // The defeat is stored before the test. The first loss raises the count from 0 to 1 and
        // the script still runs; the second makes it 2, and the player is no longer led back.
        gLocal.setRoleParam(defeatCount(row["id"]) + 1, {"guidedDefeats", row["id"].toText()});
        if (defeatCount(row["id"]) > maxReturnsToFight)
            return;
    }
    runPlot(row["taskHouId"]);
    // Checked after runPlot(), because the script itself decides whether a tutorial is now
    // running. Tasks in PLOTEVENT_SIM_TASK leave the task id as it was.
    if (plotEventFunc.isNewBie()
        && std::ranges::find(PLOTEVENT_SIM_TASK, row["id"].id()) == std::end(PLOTEVENT_SIM_TASK))
        // Makes the list of tasks show this task first, because the tutorial points at it.
        plotEventFunc.setTaskID(row["id"].id());
}

// Handles an error in the tutorial of a story task. The tutorial may run once more. If it fails again, the task is
// reported as finished, because the player could not finish it otherwise.
void TaskData::handleTutorialAborted(std::string_view modulePath)
{
    const Value row = cfg("zhuxiantask", plotEventFunc.getTaskID()), id = row["id"];
    // Ignores errors from a script other than the one that belongs to this story task, so that
    // they cannot finish it.
    if (row["type"].integer() != gCon.TaskType_plot
        || cfg("plot", row["currTaskId"])["scriptFile"].view() != modulePath)
        return;
    // The first failure finds no mark and only sets it below. The second finds 1 and sends the
    // request.
    if (gLocal.getRoleParam({"brokenGuides", id.toText()}).integer() == 1)
        gNet.SendPack(Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", gCon.TaskClueType_Trunk}, {"taskId", id}}));
    gLocal.setRoleParam(1, {"brokenGuides", id.toText()});
}

void TaskData::plotTaskEndCallBack()
{
    // Emptied while it is read, so a second call does not report the same story again.
    const Task story = std::exchange(storyTask_, {});
    const char* chain = nullptr;
    if (story.type == gCon.TaskClueType_Trunk)
        chain = "TrunkTask";
    else if (story.type == gCon.TaskClueType_Branch)
        chain = "BranchTask";
    // The request is sent only while the task has no entry in CurTaskInfo; an existing entry
    // suppresses it.
    if (chain && gROLEDATA.ensureRecord("RoleData").ensureRecord("CurTaskInfo").ensureRecord(chain)[story.id].missing())
        gNet.SendPack(Value::record({{"cmd", CLI_TASK_JUQING_OK}, {"taskType", story.type}, {"taskId", story.id}}));
}

void TaskData::dispose()
{
    // Forgetting the started tutorials lets guideTaskPlot() offer them again. The panel is only
    // let go here, not removed.
    startedTutorials_.clear();
    panel_ = nullptr;
}
