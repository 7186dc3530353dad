/*
 * Shows a dig site and plays the digs made there, singly or automatically. A dig runs from dig()
 * and the server's reply through playDig() and showGains() to finishDig(), which starts the next
 * one in automatic mode. If an item was found, its box comes in between, and closing it ends the
 * dig. `digging_` is set for this whole time; it blocks further digs and holds back the counts
 * until the result is shown. The display is drawn from the role's record, which update() also
 * watches for encounters that have run out.
 */
#include "common/screens.h"
#include "common/spine.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "map/map.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "scene/archaeology/archaeology.h"
#include "scene/archaeology/encounters.h"
#include "scene/base/basescene.h"
#include "scene/base/press.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buyobj.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "base/number.h"

#include <algorithm>

// A dig site. For each dig, the player's figure walks a few steps, digs a hole, and finds something.

class digScene : public baseScene {
public:
    explicit digScene(const Value& site);
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    // Has to match the number of nodes `event_1`, `event_2` and so on in the layout.
    static constexpr int shownEncounters = 3;
    static constexpr double walkSeconds = 0.7;
    void setTapHandler(std::string_view name, std::function<void()> handler);
    void show();
    void showDigs();
    void showChest();
    void showEncounters();
    void requestEncounters();
    void openEncounters(std::string_view key = {});

    void dig();
    void playDig(const Value& reply);
    void showGains(const Value& reply);
    void prepareItemBox(const Value& item);
    void announceEncounter(const Value& id);
    void finishDig(); // ends a dig; starts the next one if digging is automatic
    void offerDigs();
    void setAutoDig(bool on);
    static bool canAutoDig();
    static bool isChestFull() { return digging::isChestFull(cfg("archaeologySurprise"), archaeology::record()); }
    void openChest();
    void leave();

    Value site_;
    int level_; // the player's level when the screen was opened
    goldAndToken* money_ = nullptr;
    BattleMap* map_ = nullptr;
    roleBase* figure_ = nullptr;
    Weak<EncountersBox> encountersBox_;
    Weak<Node> foundItem_; // exists from the reply to a dig until the item from it is shown
    Weak<Node> buyBox_; // the box in which the player can buy more digs
    // `hasDug_` makes the figure walk before later digs, but not before the first. `isRequesting_`
    // keeps update() from sending a new request for encounters in each frame while one is under
    // way.
    bool digging_ = false, hasDug_ = false, autoDig_ = false, isRequesting_ = false;
};
const screens::Registered<digScene> registered("digScene");

// Without a site, opens the one with the highest id among the open sites.
digScene::digScene(const Value& site)
    : baseScene("ui_archeaology/s_dig_scene"),
      site_(cfg("archaeology", site.missing() ? Value(archaeology::highestOpenSite()) : site)),
      level_(static_cast<int>(gPLAYER.getRoleLevel()))
{
    constexpr int far = 200, mapZ = -10;
    setName("digScene");
    map_ = &add(BattleMap::create(site_["scenesMapId"].id(), far), mapZ);
    money_ = &binding<goldAndToken>(getChildByName("money"));
    money_->showKaogu();
    getChildByName<Label>("name").setText(site_["name"].text());
    Sprite& pit = getChildByName<Sprite>("pit");
    pit.setPicture(format("images/ui/archeaology/pit-%d.png", site_["id"].integer()));
    pit.setVisible(false);
    const Ref<roleBase> finder = roleBase::create(gPLAYER.getRoleID(), gROLEDATA["RoleData"]);
    finder->notForBattle();
    // A plain pointer is enough, because the figure is added to the scene below.
    figure_ = finder.get();
    getChildByName("finder").add(finder);

    setTapHandler("back", [this] { leave(); });
    setTapHandler("shop", [] { screens::show("digShop"); });
    // A tap on this button also ends automatic digging. If a dig is under way, dig() does nothing
    // and that dig becomes the last.
    setTapHandler("dig", [this] {
        setAutoDig(false);
        dig();
    });
    setTapHandler("auto", [this] {
        if (!canAutoDig())
            return sceneFun.toast(format("%d级或VIP%d可以自动挖", static_cast<int>(rule("archaeologyUnlockLV")),
                static_cast<int>(rule("archaeologyUnlockVIP"))));
        // Switching on during a dig is fine: dig() returns at once, and finishDig() carries on
        // when the current dig is over.
        setAutoDig(!autoDig_);
        if (autoDig_)
            dig();
    });
    setTapHandler("step", [this] { openChest(); });
    child<Widget>(getChildByName("count"), "add").onTap([this] {
        BUTTON_SOUND();
        offerDigs();
    });
    for (int at = 1; at <= shownEncounters; ++at)
        child<Widget>(getChildByName("events"), format("event_%d", at)).onTap([this, at] {
            BUTTON_SOUND();
            // The list may have become shorter since the marks were drawn, so it is read again at
            // the tap.
            if (const auto all = archaeology::encounters(); static_cast<std::size_t>(at) <= all.size())
                openEncounters(all[static_cast<std::size_t>(at) - 1].key);
        });
    keepUpToDate(*this, [this] {
        requestEncounters();
        show();
    });
}

