/*
 * Implements two shop screens on a shared base that shows the player's honour and handles the back
 * button. junxuUI leaves listing and buying to RefreshShopWidget and only decides which page is
 * shown. stageShop does this work itself: it lays out its goods in pages of eight cells, opens a
 * purchase box on a tap, sends the purchase to the server and redraws from the purchases stored in
 * gROLEDATA. The stored data must therefore be updated before the cells are filled again.
 */
#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "progress/stars.h"
#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/itemid.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/refreshshop.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

// The arena's two shops, in which players pay with honour. junxuUI, the honour shop, has goods that change. stageShop,
// the tier shop, sells each item only once, and only to players who have reached the arena tier that the item requires.

namespace {

class ArenaShop : public baseUI {
public:
    ArenaShop(std::string_view layout, Node* arena) : baseUI(layout, arena)
    {
        // Stores the server's time of this visit for the role. It stands in the shared
        // constructor, so opening either shop sets it.
        gLocal.setRoleParam(gTime.getServerTime(), {"JunXuCheckTime"});
        getChildByName<Widget>("back").onTap([this] {
            UI_CLOSE_SOUND();
            close();
        });
        keepUpToDate(*this, [this] { showHonour(); });
    }
    void showHonour() { child<Label>(getChildByName("rybg"), "num").setText(gROLEDATA["RoleData"]["RongYu"].toText()); }
};

} // namespace

class junxuUI : public ArenaShop {
public:
    explicit junxuUI(Node* arena);

private:
    static constexpr RefreshShop shop{
        "JunXu", "honormarket", "honormarketrefresh", CLI_GET_JUNXU_LIST, CLI_JUNXU_BUY, CLI_JUNXU_SHUAXIN, true};
    void turnTo(int page);
    RefreshShopWidget& goods_;
    // Pages count from 1, so pages_ is also the number of the last page that the player may open.
    int page_ = 1, pages_ = 0;
};
const screens::Registered<junxuUI> registeredHonourShop("junxuUI");

// The shop has one page of goods for each row of `honormarket` whose level the player has reached. It opens on the last
// of them.
junxuUI::junxuUI(Node* arena)
    : ArenaShop("ui_pvp/junxuUI", arena),
      goods_(binding<RefreshShopWidget>(getChildByName("room"), shop, "obj_%d", "bottom"))
{
    goods_.onChange([this] { showHonour(); });
    // The comparison adds 1 or 0. With rows for levels 1, 30 and 60, a player of level 45 gets two
    // pages. This relies on the rows being in order of level, because the count is then used as a
    // page number.
    for (const Value& page : cfg(shop.timesTable).items())
        pages_ += page["lvl"].integer() <= gPLAYER.getRoleLevel();
    for (const auto& [name, by] : {std::pair{"left", -1}, {"right", 1}})
        getChildByName<Widget>(name).onTap([this, by = by] {
            BUTTON_SOUND();
            turnTo(page_ + by);
        });
    if (pages_ > 1)
        turnTo(pages_);
}

// Does not check the range itself. It relies on the arrows, each of which is hidden on the page
// where it would lead too far.
void junxuUI::turnTo(int page)
{
    page_ = page;
    goods_.setPage(page);
    getChildByName("left").setVisible(page > 1);
    getChildByName("right").setVisible(page < pages_);
}

// goods_ is chosen once, in the constructor, and runs parallel to cells_: cell n shows item n, and
// cells beyond the last item are hidden. An item bought during this visit keeps its place and is
// shown as sold; it is left out when the shop is next opened.
class stageShop : public ArenaShop {
public:
    explicit stageShop(Node* arena);

private:
    static constexpr std::size_t cellsPerPage = 8;
    // Keyed by the item's ID as text. The record is created if it does not exist, so it can be
    // searched before the first purchase.
    static Value purchases() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("JieWeiShop"); }
    static bool isReached(const Value& row) { return gROLEDATA["DataBuff"]["MaxJieWei"].integer() >= row["stage"].integer(); }
    Node& part(std::string_view name) const { return child(getChildByName("room"), name); }
    PageView& pages() const { return dynamic_cast<PageView&>(part("PageView")); }
    void updateInfo();
    void fill(mallObj& cell, const Value& row);
    void updatePageMarks();
    void open(std::size_t at);
    void buy(const Value& row);

    std::vector<Value> goods_; // goods that the player had not bought when the shop opened
    std::vector<mallObj*> cells_;
    // Weak because the player may close the box before the server answers the purchase.
    Weak<Node> buyBox_;
};
const screens::Registered<stageShop> registeredStageShop("stageShop");

