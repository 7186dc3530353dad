/*
 * Runs the expedition panel: the tabs, the list of cards, the paid refresh, the clock and the
 * effects for results. The constructor connects the controls and requests the friends, and
 * beginUI() draws the panel once the expeditions are there. The selected task lives in
 * dailytask_data. The list methods change it, then the pane follows through
 * updateCurTaskAssemble() and updateTaskInfo(), in this order. update() drives the countdowns and
 * asks for the status of expeditions whose next fight is due, and the back methods bring the
 * results onto the screen.
 */
#include "scene/dailytask/dailytaskui.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/itemid.h"
#include "rules/rewards.h"
#include "rules/timeutil.h"
#include "scene/base/basescene.h"
#include "scene/base/messageboxes.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/dailytask/dailyroleicon.h"
#include "scene/dailytask/dailytaskitem.h"
#include "scene/dailytask/dailytaskpopups.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>
#include <cmath>

namespace {

struct Kind {
    int type;
    // Part of the node names. For "battle" they are Image_battle_select, Image_battle_unselect and
    // Image_red_battle.
    const char* tab;
};
// The kinds of tasks. `type` is a number from gCon, such as DailyTask_Battle. When the panel opens, it shows the first
// kind in this list that has tasks.
constexpr Kind kinds[] = {{1, "battle"}, {3, "collect"}, {2, "escort"}};

// The time in which the list slides one way when the tab changes.
constexpr double slideSeconds = 0.2;

} // namespace

dailyTaskUI::dailyTaskUI(Node& scene) : baseUI("ui_dailytask/l_dailytaskui", &scene)
{
    // These layers stay hidden until they are needed. PanelModel appears during a refresh and
    // PanelEffect while an effect plays.
    for (const char* hidden : {"PanelUI", "PanelModel", "PanelEffect"})
        childNode(base(), hidden).setVisible(false);
    money_ = &binding<goldAndToken>(childNode(base(), "money"));
    // Both pictures of a tab get the handler, as only one of them is visible at a time.
    // tabTapped() ignores the tab that is already open.
    for (const Kind& kind : kinds)
        for (const char* state : {"select", "unselect"})
            child<Widget>(base(), format("Image_%s_%s", kind.tab, state))
                .onTap([this, type = kind.type] { tabTapped(type); });
    child<Widget>(base(), "ButtonRefresh").onTap([this] { refreshTapped(); });
    child<Widget>(base(), "Button_tanhao").onTap([] {
        BUTTON_SOUND();
        dailytask_desc::open();
    });
    closedBy(base(), {"ButtonClose"});
    onClosed([] { topbuttonbarcontrl.showTopBar(); });
    child<ListView>(childNode(base(), "ListViewBg"), "ListViewTask")
        .onScroll([this](ScrollView::Event) { showScrollArrows(); });
    setUpInfo();
    // When the friends have been loaded, the expeditions are requested, because friends can take part in them.
    keepUpToDate(*this, [] { dailytask_data.sendLoadFriendList(); });
}

void dailyTaskUI::onCleanup() { dailytask_data.handlePanelClosed(); }

// --- the list ---

bool dailyTaskUI::hasTasksOfType(int type) const
{
    return std::ranges::any_of(DailyTaskDataList.keysById(),
        [type](const Value& id) { return DailyTaskData::row(id.id())["type"].integer() == type; });
}

// Keeps the current kind as long as it has tasks. Otherwise the first kind in `kinds` that has
// some is taken, and if no kind has any, nothing changes.
void dailyTaskUI::chooseType()
{
    if (SelectTaskType != 0 && hasTasksOfType(SelectTaskType))
        return;
    for (const Kind& kind : kinds)
        if (hasTasksOfType(kind.type)) {
            SelectTaskType = kind.type;
            return;
        }
}

void dailyTaskUI::beginUI()
{
    // From now on updateEachSecond() may request the status of expeditions.
    isLoaded_ = true;
    refresh_time = 0;
    // The kind is chosen only the first time. When new data arrives later, the open tab stays
    // open.
    if (SelectTaskType == 0)
        chooseType();
    // Must be worked out before updateTaskList(), which may change the selection. If nothing valid
    // was selected, that method picks a task and draws the pane itself, so drawing it again below
    // would be double work.
    const bool first = selected() == 0 || DailyTaskDataList[selected()].missing();
    updateTaskList();
    if (!first && selected() != 0) {
        updateCurTaskAssemble();
        updateTaskInfo();
    }
}

