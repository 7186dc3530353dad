/*
 * Fills the page from the tables `charge`, `shangpin` and `commondata` and from the player's
 * purchase data. offer() decides which product a slot sells, and both the labels and the order go
 * through it, so they follow the same rule. The constructor connects the buttons and hands
 * keepUpToDate one callback that refills the VIP panel, the slots and the bonus text.
 */
#include "scene/mall/chongzhiui.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/recharge.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/keepuptodate.h"
#include "scene/mall/vipinfo.h"
#include "scene/recharge/chargemodule.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/dates.h"

namespace {

// The table `charge` has two rows for each offer: row `slot` for the player's first purchase, row `slot + laterRows`
// for all later ones.
constexpr int slots = 11, laterRows = 100;

std::string dayText(double time)
{
    const TimeUtil::Date date = TimeUtil::dateOf(time);
    return format("%02d月%02d日", date.month, date.day);
}

} // namespace

const screens::Registered<chongzhiUI> registered("chongzhiUI");

// Slot 3 sells the product of row 3 until `ChongZhiBuff` has an entry under that product's id, and
// the product of row 103 from then on. That the entry exists counts, not its value.
Value chongzhiUI::offer(int slot)
{
    const Value first = cfg("charge", slot)["cid"];
    const bool bought = !gROLEDATA["DataBuff"]["ChongZhiBuff"][first.toText()].isNull();
    return cfg("shangpin", bought ? cfg("charge", slot + laterRows)["cid"] : first);
}

chongzhiUI::chongzhiUI(Node* mall)
    : mallPage("ui_mall/chongzhiUI_ex", mall), vip_(&binding<vipInfo>(child(part("topbg"), "vip")))
{
    child<Widget>(part("topbg"), "viptq").onTap([this] {
        BUTTON_SOUND();
        this->mall().changePage(MALL_PAGE_TYPE::REWARD);
    });
    // The tap looks the product up again instead of keeping it from here, because the first
    // purchase changes what the slot sells.
    for (int slot = 1; slot <= slots; ++slot)
        onTapWithZoom(child<Widget>(part("shoplist"), format("obj_%d", slot)), [slot] {
            gCharge.order(offer(slot)["id"]);
        }, 1.04);
    keepUpToDate(*this, [this] {
        updateVIPInfo();
        initSellList();
        showBonus();
    });
}

void chongzhiUI::updateVIPInfo() { vip_->updateInfo(); }

void chongzhiUI::initSellList()
{
    // Prices are in fen, so 600 is shown as 6.
    constexpr double fenPerYuan = 100;
    for (int slot = 1; slot <= slots; ++slot) {
        const Value product = offer(slot);
        Node& cell = child(part("shoplist"), format("obj_%d", slot));
        child<Label>(cell, "get").setText(product["buykezuan"].toText());
        child<Label>(child(cell, "price"), "num")
            .setText(Value(recharge::price(cfg("shangpin"), product) / fenPerYuan).toText());
        Node& gift = child(cell, "zeng");
        gift.setVisible(product["givekezuan"].number() > 0);
        child<Label>(gift, "num").setText(product["givekezuan"].toText());
    }
}

// An offer with a fixed end date takes precedence over the bonus week. With neither, the label is
// emptied, so that no old promise stays on the page.
void chongzhiUI::showBonus()
{
    const double now = gTime.getServerTime();
    const double lastDay = GetTimeByDate(cfg("commondata", "cahrgeRewardEndTime")["value"].view());
    const Value minPayment = rule("chargeRewardCostLine") / 100, bonus = rule("chargeRewardKezuan");
    // The text says "满" (at least) and not "大于" (more than), because a payment of exactly this sum gets the bonus, too.
    const std::string promise = format("单笔充值满%s元,可额外获得%s氪钻", minPayment.toText(), bonus.toText());
    Label& text = part<Label>("bottomText");
    if (recharge::isOfferRunning(lastDay, now)) {
        const auto date = TimeUtil::dateOf(lastDay);
        text.setText(promise + "," + format("有效期至%d年%d月%d日", date.year, date.month, date.day));
    } else if (const auto week = recharge::bonusWeek(gTime.getOpenServerTime(), now))
        text.setText(dayText(week->first) + "至" + dayText(week->last) + promise);
    else
        text.setText("");
}

// Reports a failed request for a trade number. A successful one and packets with other commands
// change nothing here.
void chongzhiUI::receive(const Value& packet)
{
    if (packet["cmd"].integer() == CLI_REQUEST_TRADE_NO && !isSuccess(packet))
        sceneFun.toast("通讯异常,请重试!");
}
