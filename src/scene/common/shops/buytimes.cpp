/*
 * Sells stamina and attempts in boxes that share one class. The kind of offer selects a fixed
 * DailyBox, with layout, texts and command, and a DailyOffer, which dailyOffer() computes from the
 * role's data. updateOffer() stores that offer and draws it; buy() later judges the stored offer
 * against the current diamonds and then shows a message or sends the command. A new kind needs a
 * row in boxOf() at the position of its enum value, and cases in dailyOffer() and recoveryText().
 * StaminaBox adds its own countdown and a view for full stamina.
 */
#include "scene/common/shops/buytimes.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "progress/vip.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/regeneration.h"
#include "rules/systems.h"
#include "rules/timeutil.h"
#include "scene/base/messageboxes.h"
#include "scene/common/keepuptodate.h"
#include "timeupdate/power_timer_module.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include "engine/label.h"

#include <algorithm>

// The rows in boxOf() fill these fields by position, so the order of the fields matters. Those
// with defaults come last, which lets a row stop after `usedUp`.
struct DailyBox {
    const char *layout, *mask, *panel, *button;
    const char *bought, *boughtFormat; // name and text format of the label with the number of purchases
    const char* cost;                  // name of the label with the price
    const char *gives, *givesFormat;   // name and text format of the label with the amount that the player gets
    Command command;
    const char* usedUp; // shown when the daily limit is reached
    // Each flag covers one refusal in buy(). If it is false, the box closes after the message.
    bool staysOpenWhenUsedUp = false, staysOpenWithoutDiamonds = false;
    // Also decides how `usedUp` appears: in the dialog of keZhuanNotEnough if true, as a toast if
    // false.
    bool vipRaisesLimit = false; // a higher VIP level raises the limit
    const char* usedUpAtTopVip = nullptr; // shown instead of `usedUp` at the highest VIP level
    int addedPurchases = 0; // added to the shown number of purchases; 1: the box counts the offered purchase, too
};

namespace {

constexpr const char *usedUpToday = "今天可购买的次数已用完！", *vipText = "VIP等级提升可增加副本购买次数上限,快去提升VIP等级吧";

// The result refers to a static table, so a box can keep the reference for its whole life.
const DailyBox& boxOf(DailyOffer::Kind kind)
{
    // The guild's dungeon and the super dungeon use the same row. They differ only in the limit,
    // which comes from dailyOffer().
    static constexpr DailyBox guild{"ui_common/union_fuben_buy_times", "Panel_Mask", "Image_Bg", "Button_Sure", "num",
        "%s/%s", "TextNum", "Text1_0", "%s次", CLI_GONGHUI_TIAOZHAN_BUY, "购买次数已达上限！", false, false, false,
        nullptr, 1};
    // The rows follow the order of DailyOffer::Kind, because the kind is the index: StagePlays is
    // 5 and gets the sixth row. Inserting a kind in the middle of the enum without moving the rows
    // would give boxes a wrong layout and a wrong command.
    static constexpr DailyBox boxes[] = {
        {"ui_common/l_buy_power_box", "PanelMask", "PanelBase", "Buttonbuy", "Text_buytimes", "%s/%s 次", "Text_cost", "Text_buy_power_point", "%s", CLI_SHILIAN_BUY, usedUpToday, true, true},
        {"ui_common/l_buy_raid_times_box", "PanelMask", "PanelBase", "Buttonbuy", "Text_buytimes", "%s/%s 次", "Text_cost", "Text_times", "%s", CLI_GONGHUI_TIAOZHAN_BUY, usedUpToday, false, true},
        {"ui_common/l_promptboxbuytime", "Panel_Mask", "Image_Bg", "Button_Sure", "num", "%s/%s", "TextNum", "Text1_0", "%s次", CLI_BUY_SHUABEN, vipText, false, false, true},
        guild, guild,
        {"ui_common/l_buy_boss_count_box", "Panel_Mask", "Image_Bg", "Button_Sure", "num", "%s/%s", "TextNum", "Text1_0", "%s次", CLI_BUY_BOSS_COUNT, vipText, false, false, true,
            "购买次数已达上限，请明日再来挑战！"},
        {"ui_pvp/nopvptimesUI", "Panel_Mask", "Image_Bg", "Button_Sure", "num", "%s/%s", "TextNum", "Text1_0", "%s次", CLI_JINGJICHANG_BUY_POINT, usedUpToday}};
    return boxes[kind];
}

// Returns a text that says when the player gets new attempts. Some kinds of attempts regenerate one by one, all others
// are restored at midnight.
std::string recoveryText(DailyOffer::Kind kind)
{
    const double now = gTime.getServerTime();
    // Both arguments are seconds from now. Moments that have already passed count as 0, and `all`
    // alone decides whether the attempts are full.
    const auto textFor = [](double next, double all) {
        const std::string nextText = TimeUtil::durationText(std::max(0.0, next));
        const std::string allText = TimeUtil::durationText(std::max(0.0, all));
        return all <= 0 ? "次数已经满了" : format("下次恢复 %s\n全部恢复 %s", nextText, allText);
    };
    switch (kind) {
    case DailyOffer::Runs: {
        const Value runs = gROLEDATA["DataBuff"]["ShuaBen"];
        // The rule is in minutes, the calculation in seconds.
        const double maxRuns = rule("shuaBenCountMax"), secondsPerRun = rule("pvecd") * 60;
        const auto secondsUntil = [&](double count) {
            return secondsUntilFull(runs, "ShuaXinCount", "ShuaXinCountTime", count, secondsPerRun, now);
        };
        // The same calculation runs with two targets. With 3 runs and a maximum of 10, the target
        // 4 gives the time of the next run and the target 10 the time until all are back.
        return textFor(secondsUntil(runs["ShuaXinCount"].number() + 1), secondsUntil(maxRuns));
    }
    case DailyOffer::Raids:
    case DailyOffer::GuildDungeon:
    case DailyOffer::SuperDungeon: {
        // These three kinds share one stock of attempts. Its times are moments on the server's
        // clock, so `now` is subtracted to get durations.
        const guild::Attempts raids = guild::attempts();
        return textFor(raids.next - now, raids.full - now);
    }
    // StaminaBox writes its times into labels of its own in update().
    case DailyOffer::Stamina: return "";
    case DailyOffer::StagePlays:
    case DailyOffer::ArenaFights:
        return format("零点全部恢复\n还有 %s", TimeUtil::durationText(TimeUtil::secondsUntilMidnight(now)));
    }
    return "";
}

double maxStamina() { return cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number(); }

} // namespace

