#include "scene/maincity/topbuttonbar.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/maincity/mainrightui.h"
#include "scene/maincity/mainscene.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;
using Type = TopBarFunctionType;

constexpr double slideTime = 0.3, hiddenX = 1280;

// A feature of the game with a button in the top bar. It opens as a page inside the bar (`page`), or as a screen of its
// own (`openScreen`).
struct BarFeature {
    // type: a TopBarFunctionType. system: the feature's id, which decides from which level on it has a button.
    // mark: the REFRESH_FUNC that decides whether the button has a red dot; 0: never.
    int type, system, mark;
    const char* page;
    // Returns false if no screen was opened. The player has then seen a message with the reason.
    std::function<bool()> openScreen;
};
const std::vector<BarFeature>& barFeatures()
{
    static const std::vector<BarFeature> all{
        {Type::ACHIEVEMET, System::ACHIEVEMET, MOD_ACHIEVEMENT, "AchievementUI", {}},
        {Type::DAILY_TASK, System::DAILY_TASK, MOD_DAILYTASK, nullptr,
            [] {
                // When the panel of daily tasks closes, it shows this bar again, so the city must not do it, too.
                sceneFun.setFromType(0);
                return screens::show("dailyTaskUI") != nullptr;
            }},
        {Type::HUAN_JING, System::HUAN_JING, MOD_HUANJING, "HuanJingUI", {}},
        {Type::ACTIVITY, System::ACTIVITY, MOD_SIGN, nullptr, [] { return gotoActivityBy("MONTH_SIGN"); }},
        {Type::RESTAURANT_CHEN, System::RESTAURANT_CHEN, MOD_TILI_ACTIVITY, nullptr, gotoRestaurantChen},
        {Type::PRODUCE, System::PRODUCE, MOD_PRODUCE, nullptr, gotoShouShiZhiZao},
        {Type::DRAGON_TOWER, System::DRAGON_TOWER, MOD_DRAGON_TOWER, nullptr, [] {
             const bool opened = gotodragonTower();
             if (opened)
                 topbuttonbarcontrl.removeTopBarLayer();
             return opened;
         }},
        {Type::FRIEND, System::FRIEND, MOD_FRIENDS, nullptr, gotoFriend},
        {Type::EVERY_DAY_ACTIVITY, System::EVERY_DAY_ACTIVITY, MOD_EVERY_DAY_ACTIVITY, nullptr, gotoEveryDayActivity},
        {Type::REBIRTH, System::REBIRTH, MOD_REBIRTH, "Rebrith_UI", {}},
        {Type::WORLD_BOSS, System::WORLD_BOSS, 0, nullptr, gotoWorldBoss}};
    return all;
}

} // namespace

TopButtonBarLayer::TopButtonBarLayer(Node* city) : baseUI("ui_topbuttonbar/l_topbuttonbarui", city)
{
    const auto close = [this] {
        if (isLeaving_)
            return;
        gTime.registerEvent("updateAllButton", "mainScene");
        slideAway([this] {
            topbuttonbarcontrl.setTopNil();
            remove();
        });
    };
    getChildByName<Widget>("Panel_mask").onTap([close] {
        BUTTON_SOUND();
        close();
    });
    onTapWithZoom(child<Widget>(band(), "Panel_close"), close, 0.9);
    addEntries();
    updateAllButton();
    main().setScale(0, 1); // the bar unrolls when it appears for the first time
}

void TopButtonBarLayer::addEntries()
{
    ListView& list = child<ListView>(band(), "list_view");
    const Ref<Node> model = childNode(list, "Panel_model").detach();
    for (const BarFeature& function : barFeatures()) {
        if (!isOpenBySystemType(function.system))
            continue;
        const Ref<Node> entry = model->clone();
        child<Sprite>(*entry, "Image_cion").setPicture(format("images/ui/topbuttonbar/button%d.png", function.type));
        child<Label>(*entry, "Text").setText(getSystemFunctionValue(function.system)["name"].toText());
        entry->setName(format("entry_%d", function.type));
        Widget& node = dynamic_cast<Widget&>(list.add(entry));
        node.setSwallows(false);
        onTapWithZoom(node, [this, type = function.type] { select(type); }, 0.9);
        entries_.push_back({function.type, &node});
    }
}

void TopButtonBarLayer::updateAllButton()
{
    for (const Entry& entry : entries_)
        for (const BarFeature& function : barFeatures())
            if (function.type == entry.type)
                childNode(*entry.node, "Image_red").setVisible(function.mark && refreshRedPoint(function.mark));
}

void TopButtonBarLayer::update(double) { updateScrollHints(); }

void TopButtonBarLayer::updateScrollHints()
{
    const ListView& list = child<ListView>(band(), "list_view");
    const double hidden = list.inner().width() - list.width(), moved = -list.inner().x();
    childNode(band(), "Image_l").setVisible(moved > 1);
    childNode(band(), "Image_r").setVisible(moved < hidden - 1);
}

