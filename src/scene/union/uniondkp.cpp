/*
 * Runs the guild's auction, in which members pay with DKP. The page polls the server while it is
 * visible, and the same handler takes the replies to polls and to load(), redrawing the items only
 * when their version has changed. A tap on an item opens a dialog for a bid, which can lead on to
 * a second one for the fixed price. Both dialogs keep the lot as it was when they opened and hand
 * the bid to uniondkp::bid(), which then loads the current state.
 */
#include "scene/union/uniondkp.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/layout.h"
#include "engine/scroll.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/common/pollwhilevisible.h"
#include "scene/common/countdown.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/scenefun.h"
#include "scene/union/raidmap.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

// Nothing reads this constant. Its construction registers the page under its name, so it must not
// be removed as unused.
const screens::Registered<uniondkp> registered("uniondkp");

// The layout of a page must have this many places, named from `n_1` to `n_8`.
constexpr int lotsOnPage = 8;

void write(Node& place, std::string_view name, const Value& amount) { child<Label>(place, name).setText(amount.toText()); }

// An id of 0 means that nobody has bid. Without the first test, such a lot would count as the
// player's own while their own id is still 0.
bool isMine(const Value& lot) { return lot["PlayerId"].id() != 0 && lot["PlayerId"].id() == gROLEDATA["UserID"].id(); }

} // namespace

// Before the first bid, the price is the starting price. With `qipai` 100, a lot costs 100 while
// `LastDKP` is 0, and 150 once somebody has bid 150.
double currentPrice(const Value& lot)
{
    const double highestBid = lot["LastDKP"].number();
    return highestBid > 0 ? highestBid : lot["qipai"].number();
}

uniondkp::uniondkp(Node* scene)
    : unionPage("ui_union/union_dkp", scene), pages_(&binding<pageViewEx>(getChildByName("reward_page")))
{
    pages_->pages().setTouchable(false); // only the arrows turn the pages
    // Each place gets its dkp_item once, before any data arrives. fill() then only gives the
    // existing items new lots.
    for (const Ref<Node>& page : pages_->pages().pages())
        for (int at = 1; at <= lotsOnPage; ++at)
            binding<dkp_item>(child(*page, format("n_%d", at)), *this);
    pages_->setDataChangeCallback([this](Node& page, int entry) { fill(page, entry); });
    pages_->onTurn([this] {
        UI_PAGECHANGE_SOUND();
        showArrows();
    });
    for (const auto& [arrow, by] : {std::pair{"left", -1}, {"right", 1}}) {
        onTapWithSound(*rootLayout(), arrow, [this, by] { pages_->turn(by); });
        // The arrows pulse to attract attention, fading to an opacity of 80 and back within a
        // second.
        getChildByName(arrow).run(forever(sequence({fadeTo(0.5, 80), fadeTo(0.5, 255)})));
    }
    // Stays hidden until handleReply() has received lots, as the places have nothing to show
    // before that.
    pages_->node().setVisible(false);
    onTapWithSound(*rootLayout(), "Button_tanhao",
        [this] { owner()->add(make<fuben_info>("ui_union/dkp_info", owner()), LOCAL_ZORDER_SCENE_UI_TOP); });
    onTapWithSound(*rootLayout(), "Button_jingpai_result", [this] {
        gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_DKP_LISHI}}), [this](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("获取历史数据失败!");
            owner()->add(make<jingpai_result>(owner(), reply["DKPLiShi"]), LOCAL_ZORDER_SCENE_UI_TOP);
        });
    });
    // The request is built anew for each poll, so it carries the version that the page has at that
    // moment.
    pollWhileVisible(
        *this, 5, [this] { return Value::record({{"cmd", CLI_GONGHUI_DKP_SHOP}, {"Flag", lotsVersion_}}); },
        [this](const Value& reply) { handleReply(reply); });
}

void uniondkp::load()
{
    // Sends the same request as the poll, but at once, so that a bid shows its effect without
    // delay.
    gNet.request(
        *this, Value::record({{"cmd", CLI_GONGHUI_DKP_SHOP}, {"Flag", lotsVersion_}}),
        [this](const Value& reply) { handleReply(reply); }, GameConnection::withoutLock);
}

