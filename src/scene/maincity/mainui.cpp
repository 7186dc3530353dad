/*
 * Fills the upper part of the main city from the player's data and the server's clock. onAttach()
 * connects the taps and creates the icons; after that, updateHeadInfo() refreshes what follows
 * from the player's data, while myUpdate() handles what depends on time and then arranges the row
 * of buttons. Red packets take their own path: showHongbao() stores the notice, updateHongbao()
 * counts it down, and openHongbao() checks the daily limits before it hands the notice to the next
 * screen.
 */
#include "scene/maincity/mainui.h"

#include "common/glocal.h"
#include "common/gotosw.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/commands.h"
#include "rules/itemid.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "rules/worldboss.h"
#include "scene/base/messageboxes.h"
#include "scene/base/press.h"
#include "scene/common/heroes/herobadges.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/playerheader.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/maincity/symbol.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

constexpr int bossReminder = 114; // id of the scrolling announcement about the world boss

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }

} // namespace

void mainUI::onAttach()
{
    money_ = &binding<goldAndToken>(childNode(getChildByName("top_node"), "money_node"));
    head_ = &binding<cityRolehead>(top("rolehead"));
    // Reacts only to the end of the touch; otherwise one tap would push the screen several times.
    head_->setTouchFun([](TouchPhase phase) {
        if (phase != TouchPhase::Ended)
            return;
        BUTTON_SOUND();
        screens::push("playerinfoscene");
    });
    vip_ = &binding<baseNode>(getChildByName("vipnode"));
    vip_->autoJump();
    onTapWithZoom(top("Panel_anren"), [] { gotoAiRenXunBao(); });
    onTapWithZoom(top("Panel_rank_list"), [] { gotoRankList(); });
    onTapWithZoom(top("downgift"), [] { screens::show("downgiftMain"); });
    onTapWithZoom(top("bossNode"), [] { screens::push("worldBossScene"); });
    for (const char* card : {"Button_month_card", "Button_week_card"})
        onTapWithZoom(child<Widget>(getChildByName("Panel_month_week_card"), card),
            [] { gotoMallByType(MALL_PAGE_TYPE::WMCARDS); });
    onTapWithZoom(getChildByName<Widget>("zxjl"), [] { screens::show("zaixianjiangliUI"); });
    onTapWithZoom(getChildByName<Widget>("hongbao"), [this] { openHongbao(); });
    // These two icons are stored because later updates switch their animation. The boss icon is
    // not, as it keeps the one it starts with.
    treasure_ = &addSymbol(top("Panel_anren"), "ui_0530", "1");
    ranks_ = &addSymbol(top("Panel_rank_list"), "ui_0545", "1");
    addSymbol(top("bossNode"), "ui_0500", "1");
    const auto shine = [&gift = childNode(top("downgift"), "Image_open")](const char* animation, double z) {
        SP& light = gift.add(SP::create("ui_0543"), z);
        light.setPosition(gift.width() / 2, gift.height() / 2);
        light.setAnimation(0, animation, true);
    };
    shine("1", -10);
    shine("2", 10);
    // Registered last, because the callback uses the head, the VIP badge and the icons set above.
    keepUpToDate(node(), [this] { updateHeadInfo(); });
}

void mainUI::freezeMoneyDisplay(bool frozen)
{
    // The refresh follows the switch so that it already runs in the new state.
    money_->setFrozen(frozen);
    money_->updateInfo();
}

void mainUI::updateHeadInfo()
{
    head_->updateData();
    vip_->setLevel(buff("Vip")["Lev"].integer());
    updateCards();
    updateAiRenXunBao();
    updateRankList();
}

void mainUI::myUpdate(double)
{
    getChildByName("Panel_month_week_card").setVisible(isOpenBySystemType(System::MONTH_WEEK_CARD));
    updateDownGift();
    remindOfBoss();
    updateBoss();
    updateHongbao();
    updateOnlineReward();
    // Must come after the calls above, which decide what is visible. Earlier, a button that
    // appears in this frame would get its place one frame late.
    placeEntries();
}

// Places the visible buttons side by side, so that hidden ones leave no gaps.
void mainUI::placeEntries()
{
    // If only the first, third and sixth entries are visible, they stand at 404, 492 and 580. The
    // order of the list is the order on the screen.
    constexpr double first = 404, entryDistance = 88;
    double x = first;
    for (Node* entry : {&getChildByName("Panel_month_week_card"), static_cast<Node*>(&top("Panel_rank_list")),
             &getChildByName("zxjl"), static_cast<Node*>(&top("Panel_anren")), static_cast<Node*>(&top("downgift")),
             static_cast<Node*>(&top("bossNode"))})
        if (entry->visible()) {
            entry->shift({x - entry->basePosition().x, 0}); // shift() also works while the button is still sliding in
            x += entryDistance;
        }
}

// --- current events and offers ---

