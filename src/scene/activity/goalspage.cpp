/*
 * Draws lists of goals with their rewards, either as rows or as a lantern for each login day, and
 * sends the player's claims. A page first shows the progress that activeModule holds, then
 * requests new progress for each list; each reply redraws the page and calls `changed`. A claim
 * passes through the choice box if the goal asks for a choice, and ends in a reward box or, on
 * failure, in a new request for progress. The reply handlers do not read progress from the reply
 * but look it up in activeModule again.
 */
#include "scene/activity/activitypage.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/results.h"
#include "scene/base/messageboxes.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"

#include <cmath>

namespace {

// Collects the filled reward slots of a goal and skips those whose id is 0, so positions in the
// result can differ from slot numbers: with reid1 and reid3 set and reid2 at 0, the list has two
// entries.
Value itemsOf(const Value& goal)
{
    const Value items = Value::list();
    for (int at = 1; at <= 4; ++at)
        if (goal[format("reid%d", at)].id() != 0)
            items.push(Value::record({{"id", goal[format("reid%d", at)]}, {"count", goal[format("renum%d", at)]}}));
    return items;
}

// Returns what the insurance needs: the player's level (`fldengji`), VIP level (`flVIP`) or diamonds (`flkezuan`).
std::int64_t insuranceRule(std::string_view name) { return cfg("activecommon", name)["value"].integer(); }

// Shows a goal's rewards in the cells prop_1 to prop_4 of its row.
void showItems(Node& row, const Value& goal)
{
    constexpr int cellCount = 4;
    for (int at = 1; at <= cellCount; ++at) {
        Node& cell = childNode(row, format("prop_%d", at));
        const Value id = goal[format("reid%d", at)];
        // Rows are reused for other goals, so an empty slot must hide its cell. The other cells
        // keep their places.
        cell.setVisible(id.id() != 0);
        if (id.id() != 0)
            showItemInCell(cell, id, goal[format("renum%d", at)])
                .showSelectFrame(goal[format("reward_focus%d", at)].integer() != 0);
    }
}

// Shows at the end of the row whether the reward can be claimed, is claimed, is sold out, or is not reached yet.
void showState(Node& row, const GoalProgress& state)
{
    childNode(row, "get").setVisible(state.hasClaimable());
    childNode(row, "on").setVisible(state.hasClaimable());
    childNode(row, "got").setVisible(state.claimed);
    childNode(row, "sold").setVisible(state.soldOut());
    // What remains when none of the states above holds, so a row never stands without a sign at
    // its end.
    childNode(row, "wait").setVisible(!state.hasClaimable() && !state.claimed && !state.soldOut());
}

// Base class for pages with goals. The derived classes decide what a goal looks like.
class GoalPage : public ActivityPage {
public:
    // The page keeps its own copy of the lists. Pages that read lists().front() need at least one.
    explicit GoalPage(std::vector<GoalList> lists) : lists_(std::move(lists)) {}
    // Draws first, so that the page does not wait for the server. Each reply then redraws the
    // whole page, so three answered lists mean four redraws.
    void load() override
    {
        redraw();
        for (const GoalList& list : lists_)
            requestProgress(list);
    }
    bool hasClaimable() const override
    {
        return std::ranges::any_of(lists_, [](const GoalList& list) { return activeModule.hasClaimable(list); });
    }
    // A goal that is merely not reached yet keeps the page unfinished. A page without goals counts
    // as finished, because all_of is true for an empty range.
    bool isFinished() const override
    {
        return std::ranges::all_of(lists_, [](const GoalList& list) {
            return std::ranges::all_of(activeModule.goals(list), [&](const Value& goal) {
                const GoalProgress state = activeModule.state(list, goal);
                return state.claimed || state.soldOut();
            });
        });
    }

protected:
    // A goal without a choice is sent at once with an empty pick, which send() takes to mean all
    // of its rewards.
    void claim(const GoalList& list, const Value& goal)
    {
        if (goal["choice"].integer() == 0)
            return send(list, goal, {});
        // The box stays open after this call returns, so `list` and `goal` are captured as copies.
        // `this` is usable because pickReward() drops the choice once the page's node is gone.
        pickReward(node(), itemsOf(goal), [this, list, goal](const Value& picked) { send(list, goal, picked); });
    }
    const std::vector<GoalList>& lists() const { return lists_; }

private:
    // Requests the player's progress and how many of the limited rewards are left, and shows them. Then calls `done`.
    void requestProgress(const GoalList& list, std::function<void()> done = [] {})
    {
        // Null for a list that belongs to no goal set. Such a list uses the loop activity commands
        // here and in send().
        const activities::GoalSet* set = activities::findGoalSet(list.key);
        const Value request = Value::record({{"cmd", set ? set->load : CLI_LOAD_LOOP_ACTIVE_MAIN}});
        if (set && set->load == CLI_HUODONG_RECODE_LOAD)
            request.set("id", list.key);
        // A negative kind means that there is no type to send; 0 is sent like any other.
        if (set && set->kind >= 0)
            request.set("type", set->kind);
        // `done` runs after the redraw, so a failed claim can judge the goal by the state that
        // activeModule holds after this reply.
        const auto showProgress = [this, done = std::move(done)](const Value&) {
            redrawAndNotify();
            done();
        };
        gNet.request(node(), request, showProgress, GameConnection::withoutLock);
    }
    // An empty `picked` claims everything, otherwise it is the id of the chosen item. Lists in a
    // goal set send the goal as `id`; the others send it as `itemId` and must add the id of their
    // round.
    void send(const GoalList& list, const Value& goal, const Value& picked)
    {
        const activities::GoalSet* set = activities::findGoalSet(list.key);
        const Value request = Value::record({{"cmd", set ? set->claim : CLI_LOOP_ACTIVE_GET},
            {set ? "id" : "itemId", goal["id"].toText()}});
        if (!set)
            request.set("activityId", list.round["ID"].toText());
        if (set && set->kind >= 0)
            request.set("type", set->kind);
        if (!picked.missing())
            request.set("objId", picked);
        // The reward box is filled from the goal, not from the reply. If a goal offers items 11,
        // 12 and 13 and the player picked 12, only 12 is listed.
        const Value items = Value::list();
        for (const Value& item : itemsOf(goal).items())
            if (picked.missing() || item["id"] == picked)
                items.push(item);
        gNet.request(node(), request, [this, list, goal, items](const Value& reply) {
            if (isSuccess(reply)) {
                showGetRewardBox(items);
                return redrawAndNotify();
            }
            if (resultOf(reply) == notSaved) // the player already sees a message about the server's full disk
                return requestProgress(list);
            // Only the new progress shows whether another player has taken the last one of a limited reward.
            requestProgress(list, [list, goal] {
                const bool isSoldOut = activeModule.state(list, goal).soldOut();
                sceneFun.toast(isSoldOut ? "奖励已抢光" : "领取失败，请稍后再试");
            });
        });
    }
    // Redraws before notifying, so the page is up to date when `changed` runs. The first redraw in
    // load() bypasses this and notifies nobody.
    void redrawAndNotify()
    {
        redraw();
        changed();
    }

