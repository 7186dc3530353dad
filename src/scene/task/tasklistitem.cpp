/*
 * Fills one row of the task list when it is attached. A finished task gets its reward and is done.
 * Any other task goes through showConditions, which writes a line of text or stacks one widget per
 * condition in a strip, counting them in conditionCount_. With two or more, a timer calls
 * movetoNext to scroll through them.
 */
#include "scene/task/tasklistitem.h"

#include "data/cfgloader.h"
#include "engine/label.h"
#include "engine/sprite.h"
#include "rules/gameconfigdata.h"
#include "scene/task/taskconditionsitem.h"
#include "scene/task/taskreward.h"

void taskListItem::onAttach()
{
    constexpr double secondsPerCondition = 2;
    const bool finished = task_.isFinished();
    getChildByName<Sprite>("icon").setPicture(task_.icon());
    getChildByName<Label>("TextName").setText(task_.row["name"].toText());
    getChildByName("notfinish").setVisible(!finished && !task_.canGotoMission());
    getChildByName("done").setVisible(finished);
    getChildByName("award").setVisible(finished);
    getChildByName("conditions").setVisible(!finished);
    getChildByName("TextDesc").setVisible(false);
    if (finished) {
        taskReward& reward = binding<taskReward>(childNode(getChildByName("award"), "reward"));
        reward.setInfo(task_.gold(), task_.exp(), task_.token());
        reward.slideShow(true);
        return;
    }
    showConditions();
    if (conditionCount_ > 1)
        node().every(secondsPerCondition, [this] { movetoNext(); });
}

void taskListItem::showConditions()
{
    Label& text = getChildByName<Label>("TextDesc");
    const auto describe = [&text](std::string_view words) {
        text.setText(words);
        text.setVisible(true);
    };
    const auto type = task_.row["type"].integer();
    const Value list = task_.progress["list"];
    // Daily and plot tasks return here with their text, even if their progress has a list, so
    // conditionCount_ stays 0 and no timer starts.
    if (task_.isDaily())
        return describe(task_.row["miaoShu"].toText());
    if (type == gCon.TaskType_plot)
        return describe(task_.row["juQingInfo"].toText());
    if (!list.isRecord()) {
        if (type == gCon.TaskType_pveDungeonEnemy)
            describe(format("通关“ %s ”", cfg("mission", task_.row["xiaoGuan"])["name"].view()));
        return;
    }
    Node& strip = childNode(getChildByName("conditions"), "strip");
    for (const auto& [id, condition] : list.fields()) {
        taskConditionsItem& item = createWidget<taskConditionsItem>(strip);
        item.setInfo(task_.progress["conType"].integer(), Value(id).id(), condition);
        // Places the items at 0, 1 and 2 heights. movetoNext lowers the strip by its own height
        // per step, so that height must equal an item's.
        item.node().setY(item.getUISize().height * conditionCount_++);
    }
}

// Scrolls to the next condition of the task. After the last condition, it scrolls back up, one condition at a time.
void taskListItem::movetoNext()
{
    constexpr double moveSeconds = 0.5;
    // Needs at least two conditions. With three, the index goes 0, 1, 2, 1, 0; with one, turning
    // round would give -1.
    if (shownCondition_ + direction_ < 0 || shownCondition_ + direction_ >= conditionCount_)
        direction_ = -direction_;
    shownCondition_ += direction_;
    Node& strip = childNode(getChildByName("conditions"), "strip");
    strip.run(moveTo(moveSeconds, {0, -strip.height() * shownCondition_}));
}