void mainUI::updateCards()
{
    // There are three cases. With the lifelong card, marked by -1, the week button appears at full
    // brightness. With only a running month card, the month button appears. With neither, the week
    // button appears dimmed.
    const bool hasLifelongCard = buff("ZhongShenCard").integer() == -1;
    const bool month = !hasLifelongCard && buff("MonthCard").number() > gTime.getServerTime();
    Node& cards = getChildByName("Panel_month_week_card");
    childNode(cards, "Button_month_card").setVisible(month);
    childNode(cards, "Button_week_card").setVisible(!month);
    childNode(cards, "Button_week_card").setDimmed(!hasLifelongCard);
}

void mainUI::updateAiRenXunBao()
{
    // The record holds the last finished row, so a stored 2 leads to row 3. When no further row
    // exists, the button disappears.
    const Value next = cfg("treasure", buff("AiRenXunBao").integer() + 1);
    Widget& entry = top("Panel_anren");
    entry.setVisible(next.isRecord() && isCanClickSystemByType(System::AIREN_XUNBAO));
    // The cost is read only for a visible button, which guarantees that the row exists. A balance
    // equal to the cost is enough.
    const bool affordable = entry.visible() && next["cost"].number() <= gPLAYER.getKeJin();
    childNode(entry, "Image_red_point").setVisible(affordable);
    playSymbol(*treasure_, affordable ? "2" : "1");
}

void mainUI::updateRankList()
{
    constexpr int worshipLevel = 15;
    Widget& entry = top("Panel_rank_list");
    entry.setVisible(isOpenBySystemType(System::RANK_LIST));
    // If the rule allows 5 and the list holds 3 entries, 2 are left.
    const double left = rule("worshipNum") - static_cast<double>(buff("PaiHangRecode")["MoBaiList"].size());
    // True if the player has not yet claimed today's reward for bowing to others in the rankings.
    const bool rewardWaits = buff("PaiHangRecode")["MeiRiMoBai"].integer(1) == 0;
    // A missing MeiRiMoBai is read as 1, so no reward waits then. The level is required for both
    // reasons.
    const bool canWorship = entry.visible() && (left > 0 || rewardWaits) && gPLAYER.getRoleLevel() >= worshipLevel;
    childNode(entry, "Image_red_point").setVisible(canWorship);
    playSymbol(*ranks_, canWorship ? "2" : "1");
}

// Updates the button for the gift that players can open from the day after the server's opening. Until then, the button
// shows a countdown.
void mainUI::updateDownGift()
{
    Widget& gift = top("downgift");
    gift.setVisible(gPLAYER.getRoleLevel() >= rule("HaoliLevel") && buff("tianjianghaoli").integer() == 0);
    if (!gift.visible())
        return;
    // This method runs in every update, so the flag is needed to play the effect once for each
    // role instead of starting it again and again.
    if (gLocal.getRoleParam({"FirstDownGift"}).integer() != 1) {
        gLocal.setRoleParam(1, {"FirstDownGift"});
        SP::playOnce(gift, "ui_0213", "1", {gift.width() / 2, gift.height() / 2}, 1);
    }
    // Counts down to the midnight that ends the opening day: at 20:00 on that day, four hours are
    // left. At exactly 0 the gift still looks closed; it opens below 0.
    const double left = gTime.getOpenServerTimeFromZeroClock() + TimeUtil::day - gTime.getServerTime();
    Label& times = child<Label>(gift, "Text_times");
    times.setVisible(left >= 0);
    times.setText(TimeUtil::durationText(left));
    childNode(gift, "Text").setVisible(left < 0);
    childNode(gift, "Image_open").setVisible(left < 0);
    childNode(gift, "Image_close").setVisible(left >= 0);
}

void mainUI::updateOnlineReward()
{
    Node& entry = getChildByName("zxjl");
    const Value record = buff("ZaiXianJiangLi");
    // An id without a row in the table means that no further reward follows, and the button is
    // hidden.
    const bool more = cfg("zaixianjiangli", record["id"]).isRecord();
    entry.setVisible(more && isOpenBySystemType(System::ONLINE_REWARD));
    if (!entry.visible())
        return;
    // Time is in milliseconds, so 90000 gives 90 seconds.
    const double left = record["Time"].number() / 1000;
    childNode(entry, "kelingqu").setVisible(left <= 0);
    Label& time = child<Label>(entry, "time");
    time.setVisible(left > 0);
    time.setText(TimeUtil::durationText(left));
    // Acts only when the state changes: the glow is removed when a new wait begins and added when
    // the wait is over. Without the test of glow_, each update would add another.
    if (left > 0 && glow_)
        glow_->remove();
    else if (left <= 0 && !glow_) {
        glow_ = &childNode(entry, "bg").add(SP::create("ui_0313"));
        glow_->setAnimation(0, "1_1", true);
    }
}

// --- reminders 30, 20, 10 and 1 minutes before the world boss comes ---