    std::vector<GoalList> lists_;
};

// Shows one row per goal, in the order of the lists, below an extra row if insurance is sold.
class GoalListPage : public GoalPage {
public:
    using GoalPage::GoalPage;
    void onAttach() override
    {
        // The layout's first item serves as the pattern for new rows. It must be cloned before the
        // list is emptied.
        model_ = list().item(0)->clone();
        list().removeItems();
    }
    void redraw() override;

private:
    ListView& list() const { return getChildByName<ListView>("list"); }
    Node& row(std::size_t at);
    void fill(Node& row, const GoalList& goalList, const Value& goal);
    // Only the first list is checked, so the insurance list has to come first to get its extra
    // row.
    bool sellsInsurance() const { return lists().front().key == ACTIVITY_DATA_KEY::BAOXIAN_FANLI; }
    void fillInsurance(Node& row);
    void buyInsurance();

    Ref<Node> model_;
};

// Returns an existing row or appends one. It adds a single row at most, so callers must count up
// from 0 without gaps: with three rows, row(3) creates the fourth.
Node& GoalListPage::row(std::size_t at)
{
    if (at >= list().items().size())
        list().push(model_->clone());
    return *list().item(at);
}

// Refills rows from the top and removes the surplus. If eight rows exist and six are needed, rows
// 0 to 5 are refilled and index 6 is removed twice, as the next row moves up each time.
void GoalListPage::redraw()
{
    std::size_t at = 0;
    if (sellsInsurance())
        fillInsurance(row(at++));
    for (const GoalList& goalList : lists())
        for (const Value& goal : activeModule.goals(goalList))
            fill(row(at++), goalList, goal);
    while (list().items().size() > at)
        list().removeItem(at);
}

// Sets every changing part anew, because the row may have shown another goal before.
void GoalListPage::fill(Node& row, const GoalList& goalList, const Value& goal)
{
    const GoalProgress state = activeModule.state(goalList, goal);
    const double target = goal["condition"].number();
    // Values of `condition_type`; the unnumbered ones count on, so Fights is 2, Level is 3 and
    // Heroes is 30.
    enum { Tier = 1, Fights, Level, Grade = 29, Heroes };
    const auto type = goal["condition_type"].integer();
    // For these types the bar shows the goal's name instead of numbers, except in lists with
    // planKey.
    const bool named = goalList.key != activities::planKey && (type == Tier || type == Level || type == Grade);
    child<Sprite>(row, "icon").setPicture("images/ui/activity/" + goal["itemicon"].text());
    child<Label>(row, "des").setText(goal["des"].toText());
    Node& bar = childNode(row, "bar");
    // Progress 30 of 40 fills 75 percent, and 50 of 40 stops at 100. A target of 0 gives an empty
    // bar instead of a division by zero.
    child<LoadingBar>(bar, "fill").setPercent(target > 0 ? 100 * std::min(1.0, state.progress / target) : 0);
    const char* unit = "";
    if (type == Heroes)
        unit = "名";
    else if (type == Fights && goalList.key == ACTIVITY_DATA_KEY::ALL_ATHLETICS)
        unit = "次";
    // Capped like the bar, so 50 of 40 reads 40/40; the cast drops fractions.
    const auto progress = static_cast<std::int64_t>(std::min(state.progress, target));
    child<Label>(bar, "num")
        .setText(named ? goal["name"].toText() : format("%d/%d%s", progress, goal["condition"].integer(), unit));
    Label& left = child<Label>(row, "limit");
    // A negative `left` means no limit, which is mentioned only if `des_type` is 1. A `left` of 0
    // is still shown as a number.
    left.setVisible(state.left >= 0 || goal["des_type"].integer() == 1);
    left.setText(state.left >= 0 ? format("剩余数量：%d", static_cast<std::int64_t>(state.left)) : "剩余数量：无限");
    childNode(row, "choice").setVisible(goal["choice"].integer() != 0);
    for (int ribbon = 1; ribbon <= 2; ++ribbon)
        childNode(row, format("focus_%d", ribbon)).setVisible(goal["focus_type"].integer() == ribbon);
    // Only the insurance row sells something; fillInsurance() shows this button again after
    // calling fill().
    childNode(row, "buy").setVisible(false);
    child<Label>(row, "wait").setText(activities::lacksInsurance(gROLEDATA, goalList.key) ? "未投保" : "未达成");
    showItems(row, goal);
    showState(row, state);
    childNode(row, "bar").setVisible(true);
    // Captures copies, since the tap comes long after the loop in redraw() has ended.
    child<Widget>(row, "get").onTap([this, goalList, goal] {
        BUTTON_SOUND();
        claim(goalList, goal);
    });
}

// --- the row that sells the insurance, above the goals ---

void GoalListPage::fillInsurance(Node& row)
{
    const bool isInsured = gROLEDATA["DataBuff"]["BaoXian"]["Buy"].integer() != 0;
    // Borrows fill() with a goal that has just a picture and a text. This must come first, because
    // fill() sets the visibility and the texts that the lines below override.
    fill(row, {.key = std::string(activities::planKey)},
        Value::record({{"itemicon", "baoxiang3.png"},
            {"des", format("VIP%d级以上只需花费%d氪钻", insuranceRule("flVIP"), insuranceRule("flkezuan"))}}));
    child<Label>(row, "des").setBox({400, 30}); // this row has no rewards beside the text
    for (const char* state : {"bar", "get", "on", "got", "sold", "wait"})
        childNode(row, state).setVisible(false);
    Label& text = child<Label>(row, "limit");
    text.setVisible(true);
    // The bar is hidden in this row, so the number of insured players takes its height.
    text.setY(childNode(row, "bar").y());
    text.setText(format("全服已投保 %d 人", static_cast<std::int64_t>(activeModule.insuredPlayers())));
    Widget& buy = child<Widget>(row, "buy");
    // The buy button and the `wait` label exclude each other: one before the purchase, the other
    // after it.
    buy.setVisible(!isInsured);
    childNode(row, "wait").setVisible(isInsured);
    child<Label>(row, "wait").setText(isInsured ? "已投保" : "未投保");
    child<Label>(buy, "num").setText(std::to_string(insuranceRule("flkezuan")));
    buy.onTap([this] {
        BUTTON_SOUND();
        buyInsurance();
    });
}

// Checks level, then VIP level, then diamonds, and stops at the first that falls short. A player
// exactly at a minimum passes: if `fldengji` were 30, level 29 would be refused and 30 accepted.
void GoalListPage::buyInsurance()
{
    if (const auto level = insuranceRule("fldengji"); gPLAYER.getRoleLevel() < level)
        return sceneFun.toast(format("%d级以上才能购买。", level));
    if (const auto level = insuranceRule("flVIP"); gROLEDATA["DataBuff"]["Vip"]["Lev"].integer() < level)
        return keZhuanNotEnough::open(format("VIP%d以上才能购买。", level));
    if (afford(OBJID::KEJIN, static_cast<double>(insuranceRule("flkezuan"))))
        gNet.request(node(), Value::record({{"cmd", CLI_BAOXIAN_BUY}}), [this](const Value& reply) {
            if (!isSuccess(reply))
                sceneFun.toast("投保失败，请稍后再试");
            // Runs after success and failure alike, so the row and the goals follow the server's
            // data in both cases.
            load();
            changed();
        });
}

// --- rewards for signing in, with a lantern for each day ---

class LoginsPage : public GoalPage {
public:
    using GoalPage::GoalPage;
    void onAttach() override
    {
        list().setItemTemplate(list().item(0)->clone());
        list().removeItems();
    }
    void redraw() override;

private:
    ListView& list() const { return getChildByName<ListView>("list"); }
    static void light(Node& lantern);
};

// Lowers the opacity first, so that the fade has something to show.
void LoginsPage::light(Node& lantern)
{
    constexpr double fadeSeconds = 0.3;
    lantern.setOpacity(40);
    lantern.run(fadeIn(fadeSeconds));
    TICK_SOUND();
}

// Shows the first list only, ordered by the number of days needed. The sort works on a copy of the
// goals.
void LoginsPage::redraw()
{
    std::vector<Value> days = activeModule.goals(lists().front());
    std::ranges::sort(days, {}, [](const Value& goal) { return goal["condition"].integer(); });
    std::size_t at = 0;
    for (const Value& goal : days) {
        const bool isNew = at == list().items().size();
        Node& day = isNew ? list().pushNewItem() : *list().item(at);
        ++at;
        const GoalProgress state = activeModule.state(lists().front(), goal);
        const auto neededDays = goal["condition"].integer(), loginDays = static_cast<std::int64_t>(state.progress);
        // `on` covers days that are reached but have nothing to claim now. With 5 login days, a
        // claimed goal for 3 days is `on` and one for 7 days is `off`.
        const char* lantern = state.hasClaimable() ? "now" : loginDays >= neededDays ? "on" : "off";
        child<Sprite>(day, "lantern").setPicture(format("images/activity/lantern-%s.png", lantern));
        child<Label>(day, "day").setText(goal["condition"].toText());
        child<Label>(day, "des").setText(format("(累计登录%d天)", neededDays));
        child<Label>(day, "wait").setText(format("(%d/%d)", loginDays, neededDays));
        showItems(day, goal);
        showState(day, state);
        // Later redraws reuse the items, so the fade and its sound do not repeat with each reply.
        if (isNew && state.hasClaimable()) // the page has just opened
            light(childNode(day, "lantern"));
        child<Widget>(day, "get").onTap([this, goal] {
            BUTTON_SOUND();
            claim(lists().front(), goal);
        });
    }
}

// --- the box in which the player chooses one of several rewards ---

class pickBox : public baseUI {
public:
    pickBox(const Value& items, std::function<void(const Value&)> picked)
        : baseUI("ui_activity/l_pick"), picked_(std::move(picked))
    {
        Node& box = getChildByName("dialog");
        closedBy(*rootLayout(), {"PanelMask"});
        closedBy(box, {"Button_close"});
        Widget& sure = child<Widget>(box, "Button_sure");
        setButtonEnable(sure, false);
        const double apart = childNode(box, "prop_2").x() - childNode(box, "prop_1").x();
        // Half the width of the unused places. With cells 100 apart and three items, everything
        // moves right by 100 * (4 - 3) / 2 = 50; four items do not move.
        const double right = apart * (maxItems - static_cast<double>(items.size())) / 2;
        for (std::size_t at = 0; at < maxItems; ++at) {
            Node &cell = childNode(box, format("prop_%d", at + 1)), &name = childNode(box, format("name_%d", at + 1));
            for (Node* part : {&cell, &name}) {
                part->setVisible(at < items.size());
                part->setX(part->x() + right); // keeps the items centred, however many there are
            }
            if (at >= items.size())
                continue;
            const Value item = items[at];
            dynamic_cast<Label&>(name).setText(cfg("object", item["id"])["name"].toText());
            Prop_icon_x& icon = binding<Prop_icon_x>(cell);
            icon.setIcon(item["id"], item["count"]);
            icons_.push_back(&icon);
            // The handler reads icons_ when tapped, so it also reaches the cells that the loop
            // adds after this one.
            icon.onTap([this, &sure](const Value& id) {
                BUTTON_SOUND();
                chosen_ = id;
                for (Prop_icon_x* other : icons_)
                    other->showSelectFrame(other->id() == id);
                setButtonEnable(sure, true);
            });
        }
        sure.onTap([this] {
            BUTTON_SOUND();
            // Copies both before closing, so the callback does not depend on members of a closed
            // box.
            const auto callback = picked_;
            const Value id = chosen_;
            close();
            callback(id);
        });
    }

private:
    static constexpr std::size_t maxItems = 4;
    std::function<void(const Value&)> picked_;
    // Not owned; the icons belong to the cells of this box.
    std::vector<Prop_icon_x*> icons_;
    // Empty until the first tap on an item, which is also what enables the confirm button.
    Value chosen_;
};

} // namespace

// The box is added to the scene, not to the page, so it can outlast the page. The weak pointer
// then discards the choice instead of calling into a page that is gone.
void pickReward(Node& page, const Value& items, std::function<void(const Value& id)> picked)
{
    const auto box = make<pickBox>(items, [weakPage = Weak<Node>(&page), picked = std::move(picked)](const Value& id) {
        if (weakPage)
            picked(id);
    });
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    box->showScaleEffect();
}

Ref<Widget> goalsPage(std::vector<GoalList> lists)
{
    const Ref<Widget> page = widgetLayout("ui_activity/l_goals");
    page->attach<GoalListPage>(std::move(lists));
    return page;
}

Ref<Widget> loginsPage(const GoalList& list)
{
    const Ref<Widget> page = widgetLayout("ui_activity/l_logins");
    page->attach<LoginsPage>(std::vector<GoalList>{list});
    return page;
}