void uniondkp::handleReply(const Value& reply)
{
    if (!isSuccess(reply))
        return sceneFun.toast("获取拍卖数据失败!");
    // The balance is updated before the versions are compared, because a reply with unchanged lots
    // may still bring a different amount of DKP.
    setOwnDkp(reply["DKP"]);
    // Leaving here spares the redrawing of the pages when the lots are the same as before.
    if (reply["Flag"] == lotsVersion_)
        return;
    lotsVersion_ = reply["Flag"];
    lots_ = reply["DKPShop"];
    getChildByName("no_paimai_node").setVisible(lots_.missing());
    pages_->node().setVisible(!lots_.missing());
    // Rounds up to whole pages: 17 lots give (17 + 7) / 8 = 3. At least one page remains, even
    // without lots.
    pages_->setTotalNum(std::max<std::size_t>(1, (lots_.size() + lotsOnPage - 1) / lotsOnPage));
    pages_->refresh();
    // Comes last, because the arrows depend on the new number of pages.
    showArrows();
}

void uniondkp::setOwnDkp(const Value& dkp)
{
    // Keeps the player's entry in the guild's record in step with the displayed amount. The entry
    // is skipped if the record does not have it.
    if (const Value me = guildScene().unionData["myData"]; me.isRecord())
        me.set("DKP", dkp);
    guildScene().updateDkp(dkp.number());
}

void uniondkp::fill(Node& page, int entry)
{
    for (int at = 1; at <= lotsOnPage; ++at) {
        // Pages and places count from 1, lots from 0: place 3 on page 2 shows lot 8 * 1 + 3 - 1 =
        // 10. Places after the last lot are hidden.
        const Value lot = lots_[lotsOnPage * (entry - 1) + at - 1];
        Node& cell = child(page, format("n_%d", at));
        cell.setVisible(lot.isRecord());
        if (lot.isRecord())
            cell.findAttachment<dkp_item>()->updateData(lot);
    }
}

void uniondkp::showArrows()
{
    // There is no arrow to the left on the first page and none to the right on the last, so turn()
    // is not asked to go past either end.
    getChildByName("left").setVisible(!lots_.missing() && pages_->current() > 1);
    getChildByName("right").setVisible(!lots_.missing() && pages_->current() < pages_->getTotalNum());
}

void uniondkp::bid(const Value& lot, double dkp)
{
    // `Flag` is here the field of the lot, not the version of the whole list. The page sends the
    // request itself, since the dialogs close without waiting for the reply.
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_DKP_JINGPAI}, {"Flag", lot["Flag"]}, {"DKP", dkp}}),
        [this](const Value& reply) {
            sceneFun.toast(isSuccess(reply) ? "恭喜,竞买成功!" : "竞拍失败!");
            if (isSuccess(reply)) {
                KNOCK_SOUND();
                setOwnDkp(reply["DKP"]);
            }
            load(); // loads the current bids, also after a failure, because another member may have bid first
        });
}

// --- an item ---

