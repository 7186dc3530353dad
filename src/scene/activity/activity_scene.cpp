#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/activity/activitypage.h"
#include "scene/base/basescene.h"
#include "scene/common/countdown.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/scroll.h"
#include "engine/sprite.h"

#include <algorithm>

namespace {

using Type = ACTIVE_TYPE;

// A tab of the activity screen. It shows either a page or one round of a recurring activity.
struct ActivityTab {
    int type; // an ACTIVE_TYPE, or the number of a newer page
    Value round = {};
    // Returns the tab's row in the table `activities`. This number is also in the names of the tab's pictures.
    int number() const { return round.isRecord() ? firstRound + static_cast<int>(round["type"].integer()) : type; }
    bool operator==(const ActivityTab&) const = default;
    static constexpr int firstRound = 30;
};

// Returns the ACTIVE_TYPE of the page with this name, or 0. Other screens open a page by its name. The list of names
// has the order of ACTIVE_TYPE.
int activityTypeOf(std::string_view key)
{
    constexpr std::string_view names[] = {"MONTH_SIGN", "ALL_ATHLETICS", "OPEN_SERVER_CHONG", "INSURANCE", "WELFARE",
        "CHONGZHI_DALI", "MEIR_LEIJI_CHONGZHI", "QUANFU_LEIJI_XIAOFEI", "SHOUCHONG_TUANGOU", "VIP_TUANGOU",
        "CHAOJI_VIP_TUANGOU", "VIP_FANTILI", "ZHONGSHENKA_TUANGOU", "ZHANGLI_JUELUN", "SHUIYU_ZHENGFENG",
        "ZUIQIANG_GONGHUI", "MEIR_JIHUA", "XIANSHI_DAZHE", "MEIR_ZHEKOU", "LEIJI_DENG1", "LEIJI_DENG2", "BREAK_PLAN",
        "XIAOFEI_FANLI", "XIANSHI_LEICHONG", "MREIR_CHONGZHI_ZHEKOU1", "MREIR_CHONGZHI_ZHEKOU2",
        "MREIR_CHONGZHI_ZHEKOU3", "JIFEN_SHANGCHENG", "GUOQING_LEIJI_DENGLU"};
    static_assert(std::size(names) == Type::GUOQING_LEIJI_DENGLU);
    const auto found = std::ranges::find(names, key);
    return found == std::end(names) ? 0 : static_cast<int>(found - names) + 1;
}

Ref<Widget> pageOf(const ActivityTab& tab)
{
    if (tab.round.isRecord())
        return goalsPage({{.key = "", .round = tab.round}});
    if (tab.type == Type::MONTH_SIGN)
        return monthSignPage();
    if (const Ref<Widget> offers = offersPage(tab.type))
        return offers;
    std::vector<GoalList> lists;
    for (const activities::GoalSet& set : activities::goalSets)
        if (set.page == tab.type)
            lists.push_back({.key = std::string(set.key)});
    const bool countsLogins = activities::findGoalSet(lists.front().key)->load == CLI_LEIJI_DENGLU_LOAD;
    return countsLogins ? loginsPage(lists.front()) : goalsPage(lists);
}

// Returns whether a page has something to show. The holiday's shop is open as long as the holiday has goals.
bool hasContents(int type)
{
    const int page = type == Type::JIFEN_SHANGCHENG ? Type::GUOQING_LEIJI_DENGLU : type;
    return type == Type::MONTH_SIGN || type == Type::XIANSHI_DAZHE || type == Type::MEIR_ZHEKOU
        || std::ranges::any_of(activities::goalSets, [&](const activities::GoalSet& set) {
               return set.page == page && !activeModule.goals({.key = std::string(set.key)}).empty();
           });
}

// Returns the tabs whose activity is running and has something to show, in the order of the table `activities`. Rounds
// of recurring activities come last.
std::vector<ActivityTab> openActivityTabs()
{
    std::vector<ActivityTab> open;
    for (const Value& row : cfg("activities").items()) {
        const int type = static_cast<int>(row["id"].integer());
        const bool isSwitchedOn = type >= activities::firstNewPage
            || (type < std::ssize(ACTIVE_isOpne) && ACTIVE_isOpne[type] > 0);
        if (isSwitchedOn && activeModule.isOpenActivityByType(type) && hasContents(type))
            open.push_back({type});
    }
    for (const Value& key : gLoopActivityMainData.keysById())
        if (const Value round = gLoopActivityMainData[key];
            round["type"].integer() >= 1 && round["type"].integer() <= 3)
            open.push_back({0, round});
    return open;
}

} // namespace