void digScene::setTapHandler(std::string_view name, std::function<void()> handler)
{
    onTapWithSound(getChildByName<Widget>(name), std::move(handler));
}

// Either the role's level or the VIP level is enough.
bool digScene::canAutoDig()
{
    return gPLAYER.getRoleLevel() >= rule("archaeologyUnlockLV")
        || gROLEDATA["DataBuff"]["Vip"]["Lev"].number() >= rule("archaeologyUnlockVIP");
}

// --- display ---

void digScene::show()
{
    showDigs();
    getChildByName("auto").setGrey(!canAutoDig());
    money_->updateInfo();
    showChest();
    showEncounters();
}

void digScene::showDigs()
{
    child<Label>(getChildByName("count"), "num")
        .setText(format("%d/%d", archaeology::record()["Count"].integer(),
            gPLAYER.getVipValue()["archaeologyMaxCount"].integer()));
}

void digScene::showChest()
{
    const Value state = archaeology::record(), row = digging::nextChest(cfg("archaeologySurprise"), state);
    const auto dug = state["SurpriseCount"].integer(), step = row["step"].integer();
    // The counter may reach or pass `step`. With 5 digs of 20, the bar stands at 25 percent and
    // the label asks for 15 more.
    const bool full = dug >= step;
    Node& bar = getChildByName("step");
    child<Label>(bar, "num").setText(format("%d/%d", dug, step));
    child<Label>(bar, "label").setText(full ? "宝箱满了，点开它" : format("再挖%d次开宝箱", step - dug));
    child<LoadingBar>(child(bar, "bar"), "fill").setPercent(static_cast<double>(dug) * 100 / static_cast<double>(step));
    Node& chest = child(bar, "chest");
    // show() runs often, so the swinging is started only if the chest is not moving yet. Otherwise
    // further swings would pile up on the first.
    if (full && !chest.hasActions())
        chest.run(forever(sequence({rotateTo(0.08, -8), rotateTo(0.12, 8), rotateTo(0.08, 0), delay(0.9)})));
    else if (!full) {
        chest.stopActions();
        // Stopping in the middle of a swing would leave the chest tilted.
        chest.setRotation(0);
    }
}

void digScene::showEncounters()
{
    // The list is ordered by time, so the first mark belongs to the earliest encounter. Encounters
    // beyond the third have no mark.
    const std::vector<archaeology::Encounter> all = archaeology::encounters();
    for (std::size_t at = 0; at < shownEncounters; ++at) {
        Node& mark = child(getChildByName("events"), format("event_%d", static_cast<int>(at) + 1));
        mark.setVisible(at < all.size());
        if (at >= all.size())
            continue;
        child<Sprite>(mark, "icon")
            .setPicture("images/taskicon/" + archaeology::eventRowOf(all[at].record)["icon"].text());
        child<Label>(mark, "time").setText(timeLeft(all[at].record));
    }
}

void digScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    const double now = gTime.getServerTime();
    // Requests the current encounters from the server when one of them has expired.
    const bool hasExpired = std::ranges::any_of(archaeology::encounters(),
        [now](const archaeology::Encounter& encounter) {
            // Waits until more than one second has passed since the end: an encounter that ended
            // at 100 leads to a request after 101.
            return digging::encounterEnd(encounter.record, archaeology::eventRowOf(encounter.record)) < now - 1;
        });
    if (hasExpired && !isRequesting_)
        requestEncounters();
    if (!digging_) { // until the result of a dig is shown, the numbers of digs and encounters stay as they are
        showDigs();
        showEncounters();
    }
    if (!packet.isRecord())
        return;
    switch (packet["cmd"].integer()) {
    case CLI_USE_ITEM:
        // The player may have closed the box already; the weak reference is then empty.
        if (buyBox_)
            buyBox_->findAttachment<buyObjNode>()->close();
        return show();
    case CLI_CHANGE_SUIPIAN:
    case CLI_CHANGE_GOLD:
    case CLI_CHANGE_KEJIN:
        // During a dig, show() would give away the new counts before the result is shown.
        // showGains() calls it at the right time.
        if (!digging_)
            show();
        return;
    default: AnalyPack(packet);
    }
}

// --- digging ---

void digScene::dig()
{
    if (digging_)
        return;
    if (isChestFull()) { // each dig fills a chest a little; a full chest must be opened before the next dig
        setAutoDig(false);
        return openChest();
    }
    if (archaeology::record()["Count"].integer() < 1) {
        setAutoDig(false);
        return offerDigs();
    }
    // Set before the request, so that another tap cannot send a second one while the reply is on
    // its way.
    digging_ = true;
    gNet.request(*this, Value::record({{"cmd", CLI_KAOGU_ENTER}, {"id", site_["id"]}}), [this](const Value& reply) {
        if (!isSuccess(reply)) {
            // Has to come before finishDig(), which would otherwise start the next dig at once,
            // and so on after each failure.
            setAutoDig(false);
            finishDig();
            return sceneFun.toast("这里现在挖不动");
        }
        // Has to come before playDig(), because showGains() looks at `foundItem_` to decide how
        // the dig ends.
        if (reply["item"].isRecord())
            prepareItemBox(reply["item"]);
        playDig(reply);
    });
}

// Shows how the player's figure digs a hole. Before each hole except the first, the figure walks a little further.
void digScene::playDig(const Value& reply)
{
    constexpr double strikeSeconds = 1.33;
    Node& pit = getChildByName("pit");
    // Reads the old value and sets the new one in one step: false for the first dig, true from
    // then on.
    const bool walks = std::exchange(hasDug_, true);
    if (walks) {
        constexpr double walkDistance = 320;
        figure_->play(figure_->paoName, true);
        map_->run(moveBy(walkSeconds, {-walkDistance, 0}));
        // The old pit moves along with the ground and fades out. It then jumps back by the same
        // 320, hidden, to the place where the figure will dig the new one.
        pit.run(sequence({together({moveBy(walkSeconds, {-walkDistance, 0}), fadeOut(walkSeconds)}),
            moveBy(0, {walkDistance, 0}), hide()}));
    }
    after(walks ? walkSeconds : 0.05, [this, reply, &pit] {
        figure_->play("wajue", true);
        pit.stopActions();
        pit.setOpacity(0);
        pit.setVisible(true);
        // The pit appears towards the end of the digging: after about 0.8 of the 1.33 seconds, it
        // fades in over the remaining 0.53.
        pit.run(sequence({delay(strikeSeconds * 0.6), fadeIn(strikeSeconds * 0.4)}));
        after(strikeSeconds, [this, reply] { showGains(reply); });
    });
}

