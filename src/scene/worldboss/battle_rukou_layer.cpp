/*
 * Builds the page before a boss fight and keeps it current. The constructor attaches the helper
 * widgets first, because refresh looks them up again. What is drawn comes from the boss's state in
 * scene_.bossInfo, the player's own data in record() and the configuration tables. Replies to
 * purchases write their results into record() and then redraw the parts that read it. The parts
 * that depend on the time set a countdown to their next change and draw themselves again when it
 * ends.
 */
#include "scene/worldboss/battle_rukou_layer.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "progress/vip.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/timeutil.h"
#include "scene/base/press.h"
#include "scene/common/countdown.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/pvpscene/formation_info.h"
#include "scene/scenefun.h"
#include "scene/worldboss/dialogs.h"
#include "scene/worldboss/guyong_layer.h"
#include "scene/worldboss/rank_node.h"
#include "scene/worldboss/tips_and_reward_layer.h"
#include "timeupdate/timeupdate.h"

#include <algorithm>
#include <cmath>

namespace {

// The layout has rows rank_1 to rank_5. The last one doubles as the place for the player who dealt
// the last blow.
constexpr int shownRanks = 5;

// Makes the text function for a countdown. It copies the words into a string of its own, because
// the function is called long after the view passed in may have become invalid.
CountdownText countdownAfter(std::string_view words)
{
    return [words = std::string(words)](double left) { return words + TimeUtil::durationText(left); };
}
std::string wholeSeconds(double left) { return Value(left).toText(); }

} // namespace

battle_rukou_Layer::battle_rukou_Layer(worldBossScene& scene, int boss)
    : bossPage("ui_worldboss/battle_rukou_Layer", &scene), scene_(scene), boss_(boss)
{
    // Must be set before refresh, which reaches updateBonuses and uses this pointer without a
    // check.
    currencyBar_ = &binding<goldAndToken>(getChildByName("money_node"));
    // Also needed before refresh: updateRankData dereferences these attachments without testing
    // whether they exist.
    for (int place = 1; place <= shownRanks; ++place)
        binding<rank_node>(child(part("ranks"), format("rank_%d", place)));
    showBoss();
    addButtons();
    // The reward for the last blow depends on the boss alone, so it is drawn once here and not in
    // refresh.
    showRewards("kill_boss_reward_node%d", cfg("KillReward", boss_), "KillReward%d", "KillRewardNum%d", 5);
    scene.pollBoss(*this, [boss] { return boss; });
    refresh();
}

void battle_rukou_Layer::addButtons()
{
    // The handler below takes a copy of this function, since the local variable is gone by the
    // time of a tap.
    const auto open = [this](const Ref<baseUI>& dialog) { scene_.add(dialog, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true); };
    onTapWithZoom(getChildByName<Widget>("close_btn"), [this] { scene_.showDoors(); });
    onTapWithZoom(getChildByName<Widget>("tips_btn"), [this, open] { open(make<tips_and_reward>(&scene_, boss_)); });
    onTapWithZoom(bonusButton("gold_add_damage_btn"), [this] { askToBuyDamage(Gold); });
    onTapWithZoom(bonusButton("kejin_add_damage_btn"), [this] { askToBuyDamage(Diamonds); });
    onTapWithZoom(bonusButton("guyong_btn"), [this] { hire(); });
    onTapWithZoom(getChildByName<Widget>("fuhuo_btn"), [this] { revive(); }, 1.03);
    onTapWithZoom(getChildByName<Widget>("challange_btn"), [this] { challenge(); }, 1.03, IMPORTANT_BUTTON_SOUND);
    onTapWithZoom(child<Widget>(part("ranks"), "Panel_Mine"), [this] { showOwnTeam(); }, 1.02);
    // This panel uses the plain onTap and so has to play the button sound itself.
    getChildByName<Widget>("Panel_boss").onTap([this] {
        BUTTON_SOUND();
        showRoleCard(worldBossScene::heroId(boss_), &getChildByName("Panel_boss"));
    });
}

// --- display ---