std::vector<int> mainUI::bossReminders(double now, double& lastCall)
{
    constexpr double maxReminderAge = 5; // seconds; after a longer time on another screen, missed reminders are dropped
    // Normally the search starts at the previous call. After a gap of more than 5 seconds, or if
    // the clock was set back, it covers just the last 2 seconds.
    const double since = now - lastCall > maxReminderAge || lastCall > now ? now - 2 : lastCall;
    lastCall = now;
    std::vector<int> due;
    // The start of the interval is excluded and its end included, so successive calls report a
    // reminder once. For a boss at 20:00:00, the 30-minute reminder falls at 19:30:00; calls at
    // 19:29:59 and 19:30:01 report it in the second one.
    for (const worldboss::Window& window : worldboss::windowsOn(cfg("worldBossTime"), now))
        for (const int minutes : {30, 20, 10, 1})
            if (const double reminderTime = window.opensAt - minutes * 60; reminderTime > since && reminderTime <= now)
                due.push_back(minutes);
    return due;
}

void mainUI::updateBoss()
{
    // A defeat counts only for the window in which it happened. If the window opened at 20:00 and
    // the boss fell at 20:10, it is gone for the rest of that window but present again in the
    // next.
    const double now = gTime.getServerTime(), defeatedAt = gROLEDATA["DataBuff"]["WorldBoss"]["fell"].number();
    const bool isHere = std::ranges::any_of(worldboss::windowsOn(cfg("worldBossTime"), now),
        [=](const worldboss::Window& window) { return window.contains(now) && defeatedAt < window.opensAt; });
    Widget& entry = top("bossNode");
    entry.setVisible(isOpenBySystemType(System::WORLD_BOSS));
    childNode(entry, "here").setVisible(isHere);
    childNode(entry, "Text").setVisible(!isHere);
}

void mainUI::remindOfBoss()
{
    // bossReminders() moves bossChecked_ on to the current time, so a second caller sharing it
    // would take reminders away from this one.
    for (const int minutes : bossReminders(gTime.getServerTime(), bossChecked_))
        gGuangBoList.push(Value::record({{"cmd", CLI_SYSTEM_GUANGBO}, {"type", bossReminder}, {"time", minutes}}));
}

// --- red packets ---

void mainUI::showHongbao(const Value& notice)
{
    // A newer notice replaces the older one, so the countdown, the flag and a tap all refer to the
    // latest packet.
    hongbao_ = notice.clone();
    getChildByName("hongbao").setVisible(true);
    SP& arrival = showPacket("ui_0524");
    arrival.setAnimation(0, "1");
    // The arrival animation gives way to the looping one when it raises its custom event.
    arrival.registerSpineEventHandler(
        [this](const Skeleton::EventInfo&) { showPacket("ui_0525").setAnimation(0, "1", true); }, SP::Event::Custom);
}

SP& mainUI::showPacket(std::string_view skeleton)
{
    // Only one skeleton is shown at a time. It becomes a sibling of the icon, which just supplies
    // the position.
    if (packet_)
        packet_->remove();
    Node& icon = childNode(getChildByName("hongbao"), "icon");
    packet_ = &icon.parent()->add(SP::create(skeleton));
    packet_->setPosition(icon.position());
    packet_->setSpineOpacity(255);
    return *packet_;
}

void mainUI::hideHongbao(const Value& flag)
{
    // The flag must match, so a message about an earlier packet can't hide a newer one.
    if (hongbao_.isRecord() && hongbao_["Flag"] == flag)
        getChildByName("hongbao").setVisible(false);
}

void mainUI::updateHongbao()
{
    Node& entry = getChildByName("hongbao");
    if (!entry.visible())
        return;
    // Rounds down: 2.7 seconds show as 2, and 0.4 as 0. Just after the deadline, -0.1 becomes -1
    // and hides the packet.
    const double left = std::floor(hongbao_["time"].number() - gTime.getServerTime());
    if (left < 0)
        hideHongbao(hongbao_["Flag"]);
    child<Label>(entry, "time").setText(format("%d''", static_cast<int>(std::max(left, 0.0))));
}

void mainUI::openHongbao()
{
    // The table decides which daily limit applies; other kinds have none here. The limit itself is
    // already too many: with a limit of 10, a count of 9 passes and a count of 10 opens the
    // message instead.
    const std::int64_t kind = cfg("red", hongbao_["id"])["RedType"].integer();
    const Value limits = gPLAYER.getVipValue();
    if (kind == ItemId::Diamonds && buff("HongBaoCount").number() >= limits["RedLimit"].number())
        keZhuanNotEnough::open("今日领取氪钻红包次数已达上限，提升VIP等级可增加领取次数！");
    else if (kind == ItemId::Gold && buff("JBHongBaoCount").number() >= limits["JBRedLimit"].number())
        keZhuanNotEnough::open("今日领取金币红包次数已达上限，提升VIP等级可增加领取次数！");
    else
        screens::show("hongbaoQiang", hongbao_);
}