void digScene::showGains(const Value& reply)
{
    constexpr double gainsSeconds = 1.1;
    figure_->play(figure_->winName, true);
    MONEY_SOUND();
    Node& gains = getChildByName("gains");
    // Without `baoJi` in the reply, the multiplier is 1, and its label stays empty.
    const double multiplier = reply["baoJi"].number(1), fragments = reply["suiPian"].number();
    child<Label>(gains, "multiplier").setText(multiplier > 1 ? "×" + Value(multiplier).toText() : "");
    child<Label>(gains, "text_1").setText("+" + numberText(reply["gold"].number()));
    child<Label>(gains, "text_2").setText("+" + numberText(fragments));
    child<Label>(gains, "text_3").setText("经验+" + numberText(reply["exp"].number()));
    for (const char* part : {"icon_2", "text_2"})
        child(gains, part).setVisible(fragments > 0);
    gains.stopActions();
    gains.setVisible(true);
    gains.setOpacity(0);
    gains.run(sequence({fadeIn(0.15), delay(gainsSeconds), fadeOut(0.25), hide()}));
    // `digging_` is still set here, so update() has not drawn the new counts; this call shows them
    // together with the gains.
    show();
    if (reply["eventId"].id() != 0)
        announceEncounter(reply["eventId"]);
    // finishDig() has to be called once for each dig. With an item, removing the node opens the
    // box, and closing the box ends the dig. Without one, a timer does it, which is longer in
    // automatic mode so that the gains can be read.
    if (foundItem_)
        foundItem_->remove();
    else
        after(autoDig_ ? gainsSeconds : 0.3, [this] { finishDig(); });
}

// Opens the box with the item from this dig when `foundItem_` is removed.
void digScene::prepareItemBox(const Value& item)
{
    foundItem_ = &create<Node>();
    NewGetPropsUI::openAfter(*foundItem_, Value::list({item}), [self = Weak<digScene>(this)](NewGetPropsUI& box) {
        if (!self)
            return;
        // In automatic mode, the box closes after 0.8 seconds and digging goes on. If the player
        // closes it by hand, `byItself` is false and automatic digging stops.
        if (self->autoDig_)
            box.autoClose(0.8);
        box.setCloseCallBack([self](bool byItself) {
            if (!self)
                return;
            if (!byItself)
                self->setAutoDig(false);
            self->finishDig();
        });
    });
}

void digScene::announceEncounter(const Value& id)
{
    sceneFun.toast("遇到了：" + cfg("archaeologyEvent", id)["name"].text(), 2);
    Node& marksNode = getChildByName("events");
    marksNode.run(sequence({scaleTo(0.12, 1.12), scaleTo(0.2, 1)}));
}

void digScene::finishDig()
{
    constexpr double cheerSeconds = 0.9;
    digging_ = false;
    // The figure cheers a little longer before it returns to its idle pose. If a new dig has begun
    // by then, it already has another animation, which must not be replaced.
    after(cheerSeconds, [this] {
        if (!digging_)
            figure_->play(figure_->daijiName, true);
    });
    // Looks for reasons to stop before calling dig(), which would open the chest or the box for
    // buying by itself. Automatic digging ends with a message instead.
    const char* reason = nullptr;
    if (isChestFull())
        reason = "宝箱满了，先打开它";
    else if (archaeology::record()["Count"].integer() < 1)
        reason = "铲子用完了，歇一会儿";
    if (autoDig_ && reason) {
        setAutoDig(false);
        return sceneFun.toast(reason);
    }
    if (autoDig_)
        dig();
}

void digScene::setAutoDig(bool on)
{
    autoDig_ = on;
    getChildByName<Label>("auto_text").setText(on ? "停下" : "自动挖");
}

// --- buying more digs ---