void battle_rukou_Layer::showBoss()
{
    Node& place = child(getChildByName("Panel_boss"), "boss_node");
    place.removeChildren();
    addBossFigure(place, boss_).setScale(0.94);
    getChildByName<Sprite>("bg_sp").setPicture(format("images/ui/worldboss/land-%d.png", boss_));
    const Node& healthPanel = getChildByName("life");
    child<Label>(child(healthPanel, "boss_name_sp"), "Text").setText(worldBossScene::rowOf(boss_)["BossName"].text());
    // Boss 1 gets xuetiao_bar and boss 2 gets xuetiao_bar_1. showHealth fills both bars, so it
    // needs no such choice.
    for (const int bar : {1, 2})
        child(child(healthPanel, "track"), bar == 1 ? "xuetiao_bar" : "xuetiao_bar_1").setVisible(bar == boss_);
    if (boss_ == 1) { // ice glitters around this boss
        for (const char* corner : {"Node_effect1", "Node_effect2"})
            getChildByName(corner).add(SP::create("ui_0495")).setAnimation(0, "1", true);
        getChildByName("title_effect").add(SP::create("ui_0496")).setAnimation(0, "1", true);
    }
    // The effects go into the "light" node of their buttons. updateBonuses hides that node while
    // the button is disabled, which hides the effect with it.
    constexpr struct {
        const char *button, *effect, *animation;
    } lights[] = {{"guyong_btn", "ui_0500", "2"}, {"gold_add_damage_btn", "ui_0502", "1"},
        {"kejin_add_damage_btn", "ui_0502", "2"}};
    for (const auto& [button, effect, animation] : lights)
        child(bonusButton(button), "light").add(SP::create(effect)).setAnimation(0, animation, true);
}

// The bonus and fight buttons are not named here because showTimes updates them at its end.
void battle_rukou_Layer::refresh()
{
    showTimes();
    showHealth();
    updateRankData();
    addMyReward();
}

void battle_rukou_Layer::showTimes()
{
    constexpr double noticeSeconds = 1800;
    const double now = gTime.getServerTime();
    // A window whose boss is 0 stands for no window, so nothing lies ahead then.
    const worldboss::Window window = worldBossScene::window(boss_);
    const bool open = scene_.activity_open(boss_), ahead = window.boss != 0 && now <= window.opensAt;
    const bool soon = ahead && window.opensAt - now <= noticeSeconds;
    Label& left = getChildByName<Label>("left_time", &getChildByName("page"));
    Label& begins = getChildByName<Label>("activity_daojishi");
    left.setVisible(open);
    begins.setVisible(soon);
    // Whichever countdown no longer applies is stopped, so that an old one does not go on writing
    // into a hidden label.
    if (open)
        countDown(left, window.closesAt, [this] { showTimes(); }, countdownAfter("活动剩余时间："));
    else
        stopCountdown(left);
    // The countdown also runs while its label is still hidden, to wake this method when the notice
    // is due. With opensAt 10000 and the time 5000, it ends at 8200. Then 1800 seconds are left,
    // so the label appears and the next countdown ends at 10000.
    const double nextChange = soon ? window.opensAt : window.opensAt - noticeSeconds;
    if (ahead)
        countDown(begins, nextChange, [this] { showTimes(); }, countdownAfter("活动开启倒计时："));
    else
        stopCountdown(begins);
    // Both depend on whether the boss is open, which may just have changed.
    updateBonuses();
    updateFightButtons();
}