void dkp_item::onAttach()
{
    Node& panel = getChildByName("Panel");
    Prop_icon_x& icon = binding<Prop_icon_x>(child(child(panel, "Sprite_1"), "obj"));
    icon.setTouchEnabled(false);
    // The cast to a reference throws an exception if the layout's panel is not a widget. The
    // handler reads lot_ only when tapped, so it opens the lot that the place shows at that time.
    dynamic_cast<Widget&>(panel).onTap([this] {
        BUTTON_SOUND();
        auction_.owner()->add(make<jingpai_dialog>(auction_, lot_), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

void dkp_item::updateData(const Value& lot)
{
    lot_ = lot;
    Node& body = child(getChildByName("Panel"), "Sprite_1");
    child<Label>(body, "title").setText(cfg("object", lot["id"])["name"].text());
    child(body, "obj").findAttachment<Prop_icon_x>()->setIcon(lot["id"], lot["count"]);
    write(body, "Text_1", currentPrice(lot));
    write(body, "Text_1_0", lot["yikou"]);
    const bool mine = isMine(lot);
    child<Sprite>(body, "Sprite_2").setPicture(mine ? "images/ui/union/127.png" : "images/ui/union/128.png");
    child(body, "Sprite_6_0").setVisible(mine);
    std::string ownBidOrBidder = "无"; // the amount that the player has bid, or the name of another bidder
    if (mine)
        ownBidOrBidder = lot["LastDKP"].toText();
    else if (lot["PlayerId"].id() != 0)
        ownBidOrBidder = lot["PlayerName"].text();
    child<Label>(body, "Text_3").setText(ownBidOrBidder);
    Label& clock = child<Label>(body, "end_daojishi");
    // The place may have shown a finished auction before, so the clock and the mark for the end
    // are set back first.
    clock.setVisible(true);
    child(body, "paimai_end").setVisible(false);
    // When the time is up, the mark for the end takes the place of the clock.
    countDown(clock, lot["time"].number(), [&body, &clock] {
        clock.setVisible(false);
        child(body, "paimai_end").setVisible(true);
    });
}

// --- a bid ---

jingpai_dialog::jingpai_dialog(uniondkp& auction, const Value& lot)
    : baseUI("ui_union/jingpai_dialog", auction.owner()), auction_(auction), lot_(lot),
      offer_(currentPrice(lot) + lot["jiajia"].number())
{
    constexpr double room = 20, lineHeight = 30, width = 380;
    closedBy(*rootLayout(), {"Panel_Mask"});
    Node& box = getChildByName("Image_bg");
    // The dialog shows the lot as it was on opening. The offer starts one step above the price:
    // for a price of 150 and a step of 10, at 160.
    const Value row = itemlook::rowOf(lot["id"]);
    binding<Prop_icon_x>(child(box, "obj")).setIcon(lot["id"], lot["count"]);
    child<Label>(box, "Text_1_1").setText(row["name"].text());
    child<Label>(box, "Text_1_1").setColour(qualityColour(row["quality"].integer(1)));
    write(box, "Text_1_1_0", getHavePropNum(lot["id"]));
    for (const auto& [label, field] : {std::pair{"Text_9_0", "qipai"}, {"Text_9_2", "jiajia"}, {"Text_9_4", "yikou"}})
        write(box, label, lot[field]);
    showOffer();

    Widget& param = getChildByName<Widget>("param");
    const auto writeLines = [&] {
        return itemlook::writeAttributes(child<Label>(param, "add_desc"), row, {width - 2 * room, lineHeight});
    };
    // The height of the text decides the size of the panel: 60 for the lines gives a panel of 80.
    // An item without attributes gives 0, and the panel is hidden.
    const double height = writeLines();
    param.setVisible(height > 0);
    param.setSize(width, height + room);
    // Writes the lines a second time, because relayout() has moved only the first line to the upper edge of the resized
    // panel. writeLines() aligns the other lines with it.
    param.relayout();
    writeLines();
    Label& desc = getChildByName<Label>("desc");
    desc.setText(row["desc"].text());
    // Places the description below the panel, so 100 lower for lines with a height of 60. Without
    // attributes, it moves up to the panel's own position.
    desc.setY(param.y() - (height > 0 ? height + 2 * room : 0));

    onTapWithSound(box, "Button_add", [this] { raiseOffer(); });
    onTapWithSound(box, "Button_add_max", [this] { buyOut(); });
    onTapWithSound(box, "Button_jingpai", [this] { bid(); });
    showScaleEffect(&box);
}

void jingpai_dialog::showOffer() { write(getChildByName("Image_bg"), "Text_8", offer_); }

void jingpai_dialog::raiseOffer()
{
    // Goes up by one step if the player can pay it and the fixed price is not exceeded. With an
    // offer of 160, a step of 10 and a fixed price of 175, the first tap gives 170 and the next is
    // refused.
    const double nextOffer = offer_ + lot_["jiajia"].number();
    if (auction_.ownDkp() < nextOffer)
        return sceneFun.toast("DKP不足");
    if (nextOffer > lot_["yikou"].number())
        return sceneFun.toast("已达到一口价");
    offer_ = nextOffer;
    showOffer();
}

void jingpai_dialog::buyOut()
{
    // If the player has made the last bid on this item, they get it back, so they can use it to pay the fixed price.
    const double lastBid = isMine(lot_) ? lot_["LastDKP"].number() : 0;
    // A player with 50 DKP and a last bid of 150 can therefore buy for a fixed price of 200.
    if (auction_.ownDkp() + lastBid < lot_["yikou"].number())
        return sceneFun.toast("DKP不足");
    // Nothing is bought yet; the next dialog asks for confirmation.
    owner()->add(make<yikoujia_dialog>(auction_, lot_), LOCAL_ZORDER_SCENE_UI_TOP);
    close();
}

void jingpai_dialog::bid()
{
    // Whoever holds the highest bid cannot raise it, but can still use buyOut().
    if (isMine(lot_))
        return sceneFun.toast("当前物品您已竞拍过,不能重复竞拍");
    // raiseOffer() checks only the raised offers. The first one, set by the constructor, is
    // compared with the player's DKP here.
    if (auction_.ownDkp() < offer_)
        return sceneFun.toast("DKP不足");
    auction_.bid(lot_, offer_);
    close();
}

yikoujia_dialog::yikoujia_dialog(uniondkp& auction, const Value& lot)
    : baseUI("ui_union/yikoujia_dialog", auction.owner())
{
    closedBy(*rootLayout(), {"Panel_Mask"});
    Node& box = getChildByName("bg_sp");
    write(box, "money_num", lot["yikou"]);
    onTapWithSound(box, "Button_GouMai", [this, &auction, lot] {
        // Buying at the fixed price is an ordinary bid of that amount. The DKP has already been
        // checked in buyOut(), before this dialog was opened.
        auction.bid(lot, lot["yikou"].number());
        close();
    });
    showScaleEffect(&box);
}

// --- finished auctions ---

jingpai_result::jingpai_result(Node* scene, const Value& sold) : baseUI("ui_union/jingpai_result", scene)
{
    Node& box = getChildByName("dikuang_image");
    closedBy(box, {"Button_fanhui"});
    child(box, "Sprite_2").setVisible(sold.empty());
    listViewEx& list = binding<listViewEx>(child(box, "list_view"));
    for (Node* row : list.list().items()) {
        Prop_icon_x& icon = binding<Prop_icon_x>(child(*row, "ProjectNode_1"));
        icon.setShowPropInfoBox(true);
        icon.setSwallowEnabled(false);
    }
    // The callback keeps its own `sold`, because it runs again whenever a row is filled while
    // scrolling.
    list.setDataChangeCallback([sold](Node& row, int at) {
        const Value lot = sold[at - 1];
        // Without a buyer, the id is 0. The row then shows `Panel_2` with the field `jiazhi`
        // instead of the buyer's name and the final bid. Both panels are filled in either case,
        // and only one is visible.
        const bool bought = lot["PlayerId"].id() != 0;
        child(row, "ProjectNode_1").findAttachment<Prop_icon_x>()->setIcon(lot["id"], lot["count"]);
        child<Label>(row, "name__txt").setText(cfg("object", lot["id"])["name"].text());
        child<Sprite>(row, "paiming_sp_1").setPicture(bought ? "images/ui/union/132.png" : "images/ui/union/133.png");
        child(row, "Panel_1").setVisible(bought);
        child(row, "Panel_2").setVisible(!bought);
        child<Label>(child(row, "Panel_1"), "get_reward_name").setText(lot["PlayerName"].text());
        write(child(row, "Panel_1"), "max_txt", lot["LastDKP"]);
        write(child(row, "Panel_2"), "Text_1", lot["jiazhi"]);
    });
    list.setTotalNum(sold.size());
    list.refresh();
    showScaleEffect(&box);
}