void digScene::offerDigs()
{
    constexpr int shovelType = 58, shovel = 1350010;
    // Finds the shovel of the lowest quality that the player owns, so that the better ones are
    // kept: of the qualities 3 and 2, it takes 2.
    Value ownShovel;
    for (const Value& item : sProps.value().items()) {
        const Value row = cfg("object", item["id"]);
        if (row["type"].integer() == shovelType
            && (ownShovel.isNull() || row["quality"].integer() < cfg("object", ownShovel)["quality"].integer()))
            ownShovel = item["id"];
    }
    const Value state = archaeology::record();
    // The daily limit applies to buying. A player who owns a shovel still gets the box, since they
    // can use it there.
    if (ownShovel.isNull() && state["BuyCount"].number() >= gPLAYER.getVipValue()["archaeologyBuyMaxCount"].number())
        return sceneFun.toast("今天的铲子买完了，等它自己回来吧", 1.5);
    const double price = prices::nextPrice(cfg("archaeologyTimesBuyCost"), state["BuyCount"].number());
    buyObjNode& box = buyObjNode::open(Value::record({{"id", ownShovel.isNull() ? Value(shovel) : ownShovel},
        {"count", 1}, {"cost", price}, {"costType", OBJID::KEJIN}}));
    buyBox_ = Weak<Node>(&box.node());
    if (!ownShovel.isNull())
        box.showUseButtonIfHaveMore();
    // The price is captured, so the check uses the same amount that the box shows.
    box.setbuyCallback(*this, [this, price] {
        if (!afford(OBJID::KEJIN, price))
            return;
        gNet.request(*this, Value::record({{"cmd", CLI_BUY_KAOGU_COUNT}}), [this](const Value& reply) {
            // The box closes on either result, unless it is already gone.
            if (buyBox_)
                buyBox_->findAttachment<buyObjNode>()->close();
            if (!isSuccess(reply))
                return sceneFun.toast("没能买到");
            show();
        });
    });
}

// --- the chest that opens after a number of digs, and encounters ---

void digScene::openChest()
{
    const Value row = digging::nextChest(cfg("archaeologySurprise"), archaeology::record());
    if (!isChestFull()) {
        const std::string item = cfg("object", row["propId"])["name"].text();
        const std::int64_t digs = row["step"].integer(), count = row["propNum"].integer();
        return sceneFun.toast(format("挖满%d次得%s×%d", digs, item, count), 1.5);
    }
    gNet.request(*this, Value::record({{"cmd", CLI_KAOGU_BAOXIANG}, {"id", row["id"]}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("宝箱还没有满");
        const Value opened = cfg("archaeologySurprise", reply["id"]);
        // Both fields are updated before show(), which works out the next chest from them. If the
        // counter stayed at its old value, the chest would still count as full and dig() would
        // keep coming here.
        archaeology::record().set("LastSurpriseId", reply["id"]);
        archaeology::record().set("SurpriseCount", 0);
        CHESTS_SOUND();
        NewGetPropsUI::open(Value::list({Value::record({{"id", opened["propId"]}, {"count", opened["propNum"]}})}));
        show();
    });
}

void digScene::requestEncounters()
{
    isRequesting_ = true;
    gNet.request(*this, Value::record({{"cmd", CLI_QIYU_CHECK}}), [this](const Value&) {
        // Cleared on failure too, as the reply is not examined; otherwise update() could not ask
        // again.
        isRequesting_ = false;
        show();
        if (encountersBox_)
            encountersBox_->refresh();
    });
}

void digScene::openEncounters(std::string_view key)
{
    if (encountersBox_)
        return encountersBox_->refresh(); // because the player may have killed a boss that is shown in the box
    if (archaeology::encounters().empty())
        return;
    // Automatic digging must not go on behind the box.
    setAutoDig(false);
    EncountersBox& box = add(make<EncountersBox>(this, key), LOCAL_ZORDER_SCENE_UI_TOP);
    box.showScaleEffect(&box.getChildByName("dlg"));
    encountersBox_ = Weak<EncountersBox>(&box);
}

void digScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "comeForShop")
        screens::show("digShop");
    else if (name == "battleEvent")
        openEncounters();
}

// Leaves the events for the main scene before this scene is popped. The level is compared with the
// one at opening: entering at 20 and leaving at 21 registers the check for a new level, while an
// unchanged level does not.
void digScene::leave()
{
    gTime.registerEvent("expAdd", "mainScene", {}, Value::record());
    if (gPLAYER.getRoleLevel() > level_) {
        gTime.registerEvent("checkLevelUp", "mainScene", {}, Value::record());
        sceneFun.lockGuidTask(true);
    }
    sceneFun.popScene();
}