// Returns the tasks of the selected kind in this order: unclaimed rewards, tasks that can be started, running
// expeditions, claimed rewards.
std::vector<std::int64_t> dailyTaskUI::shownTasks() const
{
    struct Task {
        std::int64_t id;
        int group;
        // Within a group the smaller value comes first.
        double order;
    };
    std::vector<Task> tasks;
    for (const Value& key : DailyTaskDataList.keysById()) {
        const auto id = key.id();
        const Value taskRow = DailyTaskData::row(id), record = DailyTaskData::record(id);
        if (taskRow["type"].integer() != SelectTaskType)
            continue;
        switch (DailyTaskData::state(id)) {
        case ExpeditionResolved: tasks.push_back({id, 1, record["time"].number()}); break;
        // Rarity is negated so that rare tasks come first: rarity 5 becomes -5 and sorts before
        // rarity 2 with -2.
        case ExpeditionWaiting: tasks.push_back({id, 2, -taskRow["rarity"].number()}); break;
        case ExpeditionRunning: tasks.push_back({id, 3, record["timeLast"].number()}); break;
        case ExpeditionClaimed: tasks.push_back({id, 4, record["time"].number()}); break;
        }
    }
    // Tasks that are equal in both values keep the order of keysById(), so the cards don't jump
    // about between updates.
    std::ranges::stable_sort(tasks,
        [](const Task& a, const Task& b) { return a.group != b.group ? a.group < b.group : a.order < b.order; });
    std::vector<std::int64_t> ids;
    for (const Task& task : tasks)
        ids.push_back(task.id);
    return ids;
}

// Brings the cards, the refresh price and the selection up to date. A caller that passes
// selectFirst must redraw the pane itself, as tabTapped() and backRefreshTaskList() do with
// reopenInfo().
void dailyTaskUI::updateTaskList(bool animate, bool selectFirst)
{
    const std::vector<std::int64_t> ids = shownTasks();
    ListView& list = child<ListView>(childNode(base(), "ListViewBg"), "ListViewTask");
    // The cards are rebuilt only if the tasks or their order have changed, or if they shall fade
    // in. Otherwise the existing cards are just redrawn.
    if (animate || !std::ranges::equal(ids, TaskListItem, {}, {}, &dailyTaskItem::TaskId)) {
        list.removeItems();
        // TaskListItem points into the rows that were just removed, so it has to be cleared along
        // with them.
        TaskListItem.clear();
        for (const std::int64_t id : ids) {
            const Ref<Widget> row = makeWidget<dailyTaskItem>();
            dailyTaskItem& card = *row->findAttachment<dailyTaskItem>();
            card.setInfo(id);
            // Touches go on to the list, which can then be scrolled from a card. For the same
            // reason the handler below ignores a touch that was a drag.
            row->setSwallows(false);
            row->onTap([this, id] {
                if (sceneFun.current()->dragged() || moving_ || id == selected())
                    return;
                BUTTON_SOUND();
                select(id);
                reopenInfo();
            });
            list.push(row);
            TaskListItem.push_back(&card);
        }
    }
    for (dailyTaskItem* const card : TaskListItem)
        card->setFrontStatu(dailyTaskItem::Appear, animate);

    const double cost = refreshCost();
    child<Label>(base(), "TextRefreshCostNum").setText(cost == 0 ? "免费" : Value(cost).toText());
    showType();
    const bool isSelectionGone = selected() == 0 || std::ranges::find(ids, selected()) == ids.end();
    // Without tasks the selection becomes 0, which the pane treats as "no task".
    if (selectFirst || isSelectionGone)
        dailytask_data.CurSelectDailyTaskId = ids.empty() ? 0 : ids.front();
    if (isSelectionGone)
        closeHeroList(); // a hero from the open list would join the team of the task that is selected now
    // The selection has changed without the caller asking for it, so the pane is redrawn here.
    if (!selectFirst && isSelectionGone) {
        updateCurTaskAssemble();
        updateTaskInfo();
    }
    // Runs after the selection is settled, since new cards start without a highlight and the old
    // highlight may be on the wrong card.
    for (dailyTaskItem* const card : TaskListItem)
        card->setSelect(card->TaskId == selected());
    after(0, [this] { showScrollArrows(); });
}