// The activity screen. It has a tab for each activity at the left, and beside the chosen page a fox that explains the
// activity.
class activityScene : public baseScene {
public:
    activityScene();
    void dispatchEvent(std::string_view name, const Value& data) override;
    void update(double dt) override;

private:
    ListView& tabs() const { return getChildByName<ListView>("leftlist"); }
    Node& infoPanel() const { return childNode(getChildByName("page"), "side"); }
    ActivityPage* page() const { return page_ ? page_->findAttachment<ActivityPage>() : nullptr; }
    void addTabs();
    void refresh(); // updates the tabs and the open page
    void select(std::size_t at);
    void scrollToTab(const Node& tab);
    void showMarks();
    std::size_t firstClaimable() const;           // index of the first tab with a reward to claim; 0 if there is none
    // Returns whether a tab between these heights has a red dot. The heights are measured from the lower end of the
    // list's visible part.
    bool hasMarkBetween(double from, double to) const;
    void updateInfoPanel();

    std::vector<ActivityTab> openTabs_;
    std::size_t chosen_ = 0;
    bool needsUpdate_ = false;
    Weak<Widget> page_;
    goldAndToken* money_ = nullptr;
};

const screens::Registered<activityScene> registered("Activity_scene");

activityScene::activityScene() : baseScene("ui_activity/s_activity_scene")
{
    setName("Activity_scene");
    money_ = &binding<goldAndToken>(getChildByName("money"));
    getChildByName<Widget>("close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    tabs().setItemTemplate(tabs().item(0)->clone());
    tabs().removeItems();
    tabs().onSelect([this](std::size_t at) {
        if (at == chosen_ && page_)
            return;
        UI_PAGECHANGE_SOUND();
        select(at);
    });
    addTabs();
    for (const char* part : {"listground", "leftlist", "fade", "up", "down"})
        slideIn(getChildByName(part), {-190, 0});
    slideIn(getChildByName("page"), {240, 0});
    slideIn(getChildByName("money"), {0, 60});
    keepUpToDate(*this, [this] { needsUpdate_ = page_.get() != nullptr; });
    // Selects the first page after a short delay, because the caller may choose another page with the event
    // "openActivity" once the screen is open.
    after(0.1, [this] {
        if (!page_ && !openTabs_.empty())
            select(0);
    });
}

void activityScene::update(double dt)
{
    baseScene::update(dt);
    const double below = tabs().inner().height() - tabs().height(), scrollY = tabs().inner().y();
    // After the role's data has been loaded again, the client requests which activities there are. The page is updated
    // when this reply has arrived.
    if (needsUpdate_ && gNet.queuedRequests() == 0) {
        needsUpdate_ = false;
        refresh();
    }
    Node &up = getChildByName("up"), &down = getChildByName("down");
    up.setVisible(scrollY > -below + 1);
    down.setVisible(scrollY < -1);
    childNode(up, "red").setVisible(hasMarkBetween(tabs().height(), tabs().inner().height()));
    childNode(down, "red").setVisible(hasMarkBetween(-tabs().inner().height(), 0));
}

void activityScene::dispatchEvent(std::string_view name, const Value& data)
{
    if (name != "openActivity" || openTabs_.empty())
        return;
    const auto found = std::ranges::find(openTabs_, activityTypeOf(data.view()), &ActivityTab::type);
    select(found == openTabs_.end() ? firstClaimable() : static_cast<std::size_t>(found - openTabs_.begin()));
}

void activityScene::addTabs()
{
    openTabs_ = openActivityTabs();
    while (tabs().items().size() > openTabs_.size())
        tabs().removeItem(openTabs_.size());
    for (std::size_t at = 0; at < openTabs_.size(); ++at) {
        Node& tab = at < tabs().items().size() ? *tabs().item(at) : tabs().pushNewItem();
        child<Sprite>(tab, "icon").setPicture(format("images/activity/icon-%d.png", openTabs_[at].number()));
        child<Label>(tab, "text").setText(cfg("activities", openTabs_[at].number())["name"].toText());
    }
    showMarks();
}

void activityScene::refresh()
{
    const ActivityTab before = openTabs_[chosen_];
    addTabs();
    const auto sameTab = std::ranges::find(openTabs_, before);
    if (sameTab == openTabs_.end()) { // the activity has ended, or its next round has begun
        const auto nextRound = std::ranges::find(openTabs_, before.number(), &ActivityTab::number);
        return select(nextRound == openTabs_.end() ? 0 : static_cast<std::size_t>(nextRound - openTabs_.begin()));
    }
    chosen_ = static_cast<std::size_t>(sameTab - openTabs_.begin());
    page()->load();
    page()->changed();
}

void activityScene::select(std::size_t at)
{
    if (page_)
        page_->remove();
    chosen_ = at;
    const Ref<Widget> page = pageOf(openTabs_[at]);
    page_ = &dynamic_cast<Widget&>(getChildByName("page").add(page));
    getChildByName("page").relayout(); // centres the new page
    page->findAttachment<ActivityPage>()->changed = [this] {
        showMarks();
        updateInfoPanel();
        money_->updateInfo();
    };
    scrollToTab(*tabs().item(at));
    page->findAttachment<ActivityPage>()->load();
    showMarks();
    updateInfoPanel();
    money_->updateInfo();
}

// Scrolls the list so that the tab is not in the dark part at the list's lower end.
void activityScene::scrollToTab(const Node& tab)
{
    constexpr double fadeHeight = 64, scrollSeconds = 0.2;
    tabs().placeItems();
    const double hidden = tabs().inner().height() - tabs().height(), tabY = tab.boundingBox().y + tabs().inner().y();
    if (hidden > 0 && tabY < fadeHeight)
        tabs().scrollTo(0, std::min(100.0, (tabs().inner().y() + fadeHeight - tabY + hidden) / hidden * 100), scrollSeconds);
}

void activityScene::showMarks()
{
    for (std::size_t at = 0; at < openTabs_.size(); ++at) {
        const ActivityTab& tab = openTabs_[at];
        const bool hasReward = tab.round.isRecord() ? activeModule.hasClaimable({.key = "", .round = tab.round})
            : tab.type == Type::MONTH_SIGN       ? refreshRedPoint(MOD_SIGN)
                                                   : activeModule.canClaim(tab.type);
        childNode(*tabs().item(at), "tishi").setVisible(hasReward);
        childNode(*tabs().item(at), "push").setVisible(page_ && at == chosen_);
    }
}

std::size_t activityScene::firstClaimable() const
{
    for (std::size_t at = 0; at < openTabs_.size(); ++at)
        if (childNode(*tabs().item(at), "tishi").visible())
            return at;
    return 0;
}

bool activityScene::hasMarkBetween(double from, double to) const
{
    return std::ranges::any_of(tabs().items(), [&](const Node* tab) {
        const Node& mark = childNode(*tab, "tishi");
        const double markY = tab->boundingBox().y + mark.y() + tabs().inner().y();
        return mark.visible() && markY >= from && markY < to;
    });
}

// Updates the panel beside the page. It shows a fox that explains the activity, the player's points, and the time that
// is left.
void activityScene::updateInfoPanel()
{
    const ActivityTab& tab = openTabs_[chosen_];
    infoPanel().setVisible(tab.type != Type::MONTH_SIGN);
    const Value texts = cfg("activities", tab.number());
    child<Sprite>(infoPanel(), "title").setPicture(format("images/ui/activity/title%d.png", tab.number()));
    child<Label>(childNode(infoPanel(), "bubble"), "rule")
        .setText(texts[page() && page()->isFinished() ? "done" : "rule"].toText());
    childNode(infoPanel(), "points").setVisible(tab.type == Type::JIFEN_SHANGCHENG);
    child<Label>(childNode(infoPanel(), "points"), "num").setText(Value(gPLAYER.getGqScore()).toText());
    const std::optional<double> end = tab.round.isRecord()
        ? std::optional(activities::roundOf(tab.round, gTime.getOpenServerTimeFromZeroClock()).end)
        : activeModule.endTimeOf(tab.type);
    childNode(infoPanel(), "time").setVisible(end.has_value());
    if (end)
        countDown(child<Label>(childNode(infoPanel(), "time"), "num"), *end, {}, [](double secondsLeft) {
            const auto days = static_cast<int>(secondsLeft / TimeUtil::day);
            return (days > 0 ? format("%d天 ", days) : "今天 ")
                + TimeUtil::durationText(secondsLeft - days * TimeUtil::day);
        });
}
