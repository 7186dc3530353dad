/*
 * Keeps the task list and the details panel in step. The list exists from the start, while the
 * details are created on the first showTaskInfo and then reused. Opening slides the two panels
 * apart from the middle; hiding slides the list back and clears the selection. While isMoving_ is
 * set, requests to show or hide are dropped.
 */
#include "scene/task/taskmainui.h"

#include "common/userdata.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "scene/common/keepuptodate.h"
#include "scene/task/taskinfo.h"
#include "scene/task/tasklist.h"

namespace {
constexpr double slideTime = 0.2;
}

taskMainUI::taskMainUI(Node& scene) : baseUI("ui_task/l_taskmainui", &scene)
{
    constexpr double aboveThePaper = 10;
    list_ = &createWidget<taskList>(getChildByName("PanelBase"), *this);
    list_->node().setPosition(positionOf("NodeMiddlePos"));
    list_->node().setZ(aboveThePaper);
    keepUpToDate(*this, [this] { refresh(); });
}

void taskMainUI::refresh()
{
    gTask.updateCurTask();
    list_->updateDataAndUI();
    // Also protects info_, which is null until showTaskInfo has created the details and set this
    // flag.
    if (!isShowTaskInfo_)
        return;
    const TaskFacts shown = info_->task();
    info_->setInfo(shown.clueType, shown.id);
    list_->selectItem(shown);
}

void taskMainUI::slideTo(Node& panel, std::string_view to)
{
    // Both panels share this flag. That works because their slides start together and last equally
    // long.
    isMoving_ = true;
    panel.run(moveTo(slideTime, positionOf(to)).ease(powerOut(2)));
    after(slideTime, [this] { isMoving_ = false; });
}

void taskMainUI::showTaskInfo(int clueType, std::int64_t taskId)
{
    if (isMoving_)
        return;
    if (!info_)
        info_ = &createWidget<taskInfo>(
            getChildByName("PanelBase"), [this] { hideTaskInfo(); }, [this] { refresh(); });
    info_->setInfo(clueType, taskId);
    // If the details are already open, new contents are enough and nothing slides.
    if (std::exchange(isShowTaskInfo_, true))
        return;
    info_->node().setVisible(true);
    info_->node().setPosition(positionOf("NodeMiddlePos"));
    slideTo(info_->node(), "NodeLeftPos");
    slideTo(list_->node(), "NodeRightPos");
}

void taskMainUI::hideTaskInfo()
{
    if (isMoving_)
        return;
    isShowTaskInfo_ = false;
    info_->node().setVisible(false);
    slideTo(list_->node(), "NodeMiddlePos");
    list_->unSelectAllItem();
}

void taskMainUI::newDaliyTaskBack(const Value& reply)
{
    if (!isSuccess(reply))
        return logWarning("GetNewDaliyTask failed!!!!!!!");
    gROLEDATA.ensureRecord("DataBuff").set("NewDaliyTask", reply["NewDaliyTask"]);
    list_->updateDataAndUI();
}