void dailyTaskUI::showType()
{
    for (const Kind& kind : kinds) {
        childNode(base(), format("Image_%s_select", kind.tab)).setVisible(kind.type == SelectTaskType);
        childNode(base(), format("Image_%s_unselect", kind.tab)).setVisible(kind.type != SelectTaskType);
    }
}

void dailyTaskUI::showScrollArrows()
{
    const ListView& list = child<ListView>(childNode(base(), "ListViewBg"), "ListViewTask");
    const double scrollY = list.inner().y();
    // The inner panel's y is 0 at the end of the list and negative at its start. With a height of
    // 400 and contents of 1000, y runs from -600 at the top to 0 at the bottom. The upper arrow
    // shows above -599 and the lower one below -1, so a deviation of one unit doesn't matter. If
    // everything fits, both stay hidden.
    childNode(base(), "topImg").setVisible(scrollY > list.height() - list.inner().height() + 1);
    childNode(base(), "bottomImg").setVisible(scrollY < -1);
}

// Changes the selection and the highlight only. The caller redraws the pane with reopenInfo().
void dailyTaskUI::select(std::int64_t taskId)
{
    dailytask_data.CurSelectDailyTaskId = taskId;
    // Makes the next update() show the remaining time at once and lets it send a status request
    // without waiting for the interval.
    refresh_time = SendChackTimeLastTime = 0;
    for (dailyTaskItem* const card : TaskListItem)
        card->setSelect(card->TaskId == taskId);
}

void dailyTaskUI::reopenInfo()
{
    hideScaleEffect(&pane());
    // Removes members who are away before updateTaskInfo() draws the team.
    updateCurTaskAssemble();
    updateTaskInfo();
    // Without a task, updateTaskInfo() has hidden the pane, and it must stay hidden.
    if (selected() != 0)
        showScaleEffect(&pane());
}

void dailyTaskUI::tabTapped(int type)
{
    constexpr double listDistance = 560;
    // A second tap during the slide would start another pair of moves and swap the list while it
    // is in sight.
    if (moving_)
        return;
    BUTTON_SOUND();
    if (type == SelectTaskType)
        return;
    moving_ = true;
    SelectTaskType = type;
    showType();
    // The list slides away by 560, gets its new cards while it is out of place, and slides back by
    // the same distance. It takes 0.4 seconds in all.
    childNode(childNode(base(), "ListViewBg"), "ListViewTask")
        .run(sequence({moveBy(slideSeconds, {0, listDistance}),
            [this] {
                updateTaskList(false, true);
                reopenInfo();
            },
            moveBy(slideSeconds, {0, -listDistance}), [this] { moving_ = false; }}));
}

// --- refreshing the tasks ---

double dailyTaskUI::refreshCost() const
{
    const Value prices = cfg("dailytaskrefreshcost");
    // The prices are numbered from 1 and rise to the last row, which then stays in force. With
    // five rows and seven paid refreshes so far, row 5 applies.
    const auto next = std::min(static_cast<std::int64_t>(dailytask_data.RefreshFeeCount) + 1,
        static_cast<std::int64_t>(prices.size()));
    return dailytask_data.RefreshFreeCount > 0 ? 0 : prices[next]["cost"].number();
}

void dailyTaskUI::refreshTapped()
{
    BUTTON_SOUND();
    if (refreshCost() > gPLAYER.getKeJin())
        return keZhuanNotEnough::open();
    // Stored for backRefreshTaskList(), because the counters behind refreshCost() may have changed
    // by the time the payment is booked.
    RefreshCostNum = refreshCost();
    gNet.SendPack(Value::record({{"cmd", CLI_SHUAXIN_RICHANG}}));
}

