/*
 * Shows one task in detail and carries out what its buttons ask for. onAttach() has to run first:
 * it connects the buttons and collects the blocks of the list and the reward icons, on which the
 * other methods rely. For each task, setInfo() looks up the facts, lets the show methods fill and
 * measure the blocks, and puts the visible ones back into the list. The buttons act on the task_
 * of the latest setInfo() call and lead to a stage, the line-up, a story or a request to the
 * server. chosenItem_ carries the selected item from chooseItem() to requestReward().
 */
#include "scene/task/taskinfo.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "scene/base/messageboxes.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"
#include "scene/task/taskconditionsitem.h"
#include "scene/task/taskreward.h"
#include "tools/soundtools.h"

namespace {

constexpr int rows = 2, perRow = 4;
constexpr int cameFromTask = 1;
constexpr Colour textColour = Colour::hex(0x4a2f1e);
constexpr Colour progressColour(bool reached) { return Colour::hex(reached ? 0x2f7a1e : 0xb0342a); }

// Children are laid out for the block's size, so relayout() has to follow each change of height.
void setHeight(Node& block, double height)
{
    block.setSize(block.width(), height);
    block.relayout();
}

} // namespace

void taskInfo::onAttach()
{
    const auto tap = [this](std::string_view name, void (taskInfo::*action)()) {
        getChildByName<Widget>(name).onTap([this, action] {
            BUTTON_SOUND();
            (this->*action)();
        });
    };
    tap("ButtonGo", &taskInfo::goToTask);
    tap("ButtonFinish", &taskInfo::requestReward);
    tap("quickfinish", &taskInfo::quickFinish);
    getChildByName<Widget>("ButtonClose").onTap([this] {
        UI_CLOSE_SOUND();
        onClose_();
    });
    // These references keep the blocks alive while setInfo() has them out of the list. The order
    // matters, because the show methods find their block by its index.
    for (Node* const block : getChildByName<ListView>("list").items())
        parts_.emplace_back(block);
    Node& award = *parts_.back();
    amounts_ = &binding<taskReward>(childNode(childNode(award, "PanelAward"), "node"));
    for (int row = 1; row <= rows; ++row)
        for (int at = 1; at <= perRow; ++at) {
            Node& line = childNode(award, format("PanelPropLine%d", row));
            // Counts from 0 to 7 across both rows, so it is the index in icons_ and also that of
            // the item in the reward.
            const int place = static_cast<int>(icons_.size());
            propIcon& icon = binding<propIcon>(childNode(line, format("Prop_%d", at)));
            icon.clickScaleEnable(true, false);
            icon.onTap([this, place](const Value&) { chooseItem(place); });
            icon.addPressOnCallFun([this](propIcon& pressedIcon, TouchPhase phase) {
                // In a finished task with a choice, a tap selects the item, so the tips open as
                // soon as the finger goes down. Otherwise chooseItem() opens them on the tap.
                if (phase == TouchPhase::Began && task_.isChoice() && task_.isFinished())
                    Prop_tips_UI::open(pressedIcon.PropId());
            });
            icons_.push_back({&icon, &childNode(line, format("ImageSelect_%d", at))});
        }
}

// --- contents ---

void taskInfo::setInfo(int taskType, std::int64_t taskId)
{
    task_ = TaskFacts(taskType, taskId);
    // The choice belongs to the task shown before. If it stayed, requestReward() would send it
    // along with the new task.
    chosenItem_ = {};
    const bool finished = task_.isFinished();
    ListView& list = getChildByName<ListView>("list");
    // All blocks leave the list first. The visible ones are pushed again below in their fixed
    // order, so a hidden block takes up no room.
    for (const Ref<Node>& block : parts_)
        if (block->parent())
            block->detach();
    Label& name = child<Label>(getChildByName("title"), "TextName");
    name.setText(task_.row["name"].toText());
    childNode(name, "notfinish").setVisible(!finished && !task_.canGotoMission());
    showDescription();
    showConditions(finished);
    showRewards(finished);
    showButtons(finished);
    for (const Ref<Node>& block : parts_)
        if (block->visible())
            list.push(block);
    // The blocks can be placed only now that their heights are final, and the jump to the top
    // relies on that placement.
    list.placeItems();
    list.jumpToTop();
}