void battle_rukou_Layer::updateBonuses()
{
    constexpr Colour free{0, 255, 0}, taken{255, 255, 0};
    const Value own = record();
    // An id of 0 in YongBingId means that no hero has been hired for this boss.
    const bool open = scene_.activity_open(boss_), hired = own["YongBingId"].id() != 0;
    child<Label>(getChildByName("bonus"), "percent_txt").setText(Value(own["BuyShangHaiRate"].number()).toText() + "%");
    child<Label>(bonusButton("gold_add_damage_btn"), "gold_cost")
        .setText(Value(prices::nextPrice(cfg("JinbiHurt"), own["GoldBuyCount"].number(), "Price")).toText());
    child<Label>(bonusButton("kejin_add_damage_btn"), "kejin_cost")
        .setText(Value(prices::nextPrice(cfg("kezuanHurt"), own["KeZuanBuyCount"].number(), "Price")).toText());

    // The time of the last gold purchase plus the pause from row 1. With a purchase at 1000 and a
    // pause of 60, the countdown runs until 1060.
    const double ready = own["GoldBuyTime"].number() + cfg("JinbiHurt", 1)["CD"].number();
    Node& cooling = child(bonusButton("gold_add_damage_btn"), "daojishi_gold");
    cooling.setVisible(ready > gTime.getServerTime());
    // When the time is up, the same method runs again and hides this node, as ready is no longer
    // later than the server time.
    if (cooling.visible())
        countDown(child<Label>(cooling, "Text_1"), ready, [this] { updateBonuses(); }, wholeSeconds);

    const auto enable = [this](const char* button, bool enabled) {
        setButtonEnable(bonusButton(button), enabled);
        bonusButton(button).setDimmed(!enabled);
        child(bonusButton(button), "light").setVisible(enabled);
    };
    // The gold button stays enabled during its pause. askToBuyDamage then answers the tap with a
    // message.
    enable("gold_add_damage_btn", open);
    enable("kejin_add_damage_btn", open);
    // Hiring also needs the boss's state, because hire passes the boss's level on to the box.
    enable("guyong_btn", open && !hired && scene_.bossInfo(boss_).isRecord());
    Label& status = child<Label>(bonusButton("guyong_btn"), "guyong_status");
    // A hired hero is reported even when the boss is closed. Without one, the text is empty
    // outside the opening time.
    status.setText(hired ? "已雇佣" : open ? "可雇佣" : "");
    status.setColour(hired ? taken : free);
    // Replies to purchases of damage end in this method, so the balance is brought up to date here
    // too.
    currencyBar_->updateInfo();
}

// The player can pay to fight again without waiting, but not directly after the start of the last fight, because this
// fight may still be running. Returns the server time from which paying is possible.
double battle_rukou_Layer::earliestRevival() const { return record()["FuHuoTime"].number() + rule("worldBossMinBattleCD"); }

// After a fight, the player has to wait or to pay before the next one. Until then, the page shows the button for paying
// instead of the button for fighting.
void battle_rukou_Layer::updateFightButtons()
{
    // The row follows from how often the player has already paid, so both the wait and the price
    // can change with the count.
    const Value own = record(), row = prices::nextRow(cfg("resurrection"), own["FuHuoCount"].number());
    const double ready = own["FuHuoTime"].number() + row["ResurrectionTime"].number();
    const bool open = scene_.activity_open(boss_);
    // No wait applies when the boss is closed or when the player's VIP level grants free revival.
    // The fight button is shown in both cases.
    const bool mustWait = open && gPLAYER.getVipValue()["BossResurrectionFree"].integer() != 1
        && ready > gTime.getServerTime();
    Widget &reviveButton = getChildByName<Widget>("fuhuo_btn"), &fight = getChildByName<Widget>("challange_btn");
    reviveButton.setVisible(mustWait);
    fight.setVisible(!mustWait);
    fight.setDimmed(!open); // the dimmed button can still be tapped; it then shows why the player can't fight
    child<Label>(reviveButton, "kejin_cost").setText(row["resurrectionPrice"].toText());
    // There are two stages. Say the last fight is stamped 1000, the minimum pause is 30 and the
    // full wait is 300. Until 1030 the button is dimmed and the text counts down to the moment
    // when paying is possible. Then this method runs again, and the text counts down to 1300, when
    // fighting is free. After that the fight button returns.
    const bool early = earliestRevival() > gTime.getServerTime();
    reviveButton.setDimmed(early);
    if (mustWait)
        countDown(
            child<Label>(reviveButton, "daojishi_txt"), early ? earliestRevival() : ready,
            [this] { updateFightButtons(); },
            [early](double left) { return format(early ? "%s秒后可以复活" : "或者再歇%s秒", wholeSeconds(left)); });
}

// Draws the remaining health as a percentage. The full health isn't part of the boss's state; it
// is looked up from the level, which leads to an attribute row.
void battle_rukou_Layer::showHealth()
{
    const Value info = scene_.bossInfo(boss_);
    const Value row = cfg("monsterattribute", cfg("BOSSlevel", info["Lev"])["BOSSAttribute"]);
    // BossExtraHP multiplies the base value, and a missing factor counts as 1.
    const double full = row["attribute100"].number() * row["BossExtraHP"].number(1);
    // Rounding down keeps 100 for an untouched boss: 5999 of 6000 gives 99. It also means that a
    // boss with less than one percent left shows 0. If the full health is 0, the bar shows 100 and
    // the division is avoided.
    const double percent = full > 0 ? std::floor(100 * info["Hp"].number() / full) : 100;
    const Node& healthPanel = getChildByName("life");
    for (const char* bar : {"xuetiao_bar", "xuetiao_bar_1"})
        child<LoadingBar>(child(healthPanel, "track"), bar).setPercent(percent);
    child<Label>(healthPanel, "AtlasLabel_percent").setText(Value(percent).toText());
}

