#include "scene/achievement/achievementui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/achievement/achievementitem.h"
#include "scene/achievement/achievementpopups.h"
#include "scene/common/dropdown.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/sliderbar.h"
#include "timeupdate/timeupdate.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

constexpr int recentCount = 5, hidden = 2;

bool isDone(const Value& key) { return getAchDataByKey(key)["Finish"].integer() == 1; }
bool isTaken(const Value& key) { return getAchDataByKey(key)["LingQu"].integer() == 1; }

} // namespace

const screens::Registered<AchievementUI> registered("AchievementUI");

AchievementUI::AchievementUI(Node* host) : baseUI("ui_achievement/l_achievementui", host)
{
    filter_ = &binding<Drop_down_list>(part("filter"));
    filter_->setArrowButtonPosition({125, 13});
    for (const char* title : {"全部", "未完成", "已完成", "全部"}) {
        const Ref<Widget> item = widgetLayout("ui_achievement/n_filter_drop_item");
        child<Label>(childNode(*item, "Panel_item"), "Text_title").setText(title);
        filter_->setItem(item);
    }
    filter_->setCallBackFun([this](Widget& option, TouchPhase phase) {
        if (phase == TouchPhase::Ended)
            onClickFilterItem(static_cast<Filter>(option.parent()->tag()));
    });
    slider_ = &binding<sliderBar>(part("scrollbar"));
    slider_->setInfo(list());
    list().onScroll([this](ScrollView::Event) { slider_->sliderBarScrolling(); });
    for (int tab = 1; tab <= types + 1; ++tab)
        child<Widget>(page(), format("Button_%d", tab)).onTap([this, tab] {
            BUTTON_SOUND();
            if (tab != tab_)
                setSelectButton(tab);
        });
    setSelectButton(1);
    keepUpToDate(*this, [this] { refresh(); });
}

ListView& AchievementUI::list() const { return child<ListView>(page(), "ListView"); }

void AchievementUI::setSelectButton(int tab)
{
    tab_ = tab;
    for (int at = 1; at <= types + 1; ++at)
        child<Widget>(page(), format("Button_%d", at)).setBright(at != tab);
    for (const char* name : {"Panel_recent", "Panel_yilan"})
        part(name).setVisible(tab == 1);
    for (const char* name : {"ListView", "scrollbar", "filter"})
        part(name).setVisible(tab != 1);
    part("Text_empty").setVisible(false);
    updateRedPoint();
    if (tab == 1) {
        showLatest();
        setYilanPanel();
    } else {
        resetListView();
    }
    showScrollArrows();
}

// --- the overview ---

void AchievementUI::showLatest()
{
    std::vector<Value> done;
    for (const Value& key : cfg("achievement").keysById())
        if (isDone(key))
            done.push_back(key);
    std::ranges::stable_sort(done, [](const Value& a, const Value& b) {
        return getAchDataByKey(a)["time"].number() > getAchDataByKey(b)["time"].number();
    });
    childNode(part("Panel_recent"), "Text_none").setVisible(done.empty());
    for (int at = 0; at < recentCount; ++at) {
        Widget& slot = child<Widget>(part("Panel_recent"), format("Panel_%d", at + 1));
        slot.setVisible(at < static_cast<int>(done.size()));
        if (!slot.visible())
            continue;
        const Value key = done[static_cast<std::size_t>(at)];
        Node& place = childNode(slot, "icon");
        Prop_icon_x* icon = place.findAttachment<Prop_icon_x>();
        if (!icon)
            icon = &binding<Prop_icon_x>(place);
        icon->setTouchEnabled(false);
        icon->setIcon(key, 1, Prop_icon_x::Achievement);
        child<Label>(slot, "Text_name").setText(cfg("achievement", key)["name"].toText());
        child<Label>(slot, "Text_time").setText(fomattime(getAchDataByKey(key)["time"].number()));
        slot.onTap([this, key] {
            BUTTON_SOUND();
            quickGotAch(key);
        });
    }
}

void AchievementUI::setYilanPanel()
{
    for (int type = 1; type <= types; ++type) {
        int all = 0, done = 0;
        for (const auto& [key, row] : cfg("achievement").fields())
            if (row["type"].integer() == type && row["onoff"].integer() != hidden) {
                ++all;
                done += isDone(key);
            }
        Node& line = childNode(part("Panel_yilan"), format("Panel_%d", type));
        child<LoadingBar>(childNode(line, "bar"), "LoadingBar").setPercent(all > 0 ? 100.0 * done / all : 0);
        child<Label>(line, "Text_num").setText(format("%d/%d", done, all));
    }
}