stageShop::stageShop(Node* arena) : ArenaShop("ui_pvp/stageShop", arena)
{
    for (const Value& id : cfg("stagemarket").keysById())
        if (!purchases().has(id.toText()))
            goods_.push_back(cfg("stagemarket", id));
    ListView& dots = dynamic_cast<ListView&>(part("selectpoint"));
    // The layout brings one dot, which stands for the first page. Copies of it are added for the
    // other pages.
    const Ref<Node> dot = dots.item(0)->clone();
    // Rounds up: 17 goods give (17 + 7) / 8 = 3 pages, and 16 give 2. No goods give no page.
    const std::size_t count = (goods_.size() + cellsPerPage - 1) / cellsPerPage;
    for (std::size_t page = 0; page < count; ++page) {
        if (page > 0)
            dots.push(dot->clone());
        const Ref<Widget> layout = widgetLayout("ui_pvp/junxunPage");
        for (std::size_t place = 0; place < cellsPerPage; ++place) {
            Node& cell = child(child(*layout, "bg"), format("obj_%d", place + 1));
            cells_.push_back(&binding<mallObj>(cell));
            // The cell keeps its index across all pages: the third cell of the second page has 1 *
            // 8 + 2 = 10.
            child<Widget>(cell, "bg").onTap([this, at = page * cellsPerPage + place] { open(at); });
        }
        pages().push(layout);
    }
    // Allows a width of 40 for each dot. The layout's own dot remains even without pages, hence at
    // least one.
    dots.setSize(40 * static_cast<double>(std::max<std::size_t>(count, 1)), dots.height());
    pages().onTurn([this] { updatePageMarks(); });
    for (const auto& [name, by] : {std::pair{"left", -1}, {"right", 1}})
        dynamic_cast<Widget&>(part(name)).onTap([this, by] {
            BUTTON_SOUND();
            // For the left arrow, -1 becomes the largest size_t and the sum wraps round, so page 2
            // leads to 1. On page 0 this would give a huge number, but updatePageMarks() hides the
            // arrow there.
            pages().showPage(pages().current() + static_cast<std::size_t>(by));
        });
    updateInfo();
    updatePageMarks();
}

void stageShop::updatePageMarks()
{
    const std::size_t current = pages().current(), count = pages().pages().size();
    const auto dots = dynamic_cast<ListView&>(part("selectpoint")).items();
    for (std::size_t at = 0; at < dots.size(); ++at)
        child(*dots[at], "light").setVisible(at == current);
    part("left").setVisible(current > 0);
    // Written as a sum because count - 1 would wrap round to a huge number if there were no pages.
    part("right").setVisible(current + 1 < count);
}

void stageShop::updateInfo()
{
    showHonour();
    for (std::size_t at = 0; at < cells_.size(); ++at) {
        cells_[at]->node().setVisible(at < goods_.size());
        if (at < goods_.size())
            fill(*cells_[at], goods_[at]);
    }
}

void stageShop::fill(mallObj& cell, const Value& row)
{
    const bool sold = purchases().has(row["ID"].toText()), reached = isReached(row);
    // Players see the tiers counted down from the highest: an item for the tier two below
    // legendTier shows 2. For legendTier itself the result is 0, and the separate mark
    // stageLimit_0 is shown in place of a number.
    const auto shownTier = arena::legendTier - row["stage"].integer();
    cell.setInfo(row["propID"], row["cost"].number(), ItemId::Honour, static_cast<int>(row["iconType"].integer()),
        sold ? Value(0) : row["num"]);
    cell.showTishi(!sold && !getHeroListCanUseEqu(row["propID"]).empty());
    cell.getChildByName("stageLimit").setVisible(!reached && shownTier > 0);
    child<Label>(cell.getChildByName("stageLimit"), "num").setText(std::to_string(shownTier));
    cell.getChildByName("stageLimit_0").setVisible(!reached && shownTier == 0);
    cell.getChildByName("stageLimit_1").setVisible(reached && !sold);
}

void stageShop::open(std::size_t at)
{
    // Cells without an item do nothing, and neither does a touch that was part of a drag, such as
    // one that turns the page.
    if (at >= goods_.size() || sceneFun.current()->dragged())
        return;
    BUTTON_SOUND();
    const Value row = goods_[at];
    const auto shownTier = arena::legendTier - row["stage"].integer();
    // Stays null if the player has reached the tier. Otherwise it holds the text that tells from
    // which tier the item can be bought.
    const Value locked = isReached(row) ? Value() : Value(shownTier > 0 ? format("%d阶可买", shownTier) : "传说阶位可买");
    buyObjNode& box = buyObjNode::open(Value::record({{"id", row["propID"]}, {"count", row["num"]},
        {"cost", row["cost"]}, {"costType", ItemId::Honour}, {"buyGray", locked}}));
    buyBox_ = Weak<Node>(&box.node());
    // The item is captured as a value, so the purchase does not depend on the cell that was
    // tapped.
    box.setbuyCallback(*this, [this, row] { buy(row); });
}

void stageShop::buy(const Value& row)
{
    if (!afford(ItemId::Honour, row["cost"].number()))
        return;
    gNet.request(*this, Value::record({{"cmd", CLI_JIEWEI_SHOP}, {"id", row["ID"]}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast(format("购买失败, error=%d", resultOf(reply)));
        if (buyBox_)
            buyBox_->findAttachment<buyObjNode>()->close();
        // Both values come from the server and must be stored before updateInfo(), which reads
        // them to mark the item as sold and to show the honour that is left.
        gROLEDATA.ensureRecord("DataBuff").set("JieWeiShop", reply["JieWeiShop"]);
        gROLEDATA.ensureRecord("RoleData").set("RongYu", reply["RongYu"]);
        updateInfo();
        NewGetPropsUI::open(Value::list({Value::record({{"id", reply["propID"]}, {"count", reply["count"]}})}));
    });
}
