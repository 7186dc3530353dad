/*
 * Lists the player's tasks in groups that can be folded. taskList creates the groups and gives
 * each the same tap handler, which opens the task in the panel and then marks it in all groups. In
 * a group, updateDataAndUI() rebuilds the rows from the current progress and ends with updateUI(),
 * which only shows, hides and places what exists. Whether a group is unfolded is stored in
 * task_data and reached through a pointer, so the state doesn't depend on these widgets.
 */
#include "scene/task/tasklist.h"

#include "common/gotosw.h"
#include "common/ploteventfunc.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/task.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/base/basescene.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"
#include "scene/task/tasklistitem.h"
#include "scene/task/taskmainui.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

// Returns the tasks of a group from top to bottom: first the task at which a tutorial points, then the finished ones,
// then all others.
std::vector<TaskFacts> tasksOf(int clueType)
{
    std::vector<TaskFacts> tasks;
    if (clueType == gCon.TaskClueType_Daliy) {
        if (const DailyQuest quest; quest.id != 0)
            tasks.emplace_back(clueType, quest.id);
        return tasks;
    }
    for (const Value& id :
        gTask.getCurLogicTaskInfo()[clueType == gCon.TaskClueType_Trunk ? "TrunkTask" : "BranchTask"].keysById())
        tasks.emplace_back(clueType, id.id());
    // The later partition wins, and both keep the order within each part. If 2 and 4 of the tasks
    // 1 to 4 are finished, the order becomes 2, 4, 1, 3. If a tutorial points at 3, it ends as 3,
    // 2, 4, 1.
    std::ranges::stable_partition(tasks, [](const TaskFacts& task) { return task.isFinished(); });
    std::ranges::stable_partition(tasks,
        [](const TaskFacts& task) { return plotEventFunc.isNewBie() && task.id == plotEventFunc.getTaskID(); });
    return tasks;
}

// Titles and rows let touches through so that the list can be scrolled from them. Their tap
// handlers ask this first, so that a scroll doesn't count as a tap.
bool wasDrag() { return sceneFun.current() && sceneFun.current()->dragged(); }

} // namespace

// --- a group ---

void taskGroup::onAttach()
{
    Widget& title = node().add(copyLayout("ui_task/n_taskgroup"));
    title_ = &title;
    child<Label>(title, "TextTitle").setText(kind_.title);
    title.setSwallows(false);
    title.onTap([this] {
        if (wasDrag())
            return;
        BUTTON_SOUND();
        *kind_.unfolded = !*kind_.unfolded;
        // Folding changes no data, so the rows are kept and only placed again.
        updateUI();
    });
    updateDataAndUI();
}

void taskGroup::updateDataAndUI()
{
    // items_ holds plain pointers, so it is cleared as soon as the rows are removed. The link goes
    // too, and is added again below only if it is still needed.
    for (taskListItem* const item : items_)
        item->node().remove();
    items_.clear();
    if (activityLink_)
        activityLink_->remove();
    for (const TaskFacts& task : tasksOf(kind_.clueType)) {
        // A task without a row in its table is skipped with a warning. It isn't counted in the
        // title either, because the count is the size of items_.
        if (!task.row.isRecord()) {
            logWarning("taskBarItem: Task can not find config %d", task.id);
            continue;
        }
        taskListItem& item = createWidget<taskListItem>(node(), task);
        Widget& row = dynamic_cast<Widget&>(item.node());
        row.setName(format("task_%d", task.id));
        row.setSwallows(false);
        row.onTap([this, &item] {
            if (wasDrag())
                return;
            BUTTON_SOUND();
            onTap_(item);
        });
        items_.push_back(&item);
    }
    const DailyQuest today;
    // Only the group of main tasks looks ahead, and only when it has no rows. Its title then names
    // the level and chapter at which the story continues, in place of a count.
    const Value next = kind_.clueType == gCon.TaskClueType_Trunk && items_.empty() ? gTask.nextMainTask() : Value();
    if (next.isRecord()) {
        child<Label>(*title_, "TextCount")
            .setText(format("%d级继续：%s", next["limitLev"].integer(),
                cfg("chapterMap", next["daGuan"])["name"].view()));
        showActivityLink();
        return updateUI();
    }
    // A daily group shows at least 1, so 0 of 5 received quests appear as (1/5) and 3 as (3/5).
    // The other groups show how many rows they have.
    child<Label>(*title_, "TextCount")
        .setText(kind_.clueType == gCon.TaskClueType_Daliy
                ? format("(%d/%d)", std::max(1, today.receivedToday), today.maxPerDay)
                : format("(%d)", items_.size()));
    updateUI();
}

