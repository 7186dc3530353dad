/*
 * Runs one entry in the list of achievements: a header with icon, texts and reward, and a panel
 * that opens below it. onAttach() must come first, as setKey() uses the icons that it finds.
 * setKey() fills the entry and closes it; setItem() redraws what depends on the player's state.
 * Opening builds one of three panels from a Details value, moves the header up and reports the new
 * height through resized_. Taps that collect a reward only pass the id to claimed_; the state is
 * not changed here.
 */
#include "scene/achievement/achievementitem.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "progress/vip.h"
#include "rules/timeutil.h"
#include "scene/base/basescene.h"
#include "scene/base/press.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/scenefun.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

enum ConditionType : int { Monsters = 1, Items, Level, Others, Recharged = 7, GoldHeld = 15 };
// Values of the ui_type column. Any other value gives the row of icons.
enum Style : int { Bar = 1, Grid };

// An achievement whose details are shown by conditionGrid(), iconRow() or progressBar().
struct Details {
    Value row, state;
    int type() const { return static_cast<int>(row["condition_type"].integer()); }
    bool done() const { return state["Finish"].integer() == 1; }
};

void fillLine(Node& line, std::string_view text, bool done)
{
    child<Label>(line, "Text").setText(text);
    childNode(line, "Image_gou").setVisible(done);
}

// Shows the conditions and the player's progress as texts, with three conditions in each line.
Ref<Widget> conditionGrid(const Details& details)
{
    constexpr double lineHeight = 45, cellWidth = 206;
    constexpr int perLine = 3;
    const Ref<Widget> grid = widgetLayout("ui_achievement/n_ach_item_expand_1");
    const Ref<Node> model = childNode(*grid, "Panel_model").detach();
    const Value conditions = details.row["condition"], remaining = details.state["Condition"];
    if ((details.type() != Monsters && details.type() != Items) || !conditions.isList()) {
        grid->setSize(grid->width(), lineHeight);
        Node& line = grid->add(model->clone());
        line.setPosition(0, 0);
        fillLine(line, details.row["describe"].view(), details.done());
        return grid;
    }
    const int count = static_cast<int>(conditions.size());
    // Rounds up to full lines: 7 conditions give (7 + 2) / 3 = 3 lines and a height of 135.
    const double height = lineHeight * ((count + perLine - 1) / perLine);
    grid->setSize(grid->width(), height);
    for (int at = 0; at < count; ++at) {
        const double needed = conditions[at][1].number();
        // The state holds what is still to be done, not what has been done: 10 needed and 4
        // remaining show as 6/10. Without a list of remaining amounts the progress is 0, and a
        // finished achievement shows the full amount.
        const double done = details.done() ? needed : remaining.isList() ? needed - remaining[at][1].number() : 0;
        Node& line = grid->add(model->clone());
        // Positions count from the bottom, so lines are placed downwards from the top. With 7
        // conditions, the one at index 4 goes to x = 206 and y = 135 - 90 = 45.
        line.setPosition(cellWidth * (at % perLine), height - lineHeight * (at / perLine + 1));
        const Value name = cfg(details.type() == Monsters ? "rolelist" : "object", conditions[at][0])["name"];
        fillLine(line, format("%s/%s %s", Value(done).toText(), Value(needed).toText(), name.toText()), done >= needed);
    }
    return grid;
}

// Returns a row of icons. They show what the player needs for this achievement: items, or other achievements. Icons of
// achievements that the player has not reached yet are grey.
Ref<Widget> iconRow(const Details& details)
{
    const Ref<Widget> strip = widgetLayout("ui_achievement/n_ach_item_expand_2");
    ListView& list = child<ListView>(*strip, "ListView");
    // The Ref keeps the template alive when the list is emptied next.
    const Ref<Node> model(list.item(0));
    list.removeItems();
    for (const Value& pair : details.row["condition"].items()) {
        const Ref<Node> cell = model->clone();
        Prop_icon_x& icon = binding<Prop_icon_x>(childNode(*cell, "icon"));
        icon.setTouchEnabled(false);
        if (details.type() == Others) {
            icon.setIcon(pair[0], 1, Prop_icon_x::Achievement);
            icon.setGray(getAchDataByKey(pair[0])["Finish"].integer() != 1);
        } else if (details.type() == Items) {
            icon.setIcon(pair[0], 1);
        }
        child<Label>(*cell, "Text_name")
            .setText(details.type() == Others ? cfg("achievement", pair[0])["name"].toText() : pair[1].toText());
        list.push(cell);
    }
    return strip;
}

double progressOf(const Details& details, double target)
{
    // Live values such as gold can fall again, so a finished achievement is shown as full whatever
    // they are now.
    if (details.done())
        return target;
    switch (details.type()) {
    case Level: return static_cast<double>(gPLAYER.getRoleLevel());
    case Recharged: return gVip.getMoneyExp();
    case GoldHeld: return gPLAYER.getGold();
    // Here too the state holds the remainder: a target of 50 with 20 left gives 30.
    default: return details.state["Condition"].isNumber() ? target - details.state["Condition"].number() : 0;
    }
}