// `missionId` matters only for StagePlays, whose purchases are counted for each stage. The three
// kinds that use `raids` share one count and one price table, so a purchase of one kind also uses
// up the limit and changes the price step of the others.
DailyOffer dailyOffer(DailyOffer::Kind kind, const Value& missionId)
{
    const Value buff = gROLEDATA["DataBuff"], vip = gPLAYER.getVipValue();
    const double raids = buff["GongHui"]["BuyTiaoZhanCount"].number(), runs = buff["ShuaBen"]["VipBuyCount"].number();
    const double stamina = buff["ShiLian"]["BuyTiaoZhanCount"].number();
    // `bought` is the number of purchases already made: with 2, this looks up the price of the
    // third.
    const auto cost = [](const char* table, double bought) { return prices::nextPrice(cfg(table), bought); };
    switch (kind) {
    case DailyOffer::Stamina:
        // For stamina, the amount depends on the number of purchases, too. Price and amount must
        // be looked up with the same count, or the box would promise the amount of another step.
        return {stamina, vip["dailytrailbuycount"].number(), cost("buypower", stamina),
            prices::nextRow(cfg("buypower"), stamina)["value"].number()};
    case DailyOffer::Raids: return {raids, vip["guilddungeonsdailybuycount"].number(), cost("gdbuycost", raids), 3};
    case DailyOffer::Runs:
        return {runs, vip["dailymissionbuycount"].number(), cost("missionrefresh", runs), rule("buyDungeonAddNum")};
    case DailyOffer::GuildDungeon: return {raids, rule("guilddungeonsdailybuycount"), cost("gdbuycost", raids), 3};
    case DailyOffer::SuperDungeon: return {raids, rule("superdungeonsdailybuycount"), cost("gdbuycost", raids), 3};
    case DailyOffer::StagePlays: {
        const double plays = sMission.getItemByKey(missionId.toText())["VipBuyBossCount"].number();
        return {plays, vip["dailyHeromissionbuycount"].number(), cost("heromissionrefresh", plays), 1};
    }
    case DailyOffer::ArenaFights: {
        const double fights = buff["JingJiChang"]["BuyPoints"].number();
        return {fights, vip["BuydailypvpNumber"].number(), cost("pvprefresh", fights), rule("pvpbuycount")};
    }
    }
    // An empty offer has a limit of 0, so check() answers UsedUp and nothing can be bought.
    return {};
}

