/*
 * Builds the arena's main screen and keeps it in step with the role data, the arena record and the
 * season data in pvpScene. The constructor sets up the figures and the taps; afterwards updateUI()
 * redraws the standing, the ranking and the shop button, while update() renews the counters.
 * pvpScene calls setEndData() and then updateUI() when the season's data arrive, and updateRank()
 * when the ranking does. A tap to fight goes through EnterPvp(), which leads either to buying more
 * fights or to an opponent.
 */
#include "scene/pvpscene/pvpui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/vip.h"
#include "refresh/refreshnode.h"
#include "rules/arena.h"
#include "rules/timeutil.h"
#include "scene/base/messageboxes.h"
#include "scene/base/press.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/heroes/heroshow.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/buytimes.h"
#include "scene/pvpscene/arena_head.h"
#include "scene/pvpscene/embattle_compare.h"
#include "scene/pvpscene/paimingui.h"
#include "scene/pvpscene/spvpui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"

namespace {

constexpr std::int64_t shopkeeperId = 2006;
constexpr int rankRows = 5;

Value roleData() { return gROLEDATA["RoleData"]; }
Value arenaRecord() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("JingJiChang"); }
double maxFights() { return cfg("commondata", "JingJiChangZhanDouMaxPoint")["value"].number(); }
// Points counts up to the maximum: with a maximum of 10 and 3 Points, 7 fights are left.
double fightsLeft() { return maxFights() - arenaRecord()["Points"].number(); }
bool isLegend() { return roleData()["JieWei"].integer() >= arena::legendTier; }

// Shows a medal for the first three places, and a plate with the number for all others.
void showPlace(Node& slot, int place)
{
    constexpr int medals = 3, first = 35;
    child<Sprite>(slot, "first").setPicture(format("images/ui/pvp/%d.png", place <= medals ? first + place - 1 : 90));
    child(slot, "rank").setVisible(place > medals);
    child<Label>(slot, "rank").setText(std::to_string(place));
}

} // namespace

pvpUI::pvpUI(const Ref<Widget>& root, pvpScene& arena) : baseUI(root, &arena), arena_(arena)
{
    head_ = &binding<arena_head>(child(part("Panel_head"), "head"));
    head_->setDiamondPosCenter(false);
    notices_ = &createWidget<catapult>(getChildByName("Panel_main"));
    notices_->node().setZ(1);
    addFigures();
    addButtons();
    keepUpToDate(*this, [this] { updateUI(); });
    every(1, [this] { child(part("Button_need"), "red_point").setVisible(refreshRedPoint(MOD_ARENA_JUNXU)); });
}

// Slides each part in from the edge of the screen to which it belongs.
void pvpUI::slidePartsIn()
{
    // The parts of a group share one starting offset. A part named in no group gets no slide of
    // its own, so a new one has to be added here.
    const struct {
        Vec2 from;
        std::initializer_list<const char*> parts;
    } edges[] = {
        {{0, 440}, {"cloth", "Panel_head"}},
        {{0, 64}, {"top", "Button_back", "Text_screen", "season", "Panel_shengwang", "Panel_need_coin"}},
        {{0, -130}, {"bar", "Button_ranks", "Button_reward", "Button_need", "Button_shop", "Button_rule", "start"}},
        {{460, 0}, {"Panel_1", "left"}},
    };
    for (const auto& [from, parts] : edges)
        for (const char* name : parts)
            slideIn(part(name), from);
}

void pvpUI::addFigures()
{
    Widget &mine = dynamic_cast<Widget&>(part("Panel_role")), &keeper = dynamic_cast<Widget&>(part("Panel_npc"));
    Widget& gate = dynamic_cast<Widget&>(part("Panel_1"));
    addHeroFigure(child(mine, "figure"), roleData()["RoleType"], roleData(), mine);
    addHeroFigure(child(keeper, "figure"), shopkeeperId, {}, keeper);
    keeper.onTap([this] {
        BUTTON_SOUND();
        arena_.enter("junxuUI");
    });
    Node& bubble = part("bubble");
    // Starts at size 0, otherwise the bubble would be visible at full size during the one-second
    // delay.
    bubble.setScale(0);
    bubble.run(sequence({delay(1), scaleTo(0.2, 1).ease(backOut)}));
    SP& light = gate.add(SP::create("ui_0103"));
    light.setPosition(gate.width() / 2, gate.height() * 0.44);
    light.setAnimation(0, "1_1", true);
}