void battle_rukou_Layer::updateRankData()
{
    // PaiHang counts from 0 while places count from 1. Once the boss has a killer, row 5 shows
    // that player and the fifth entry of the ranking is left out.
    const Value info = scene_.bossInfo(boss_);
    for (int place = 1; place <= shownRanks; ++place) {
        rank_node& row = *child(part("ranks"), format("rank_%d", place)).findAttachment<rank_node>();
        if (place == shownRanks && !info["KillerName"].view().empty())
            row.showKiller(info["KillerName"].view(), info["KillerPlayerId"]);
        else
            row.updateUIByData(info["PaiHang"][place - 1], place);
    }
    const Node& mine = child(part("ranks"), "Panel_Mine");
    // A rank of 0 or less means that the player is not in the ranking. The damage is then shown as
    // 0, whatever ShangHai holds.
    const auto rank = info["MingCi"].integer();
    child<Label>(mine, "rank_txt").setText(rank > 0 ? format("第%d名", rank) : "未上榜");
    child<Label>(mine, "level_txt").setText(format("Lv.%d", gPLAYER.getRoleLevel()));
    child<Label>(mine, "name_txt").setText(gROLEDATA["RoleData"]["RoleName"].text());
    child<Label>(mine, "damage_txt").setText(rank > 0 ? info["ShangHai"].toText() : "0");
    child(mine, "xuwei_yidai").setVisible(false);
}

// Shows the reward for the player's rank in the damage ranking, and the next better reward.
void battle_rukou_Layer::addMyReward()
{
    constexpr int shown = 3;
    // The boss's row names the table of its rank rewards.
    const Value bands = cfg(worldBossScene::rowOf(boss_)["BossReward"].view());
    const auto rank = scene_.bossInfo(boss_)["MingCi"].integer();
    Value band, better;
    // Starts at row 2, because row 1 is the reward for the last blow.
    for (int at = 2; rank > 0 && band.missing() && bands[at].isRecord(); ++at)
        if (bands[at]["MaxRanking"].integer() <= rank && rank <= bands[at]["MiniRanking"].integer()) {
            // MaxRanking is the better, smaller number of a band. If row 2 covers rank 1 and row 3
            // covers ranks 2 to 10, rank 5 finds row 3 as its band and row 2 as the better one.
            // Rank 1 finds row 2 and has no better one.
            band = bands[at];
            better = at > 2 ? bands[at - 1] : Value();
        }
    // A missing row is allowed here: showRewards finds no items in it and hides the places.
    showRewards("cur_reward_node%d", band, "prop_%d", "prop_num_%d", shown);
    showRewards("next_reward_node%d", better, "prop_%d", "prop_num_%d", shown);
    // Exactly one of three notes fits: no band means no reward, a band without a better one is the
    // highest reward, and otherwise the next reward gets its caption.
    part("max_reward").setVisible(band.isRecord() && !better.isRecord());
    part("next_caption").setVisible(better.isRecord());
    part("no_reward").setVisible(!band.isRecord());
}

// Puts the items of a table row into the numbered places of the page. The three text arguments are
// patterns for the names of nodes and columns, completed with a number. Columns without an item
// are skipped and leave no gap: if columns 1 and 3 hold items and there are 3 places, they go into
// places 1 and 2, and place 3 is hidden.
void battle_rukou_Layer::showRewards(std::string_view places, const Value& row, std::string_view item,
    std::string_view count, int maxItems)
{
    // Amounts from this one on are too long for the icon, and are shown in units of 10000.
    constexpr double largeAmount = 100000;
    int place = 0;
    for (int at = 1; at <= 5 && place < maxItems; ++at)
        if (const Value id = row[format(item, at)]; id.id() != 0) {
            Node& node = part(format(places, ++place));
            node.setVisible(true);
            // refresh comes here repeatedly, so an icon that is already attached is used again and
            // not covered by a second one.
            propIcon* const known = node.findAttachment<propIcon>();
            propIcon& icon = known ? *known : binding<propIcon>(node);
            // The handler gets the tapped item as an argument, so it needs to be set only when the
            // icon changes to another item.
            if (icon.PropId() != id)
                icon.onTap([](const Value& tapped) { Prop_tips_UI::open(tapped); });
            const double amount = row[format(count, at)].number();
            icon.setPropInfo(id, amount);
            // Replaces the text after setPropInfo has received the plain amount. 125000 becomes
            // 12万, rounded down, while 99999 stays as it is.
            if (amount >= largeAmount)
                child<Label>(icon.Base(), "Text_Count").setText(format("%d万", std::floor(amount / 10000)));
        }
    // Counts on from the last place used, and so hides the rest. If the places are full, the loop
    // ends at once.
    while (++place <= maxItems)
        part(format(places, place)).setVisible(false);
}