Ref<Widget> progressBar(const Details& details)
{
    const Ref<Widget> bar = widgetLayout("ui_achievement/n_ach_item_expand_3");
    const double target = details.row["condition"].number(), progress = std::max(0.0, progressOf(details, target));
    child<LoadingBar>(childNode(*bar, "bar"), "LoadingBar").setPercent(target > 0 ? progress / target * 100 : 0);
    child<Label>(*bar, "Text").setText(format("%s/%s", Value(progress).toText(), Value(target).toText()));
    return bar;
}

} // namespace

std::string fomattime(double time)
{
    const auto date = TimeUtil::dateOf(time);
    // A time of 0 or less means no date and gives an empty text. Months and days get two digits: 3
    // becomes 03.
    return time > 0 ? format("%d/%02d/%02d", date.year, date.month, date.day) : "";
}

void AchievementItem::onAttach()
{
    icon_ = &binding<Prop_icon_x>(childNode(info(), "icon"));
    icon_->setTouchEnabled(false);
    reward_ = &binding<Prop_icon_x>(childNode(info(), "reward"));
    reward_->setSwallowEnabled(false);
    reward_->onTap([this](const Value&) { onClickButtonReward(); });
    // The id is read when the tap comes, so the entry can be given another key later.
    onTapWithSound(info(), "Text_state", [this] { claimed_(row_["id"]); });
    Widget& arrow = child<Widget>(info(), "Panel_arrow");
    arrow.setSwallows(false);
    arrow.onTap([this] {
        // The end of a drag over the arrow must not count as a tap.
        if (sceneFun.current()->dragged())
            return;
        BUTTON_SOUND();
        getChildByName("Panel_expand").visible() ? hideExpandLayer() : showExpandLayer();
    });
}

Value AchievementItem::state() const { return getAchDataByKey(key_); }

void AchievementItem::setKey(const Value& key)
{
    // key_ has to be set before state() is used below, because state() looks it up.
    key_ = key;
    row_ = cfg("achievement", key);
    icon_->setIcon(key, 1, Prop_icon_x::Achievement);
    reward_->setIcon(row_["reward_id"], row_["reward_num"]);
    child<Label>(info(), "Text_name").setText(row_["name"].toText());
    child<Label>(info(), "Text_desc").setText(row_["describe"].toText());
    child<Label>(info(), "Text_time").setText(fomattime(state()["time"].number()));
    setItem();
    // Closes a panel left open for the previous key and reports the height through resized_.
    hideExpandLayer();
}

void AchievementItem::setItem()
{
    const bool done = state()["Finish"].integer() == 1, taken = state()["LingQu"].integer() == 1;
    reward_->setGouIsVisible(done && taken);
    childNode(info(), "lit").setVisible(done && !taken);
    childNode(info(), "Text_state").setVisible(done && !taken);
    for (const auto& [holder, skeleton, animation] :
        {std::tuple{"effect_back", "ui_0158", "1_2"}, {"effect_front", "ui_0165", "1_1"}}) {
        childNode(info(), holder).removeChildren();
        if (done && !taken)
            childNode(info(), holder).add(SP::create(skeleton)).setAnimation(0, animation, true);
    }
}

void AchievementItem::onClickButtonReward()
{
    BUTTON_SOUND();
    if (state()["Finish"].integer() == 1 && state()["LingQu"].integer() != 1)
        claimed_(row_["id"]);
    else
        Prop_tips_UI::open(row_["reward_id"]);
}

void AchievementItem::showExpandLayer()
{
    constexpr double gap = 5;
    // The panel is a snapshot: setItem() does not rebuild it, so it shows new progress only when
    // opened again.
    const Details details{row_, state()};
    const auto style = row_["ui_type"].integer();
    const Ref<Widget> panel = style == Grid ? conditionGrid(details) : style == Bar ? progressBar(details) : iconRow(details);
    Node& area = getChildByName("Panel_expand");
    area.removeChildren();
    area.setSize(area.width(), panel->height());
    area.add(panel);
    area.setVisible(true);
    childNode(childNode(info(), "Panel_arrow"), "Image_up").setVisible(true);
    childNode(childNode(info(), "Panel_arrow"), "Image_down").setVisible(false);
    // The header moves up to make room below it: a panel of 135 puts it at y = 140 and makes the
    // node 140 higher.
    info().setY(panel->height() + gap);
    childNode(node(), "ground").setSize(width, height + panel->height() + gap);
    node().setSize(width, height + panel->height() + gap);
    resized_(node().height());
}

void AchievementItem::hideExpandLayer()
{
    Node& area = getChildByName("Panel_expand");
    area.removeChildren();
    area.setVisible(false);
    childNode(childNode(info(), "Panel_arrow"), "Image_up").setVisible(false);
    childNode(childNode(info(), "Panel_arrow"), "Image_down").setVisible(true);
    info().setY(0);
    childNode(node(), "ground").setSize(width, height);
    node().setSize(width, height);
    // This also runs when the entry was closed already, as from setKey(), so resized_ must cope
    // with an unchanged height.
    resized_(height);
}
