#include "scene/mall/tuijianui.h"

#include "common/drawncards.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/packs.h"
#include "scene/common/countdown.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

const screens::Registered<tuijianUI> registered("tuijianUI");

namespace {

Value buff() { return gROLEDATA["DataBuff"]; }

Value offerRow(int offer) { return cfg("recommend", offer); }
double priceOf(int offer) { return packs::price(offerRow(offer), gPLAYER.getVipValue()); }

} // namespace

tuijianUI::tuijianUI(Node* mall) : mallPage("ui_mall/tuijianUI", mall)
{
    constexpr double blinkSeconds = 0.5;
    for (int number = Green; number <= Weekly; ++number) {
        child<Widget>(face(number, Single), "buy").onTap([this, number] { click(number); });
        if (number == Weekly)
            break;
        child<Widget>(face(number, Multiple), "buy").onTap([this, number] { click(number + 3); });
        for (const auto& [name, to] : {std::pair{"buy3", Multiple}, {"buy1", Single}}) {
            Widget& turnButton = child<Widget>(banner(number), name);
            turnButton.onTap([this, number, to] { turnBanner(number, to); });
            child(turnButton, "Image").setMotion(forever(sequence({fadeOut(blinkSeconds), fadeIn(blinkSeconds)})));
        }
    }
    keepUpToDate(*this, [this] {
        arrangeBanners();
        showPrices();
        updateInfo();
    });
}

Node& tuijianUI::face(int number, Face side) const
{
    return child(child(child(banner(number), "clip"), "bg"), side == Single ? "one" : "three");
}

// Shows the pack of the week if the player's VIP level is high enough. Without it, the other two banners are nearer
// to the middle. The nodes `node1` and `node2` mark these places in the layout. They change places with the banners, so
// that the next change moves the banners back.
void tuijianUI::arrangeBanners()
{
    const bool sellsWeekly = buff()["Vip"]["Lev"].number() >= rule("goldenCardPackUnlockVIP");
    if (banner(Weekly).visible() == sellsWeekly)
        return;
    banner(Weekly).setVisible(sellsWeekly);
    for (const auto& [number, place] : {std::pair{Green, "node1"}, {Violet, "node2"}}) {
        const Vec2 other = part(place).position();
        part(place).setPosition(banner(number).position());
        banner(number).setPosition(other);
    }
}

// --- prices and texts ---

void tuijianUI::showPrices()
{
    const auto showPrice = [](Node& panel, double price) {
        child<Label>(child(panel, "costbg"), "cost").setText(Value(price).toText());
    };
    for (const int offer : {Green, Violet})
        showPrice(face(offer, Single), priceOf(offer));
    showPrice(face(Violet, Multiple), priceOf(TenViolet));
    showPrice(face(Weekly, Single), rule("orangePackCost"));
}

void tuijianUI::updateInfo()
{
    for (const int offer : {Green, Violet})
        showFree(offer, buff()["tuiJian"][offer - 1]["LengQueTime"].number());
    showFree(Weekly, buff()["ExtChouKa"]["LengQueTime"].number());
    showDrawsUntilHero();
    showTickets();
    const Value week = cfg("orangePackWeeklyHotSale", packs::weeklyPackRow(gTime.getServerTime()));
    const Value hero = cfg("rolelist", week["ensure"]);
    child<Label>(child(banner(Weekly), "bottom"), "name").setText(hero["name"].view());
    child<Sprite>(banner(Weekly), "hero").setPicture("images/standing/" + hero["id"].toText() + ".png");
}

void tuijianUI::showFree(int number, double freeFrom)
{
    const bool free = freeFrom <= gTime.getServerTime();
    const Node &shown = face(number, Single), &cost = child(shown, "costbg");
    child(shown, "time").setVisible(!free);
    child(cost, "free").setVisible(free);
    for (const char* name : {"cost", "icon"})
        child(cost, name).setVisible(!free);
    Label& left = child<Label>(child(shown, "time"), "cd");
    if (free)
        stopCountdown(left);
    else
        countDown(left, freeFrom, [this] { updateInfo(); });
    if (number == Weekly)
        return;
    Button& buy = child<Button>(shown, "buy");
    buy.setPictures(free ? "images/theme/button-green.png" : "images/theme/button-blue.png");
    buy.setCaption(free ? "打开" : "购买");
}