void buy_power_box() { BuyTimesBox::open(make<StaminaBox>()); }
void buy_raid_times_box() { BuyTimesBox::open(make<BuyTimesBox>(DailyOffer::Raids)); }
void promptBoxBuyTimeUI() { BuyTimesBox::open(make<BuyTimesBox>(DailyOffer::Runs)); }
void buyHeroBossTimes(const Value& missionId) { BuyTimesBox::open(make<BuyTimesBox>(DailyOffer::StagePlays, missionId)); }
void NopvpTimes() { BuyTimesBox::open(make<BuyTimesBox>(DailyOffer::ArenaFights)); }
void unionfubenbuytimes(int dungeonType)
{
    // Any value other than 2 opens the box for the guild's dungeon.
    BuyTimesBox::open(make<BuyTimesBox>(dungeonType == 2 ? DailyOffer::SuperDungeon : DailyOffer::GuildDungeon));
}

// --- the box ---

BuyTimesBox::BuyTimesBox(DailyOffer::Kind kind, const Value& missionId)
    : baseUI(boxOf(kind).layout), box_(boxOf(kind)), kind_(kind), missionId_(missionId)
{
    closedBy(panel(), {box_.mask});
    child<Widget>(panel(), box_.button).onTap([this] {
        BUTTON_SOUND();
        buy();
    });
    // The offer changes only with the role's data, but the recovery text changes as time passes,
    // so that one has a timer of its own.
    keepUpToDate(*this, [this] { updateOffer(); });
    every(1, [this] { updateRecoveryText(); });
}

void BuyTimesBox::open(const Ref<BuyTimesBox>& box)
{
    gFun.scene->getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP);
    box->showScaleEffect(&box->panel());
}

Widget& BuyTimesBox::panel() const { return getChildByName<Widget>(box_.panel); }

// Searches at any depth, since the layouts nest their labels differently. A missing node, or one
// that is not a label, throws an error with the layout's name, so callers need not check the
// result.
Label& BuyTimesBox::text(std::string_view name) const
{
    if (auto* label = dynamic_cast<Label*>(panel().findDeep(name)))
        return *label;
    throw MissingChild(format("%s has no label \"%s\"", box_.layout, name));
}

void BuyTimesBox::updateOffer()
{
    // Must come first, as the two calls below read offer_. The comparison is the same as in
    // DailyOffer::check(), so the button is dimmed exactly when buy() would answer UsedUp.
    offer_ = dailyOffer(kind_, missionId_);
    updateTexts();
    showUsedUp(offer_.bought >= offer_.dailyLimit);
}

void BuyTimesBox::updateTexts()
{
    // With 2 purchases and a limit of 5, most boxes show 2/5, but those for the two dungeons add 1
    // and show 3/5.
    const std::string bought = Value(offer_.bought + box_.addedPurchases).toText();
    Label& times = text(box_.bought);
    // Without a limit the text ends after the slash, as in "2/", and the node "max" takes the
    // place of the number.
    times.setText(offer_.isUnlimited() ? bought + "/"
                                       : format(box_.boughtFormat, bought, Value(offer_.dailyLimit).toText()));
    text(box_.cost).setText(Value(offer_.cost).toText());
    text(box_.gives).setText(format(box_.givesFormat, Value(offer_.amount).toText()));
    if (Node* endless = panel().find("max")) {
        endless->setVisible(offer_.isUnlimited());
        // Needs the label's new width, so it must come after setText().
        endless->setX(times.x() + times.width() + 5);
    }
}

// Dims the button if the daily limit is reached. The button can still be tapped. Instead of the price, the box then
// shows when the player gets new attempts.
void BuyTimesBox::showUsedUp(bool isUsedUp)
{
    child<Widget>(panel(), box_.button).setBright(!isUsedUp);
    // Layouts without this label keep showing the price and only dim the button.
    Node* const recovery = panel().findDeep("Text_back");
    if (!recovery)
        return;
    // A layout with "Text_back" must also contain "diamond" and the price label, because the
    // results are used without a check.
    for (const std::string_view price : {std::string_view("diamond"), std::string_view(box_.cost)})
        panel().findDeep(price)->setVisible(!isUsedUp);
    // Must come before the update, which skips a hidden label. Otherwise the text would appear
    // only at the next tick of the timer.
    recovery->setVisible(isUsedUp);
    updateRecoveryText();
}