// --- actions ---

void battle_rukou_Layer::askToBuyDamage(Currency currency)
{
    const Value own = record();
    const Value row = prices::nextRow(cfg(currency == Gold ? "JinbiHurt" : "kezuanHurt"),
        own[currency == Gold ? "GoldBuyCount" : "KeZuanBuyCount"].number());
    if (!afford(currency == Gold ? OBJID::GOLD : OBJID::KEJIN, row["Price"].number()))
        return;
    // Only gold purchases have a pause. The button doesn't block them, so this check does.
    if (currency == Gold && gTime.getServerTime() - own["GoldBuyTime"].number() < row["CD"].number())
        return sceneFun.toast("加成冷却中！");
    // The checkbox in add_damage_dialog stores this setting. Once it is set, a tap buys at once,
    // in either currency.
    if (gLocal.getCommParam({"SystemBaseConfig", "config_GouMai"}).boolean())
        return buyDamage(currency);
    const auto buy = [this, currency] { buyDamage(currency); };
    scene_.add(make<add_damage_dialog>(&scene_, currency == Gold, row["Price"], buy), LOCAL_ZORDER_SCENE_UI_TOP);
}

void battle_rukou_Layer::buyDamage(Currency currency)
{
    // The type is sent as the value of the enum, 1 for gold and 2 for diamonds, and the reply is
    // compared with the same values.
    gNet.request(*this,
        Value::record({{"cmd", CLI_WORLDBOSS_BUY_SHANGHAI}, {"type", static_cast<int>(currency)}, {"id", boss_}}),
        [this](const Value& reply) {
            if (isSuccess(reply)) {
                // A gold purchase can go through without giving a bonus, which the reply tells by
                // an Add of 0. That attempt doesn't raise the count, so the next price stays the
                // same, but it does start the pause.
                const bool gold = reply["type"].integer() == Gold, works = !gold || reply["Add"].number() != 0;
                sceneFun.toast(works ? "加成成功！" : "加成失败！");
                if (works)
                    record().add(gold ? "GoldBuyCount" : "KeZuanBuyCount", 1);
                if (gold)
                    record().set("GoldBuyTime", gTime.getServerTime());
                // The total is taken from the server and not added up here, so the page can't
                // drift away from it.
                record().set("BuyShangHaiRate", reply["BuyShangHaiRate"]);
                if (works)
                    SP::playOnce(getChildByName("bonus"), "ui_0336", "1_3",
                        child(getChildByName("bonus"), "percent_txt").position() + Vec2{40, 0}, 2);
            }
            updateBonuses();
        });
}

void battle_rukou_Layer::hire()
{
    // The box calls this function with itself and the chosen strength. The reply handler keeps a
    // reference to the box, so the box must still exist when the reply is handled. After a failure
    // it stays open for another attempt.
    const auto sendRequest = [this](baseUI& layer, int tier) {
        gNet.request(layer, Value::record({{"cmd", CLI_WORLDBOSS_GUYONG}, {"id", boss_}, {"idx", tier}}),
            [this, &layer](const Value& reply) {
                if (!isSuccess(reply))
                    return sceneFun.toast("雇佣失败，请再试一次");
                sceneFun.toast("雇佣成功！");
                // battleData reads both fields: the id selects the hero and the tier selects the
                // column with his strength.
                for (const char* field : {"YongBingId", "YongBingTier"})
                    record().set(field, reply[field]);
                gLocal.setRoleParam(true, {"worldBossHired"}); // makes the next line-up include the hired hero
                layer.close();
                updateBonuses();
            });
    };
    scene_.add(
        make<guyong_layer>(&scene_, boss_, scene_.bossInfo(boss_)["Lev"], sendRequest), LOCAL_ZORDER_SCENE_UI_TOP);
}