void AchievementUI::updateRedPoint()
{
    for (int type = 1; type <= types; ++type) {
        bool hasReward = false;
        for (const auto& [key, row] : cfg("achievement").fields())
            hasReward = hasReward || (row["type"].integer() == type && isDone(key) && !isTaken(key));
        childNode(part(format("Button_%d", type + 1)), "Image_red").setVisible(hasReward);
    }
}

// --- the lists ---

// Returns the achievements of a type. Those whose reward can be taken now come first, then unfinished ones, then those
// whose reward has been taken.
std::vector<Value> AchievementUI::keysOf(int type, Filter filter)
{
    std::vector<Value> keys;
    for (const Value& key : cfg("achievement").keysById()) {
        const Value row = cfg("achievement", key);
        const bool shown = row["onoff"].integer() != hidden;
        if (row["type"].integer() == type
            && (filter == Finished ? isDone(key) : shown && (filter == All || !isDone(key))))
            keys.push_back(key);
    }
    std::ranges::stable_sort(keys, {}, [](const Value& key) { return isTaken(key) ? 2 : isDone(key) ? 0 : 1; });
    return keys;
}

// Fills the list with empty panels. A row is created only when its panel becomes visible, because creating eighty rows
// at once would take too long.
void AchievementUI::resetListView(const Value& first)
{
    keys_ = keysOf(tab_ - 1, fliterType);
    list().removeItems();
    double above = 0;
    for (const Value& key : keys_) {
        if (!first.missing() && key == first)
            above = static_cast<double>(list().items().size()) * (AchievementItem::height + list().margin());
        list().push(make<Panel>(Size{AchievementItem::width, AchievementItem::height}));
    }
    list().placeItems();
    list().jumpToTop();
    const double room = list().inner().height() - list().height();
    if (above > 0 && room > 0)
        list().jumpTo(0, std::min(100.0, above / room * 100));
    part("Text_empty").setVisible(keys_.empty());
    addVisibleRows();
}

void AchievementUI::addVisibleRows()
{
    const std::vector<Node*> rows = list().items();
    for (std::size_t at = 0; at < std::min(rows.size(), keys_.size()); ++at) {
        Node& row = *rows[at];
        const double bottom = list().inner().y() + row.y(), top = bottom + row.height();
        const bool isVisible = top >= 0 && bottom <= list().height();
        // The details of a row close when the row is scrolled out of view.
        if (!isVisible && row.height() > AchievementItem::height) {
            row.removeChildren();
            row.setSize(AchievementItem::width, AchievementItem::height);
        }
        if (!isVisible || !row.children().empty())
            continue;
        createWidget<AchievementItem>(
            row, [&row](double height) { row.setSize(AchievementItem::width, height); },
            [this](const Value& key) { claim(key); })
            .setKey(keys_[at]);
    }
}

void AchievementUI::showScrollArrows()
{
    const double scrollY = list().inner().y();
    part("more_up").setVisible(tab_ != 1 && scrollY > list().height() - list().inner().height() + 1);
    part("more_down").setVisible(tab_ != 1 && scrollY < -1);
}

void AchievementUI::update(double)
{
    if (tab_ == 1)
        return;
    addVisibleRows();
    showScrollArrows();
}

void AchievementUI::onClickFilterItem(Filter filter)
{
    fliterType = filter;
    resetListView();
}

void AchievementUI::quickGotAch(const Value& key)
{
    fliterType = All;
    if (const Widget* option = filter_->getItemById(All))
        filter_->setBaseItemName(childNode(*option, "Panel_item"));
    setSelectButton(static_cast<int>(cfg("achievement", key)["type"].integer()) + 1);
    resetListView(key);
}

// --- rewards ---

void AchievementUI::claim(const Value& key)
{
    gNet.request(*this, Value::record({{"cmd", CLI_CHENGJIU_LINGQU}, {"id", key}}), [this](const Value& reply) {
        if (isSuccess(reply))
            handleReward(reply["id"]);
    });
}

void AchievementUI::handleReward(const Value& key)
{
    ach_get_reward_layer::open(key);
    if (const Value state = getAchDataByKey(key); state.isRecord())
        state.set("LingQu", 1);
    gTime.registerEvent("updateAllButton", "mainScene");
    refresh();
}

// Updates the page, but keeps the position of its list.
void AchievementUI::refresh()
{
    showLatest();
    setYilanPanel();
    updateRedPoint();
    if (tab_ == 1)
        return;
    const double scrollY = list().inner().y(), room = list().height() - list().inner().height();
    resetListView();
    if (room < 0)
        list().jumpTo(0, 100 - 100 * scrollY / room);
}