void pvpUI::addButtons()
{
    const struct {
        const char* name;
        std::function<void()> tapped;
    } buttons[] = {
        {"Button_reward", [this] { showRewardPanel(); }},
        {"Button_need", [this] { arena_.enter("junxuUI"); }},
        {"Button_shop", [this] { arena_.enter("stageShop"); }},
        {"Button_rule", [] { screens::show("PvpRule"); }},
    };
    for (const auto& button : buttons)
        onTapWithZoom(dynamic_cast<Widget&>(part(button.name)), button.tapped, 0.9);
    onTapWithZoom(
        dynamic_cast<Widget&>(part("Button_ranks")),
        [this] {
            // add() lays the ranking over this screen, whereas enter() would hide the screen.
            paimingUI& ranking = arena_.add(make<paimingUI>(arena_), LOCAL_ZORDER_SCENE_UI_TOP);
            ranking.showScaleEffect();
            // Held weakly, because the player may close the ranking before setEndData() looks for
            // it.
            seasonPanel_ = Weak<Node>(&ranking);
        },
        0.9);
    onTapWithZoom(dynamic_cast<Widget&>(part("Button_back")), [] { sceneFun.popScene(); }, 0.9, UI_CLOSE_SOUND);
    for (const char* name : {"Panel_1", "start"})
        dynamic_cast<Widget&>(part(name)).onTap([this] {
            BUTTON_SOUND();
            EnterPvp();
        });
    dynamic_cast<Widget&>(part("Panel_head")).onTap([this] { showRewardPanel(); });
    describeOnTap(part("Panel_need_coin"), OBJID::RONGYU);
    dynamic_cast<Widget&>(part("Panel_shengwang")).setTouchable(false);
}

// Makes a tap on the number of owned items show the item's description.
void pvpUI::describeOnTap(Node& counter, const Value& item)
{
    dynamic_cast<Widget&>(counter).onTap([this, &counter, item] {
        BUTTON_SOUND();
        notices_->node().setPosition(counter.toNode(getChildByName("Panel_main"), {0, -60}));
        notices_->pushElementText1(textBox(cfg("object", item)["desc"].toText()));
    });
}

// Remembered so that setEndData() can remove the rewards panel when another season begins.
void pvpUI::showRewardPanel() { seasonPanel_ = Weak<Node>(screens::show("Arena_reward")); }

// --- updates ---

void pvpUI::update(double)
{
    child<Label>(part("Panel_need_coin"), "Text_rongyu")
        .setText(roleData()["RongYu"].number() > 0 ? roleData()["RongYu"].toText() : "0");
    // Updated in each frame, because the reputation and the number of fights change at midnight.
    child<Label>(part("Panel_shengwang"), "Text_shengwang").setText(Value(gPLAYER.getShengWang()).toText());
    child<Label>(part("left"), "Text_count").setText(format("%d/%d", fightsLeft(), maxFights()));
}

void pvpUI::updateUI()
{
    child<Label>(part("Panel_zhanli"), "zhanli").setText(Value(std::floor(arena_.calculateFightPoint())).toText());
    head_->showStanding(roleData(), arena_.Rank);
    part("Panel_zhanli").setVisible(!isLegend());
    part("panel_rank").setVisible(isLegend());
    // Height in points that is needed to show the shopkeeper below the ranking. Wide screens have less height.
    constexpr double roomForBoth = 650;
    // Below the legend tier the shopkeeper shows at any height, since the ranking is hidden. A
    // legend sees the shopkeeper at a height of 720, but not at 650.
    for (const char* keeper : {"Panel_npc", "bubble"})
        part(keeper).setVisible(!isLegend() || getChildByName("Panel_main").height() > roomForBoth);
    updateRank();
    checkStageShop();
}

void pvpUI::setEndData()
{
    // The exchange stands left of &&, so the new season is stored even if no panel is open. A
    // panel is removed only when the number has changed, not whenever the data are loaded again.
    if (std::exchange(shownSeason_, arena_.SaiJiId) != arena_.SaiJiId && seasonPanel_)
        seasonPanel_->remove();
    const TimeUtil::Date end = TimeUtil::dateOf(arena_.getEndTime());
    // 20:30 is fixed text; it does not follow arena::endSecondOfDay, which enterFunction() adds to
    // the same midnight.
    child<Label>(part("season"), "Text_end_time").setText(format("%d月%d日20:30结束", end.month, end.day));
}

