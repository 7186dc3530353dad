/*
 * Sells one pack or ten from the table `recommend`, with prices that depend on the player's VIP
 * row. updateInfo() shows prices, the shared purchase count and whether the single pack is free;
 * buy() checks the same state again at the tap, sends the order and closes the box without waiting
 * for the reply.
 */
#include "common/drawncards.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "scene/base/baseui.h"
#include "scene/base/messageboxes.h"
#include "scene/common/countdown.h"
#include "scene/common/keepuptodate.h"
#include "timeupdate/timeupdate.h"
#include "tools/scenetools.h"
#include "tools/soundtools.h"

// Box that sells green card packs: one pack, which is free from time to time, or ten. The box closes when the player
// buys something, and the page behind it shows the cards.
class greenCard : public baseUI {
public:
    explicit greenCard(Node* scene);

private:
    enum Offer { One = 1, Ten = 7 }; // ids in the table `recommend`
    // Ids start at 1 and the list at 0, so the ten packs, id 7, are at index 6.
    static Value state(Offer offer) { return gROLEDATA["DataBuff"]["tuiJian"][offer - 1]; }
    // The ten packs are never free. The single pack is free from the very second its waiting time
    // ends.
    static bool isFree(Offer offer) { return offer == One && state(One)["LengQueTime"].number() <= gTime.getServerTime(); }
    static double price(Offer offer) { return packs::price(cfg("recommend", offer), gPLAYER.getVipValue()); }
    static double boughtPacks() { return state(One)["BuyCount"].number() + state(Ten)["BuyCount"].number(); }
    void updateInfo();
    void buy(Offer offer, int count);
    Node& card(Offer offer) const { return child(child(getChildByName("bg"), "img"), offer == One ? "card_1" : "card_10"); }
};

const screens::Registered<greenCard> registered("greenCard");

greenCard::greenCard(Node* scene) : baseUI("ui_mall/greenCardBuy", scene)
{
    closedBy(*rootLayout(), {"mask"});
    for (const auto& [offer, count] : {std::pair{One, 1}, {Ten, 10}})
        child<Widget>(card(offer), "buy").onTap([this, offer = offer, count = count] {
            BUTTON_SOUND();
            buy(offer, count);
        });
    keepUpToDate(*this, [this] { updateInfo(); });
    showScaleEffect(&getChildByName("bg"));
}

void greenCard::updateInfo()
{
    for (const Offer offer : {One, Ten})
        child<Label>(child(card(offer), "cost"), "num").setText(Value(price(offer)).toText());
    child<Label>(child(getChildByName("bg"), "count"), "num")
        .setText(format("%s/%s", Value(boughtPacks()).toText(), gPLAYER.getVipValue()["BuyMaxCount"].toText()));
    const bool free = isFree(One);
    child(card(One), "freebg").setVisible(free);
    for (const char* paid : {"time", "cost"})
        child(card(One), paid).setVisible(!free);
    child<Button>(card(One), "buy")
        .setPictures(free ? "images/theme/button-green.png" : "images/theme/button-blue.png");
    // The countdown gets updateInfo() as its callback, so that the box can switch to the free pack
    // while it is open.
    if (!free)
        countDown(child<Label>(child(card(One), "time"), "cd"), state(One)["LengQueTime"].number(),
            [this] { updateInfo(); });
}

// A free pack skips both the limit and the gold check. Reaching the limit closes the box, but a
// lack of gold leaves it open.
void greenCard::buy(Offer offer, int count)
{
    const bool free = isFree(offer);
    // With a limit of 20, ten packs can still be bought after 10, but not after 11.
    if (!free && boughtPacks() + count > gPLAYER.getVipValue()["BuyMaxCount"].number()) {
        keZhuanNotEnough::open("VIP等级提升可增加绿色卡包购买次数上限,快去提升VIP等级吧");
        return close();
    }
    if (!free && gPLAYER.getGold() < price(offer))
        return SHOW_GOLDEN_NOT_ENOUGH();
    // This must come before the request, so that the cards from the new packs are not yet among
    // the owned ones.
    storeOwnedCards();
    gNet.SendPack(Value::record({{"cmd", CLI_TUIJIAN_BUY}, {"id", static_cast<int>(offer)}, {"buyType", free ? 0 : 1}}));
    close();
}