void taskInfo::showDescription()
{
    constexpr double edge = 16, minHeight = 72;
    Node& bubble = *parts_[0];
    Label& text = child<Label>(bubble, "TextDesc");
    std::string description = task_.row["miaoShu"].isText() ? task_.row["miaoShu"].text() : "";
    // A finished task needs no hint about a stage to win first, and neither does one whose
    // requiredStage() is 0.
    if (const auto first = task_.isFinished() ? 0 : task_.requiredStage(); first != 0)
        description += format("\n先通关“%s”。", cfg("mission", first)["name"].view());
    text.setText(description);
    bubble.setVisible(!text.text().empty());
    // The height is measured after the text is set. A text 30 high would need 62 and gets the
    // minimum of 72, and one 60 high gets 92.
    setHeight(bubble, std::max(minHeight, text.height() + 2 * edge));
}

void taskInfo::showConditions(bool finished)
{
    constexpr double heading = 34, edge = 25, gap = 6, targetNeeds = 116;
    Node &goal = *parts_[1], &line = childNode(goal, "descInfo"), &conditions = childNode(goal, "rows");
    // Removes the rows of the task shown before, since new ones are created below on each call.
    conditions.removeChildren();
    const Value list = task_.progress["list"];
    // A daily quest is treated as TaskType_othenEnemy, so it gets neither the story line nor the
    // line about clearing a stage.
    const auto type = task_.isDaily() ? gCon.TaskType_othenEnemy : task_.row["type"].integer();
    const bool story = type == gCon.TaskType_plot;
    // A task to clear a stage has a number as its `list`, which gives no rows. A single line with
    // (0/1) or (1/1) shows its progress instead.
    const bool clears = type == gCon.TaskType_pveDungeonEnemy && !list.missing() && !list.isRecord();
    line.setVisible(story || clears);
    if (story || clears) {
        Label &text = child<Label>(line, "Text"), &count = child<Label>(line, "TextNum");
        text.setText(story ? task_.row["juQingInfo"].toText()
                           : format("通关“ %s ”", cfg("mission", task_.row["xiaoGuan"])["name"].view()));
        count.setText(finished ? "(1/1)" : "(0/1)");
        count.setColour(progressColour(finished));
        count.setX(text.x() + text.width() + gap * 2);
    }
    double height = line.visible() ? line.height() : 0;
    for (const auto& [id, condition] : list.isRecord() ? list.fields() : Value().fields()) {
        taskConditionsItem& item = createWidget<taskConditionsItem>(conditions);
        // Passes false because this panel has its own colours. The loop below also replaces the
        // quality colour that setInfo() gives the name.
        item.setInfo(task_.progress["conType"].integer(), Value(id).id(), condition, false);
        const Node& words = childNode(item.node(), "PanelBase");
        const bool reached = condition["have"].number() >= condition["need"].number();
        for (const auto& [name, colour] :
            {std::pair{"TextUse", textColour}, {"TextName", textColour}, {"TextNum", progressColour(reached)}}) {
            child<Label>(words, name).setOutline(0);
            child<Label>(words, name).setColour(colour);
        }
        // The gap is left out before the first row. Two rows 30 high are placed at 0 and 36, which
        // makes the total height 66.
        item.node().setY(height + (height > 0 ? gap : 0));
        height = item.node().y() + item.getUISize().height;
    }
    goal.setVisible(height > 0);
    // With 66 of content the block is 34 + 66 + 50 = 150 high, and the rows start at (150 - 34 -
    // 66) / 2 = 25. With 30 of content the sum is 114, so the minimum of 116 applies, and the rows
    // start at 26.
    setHeight(goal, std::max(targetNeeds, heading + height + 2 * edge));
    conditions.setY((goal.height() - heading - height) / 2);
    // Shows the enemy to defeat, or else the main enemy of the task's stage.
    const bool isFight = list.isRecord() && !list.empty()
        && task_.progress["conType"].integer() == gCon.TaskConditionsType_role;
    // The first key of `list` is the enemy's id. Daily quests have no progress, so they use the
    // enemy of their stage.
    const Value enemyId = isFight ? (*list.fields().begin()).key : cfg("mission", task_.stage())["uiEnemyId"];
    Sprite& target = child<Sprite>(goal, "target");
    target.setVisible(enemyId.id() != 0);
    if (enemyId.id() != 0)
        showHeroPicture(target, enemyId);
}

