/*
 * Draws the cell of an item in a shop and runs the box in which the player buys or uses that item.
 * open() adds a box to the screen, fills it with setInfo() and registers refresh(), which draws
 * the item again from the stored info_. The box never sends the purchase itself: buy() calls the
 * function from setbuyCallback(), while use() sends its own command. The cell stores none of its
 * values, so setInfo() sets up its whole look and ends with sold().
 */
#include "scene/common/shops/buyobj.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/stars.h"
#include "scene/base/messageboxes.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/propicon.h"
#include "scene/common/items/propinfoui.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/sliderbar.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"
#include "rules/commands.h"

namespace {

constexpr struct {
    std::int64_t id;
    const char* icon;
} currencies[] = {{OBJID::KEJIN, "kejin"}, {OBJID::GOLD, "gold"}, {OBJID::SUIPIAN, "kgsuipian"},
    {OBJID::LONGBI, "longbi"}, {OBJID::XINDE, "xinde"}, {OBJID::FENCHEN, "fenchen"}, {0, "rongyu"}};

// An id that is missing from the table gets the same icon as id 0. Together with the distinct icon
// names this means that showPrice() leaves exactly one symbol visible.
std::string_view iconOf(const Value& currency)
{
    for (const auto& [id, icon] : currencies)
        if (id == currency.id())
            return icon;
    return "rongyu"; // honour
}

} // namespace

bool showHeroesThatUse(const Value& itemId, const Node& holder)
{
    ListView& list = child<ListView>(holder, "list");
    // Without this, a second call for another item would add its heroes behind those of the first.
    list.removeItems();
    const auto roles = getHeroListCanUseEqu(itemId);
    for (const std::int64_t role : roles) {
        const auto cell = make<Panel>(Size{148, 151});
        roleHeadIcon& head = createWidget<roleHeadIcon>(*cell);
        head.setInfo(role);
        // Half of the cell's 148 x 151, which centres the portrait.
        head.node().setPosition(74, 75.5);
        list.push(cell);
    }
    Node& bar = child(holder, "sliderbar");
    // A slider that is already attached is reused, so a repeated call does not bind a second one.
    sliderBar* slider = bar.findAttachment<sliderBar>();
    (slider ? *slider : binding<sliderBar>(bar)).setInfo(list);
    return !roles.empty();
}

// The returned reference points into the node on the screen. It must not be used after close() has
// removed that node.
buyObjNode& buyObjNode::open(const Value& info)
{
    const Ref<Widget> node = makeWidget<buyObjNode>();
    buyObjNode& box = *node->findAttachment<buyObjNode>();
    gFun.scene->getCurScene()->add(node, LOCAL_ZORDER_SCENE_UI_TOP).setPosition(LOGIC_SIZE.width / 2, 480);
    box.setInfo(info);
    // Later updates redraw only the item and, if wanted, the use button. The price and the state
    // of the buy button stay as setInfo() left them.
    keepUpToDate(*node, [&box] { box.refresh(); });
    return box;
}

void buyObjNode::onAttach()
{
    panel_ = &binding<propInfoUI>(child(base(), "propinfo"));
    panel_->HideLevel();
    static_cast<Widget&>(part("buy")).onTap([this] { buy(); });
    static_cast<Widget&>(part("use")).onTap([this] { use(); });
    getChildByName<Widget>("black").onTap([this] {
        BUTTON_SOUND();
        close();
    });
}

void buyObjNode::setbuyCallback(Node& shop, std::function<void()> buy)
{
    shop_ = Weak<Node>(&shop);
    buy_ = std::move(buy);
}

void buyObjNode::setInfo(const Value& info)
{
    info_ = info;
    showItem();
    showPrice();
    Button& buy = static_cast<Button&>(part("buy"));
    // Only a missing value or exactly false enables the button, so a text disables it just as true
    // does.
    baseUI::setButtonEnable(buy, info["buyGray"].isNull() || info["buyGray"] == Value(false));
    if (info["buyGray"].isText())
        buy.setCaption(info["buyGray"].view());
    if (!showHeroesThatUse(info["id"], base()))
        hideList();
    SCALE_OPEN(base());
}

void buyObjNode::showItem()
{
    panel_->showInfoFunc(info_["id"]);
    // A count of 5 is written on the icon; a count of 1 is not passed on.
    if (info_["count"].number() > 1)
        panel_->prop_icon().setCount(info_["count"]);
}

void buyObjNode::showPrice()
{
    static_cast<Label&>(part("cost")).setText(info_["cost"].toText());
    for (const auto& currency : currencies)
        part(currency.icon).setVisible(currency.icon == iconOf(info_["costType"]));
}

void buyObjNode::buy()
{
    BUTTON_SOUND();
    // Without a callback shop_ is empty as well, so buy_ is tested first: only a box that had a
    // shop and lost it closes here.
    if (buy_ && !shop_)
        return close();
    // Only diamonds are compared here. With a cost of 300, a player with 299 gets the message and
    // one with 300 reaches the callback. The function is copied before the call, because it may
    // remove the box and with it buy_.
    if (info_["costType"].id() == OBJID::KEJIN && info_["cost"].number() > gPLAYER.getKeJin())
        keZhuanNotEnough::open();
    else if (const auto buying = buy_)
        buying();
}