void BuyTimesBox::updateRecoveryText()
{
    // Looks for the label before calling text(), which would throw in a layout that has none.
    if (const Node* const recovery = panel().findDeep("Text_back"); recovery && recovery->visible())
        text("Text_back").setText(recoveryText(kind_));
}

void BuyTimesBox::buy()
{
    // The limit is checked before the diamonds, so a player who lacks both is told about the
    // limit.
    switch (offer_.check(gPLAYER.getKeJin())) {
    case DailyOffer::UsedUp:
        // At the highest level, the advice to raise the VIP level would be useless. This branch
        // returns early and leaves the box open.
        if (box_.usedUpAtTopVip && !gVip.isHaveNextVipLevel())
            return gFun.scene->toast(box_.usedUpAtTopVip);
        if (box_.vipRaisesLimit)
            keZhuanNotEnough::open(box_.usedUp);
        else
            gFun.scene->toast(box_.usedUp);
        if (!box_.staysOpenWhenUsedUp)
            close();
        break;
    case DailyOffer::TooFewDiamonds:
        keZhuanNotEnough::open();
        if (!box_.staysOpenWithoutDiamonds)
            close();
        break;
    case DailyOffer::Buy:
        // Only a box for a stage has a mission id to send. The box closes at once and does not
        // wait for the reply.
        gNet.SendPack(missionId_.isNull() ? Value::record({{"cmd", box_.command}})
                                          : Value::record({{"cmd", box_.command}, {"missionId", missionId_}}));
        close();
        break;
    }
}

// --- stamina ---

StaminaBox::StaminaBox() : BuyTimesBox(DailyOffer::Stamina)
{
    // Stamina may exceed the maximum: 120 points with a maximum of 100 count as full.
    const bool full = maxStamina() <= gPLAYER.getPowerPoint();
    child(panel(), "Panel_no").setVisible(full);
    for (const char* part : {"Panel_power_time", "Panel_desc", "Buttonbuy"})
        child(panel(), part).setVisible(!full);
    const Node& none = child(panel(), "Panel_no");
    child<Widget>(none, "Image_yuanzheng").onTap([this] { goToTrials(); });
    constexpr int trials = OPEN_SYSTEM_LEVEL_TYPE::TRIALS;
    // If the trials are locked, the picture turns grey but keeps its tap handler, and goToTrials()
    // then tells the player why.
    if (isCanClickSystemByType(trials))
        return;
    child<Label>(none, "Text").setText("体力已经满了，留着慢慢用。");
    child<Label>(none, "go").setText("试炼" + getClickTextByType(trials));
    child(none, "Image_yuanzheng").setGrey(true);
}

// With 12 points missing, a step of 5, a period of 360 and 100 seconds until the next step, 3
// steps are needed: the first after 100 seconds and two more after 360 each, 820 in all. If
// nothing is missing the result is 0, and so it is for a step of 0, which could not be a divisor.
double StaminaBox::secondsToFull(double missing, double step, double period, double next)
{
    return missing <= 0 || step <= 0 ? 0 : std::max(0.0, std::ceil(missing / step) - 1) * period + next;
}

void StaminaBox::update(double)
{
    const double next = gPowerTimer.getRecoverTime(), missing = maxStamina() - gPLAYER.getPowerPoint();
    text("Text_time").setText(TimeUtil::durationText(next));
    // The rule for the period is in minutes. `missing` can be negative, which secondsToFull()
    // treats as full.
    const double untilFull = secondsToFull(missing, rule("power_re_value"), rule("power_re_time") * 60, next);
    text("Text_all_time").setText(TimeUtil::durationText(untilFull));
}

void StaminaBox::goToTrials()
{
    BUTTON_SOUND();
    // Checked again at the tap, because the constructor leaves the handler in place for locked
    // trials. The box stays open after the message.
    if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::TRIALS))
        return gFun.scene->toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::TRIALS));
    close();
    gotoYuanZheng();
}
