/*
 * Works out how the next refresh of a shop is paid for and shows it on the bar: free of charge
 * while free ones are left, then with a card, then with diamonds. setInfo must come first, because
 * the bar is hidden and myUpdate returns at once until then. From then on, each update adds
 * regenerated free refreshes to state_ and shows the panel for the current mode, and a tap checks
 * the same state_ before anything is sent.
 */
#include "scene/common/shops/shopbottom.h"

#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/itemid.h"
#include "rules/timeutil.h"
#include "scene/base/messageboxes.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/label.h"
#include "engine/tapguard.h"

#include <algorithm>
#include <cmath>

ShopRefresh::Mode ShopRefresh::mode() const
{
    if (free <= 0)
        return refreshCards > 0 ? Card : Diamonds;
    return free >= freeMax ? AllFree : SomeFree;
}

ShopRefresh::Answer ShopRefresh::check(double diamonds) const
{
    // Free refreshes still go through when left is 0. The price matters only without free ones and
    // cards, and having exactly the price is enough.
    if (left <= 0 && free <= 0)
        return UsedUp;
    return free <= 0 && refreshCards <= 0 && price > diamonds ? TooFewDiamonds : Send;
}

void ShopRefresh::advance(double now)
{
    const double regenerated = cooldown > 0 ? std::floor((now - freeTime) / cooldown) : 0;
    if (regenerated <= 0)
        return;
    // Moves freeTime by whole cooldowns only, so that the time already waited still counts. With a
    // cooldown of 600, freeTime 1000 and now 2500, two come back, freeTime becomes 2200, and
    // secondsUntilFree gives 300.
    freeTime += regenerated * cooldown;
    free = std::min(freeMax, free + regenerated);
}

double ShopRefresh::secondsUntilFree(double now) const
{
    return cooldown > 0 ? cooldown - std::fmod(std::max(0.0, now - freeTime), cooldown) : 0;
}

// --- the bar ---

void shopbottom::onAttach()
{
    node().setVisible(false);
    state_.cooldown = cfg("commondata", "storeFreeRefreshAddTime")["value"].number() * 60;
    child<Widget>(getChildByName("bg"), "btg").onTap([this] { refresh(); });
}

void shopbottom::setInfo(double freeUsed, double freeSince, double price, double left)
{
    state_.freeMax = gPLAYER.getVipValue()["storeFreeRefresh"].number();
    state_.free = state_.freeMax - freeUsed;
    state_.freeTime = freeSince;
    state_.price = price;
    state_.left = left;
    state_.refreshCards = sProps.getItemByMember("id", ItemId::RefreshCard)["count"].number();
    setTexts("times", Value(left).toText());
    setTexts("cardnum", Value(state_.refreshCards).toText());
    setTexts("cost", Value(price).toText());
    hasInfo_ = true;
    // hasInfo_ must be set before this call, or myUpdate would return without choosing a panel.
    // The bar becomes visible only afterwards.
    myUpdate(0);
    node().setVisible(true);
}

void shopbottom::setTexts(std::string_view name, std::string_view text)
{
    for (int mode = 1; mode <= 4; ++mode)
        if (auto* label = dynamic_cast<Label*>(getChildByName(format("mode%d", mode)).find(name)))
            label->setText(text);
}

void shopbottom::myUpdate(double)
{
    if (!hasInfo_)
        return;
    const double now = gTime.getServerTime();
    state_.advance(now);
    for (int mode = 1; mode <= 4; ++mode)
        getChildByName(format("mode%d", mode)).setVisible(mode == state_.mode());
    setTexts("cdtime", TimeUtil::durationText(state_.secondsUntilFree(now)));
    setTexts("freetime", format("%s/%s", Value(state_.free).toText(), Value(state_.freeMax).toText()));
}

void shopbottom::refresh()
{
    BUTTON_SOUND();
    switch (state_.check(gPLAYER.getKeJin())) {
    case ShopRefresh::UsedUp: gFun.scene->toast("今日刷新次数已用完！"); break;
    case ShopRefresh::TooFewDiamonds: keZhuanNotEnough::open(); break;
    case ShopRefresh::Send:
        gNet.request(node(), Value::record({{"cmd", command_}, {"type", page_}}), [this](const Value& reply) {
            tapGuard().ignoreQuickTaps(); // quick taps would replace goods that the player has not seen yet
            return refreshed_ ? refreshed_(reply) : void();
        });
        break;
    }
}