// Pays for the refresh, turns the old cards over and then replaces them by new ones. Everything
// scheduled here has to fit together: the flip takes 1.4 of the 2 seconds, the new cards fade in
// for 0.5 seconds, and PanelModel disappears after 2.5.
void dailyTaskUI::backRefreshTaskList()
{
    constexpr double flipSeconds = 2, appearSeconds = 0.5;
    gPLAYER.spendKeJin(RefreshCostNum);
    money_->updateInfo();
    childNode(base(), "PanelModel").setVisible(true);
    // The cards go by the state from their last redraw, so running and unclaimed expeditions keep
    // their face up.
    for (dailyTaskItem* const card : TaskListItem)
        card->playFlipToBack();
    after(flipSeconds, [this] {
        // The new tasks may not include the kind that was open.
        chooseType();
        updateTaskList(true, true);
        reopenInfo();
    });
    after(flipSeconds + appearSeconds, [this] { childNode(base(), "PanelModel").setVisible(false); });
}

// --- time ---

void dailyTaskUI::update(double)
{
    const double now = gTime.getServerTime();
    // The healing countdown is checked every frame and the rest once a second. Setting
    // refresh_time to 0 elsewhere brings the next round forward.
    updateDaoJiShi(now);
    if (now - refresh_time < 1)
        return;
    updateEachSecond(now);
    refresh_time = now;
}

void dailyTaskUI::updateEachSecond(double now)
{
    if (DailyTaskData::state(selected()) == ExpeditionRunning) {
        constexpr double minute = 60;
        // The record holds the time at which the expedition ends, and the table its length in
        // minutes. With an end at 1000 and a time of 880, 120 seconds are left. The limits prevent
        // a negative time and one longer than the whole expedition.
        const double left = std::clamp(run()["time"].number() - now, 0.0, row()["time"].number() * minute);
        if (left < 1)
            // The expedition ends now. Allows the next status request at once, so that the player does not have to wait
            // for the result.
            SendChackTimeLastTime = 0;
        child<Label>(infoPart("SpriteTimeInfoBg"), "TextTime").setText(TimeUtil::durationText(left));
    }
    if (isLoaded_)
        requestDueStatus(now);
    showMarks();
}

// An expedition consists of several fights, and its status changes after each of them. Requests the status of the
// expedition whose next fight ends first, but at most every ten seconds. If there is no reply, the request is repeated
// after that time.
void dailyTaskUI::requestDueStatus(double now)
{
    constexpr double minInterval = 10;
    auto& due = dailytask_data.DailyTaskChackStatusTime;
    // Entries of expeditions that are no longer running would come due again and again.
    std::erase_if(due, [](const auto& entry) { return DailyTaskData::state(entry.first) != ExpeditionRunning; });
    const auto first = std::ranges::min_element(due, {}, [](const auto& entry) { return entry.second; });
    if (first == due.end() || first->second > now || now < SendChackTimeLastTime)
        return;
    // The first value spaces out all requests, and the second moves this expedition back in the
    // queue. If two are due at 100, one is requested at 100 and becomes due again at 110. At 110
    // the other one, still at 100, gets its turn.
    SendChackTimeLastTime = now + minInterval;
    first->second = now + minInterval;
    gNet.SendPack(Value::record({{"cmd", CLI_CHECK_RICHANG}, {"id", first->first}}));
}

// A tab is marked while at least one expedition of its kind has an unclaimed reward, including
// tabs that are not open.
void dailyTaskUI::showMarks()
{
    for (const Kind& kind : kinds)
        childNode(base(), format("Image_red_%s", kind.tab))
            .setVisible(std::ranges::any_of(DailyTaskDataList.keysById(), [&kind](const Value& id) {
                return DailyTaskData::state(id.id()) == ExpeditionResolved
                    && DailyTaskData::row(id.id())["type"].integer() == kind.type;
            }));
}

// The list is updated for any expedition, but the pane only for the selected one. The result of
// another stays stored until its task is selected, when updateCurTaskAssemble() plays it.
void dailyTaskUI::backCheckRichang(std::int64_t taskId)
{
    updateTaskList();
    if (taskId != selected())
        return;
    updateTaskInfo();
    // Comes after updateTaskInfo(), which puts the current members into the icons. Fallen heroes
    // are shown after each fight, the monsters only after a victory.
    playDeaths(false);
    playResult();
}

// --- results ---