void taskInfo::showRewards(bool finished)
{
    constexpr double heading = 32, lineHeight = 104, amountsHeight = 40;
    Node &award = *parts_[2], &amounts = childNode(award, "PanelAward");
    const std::vector<TaskFacts::RewardItem> rewards = task_.rewardItems();
    const bool paid = task_.gold() != 0 || task_.exp() != 0;
    // There are eight icons, and this limit keeps the loop below from reading past the end of
    // either list.
    const std::size_t shown = std::min(rewards.size(), icons_.size());
    for (std::size_t at = 0; at < icons_.size(); ++at) {
        icons_[at].mark->setVisible(false);
        icons_[at].icon->node().setVisible(at < shown);
        if (at < shown)
            icons_[at].icon->setPropInfo(rewards[at].id, rewards[at].count);
    }
    // Title 1 is for a reward without a choice, 2 for a choice that can be made now, and 3 for a
    // choice that has to wait until the task is finished.
    const int title = !task_.isChoice() ? 1 : finished ? 2 : 3;
    for (int variant = 1; variant <= 3; ++variant)
        childNode(award, format("SpriteCon%d", variant)).setVisible(variant == title);

    // Places the parts of the reward from bottom to top: the second row of items, the first row, and the amounts.
    double top = 0;
    // Only visible parts raise `top`. With 5 items and gold, the rows are at 0 and 104, the
    // amounts at 208, and the block is 248 + 32 = 280 high. With 3 items the second row is hidden,
    // so the first is at 0 and the amounts are at 104.
    for (int row = rows; row >= 1; --row) {
        Node& line = childNode(award, format("PanelPropLine%d", row));
        line.setVisible(shown > static_cast<std::size_t>((row - 1) * perRow));
        line.setY(top);
        top += line.visible() ? lineHeight : 0;
    }
    amounts.setVisible(paid);
    if (paid) {
        amounts_->setInfo(task_.gold(), task_.exp(), task_.token());
        amounts_->slideShow(false);
        amounts.setY(top);
        top += amountsHeight;
    }
    award.setVisible(top > 0);
    setHeight(award, top + heading);
}

void taskInfo::showButtons(bool finished)
{
    const double middle = node().width() / 2, besideQuick = 322;
    Widget& go = getChildByName<Widget>("ButtonGo");
    const bool quick = task_.isDaily() && !finished;
    getChildByName("ButtonFinish").setVisible(finished);
    getChildByName("quickfinish").setVisible(quick);
    go.setVisible(!finished);
    go.setX(quick ? besideQuick : middle);
    // The button also works while the stage is locked, provided that another stage can be won
    // first, because goToTask() then leads there.
    baseUI::setButtonEnable(go, task_.canGotoMission() || task_.requiredStage() != 0);
}

void taskInfo::chooseItem(int place)
{
    const Icon& icon = icons_[static_cast<std::size_t>(place)];
    // Nothing can be selected before the task is finished, or if the reward has no choice. The tap
    // then only opens the tips.
    if (!task_.isChoice() || !task_.isFinished()) {
        Prop_tips_UI::open(icon.icon->PropId());
        return;
    }
    BUTTON_SOUND();
    // Sets the marks of all icons, so a new choice takes the mark away from the old one.
    for (const Icon& other : icons_)
        other.mark->setVisible(&other == &icon);
    chosenItem_ = icon.icon->PropId();
}

// --- actions ---

