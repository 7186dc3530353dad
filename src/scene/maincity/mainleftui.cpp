/*
 * Manages the entries at the left edge of the city: payment gifts, seven-day gifts, activities and
 * chat. updateBtnState derives visibility, red dots, animations and places from the player's data,
 * so it has to run again when that data changes. The panels opened from here are remembered, so
 * that they are not opened twice or can be redrawn later. The chat window reports back through a
 * callback that refreshes the red dot.
 */
#include "scene/maincity/mainleftui.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/maincity/symbol.h"
#include "scene/message/messageui.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

constexpr int days = 7;

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }
// Returns whether the last of the three gifts for payments has been claimed (state 2).
bool allPaymentGiftsClaimed() { return buff("ShouChong")[2].integer() == 2; }
// awardIndex reaches 7 when the last day's gift has been taken.
bool allDayGiftsClaimed() { return buff("QiDay")["awardIndex"].integer() >= days; }

} // namespace

Widget& mainLeftUI::entry(std::string_view name) const { return child<Widget>(getChildByName("panel"), name); }

void mainLeftUI::onAttach()
{
    onTapWithZoom(entry("btn_1"), [this] { openFirstCharge(); });
    onTapWithZoom(entry("btn_3"), [this] { openSevenDay(); });
    onTapWithZoom(entry("Panel_activity"), [] { gotoActivityBy("OPEN_SERVER_CHONG"); });
    onTapWithZoom(entry("btn_message"), [this] { openMessages(); });
    addSymbol(entry("btn_1"), "ui_0020", "1_1");
    // These two icons are kept, because updateBtnState switches their animations; the one of the
    // payment button never changes.
    gifts_ = &addSymbol(entry("btn_3"), "ui_0161", "1_1");
    activity_ = &addSymbol(entry("Panel_activity"), "ui_0168", "1_2");
}

void mainLeftUI::onEnterCity() { updateBtnState(); }

void mainLeftUI::updateBtnState()
{
    const bool charged = allPaymentGiftsClaimed(), taken = allDayGiftsClaimed();
    Widget &payment = entry("btn_1"), &gifts = entry("btn_3"), &activity = entry("Panel_activity");
    Widget& messages = entry("btn_message");
    const bool showsCharge = !charged && isOpenBySystemType(System::FIRST_CHARGE);
    const bool showsGifts = !taken && isOpenBySystemType(System::LOGIN_GIFT);
    payment.setVisible(showsCharge);
    childNode(payment, "Image_red").setVisible(showsCharge && refreshRedPoint(MOD_FIRST_CHARGE));
    gifts.setVisible(showsGifts);
    const bool giftWaits = showsGifts && isCanGetSevenDayReward();
    childNode(gifts, "Image_red").setVisible(giftWaits);
    playSymbol(*gifts_, giftWaits ? "1_2" : "1_1");
    // The payment button is hidden by now, but its position is still valid, so the gifts move up
    // into the gap.
    if (charged)
        gifts.setPosition(payment.position());
    // The activities have no system type of their own here; they appear at the level that unlocks
    // GROW_BOOK.
    activity.setVisible(
        gPLAYER.getRoleLevel() >= getSystemFunctionValue(System::GROW_BOOK)["unLockLevel"].integer());
    const bool rewardWaits = activity.visible() && refreshRedPoint(MOD_ACTIVITY);
    childNode(activity, "tishi").setVisible(rewardWaits);
    playSymbol(*activity_, rewardWaits ? "1_2" : "1_1");
    // One finished entry moves the activities to Node_pos2, and two move them to Node_pos1. Only
    // claimed gifts count: an entry that is hidden because its level is not reached keeps its gap.
    if (charged || taken)
        activity.setPosition(childNode(getChildByName("panel"), charged && taken ? "Node_pos1" : "Node_pos2").position());
    messages.setVisible(isOpenBySystemType(System::MESSAGE));
    messgaeFilter();
}

void mainLeftUI::messgaeFilter()
{
    // messageData holds several queues, and one message in any of them lights the dot.
    const bool any = anyOf(gROLEDATA["messageData"], [](const Value& queue) { return !queue.empty(); });
    childNode(entry("btn_message"), "tishi").setVisible(any);
}

// --- the gifts of the first seven days ---

void mainLeftUI::openSevenDay()
{
    if (!sevenDayUI)
        sevenDayUI = screens::show("sevenDayUI");
}

void mainLeftUI::isShowSevenDay()
{
    constexpr double opening = 0.4; // seconds for which touches are blocked while the panel opens
    // sevenDayUI is tested here as well as in openSevenDay, because touches must not be blocked
    // when no panel opens.
    if (!isOpenBySystemType(System::LOGIN_GIFT) || !isCanGetSevenDayReward() || allDayGiftsClaimed() || sevenDayUI)
        return;
    openSevenDay();
    sceneFun.blockMessage(true);
    // The director runs the timer, because the player may be tapping a button that opens another screen. Otherwise, the
    // timer would stop with the city, and the other screen would never receive touches.
    director().after(opening, [] { sceneFun.blockMessage(false); });
}

// --- the gifts for the first payments ---

void mainLeftUI::openFirstCharge() { charge = screens::show("FirstCharge"); }

void mainLeftUI::updateFirstCharge()
{
    // Does nothing if no panel is open, since the cast of a null pointer gives null.
    if (const auto panel = dynamic_cast<PaymentPanel*>(charge.get()))
        panel->redraw();
}

// --- the chat ---

void mainLeftUI::openMessages()
{
    // `class` is needed, because the member messageUI hides the type of the same name. An existing
    // window is shown again instead of creating a second one.
    if (const auto window = dynamic_cast<class messageUI*>(messageUI.get()))
        return window->show();
    messageUI = screens::show("messageUI");
    if (const auto window = dynamic_cast<class messageUI*>(messageUI.get()))
        window->polled = [this] { messgaeFilter(); };
}
