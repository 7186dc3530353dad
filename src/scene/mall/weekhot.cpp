#include "common/drawncards.h"
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "scene/base/baseui.h"
#include "scene/common/countdown.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

// Box that sells the card pack of the week and shows its hero. Each pack gives luck points. When the luck bar is full,
// the next pack contains the hero for certain.
class weekhot : public baseUI {
public:
    explicit weekhot(Node* scene);

private:
    static Value state() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("ExtChouKa"); }
    static bool isFree() { return state()["LengQueTime"].number() <= gTime.getServerTime(); }
    void load();
    void showWeek();
    void showContents(const Value& bags);
    void updateInfo();
    void buy();
    void handleOpened(const Value& reply);
    void showLuck(const Value& crit);
    // The pack's contents as the player sees them. They are sent with a purchase, so that the server can refuse it if
    // the contents have changed.
    Value shownBags_;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("panel"), name); }
};

const screens::Registered<weekhot> registered("weekhot");

weekhot::weekhot(Node* scene) : baseUI("ui_mall/weekhot", scene)
{
    closedBy(*rootLayout(), {"Button_close"});
    part<Widget>("Button_buy").onTap([this] {
        BUTTON_SOUND();
        buy();
    });
    for (Widget* more :
        {&getChildByName<Widget>("Panel_kejin"), &child<Widget>(getChildByName("Panel_kejin"), "Button_add")})
        more->onTap([] {
            BUTTON_SOUND();
            pushMall(MALL_PAGE_TYPE::CHARGE);
        });
    showWeek();
    keepUpToDate(*this, [this] { load(); });
}

void weekhot::load()
{
    updateInfo();
    gNet.request(*this, Value::record({{"cmd", CLI_EXT_CHOU_KA_LOAD}}), [this](const Value& reply) {
        if (isSuccess(reply))
            showContents(reply["Bags"]);
        else
            sceneFun.toast("获取数据失败!");
    });
}

void weekhot::showWeek()
{
    constexpr double heroScale = 2;
    const double now = gTime.getServerTime(), end = packs::weeklyPackEnd(now);
    const Value hero = cfg("rolelist", cfg("orangePackWeeklyHotSale", packs::weeklyPackRow(now))["ensure"]);
    const Value next = cfg("rolelist", cfg("orangePackWeeklyHotSale", packs::weeklyPackRow(end + 1))["ensure"]);
    Node* const head = &part("Node_head");
    roleHeadIcon* icon = head->findAttachment<roleHeadIcon>();
    if (!icon) {
        icon = &binding<roleHeadIcon>(*head);
        icon->showRoleInfo();
    }
    icon->setInfo(hero["id"]);
    part("Node_role").removeChildren();
    addHeroFigure(part("Node_role"), hero["id"], {}, part<Widget>("Panel_role"))
        .setScale(heroScale * hero["scale"].number(1));
    child<Label>(part("title"), "Text_title").setText(hero["name"].toText());
    part<Label>("Text_name").setText(hero["name"].toText());
    part<Label>("Text_nextname").setText(next["name"].toText());
    countDown(part<Label>("Text_time"), end, [this] { // when the week has ended, the next hero is shown
        showWeek();
        load();
    });
}

void weekhot::showContents(const Value& bags)
{
    shownBags_ = bags;
    for (int place = 1; place <= static_cast<int>(bags.size()); ++place) {
        const Value item = packs::weeklyPackItem(cfg("bag", bags[place - 1]), cfg("newsummonbook"));
        Node& node = part(format("Node_prop_%d", place));
        Prop_icon_x* const bound = node.findAttachment<Prop_icon_x>();
        Prop_icon_x& icon = bound ? *bound : binding<Prop_icon_x>(node);
        icon.setShowPropInfoBox(true);
        icon.setIcon(item["id"], item["count"]);
        part<Label>(format("Text_prop_%d", place)).setText(cfg("object", item["id"])["name"].toText());
    }
}

void weekhot::updateInfo()
{
    const double luck = state()["XingYunCount"].number(), full = rule("orangePackMaxLuck");
    const Node &bar = part("Image_luck"), &cost = part("costbg");
    child<LoadingBar>(bar, "LoadingBar").setPercent(full > 0 ? luck / full * 100 : 0);
    child<Label>(bar, "Text_luck").setText(format("%s/%s", Value(luck).toText(), Value(full).toText()));
    child<Label>(cost, "Text_cost").setText(Value(rule("orangePackCost")).toText());
    child(cost, "Image_free").setVisible(isFree());
    for (const char* price : {"Text_cost", "icon"})
        child(cost, price).setVisible(!isFree());
    child<Label>(getChildByName("Panel_kejin"), "Text").setText(Value(gPLAYER.getKeJin()).toText());
}

void weekhot::buy()
{
    if (!isFree() && !afford(OBJID::KEJIN, rule("orangePackCost")))
        return;
    storeOwnedCards();
    const Value request = Value::record({{"cmd", CLI_EXT_CHOU_KA_BUY}});
    if (shownBags_.isList())
        request.set("Bags", shownBags_);
    gNet.request(*this, request, [this](const Value& reply) { handleOpened(reply); });
}

void weekhot::handleOpened(const Value& reply)
{
    if (!isSuccess(reply)) {
        sceneFun.toast("购买失败!");
        return load(); // the pack's contents may have changed
    }
    for (const char* field : {"LengQueTime", "XingYunCount"})
        state().set(field, reply[field]);
    const auto after = [self = Weak<weekhot>(this), crit = reply["baoJi"]] {
        const Value offer = cfg("recommend", packs::weeklyPackOffer);
        sceneFun.toast(format("附赠：%s×%d", cfg("object", offer["buyExpID"])["name"].text(),
            offer["buyExpNum"].integer()));
        if (self)
            self->showLuck(crit);
    };
    const Value pack = Value::record({{"look", packs::Orange}, {"list", reply["props"]}});
    if (auto* const cards = dynamic_cast<baseUI*>(screens::show("open_callbook", pack)))
        cards->onClosed(after);
    else
        after();
}

void weekhot::showLuck(const Value& crit)
{
    constexpr int luckPerPack = 10;
    constexpr double readSeconds = 1.6;
    updateInfo();
    Node& message = part("Text_tips");
    child<Label>(message, "Text")
        .setText(crit.isNull() ? format("获得幸运值%d", luckPerPack)
                               : format("暴击x%d倍!获得幸运值%d", crit.integer(), luckPerPack * crit.integer()));
    message.setVisible(true);
    SP::playOnce(*this, "ui_0488", "1", {rootLayout()->width() / 2, rootLayout()->height() / 2}, 1);
    message.stopActions();
    message.run(sequence({delay(readSeconds), [&message] { message.setVisible(false); }}));
}