void taskInfo::goToTask()
{
    const auto type = task_.row["type"].integer();
    // Daily quests return here, before closeTaskUI(), so this method leaves the task panel open
    // for them.
    if (task_.isDaily()) {
        screens::push("embattle", Value::record({{"missionId", task_.stage()}, {"daliyTaskId", task_.id}}));
        return;
    }
    // The item's window can outlast this panel. The handler therefore has its own copy of the
    // callback and calls it only while the weak reference still finds the panel.
    if (type == gCon.TaskType_professional)
        return void(rolegrow::equipInfoUI::open({.id = task_.missingItem(),
            .closed = [changed = onChange_, panel = Weak<Node>(&node())] {
                if (panel)
                    changed();
            },
            .showsSources = true}));
    // A stage that has to be won first takes precedence over the task's own target, whatever the
    // type.
    if (const auto firstStage = task_.requiredStage(); firstStage != 0)
        goToStage(firstStage);
    else if (type <= gCon.TaskType_collect)
        goToStage(task_.stage());
    else if (type == gCon.TaskType_othenEnemy)
        goToLineUp();
    else if (type == gCon.TaskType_plot)
        playStory();
    task_data.closeTaskUI();
}

void taskInfo::goToStage(std::int64_t stage)
{
    constexpr std::int64_t firstHeroStage = 100000;
    // The guide is set up only for the task's own stage, not for an earlier stage that unlocks it.
    if (stage == task_.stage()) {
        task_data.setGuideTaskInfo(task_.clueType, task_.id);
        sceneFun.setNewSceneCallback([] { task_data.guideFrontTaskPlot(); });
    }
    // The callback is set before entering, so it is ready when the scene changes. If entering
    // fails, it is cleared, or it would stay behind for a later scene. Stage 99999 still goes to
    // gotoPveDungeonById(), and 100000 to gotoHeroPveDungeonById().
    if (!sceneFun.enterWithFromType(cameFromTask,
            [stage] { return stage < firstHeroStage ? gotoPveDungeonById(stage) : gotoHeroPveDungeonById(stage); }))
        sceneFun.setNewSceneCallback({});
}

void taskInfo::goToLineUp()
{
    if (cfg("mission", task_.stage()).missing())
        return;
    // As in goToStage(), the task and the callback are set before the screen changes.
    task_data.setGuideTaskInfo(task_.clueType, task_.id);
    sceneFun.setNewSceneCallback([] { task_data.guideFrontTaskPlot(); });
    screens::push("embattle", Value::record({{"missionId", task_.stage()}}));
}

void taskInfo::playStory()
{
    // The story of this task has no script of its own. The task's tutorial tells the story.
    if (task_.row["jqrwShiJian"].id() == 0 && task_.row["currTaskId"].id() != 0)
        return void(task_data.beginTutorial(task_.row));
    if (task_.row["shiJianJiaoBen"].integer() == 0)
        return;
    // The callback at the end of the script passes no task, so the type and id are handed over
    // before the script starts.
    task_data.plotTaskBegin(task_.clueType, task_.id);
    gFun.plotEvent->execPlotScriptByID(task_.row["jqrwShiJian"], [] { task_data.plotTaskEndCallBack(); });
}

void taskInfo::requestReward()
{
    if (task_.isDaily())
        task_data.sendFinishDaliyTaskMessage(0);
    else if (task_.isChoice() && chosenItem_.isNull())
        sceneFun.toast("请选择奖励的物品!");
    else
        task_data.sendFinishTaskMessage(task_.clueType, task_.id, chosenItem_);
}

void taskInfo::quickFinish()
{
    // The check and the message use the same privilege, so the level named is the lowest one at
    // which this check succeeds.
    if (gPLAYER.getVipValue()["newDTQuickFinish1"].integer() == 1)
        task_data.showQuickFinishUI();
    else
        keZhuanNotEnough::open(format("VIP%d及以上等级可使用立即完成日常任务功能哦！快去提升VIP等级吧！", lowestVipWith("newDTQuickFinish1")));
}
