#include "scene/mall/tuijiangoumaiui.h"

#include "common/drawncards.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "scene/base/basescene.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

#include "engine/label.h"

const screens::Registered<tuijiangoumaiUI> registered("tuijiangoumaiUI");

namespace {

constexpr std::int64_t giftOffer = 6;

} // namespace

tuijiangoumaiUI::tuijiangoumaiUI(Node* scene, const Value& argument)
    : baseUI("ui_mall/tuijiangoumaiUI", scene), offer_(argument["id"].integer(argument.integer(giftOffer))),
      cards_(argument["list"])
{
    getChildByName<Widget>("click").onTap([this] { open(); });
}

void tuijiangoumaiUI::onEnter()
{
    if (std::exchange(hasEntered_, true))
        return;
    if (baseScene* scene = sceneFun.current())
        scene->delayAchievements(*this);
    setVisible(true);
    const Node& bg = getChildByName("bg");
    Node& words = child(bg, offer_ == giftOffer ? "tiao0" : format("tiao%d", (offer_ - 1) % 3 + 1));
    if (packs::kindOfOffer(offer_) == packs::Blue)
        child<Label>(words, "Text").setText("蓝色卡包");
    words.setVisible(true);
    words.setScale(2);
    words.run(scaleTo(0.2, 1).ease(backOut));
    SP& flash = child(bg, "spineNode").add(SP::create("ui_0180"));
    flash.setAnimation(0, "1_1");
    flash.registerSpineEventHandler([this, isShown = false](const Skeleton::EventInfo&) mutable {
        if (!std::exchange(isShown, true))
            showPack();
    }, SP::Event::Custom);
}

void tuijiangoumaiUI::showPack()
{
    const Node& bg = getChildByName("bg");
    child(bg, "spineNode").add(SP::create("ui_0180")).setAnimation(0, "1_2", true);
    Node& pack = child(child(bg, "card"),
        std::to_string(offer_ == giftOffer ? giftOffer : static_cast<std::int64_t>(packs::kindOfOffer(offer_))));
    pack.setVisible(true);
    pack.setScale(0.8);
    pack.run(sequence({scaleTo(1.0 / 6, 1.8), scaleTo(0.1, 1.5), delay(0.5), [this] { open(); }}));
}

void tuijiangoumaiUI::open()
{
    if (std::exchange(isOpened_, true))
        return;
    if (offer_ != giftOffer)
        return revealCards(cards_);
    storeOwnedCards();
    gNet.request(*this, Value::record({{"cmd", CLI_ZHAOHUANSHU_CHOUQU}, {"id", packs::Gift}}),
        [this](const Value& reply) {
            if (isSuccess(reply))
                return revealCards(reply["props"]);
            sceneFun.toast("打开失败，请再试一次");
            // Marks the free card pack as taken, so that it is not offered again before the next sign-in.
            gROLEDATA.ensureRecord("DataBuff").set("NewbieCards", 1);
            gTime.registerEvent("newbieCardsOpened", "mainScene");
            close();
        });
}

void tuijiangoumaiUI::revealCards(const Value& cards)
{
    constexpr std::size_t cardsPerPack = 3;
    const bool tenTickets = offer_ == packs::ticketPackOffer && cards.size() > cardsPerPack;
    const packs::Kind look = offer_ == giftOffer ? packs::Orange
        : tenTickets                             ? packs::TenBlue
                                                 : packs::kindOfOffer(offer_);
    Node* reveal = screens::show("open_callbook", Value::record({{"look", look}, {"list", cards}}));
    const Value offer = cfg("recommend", offer_), potion = cfg("object", offer["buyExpID"]);
    const std::int64_t potions = offer["buyExpNum"].integer() * (tenTickets ? 10 : 1);
    if (auto* const panel = dynamic_cast<baseUI*>(reveal))
        panel->onClosed([potion, potions, isGift = offer_ == giftOffer] {
            if (isGift)
                gTime.registerEvent("newbieCardsOpened", "mainScene");
            else
                sceneFun.toast(format("附赠：%s×%d", potion["name"].text(), potions));
        });
    remove();
}