void tuijianUI::showDrawsUntilHero()
{
    const auto counter = buff()["ZhaoHuanShu"][packs::Violet - 1][1].integer(-1);
    const int left = packs::packsUntilHero(counter, static_cast<int>(rule("openPackHeroTimes")));
    const Node& words = child(banner(Violet), "bottom");
    child<Label>(words, "num").setText(std::to_string(left));
    for (const char* name : {"text0", "num", "text1"})
        child(words, name).setVisible(left > 1);
    child(words, "text2").setVisible(left == 1);
    child(face(Violet, Single), "first").setVisible(counter < 0 && !child(face(Violet, Single), "time").visible());
}

void tuijianUI::showTickets()
{
    const double ticketCount = getHavePropNum(offerRow(Ticket)["type"]);
    Node& shown = face(Green, Multiple);
    child<Label>(child(shown, "costbg"), "cost").setText(Value(ticketCount).toText());
    setButtonEnable(child<Widget>(shown, "buy"), ticketCount >= priceOf(Ticket));
}

// Slides a banner from one of its two faces (pictures with an offer) to the other. Both faces are in a node, one below
// the other. This node first moves a little in the opposite direction, then too far, and then back to its place.
void tuijianUI::turnBanner(int number, Face to)
{
    constexpr double faceDistance = 245, swingDistance = 85, swingSeconds = 0.10625, moveSeconds = 0.3458;
    BUTTON_SOUND();
    Node& faces = child(child(banner(number), "clip"), "bg");
    const double up = to == Multiple ? 1 : -1;
    for (const Face side : {Single, Multiple})
        face(number, side).setVisible(true);
    child(banner(number), "buy3").setVisible(to == Single);
    child(banner(number), "buy1").setVisible(to == Multiple);
    child(child(banner(number), "Sprite_1"), "x3").setVisible(to == Multiple);
    if (number == Green) { // the second face of this banner offers blue packs for a ticket
        child<Sprite>(child(banner(number), "art"), "pack")
            .setPicture(to == Multiple ? "images/pack/2.png" : "images/pack/1.png");
        child<Label>(banner(number), "name").setText(to == Multiple ? "蓝色卡包" : "绿色卡包");
        child<Label>(child(banner(number), "bottom"), "text1")
            .setText(to == Multiple ? "药水、材料、生物与英雄碎片" : "每包三张，多为药水与材料");
    }
    const Action swing = moveBy(swingSeconds, {0, -swingDistance * up}).ease(sineIn);
    const auto hideOtherFace = [this, number, to, button = &child(banner(number), to == Single ? "buy3" : "buy1")] {
        if (button->visible()) // hidden if the player has tapped again, because the banner then turns back
            face(number, to == Single ? Multiple : Single).setVisible(false);
    };
    faces.run(sequence({swing, moveBy(moveSeconds, {0, (faceDistance + 2 * swingDistance) * up}).ease(sineOut), swing,
        hideOtherFace}));
}

// --- buying ---

bool tuijianUI::isFree(int offer)
{
    return offer <= Violet && buff()["tuiJian"][offer - 1]["LengQueTime"].number() <= gTime.getServerTime();
}

bool tuijianUI::checkBuyEnable(int offer) const { return isFree(offer) || afford(offerRow(offer)["type"], priceOf(offer)); }

void tuijianUI::click(int offer)
{
    BUTTON_SOUND();
    if (const char* box = offer == Weekly ? "weekhot" : offer == Green ? "greenCard" : nullptr)
        return void(screens::show(box));
    if (!checkBuyEnable(offer))
        return;
    storeOwnedCards();
    gNet.SendPack(Value::record({{"cmd", CLI_TUIJIAN_BUY}, {"id", offer}, {"buyType", isFree(offer) ? 0 : 1}}));
}

void tuijianUI::receive(const Value& packet)
{
    if (packet["cmd"].integer() == CLI_TUIJIAN_BUY)
        buyResult(packet);
    else if (packet["cmd"].integer() == CLI_EXT_CHOU_KA_BUY || packet["cmd"].integer() == CLI_CHANGE_ITEMS)
        updateInfo();
}

void tuijianUI::buyResult(const Value& reply)
{
    if (!isSuccess(reply))
        return sceneFun.toast("购买失败，请再试一次");
    updateInfo();
    screens::show("tuijiangoumaiUI", Value::record({{"id", reply["id"]}, {"list", reply["props"]}}));
}