void TopButtonBarLayer::slideIn(std::function<void()> onDone)
{
    setVisible(true);
    isLeaving_ = false;
    updateAllButton();
    main().stopActions();
    main().setX(hiddenX);
    main().run(scaleTo(slideTime, 1, 1));
    main().run(sequence({moveTo(slideTime, {0, main().y()}).ease(sineOut), [onDone = std::move(onDone)] {
                             if (onDone)
                                 onDone();
                         }}));
}

void TopButtonBarLayer::slideAway(std::function<void()> onDone)
{
    isLeaving_ = true;
    main().stopActions();
    main().run(sequence({moveTo(slideTime, {hiddenX, main().y()}).ease(sineIn), [this, onDone = std::move(onDone)] {
                             const Ref<Node> self(this);
                             setVisible(false);
                             if (onDone)
                                 onDone();
                         }}));
}

void TopButtonBarLayer::openFuncByType(int type)
{
    for (const Entry& entry : entries_)
        if (entry.type == type)
            // Does nothing if the feature's page is already open, because select() would close it.
            return childNode(*entry.node, "Image_select").visible() ? void() : select(type);
    sceneFun.toast("该功能未开放！！！！");
}

void TopButtonBarLayer::select(int type)
{
    if (isLeaving_)
        return;
    const auto found = std::ranges::find(barFeatures(), type, &BarFeature::type);
    if (!isCanClickSystemByType(found->system))
        return sceneFun.toast(getClickTextByType(found->system));
    if (!found->page)
        return slideAway([open = found->openScreen] {
            sceneFun.setFromType(FromTypeTopBar);
            if (!open())
                topbuttonbarcontrl.showAgain();
        });
    if (type == Type::ACHIEVEMET && gROLEDATA["DataBuff"]["ChengJiu"].empty())
        return gNet.request(*this, Value::record({{"cmd", CLI_CHENGJIU_LOAD}}),
            [this, page = found->page](const Value& reply) {
                if (!isSuccess(reply))
                    return;
                gROLEDATA["DataBuff"].set("ChengJiu", reply["chengjiu1"]);
                showPage(page);
            });
    showPage(found->page);
}

// --- pages ---

void TopButtonBarLayer::showPage(std::string_view name)
{
    for (Page& other : pages_)
        if (other.name != name && other.isOpen)
            slidePage(other, false);
    auto page = std::ranges::find(pages_, name, &Page::name);
    if (page == pages_.end()) {
        const Ref<Node> made = screens::panel(name);
        childNode(main(), "Node_pos").add(made).setVisible(true);
        // The page is inside the bar, which is already aligned to the visible part of the screen. Therefore the page's
        // own alignment is removed. The page starts above the visible part, and then slides down.
        made->setPosition(0, 0);
        made->addOffset({0, main().height() + 1});
        page = pages_.insert(pages_.end(), {std::string(name), Weak<Node>(made), false});
    }
    if (page->isOpen && page->node && page->node->y() - page->node->basePosition().y > 1)
        return; // ignores a quick second tap while the page is still sliding down
    slidePage(*page, !page->isOpen);
}

void TopButtonBarLayer::slidePage(Page& page, bool down)
{
    page.isOpen = down;
    for (const Entry& entry : entries_)
        for (const BarFeature& function : barFeatures())
            if (function.type == entry.type && function.page && page.name == function.page)
                childNode(*entry.node, "Image_select").setVisible(down);
    if (!page.node)
        return;
    Node& node = *page.node;
    node.stopActions();
    const double hidden = main().height() + 1, now = node.y() - node.basePosition().y;
    node.setVisible(true);
    // Hides a page that has slid up, because otherwise the clouds at its lower edge would stay visible.
    node.run(sequence({moveBy(slideTime, {0, (down ? 0 : hidden) - now}).ease(down ? sineOut : sineIn),
        [&node, down] { node.setVisible(down); }}));
}

// --- TopBarControl, which manages the only bar ---

void TopBarControl::showOpenButton(bool shown)
{
    if (const auto city = dynamic_cast<mainScene*>(sceneFun.getCurScene()))
        shown ? city->rightNode->updateTopBar() : city->rightNode->button1().setVisible(false);
}

void TopBarControl::showTopBar(int type)
{
    const auto city = dynamic_cast<mainScene*>(sceneFun.getCurScene());
    if (!city) // another screen covers the city; the bar opens when the player returns to the city
        return gTime.registerEvent("openTopFunc", "mainScene", {}, type);
    if (!bar_ || bar_->scene() != city) {
        removeTopBarLayer();
        bar_ = &city->add(make<TopButtonBarLayer>(city), LOCAL_ZORDER_SCENE_UI_TOP);
    }
    showOpenButton(false);
    bar_->slideIn([this, type] {
        if (type && bar_)
            bar_->openFuncByType(type);
    });
}

void TopBarControl::showAgain()
{
    sceneFun.setFromType(0);
    showTopBar();
}

void TopBarControl::removeTopBarLayer()
{
    if (bar_)
        bar_->remove();
    setTopNil();
}

void TopBarControl::setTopNil()
{
    bar_ = nullptr;
    showOpenButton(true);
}

void TopBarControl::updateAllButton()
{
    if (bar_)
        bar_->updateAllButton();
}