void battle_rukou_Layer::revive()
{
    // A dimmed button can still be tapped, so the minimum pause is checked again here.
    if (earliestRevival() > gTime.getServerTime())
        return sceneFun.toast("冷却时间未到！");
    // The row is kept for the whole purchase. The price shown, the price checked and the wait that
    // is cancelled thus belong together, even if record() changes meanwhile.
    const Value row = prices::nextRow(cfg("resurrection"), record()["FuHuoCount"].number());
    scene_.add(make<fuhuo_dialog>(&scene_, row["resurrectionPrice"], [this, row] {
        if (!afford(OBJID::KEJIN, row["resurrectionPrice"].number()))
            return;
        gNet.request(*this, Value::record({{"cmd", CLI_WORLDBOSS_FUHUO}, {"id", boss_}, {"buy", 1}}),
            [this, row](const Value& reply) {
                constexpr int tooEarly = 4;
                if (isSuccess(reply)) {
                    // Moves the start of the wait into the past instead of storing a flag. At time
                    // 5000 with a wait of 300, the stamp becomes 4700, and 4700 plus 300 is not
                    // later than now.
                    record().set("FuHuoTime", gTime.getServerTime() - row["ResurrectionTime"].number());
                    record().add("FuHuoCount", 1);
                } else if (reply["result"].integer() == tooEarly) {
                    sceneFun.toast("冷却时间未到！");
                }
                // Runs after a refusal as well, so that the buttons match record() again.
                updateFightButtons();
                currencyBar_->updateInfo();
            });
    }), LOCAL_ZORDER_SCENE_UI_TOP);
}

void battle_rukou_Layer::challenge()
{
    const worldboss::Window window = worldBossScene::window(boss_);
    // With no window, or one whose opening time has passed, the message says that the event is
    // over.
    if (!scene_.activity_open(boss_))
        return sceneFun.toast(window.boss != 0 && gTime.getServerTime() <= window.opensAt ? "活动未开始！" : "活动已结束！");
    // Without the boss's state there is nothing to fight, and the tap has no effect.
    if (const Value data = battleData(); data.isRecord())
        screens::push("embattle", Value::record({{"missionId", data["missionId"]}, {"data", data}}));
}

// Returns the data about the boss and the hired hero that the battle needs. The result is missing if the server has not
// sent the boss's state yet.
Value battle_rukou_Layer::battleData() const
{
    const Value info = scene_.bossInfo(boss_), bossRow = worldBossScene::rowOf(boss_);
    const Value level = cfg("BOSSlevel", info["Lev"]), hired = record()["YongBingId"];
    if (!info.isRecord())
        return {};
    // The hired hero's attributes depend on the strength that the player has chosen and paid for.
    const Value strength = hired.id() != 0 ? level[format("mercenary%dmercenary", record()["YongBingTier"].integer(1))]
                                           : Value(0);
    // The health is the one last received from the server. Without a hired hero, ybId and ybAttiId
    // are both 0.
    return Value::record({{"worldBoss", true}, {"idx", boss_}, {"bossId", bossRow["BossId"]},
        {"missionId", bossRow["mission"]}, {"hp", info["Hp"]}, {"lev", info["Lev"]},
        {"bossAttiId", level["BOSSAttribute"]}, {"ybId", hired.id()}, {"ybAttiId", strength}, {"scale", 1}});
}

// Shows the player's own team, in the box that is also used for the teams of other players.
void battle_rukou_Layer::showOwnTeam()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GET_PLAYER_INFO}, {"dstId", gROLEDATA["UserID"]}}),
        [this](const Value& reply) {
            if (!isSuccess(reply))
                return;
            // Works on a copy, so the reply stays unchanged. In the copy, the PVE line-up takes
            // the place of the PVP one.
            const Value player = reply.clone();
            player.set("PVPEmabattleData", reply["PVEEmabattleData"]);
            scene_.add(make<Formation_info>(player), LOCAL_ZORDER_SCENE_UI_TOP).showScaleEffect();
        });
}