void pvpUI::checkStageShop()
{
    const Value buff = gROLEDATA.ensureRecord("DataBuff"), bought = buff.ensureRecord("JieWeiShop");
    bool hasGoods = false, canBuy = false;
    // Goods already bought do not count. With MaxJieWei 7 and unbought goods of stages 5 and 10,
    // the button shows its red point; once the first is bought, the button stays without it, and
    // after the last it disappears.
    for (const Value& row : cfg("stagemarket").items())
        if (!bought.has(row["ID"].toText())) {
            hasGoods = true;
            canBuy = canBuy || buff["MaxJieWei"].integer() >= row["stage"].integer();
        }
    part("Button_shop").setVisible(hasGoods);
    child(part("Button_shop"), "red").setVisible(canBuy);
}

void pvpUI::updateRank()
{
    if (!isLegend())
        return;
    const Value rows = arena_.rankData;
    const int count = static_cast<int>(rows.size());
    int place = 0;
    // The place is the position in the list, counted from 1; 0 means that the player is not in it.
    for (int at = 1; at <= count && place == 0; ++at)
        if (rows[at - 1]["UserID"].id() == gROLEDATA["UserID"].id())
            place = at;
    head_->setRank(place);
    // The first and the last rank in the list. The player's own rank is in the middle if possible.
    int top = place, bottom = place;
    // Widens the range by up to one rank on each side until it has five rows or the whole list.
    // Among 100 players, place 10 gives 8 to 12, place 2 gives 1 to 5 and place 99 gives 96 to
    // 100.
    while (place > 0 && bottom - top + 1 < std::min(rankRows, count)) {
        if (top > 1)
            --top;
        if (bottom < count && bottom - top + 1 < rankRows)
            ++bottom;
    }
    for (int slot = 0; slot < rankRows; ++slot) {
        Node& item = child(part("panel_rank"), format("item_%d", slot + 1));
        // If the player is not listed, top is 0 and is raised to 1, so the slots get places 1 to
        // 5, all marked as waiting. In a list of three players, slots 4 and 5 wait.
        const int shown = std::max(1, top) + slot;
        const bool taken = place > 0 && shown <= bottom;
        const Value role = taken ? rows[shown - 1]["RoleData"] : Value();
        for (const char* name : {"name", "zhanli", "Image_12"})
            child(item, name).setVisible(taken);
        child(item, "wait").setVisible(!taken);
        child(item, "select").setVisible(taken && shown == place);
        child<Label>(item, "name").setText(role["RoleName"].toText());
        child<Label>(item, "zhanli").setText(Value(std::floor(role["ZhanDouLi"].number())).toText());
        showPlace(item, shown);
    }
}

// --- starting a fight ---

void pvpUI::EnterPvp() { fightsLeft() > 0 ? enterFunction() : buyFights(); }

void pvpUI::buyFights()
{
    constexpr std::int64_t highestVip = 15;
    if (!gVip.isCanBuyArenaCount())
        return sceneFun.toast(format("次数不足，%s可以解锁购买挑战次数", gVip.getVipLevelBuyArenaCout()));
    // BuyPoints is compared with the limit: at 2 of 3 another purchase is offered, at 3 of 3 the
    // message depends on whether a higher VIP level is left to reach.
    if (arenaRecord()["BuyPoints"].number() < gVip.getBuyArenaCount())
        NopvpTimes();
    else if (gVip.getVipLevel() >= highestVip)
        sceneFun.toast("今日购买次数已达上限，请明日再来");
    else if (gVip.isHaveNextVipLevel())
        keZhuanNotEnough::open("提升VIP等级可购买更多次数，快去提升吧！");
    else
        sceneFun.toast("购买次数已达上限，请明日再来挑战！");
}

void pvpUI::buyTimesListener(const Value& reply)
{
    sceneFun.toast("挑战次数购买成功！");
    // Takes over the server's counters instead of calculating them; fightsLeft() reads Points from
    // this record.
    for (const char* field : {"BuyPoints", "Points"})
        arenaRecord().set(field, reply[field]);
    updateUI();
}

void pvpUI::enterFunction()
{
    // getEndTime() is the midnight that starts the last day, so the seconds up to the closing time
    // are added. Were the closed span 600 seconds, a fight would be refused with 599 left, but not
    // with 600.
    const double untilEnd = arena_.getEndTime() + arena::endSecondOfDay - gTime.getServerTime();
    if (untilEnd > 0 && untilEnd < arena::closedSecondsBeforeEnd) {
        seasonPanel_ = Weak<Node>(screens::show("season_prepare"));
        return;
    }
    // An opponent chosen earlier stays binding: the player goes straight to the comparison with
    // them. pvpScene::reportFight() clears LastSelect once the server accepts the result, which
    // opens the choice again.
    if (const Value bound = arenaRecord()["LastSelect"]; bound.id() > 0)
        arena_.enter(make<Embattle_compare>(arena_, bound));
    else
        arena_.enter(make<SPvpUI>(arena_));
}
