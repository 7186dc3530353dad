/*
 * Runs a shop with a fixed number of places whose goods are replaced at set times or at the
 * player's request. load() puts the server's list into the role's data, and fill() draws the cells
 * from there. A tap leads through open() to the purchase box, then to buy() and handlePurchase(),
 * while the bar at the bottom reports its refreshes to handleRefresh(). Both reply handlers change
 * the stored record and call fill() on success, but load the list again on failure.
 */
#include "scene/common/shops/refreshshop.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/stars.h"
#include "rules/prices.h"
#include "rules/shoprefresh.h"
#include "scene/base/basescene.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/shopbottom.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

void RefreshShopWidget::onAttach()
{
    // Places count from 1 in the names of the cells and in requests, but from 0 in cells_ and in
    // the goods.
    for (int place = 1; place <= places; ++place) {
        const std::string name = format(cellNames_, place);
        Node* found = node().findPath(name);
        Node& cell = found ? *found : getChildByName(name); // throws an error that names the missing cell
        cells_[static_cast<std::size_t>(place) - 1] = &binding<mallObj>(cell);
        // Cells stay hidden until fill() has goods for them.
        cell.setVisible(false);
        child<Widget>(cell, "bg").onTap([this, place] { open(place); });
    }
    bar_ = &binding<shopbottom>(getChildByName(barName_));
    bar_->setRefreshProtocal(shop_.refresh);
    bar_->setPage(page_);
    bar_->onRefreshed([this](const Value& reply) { handleRefresh(reply); });
    onRoleReloaded(node(), [this] { load(); });
    // After a payment, a higher VIP level may allow more refreshes. This does not request the goods again, because the
    // request would block touches each time the player chooses the shop's page in the mall.
    keepUpToDate(node(), [this] {
        // Before the first reply there are no goods to draw.
        if (isLoaded_)
            fill();
    });
}

// The result shares its contents with the role's data, so a set() on it changes what the next
// fill() reads.
Value RefreshShopWidget::record() const { return gROLEDATA.ensureRecord("DataBuff").ensureRecord(shop_.record); }
Value RefreshShopWidget::goods() const
{
    // Pages count from 1. A shop without pages keeps its goods directly in "propGroup".
    return shop_.hasPages ? record()["propGroup"][page_ - 1] : record()["propGroup"];
}

void RefreshShopWidget::load()
{
    const double due = shoprefresh::nextRefresh(cfg(shop_.timesTable, 1), gTime.getServerTime());
    // A refresh due at 1000 is requested at 1001; 0 turns the timer off. Setting the next time
    // before the request also keeps myUpdate() from sending another one on each call.
    newGoodsTime_ = due > 0 ? due + 1 : 0; // one second later, in case the server's clock is a little behind
    gNet.request(node(), Value::record({{"cmd", shop_.list}}), [this](const Value& reply) {
        // A reply without the record leaves the old goods in place.
        if (!reply[shop_.record].isRecord())
            return;
        gROLEDATA.ensureRecord("DataBuff").set(shop_.record, reply[shop_.record]);
        isLoaded_ = true;
        fill();
    });
}

void RefreshShopWidget::myUpdate(double)
{
    // A hidden shop does not load. The condition remains true, so the request follows once the
    // shop is visible.
    if (newGoodsTime_ > 0 && gTime.getServerTime() >= newGoodsTime_ && node().visibleInTree())
        load();
}

void RefreshShopWidget::setPage(int page)
{
    page_ = page;
    bar_->setPage(page);
    // The record holds the goods of all pages, so changing the page needs no request.
    fill();
}

void RefreshShopWidget::fill()
{
    const Value all = goods();
    for (std::size_t place = 0; place < places; ++place) {
        const Value item = all[place];
        mallObj& cell = *cells_[place];
        cell.node().setVisible(item.isRecord());
        if (!item.isRecord())
            continue;
        cell.setInfo(item["id"], item["cost"].number(), item["costType"].id(),
            static_cast<int>(item["iconType"].integer()), item["count"].number());
        // Must follow setInfo(), which does not set the mark for goods that are for sale.
        cell.showTishi(item["count"].number() > 0 && !getHeroListCanUseEqu(item["id"]).empty());
    }
    showBar();
}

void RefreshShopWidget::showBar()
{
    const Value state = record();
    // The last value is the number of refreshes left today: a VIP limit of 10 and 3 refreshes made
    // give 7. The price depends only on the refreshes paid with diamonds.
    bar_->setInfo(state["FreeShuaXinCount"].number(), state["FreeShuaXinTime"].number(),
        prices::nextPrice(cfg(shop_.pricesTable), state["KeJinShuaXinCount"].number()),
        gPLAYER.getVipValue()["storeDailyMaxRefresh"].number() - state["ShuaXinCount"].number());
    if (changed_)
        changed_();
}

void RefreshShopWidget::open(int place)
{
    // A copy, because the stored item can change while the box is open, and the request must
    // contain what the player saw.
    const Value item = goods()[place - 1].clone();
    // A touch that scrolled the screen does not count as a tap.
    if (!item.isRecord() || sceneFun.current()->dragged())
        return;
    BUTTON_SOUND();
    buyObjNode& box = buyObjNode::open(item);
    box_ = Weak<Node>(&box.node());
    // The page is captured, since the player may have changed it by the time of the purchase.
    // Passing node() lets the box detect that this shop is gone before it calls the function.
    box.setbuyCallback(node(), [this, item, page = page_, place] { buy(item, page, place); });
}

// Sends the purchase to the server. The request contains the item and the price that the player has seen, so that the
// server refuses if the goods have changed in the meantime.
void RefreshShopWidget::buy(const Value& item, int page, int place)
{
    // Covers the other currencies, too; the box itself compares only diamonds.
    if (!afford(item["costType"], item["cost"].number()))
        return;
    const Value request = Value::record({{"cmd", shop_.buy}, {"type", page}, {"idx", place}});
    for (const char* shown : {"id", "count", "cost", "costType"})
        request.set(shown, item[shown]);
    gNet.request(node(), request,
        [this, item, page, place](const Value& reply) { handlePurchase(reply, item, page, place); });
}

void RefreshShopWidget::handlePurchase(const Value& reply, const Value& item, int page, int place)
{
    // The player may have closed the box before the reply came.
    if (box_)
        box_->findAttachment<buyObjNode>()->close();
    if (!isSuccess(reply)) {
        sceneFun.toast("这件东西已经不在了");
        return load();
    }
    // Looks up the item by the page of the purchase, not by page_. Its count of 0 makes fill()
    // draw the cell as sold out.
    if (const Value all = record()["propGroup"], sold = shop_.hasPages ? all[page - 1][place - 1] : all[place - 1];
        sold.isRecord())
        sold.set("count", 0);
    fill();
    // `item` is the copy from open(), so its count is still the purchased number and not the 0 set
    // above.
    NewGetPropsUI::open(Value::list({Value::record({{"id", item["id"]}, {"count", item["count"]}})}));
}

void RefreshShopWidget::handleRefresh(const Value& reply)
{
    if (!isSuccess(reply)) {
        sceneFun.toast("没能换到新货");
        return load();
    }
    const Value state = record();
    // Only these fields are replaced; the rest of the stored record stays.
    for (const char* field : {"ShuaXinCount", "FreeShuaXinCount", "FreeShuaXinTime", "KeJinShuaXinCount", "propGroup"})
        state.set(field, reply[field]);
    fill();
}