void buyObjNode::use()
{
    BUTTON_SOUND();
    // The server gets the uid of the bag entry, not the item's id. If the bag has no such entry,
    // nothing is sent.
    if (const Value bagEntry = sProps.getItemByMember("id", info_["id"]); bagEntry.isRecord())
        gNet.SendPack(Value::record({{"cmd", CLI_USE_ITEM}, {"uid", bagEntry["uid"]}}));
}

void buyObjNode::refresh()
{
    showItem();
    if (isshowUseButtonIfHaveMore_)
        showUseButtonIfHaveMore();
}

void buyObjNode::showUseButtonIfHaveMore()
{
    // Set before the bag is checked, so that refresh() repeats the check and the button also
    // changes when the item arrives later.
    isshowUseButtonIfHaveMore_ = true;
    if (!sProps.getItemByMember("id", info_["id"]).isRecord())
        return;
    part("use").setVisible(true);
    for (const char* name : {"buy", "ditu_jinbihuidi", "Text", "cost"})
        part(name).setVisible(false);
    for (const auto& currency : currencies)
        part(currency.icon).setVisible(false);
}

void buyObjNode::hideList()
{
    for (const char* name : {"list", "frame", "line", "sliderbar"})
        child(base(), name).setVisible(false);
}

void buyObjNode::close()
{
    // The node is removed only after the closing animation, so the box still exists while it
    // shrinks.
    SCALE_CLOSE(base(), [this] { node().remove(); });
}

// --- the cell ---

namespace {

// The symbols of the currencies beside the price of an item. `name` is the symbol's node in the item's cell. If the
// cell has no such node, its first symbol shows `picture` instead.
constexpr struct {
    std::int64_t id;
    const char *name, *picture;
} currencyIcons[] = {{OBJID::KEJIN, "KeJin", "ui/common/icon_zuanshi.png"},
    {OBJID::GOLD, "gold", "ui/common/icon_jinbi.png"}, {OBJID::FENCHEN, "fenchen", "currency/fenchen.png"},
    {OBJID::LONGBI, "longbi", "currency/longbi.png"}, {OBJID::SUIPIAN, "kgsuipian", "currency/kaogu.png"},
    {OBJID::RONGYU, "rongyu", "currency/rongyu.png"}, {OBJID::XINDE, "xinde", "currency/xinde.png"},
    {OBJID::JINHUASHI, "stone", "currency/11.png"}};

// For example, if a cell has only the nodes "KeJin" and "gold" and the currency is LONGBI, the
// loop hides both and remembers "KeJin", which then reappears with the picture for LONGBI. "First"
// refers to the order of the table, not of the layout.
void showCurrencyIcon(const Node& cost, std::int64_t currency)
{
    Sprite* first = nullptr;
    bool found = false;
    for (const auto& [id, name, picture] : currencyIcons)
        if (auto* sign = dynamic_cast<Sprite*>(cost.find(name))) {
            first = first ? first : sign;
            sign->setVisible(id == currency);
            found = found || id == currency;
        }
    if (found || !first)
        return;
    first->setVisible(true);
    for (const auto& [id, name, picture] : currencyIcons)
        if (id == currency)
            first->setPicture(picture);
}

} // namespace

void mallObj::onAttach() { obj_ = &binding<propClone>(getChildByName("obj")); }

void mallObj::setInfo(const Value& id, double price, std::int64_t currency, int tag, const Value& count, const Value& rank)
{
    // A missing count and a count of 0 must be told apart: the first means for sale, the second
    // sold out.
    const bool out = !count.isNull() && count.number() == 0;
    obj_->setInfo(id, count.isNull() || out ? Value(1) : count); // 1: shows no number
    const Node& cost = getChildByName("costbg");
    child<Label>(cost, "num").setText(Value(price).toText());
    showCurrencyIcon(cost, currency);
    // The badge is optional in the layout. Its number is written even without a rank, but then the
    // badge is hidden.
    if (Node* const badge = node().find("rexiaobg")) {
        badge->setVisible(!rank.isNull());
        child<Label>(*badge, "txt").setText(format("热销NO.%d", rank.integer()));
    }
    // A tag outside 1 to 4 hides all four labels.
    for (int sign = 1; sign <= 4; ++sign)
        child(getChildByName("type"), format("type%d", sign)).setVisible(sign == tag);
    itemlook::showName(child<Label>(getChildByName("namebg"), "name"), cfg("object", id));
    // Also called for goods that are for sale, so that a cell used again loses its grey look.
    sold(out);
}

void mallObj::sold(bool out)
{
    getChildByName("mall_chushou").setVisible(out);
    getChildByName<Widget>("bg").setTouchable(!out);
    // The mark is only removed here. When an item is for sale again, the caller must decide with
    // showTishi(), after setInfo().
    if (out)
        showTishi(false);
    obj_->gray(out);
    for (const char* name : {"bg", "namebg", "type", "costbg"}) {
        getChildByName(name).setGrey(out);
        getChildByName(name).setDescendantsGrey(out);
    }
}

void mallObj::select(bool chosen) { getChildByName("select").setVisible(chosen); }
void mallObj::showTishi(bool isUsable) { getChildByName("tishi").setVisible(isUsable); }