// Adds a link to the daily activities. The next main task needs a higher level, and these activities give experience.
void taskGroup::showActivityLink()
{
    // While the system is locked no link is created, activityLink_ stays empty, and updateUI()
    // leaves out its place.
    if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::EVERY_DAY_ACTIVITY))
        return;
    Widget& row = node().add(copyLayout(taskListItem::_bindRes));
    activityLink_ = Weak<Node>(&row);
    // The link borrows the layout of a task's row, so the parts that only make sense for a task
    // are hidden.
    for (const char* hidden : {"notfinish", "done", "award", "conditions"})
        child(row, hidden).setVisible(false);
    child<Label>(row, "TextName").setText("每日活跃");
    child<Label>(row, "TextDesc").setText("攒活跃开宝箱，等级也跟着涨");
    row.setSwallows(false);
    row.onTap([] {
        if (wasDrag())
            return;
        BUTTON_SOUND();
        task_data.hideTaskUI();
        gotoEveryDayActivity();
    });
}

void taskGroup::updateUI()
{
    constexpr double gap = 6;
    const bool unfolded = *kind_.unfolded;
    double top = 0;
    if (activityLink_) {
        activityLink_->setVisible(unfolded);
        activityLink_->setPosition(0, 0);
        top = unfolded ? activityLink_->height() + gap : 0;
    }
    // Places the rows from bottom to top, so the first task ends up right below the title. Two
    // rows 80 high are at 0 and 86, and the title is at 172. When folded, the rows add nothing,
    // and the group is only as high as its title.
    for (auto item = items_.rbegin(); item != items_.rend(); ++item) {
        Node& row = (*item)->node();
        row.setVisible(unfolded);
        row.setY(top);
        top += unfolded ? row.height() + gap : 0;
    }
    childNode(*title_, "down").setVisible(unfolded);
    childNode(*title_, "lit").setVisible(unfolded);
    childNode(*title_, "up").setVisible(!unfolded);
    title_->setY(top);
    node().setSize(title_->width(), top + title_->height());
}

void taskGroup::selectItem(const TaskFacts& task)
{
    // Compares the type as well as the id, because each type has its own table and an id alone may
    // not be unique. Rows that don't match are deselected.
    for (taskListItem* const item : items_)
        item->setEnableSelect(item->task().clueType == task.clueType && item->task().id == task.id);
}

// --- the list ---

void taskList::onAttach()
{
    ListView& list = getChildByName<ListView>("ListView");
    const auto tapped = [this](taskListItem& item) {
        panel_.showTaskInfo(item.task().clueType, item.task().id);
        selectItem(item.task());
    };
    // The groups appear in this order. The loop below reads one entry for each element of groups_,
    // so the two must have the same length.
    const taskGroup::Kind kinds[] = {{gCon.TaskClueType_Trunk, "主线", &task_data.TrunkListUnfold},
        {gCon.TaskClueType_Branch, "支线", &task_data.BranchListUnfold},
        {gCon.TaskClueType_Daliy, "每日", &task_data.DaliyListUnfold}};
    for (std::size_t at = 0; at < groups_.size(); ++at) {
        const Ref<Panel> group = make<Panel>();
        list.push(group);
        groups_[at] = &binding<taskGroup>(*group, kinds[at], tapped);
    }
    getChildByName<Widget>("Button_close").onTap([] {
        BUTTON_SOUND();
        task_data.hideTaskUI();
    });
    keepUpToDate(node(), [] {
        // Builds a new DailyQuest on each call, so the request is sent only if the latest data
        // shows no current quest and the daily limit is not reached.
        if (DailyQuest().canGetAnother())
            gNet.SendPack(Value::record({{"cmd", CLI_GET_NEW_DALIY_TASK}}));
    });
}

void taskList::updateDataAndUI()
{
    for (taskGroup* const group : groups_)
        group->updateDataAndUI();
}

void taskList::selectItem(const TaskFacts& task)
{
    for (taskGroup* const group : groups_)
        group->selectItem(task);
}

// Shows the scroll arrows if there are more tasks above or below. This is checked all the time, because the list's
// height changes when a group is folded or a task is added.
void taskList::myUpdate(double)
{
    constexpr double seen = 1;
    const ListView& list = getChildByName<ListView>("ListView");
    // In a list 400 high with 600 of content, `place` runs from -200 at the top to 0 at the
    // bottom. At -200 only the lower arrow shows, and at 0 only the upper one. The tolerance of 1
    // hides an arrow when less than that is left to scroll.
    const double place = list.inner().y();
    const bool isEmpty = std::ranges::all_of(groups_, [](const taskGroup* group) { return group->empty(); });
    getChildByName("rest").setVisible(isEmpty && gTask.nextMainTask().isRecord());
    getChildByName("more_up").setVisible(place > list.height() - list.inner().height() + seen);
    getChildByName("more_down").setVisible(place < -seen);
}