void dailyTaskUI::playResult()
{
    constexpr double deathSeconds = 0.5;
    const auto result = dailytask_data.DailyTaskSettlementDataList.find(selected());
    if (result == dailytask_data.DailyTaskSettlementDataList.end())
        return;
    // Read before the entry is erased, as the iterator is invalid afterwards. Erasing it makes
    // sure that the result plays only once.
    const bool won = result->second;
    dailytask_data.DailyTaskSettlementDataList.erase(result);
    playDeaths(won);
    // Leaves half a second for the deaths before the large effect covers the panel.
    after(deathSeconds, [this, won] {
        won ? playEffect("ui_0394", "SpriteVictoryEffect", "1_1", "1_2")
            : playEffect("ui_0396", "SpriteFailureEffect", "1_1", "1_2");
    });
}

// Plays the deaths of the team and, if `monsters` is true, of the enemies too. It can be called
// repeatedly, because the heroes whose deaths were shown are remembered for each task.
void dailyTaskUI::playDeaths(bool monsters)
{
    if (monsters)
        for (dailyRoleIcon* const enemy : enemies_)
            if (enemy->kind() == MonsterSlot)
                enemy->playDeadSpine();
    std::set<std::string>& shownDeaths = dailytask_data.DailyTaskHeroDeadedDataList[selected()];
    const Value members = run()["MercenaryList"];
    for (std::size_t slot = 0; slot < members.size() && slot < team_.size(); ++slot) {
        const Value member = members[slot];
        // A friend is identified by playerId, and an own hero, who has none, by uid.
        const Value memberId = member["playerId"].isNull() ? member["uid"] : member["playerId"];
        // insert() reports success only for an id that is new to the set, so a hero who died
        // earlier doesn't fall again after the next fight.
        if (member["hp"].integer() == 0 && shownDeaths.insert(memberId.toText()).second)
            team_[slot]->playDeadSpine();
    }
}

// Plays an effect over the panel for two seconds. `picture` names the caption to show, and null
// hides both captions. If `then` is given, it repeats after `first`.
void dailyTaskUI::playEffect(std::string_view skeleton, const char* picture, std::string_view first, std::string_view then)
{
    constexpr double effectSeconds = 2;
    Node& layer = childNode(base(), "PanelEffect");
    for (const char* name : {"SpriteVictoryEffect", "SpriteFailureEffect"})
        childNode(layer, name).setVisible(picture && std::string_view(name) == picture);
    layer.setVisible(true);
    SP& effect = childNode(layer, "NodeEffectPos").add(SP::create(skeleton));
    effect.setAnimation(0, first);
    if (!then.empty())
        effect.addAnimation(0, then, true);
    // The reference keeps the effect alive until it is removed. The layer is hidden only when no
    // effect remains: if a second one starts a second after the first, the layer stays for three
    // seconds.
    after(effectSeconds, [&layer, shownEffect = Ref<Node>(&effect)] {
        shownEffect->remove();
        layer.setVisible(!childNode(layer, "NodeEffectPos").children().empty());
    });
}

// Collects what was gained and shows it. It works with taskId instead of the selection, since
// another task may have been selected in the meantime. The remembered deaths are dropped, as this
// run is over.
void dailyTaskUI::backLingQuReward(std::int64_t taskId, bool gainedExperience)
{
    dailytask_data.DailyTaskHeroDeadedDataList.erase(taskId);
    const Value task = DailyTaskData::row(taskId), rewards = Value::list();
    if (gainedExperience)
        rewards.push(Value::record({{"id", ItemId::HeroExperience}, {"count", task["rewardExp"]}}));
    // Tier 1 is the experience above, so the sets start at 2. Three stars bring the items of
    // rewardSet2 and rewardSet3, and one star brings none.
    for (std::int64_t tier = 2; tier <= DailyTaskData::stars(DailyTaskData::record(taskId)); ++tier)
        for (const Value& item : propsetid(task[format("rewardSet%d", tier)]).items())
            rewards.push(Value::record({{"id", item["id"]}, {"count", item["num"]}}));
    money_->updateInfo();
    if (rewards.empty())
        return sceneFun.toast("去的都是好友，没有英雄得到经验");
    // Both sets may contain the same item, so the entries are merged by id before they are shown.
    NewGetPropsUI::open(mergedById(rewards));
}
