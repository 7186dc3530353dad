/*
 * Shows the guild's level, takes one donation a day in one of three ways, and hands out a daily
 * reward that depends on the level. The constructor fills in what comes from the configuration
 * alone; updateRecord() redraws what depends on the guild's record. A donation or claim goes to
 * the server first. A successful reply is written into the record, and updateRecord() then draws
 * the page from there. Reward icons have to be bound before they are filled, both on the page and
 * in the box that lists the rewards by level.
 */
#include "scene/union/unionwelfare.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/layout.h"
#include "net/gnet.h"
#include "progress/guild.h"
#include "rules/commands.h"
#include "rules/timeutil.h"
#include "scene/common/countdown.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/afford.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

const screens::Registered<unionWelfare> registered("unionWelfare");

// Matches the nodes obj1 to obj3, which are looked up by name below. It also limits what is shown
// after a claim, because that list comes from rewardsOf() too.
constexpr int rewardsShown = 3;

// The ways to donate to the guild. Each has the currency that is paid, and the names of three values in the table
// `gilde`: the price, and the guild points (DKP) and activity points that the member gets. The list starts with an
// empty entry, because donations are numbered from 1.
constexpr struct {
    int currency;
    const char *price, *dkp, *active;
} offers[] = {{}, {OBJID::GOLD, "golddonationcost", "golddonation_dkp", "golddonation_active"},
    {OBJID::KEJIN, "kejindonationcost1", "kejindonation1_dkp", "kejindonation1_active"},
    {OBJID::KEJIN, "kejindonationcost2", "kejindonation2_dkp", "kejindonation2_active"}};

// Turns a row of the table `propsSet` into records with id and count. Pairs after the third are
// dropped: a set with five pairs gives a list of three.
Value rewardsOf(const Value& set)
{
    const Value list = Value::list();
    for (const Value& pair : cfg("propsSet", set)["props"].items())
        if (list.size() < rewardsShown)
            list.push(Value::record({{"id", pair[0]}, {"count", pair[1]}}));
    return list;
}

// Needs a place that bindRewards() has prepared, because the attachment is used without a check. A
// set with two rewards fills obj1 and obj2 and hides obj3, as the list has no record for it.
void showRewards(const Node& place, const Value& set)
{
    const Value list = rewardsOf(set);
    for (int at = 1; at <= rewardsShown; ++at) {
        Node& icon = child(place, format("obj%d", at));
        icon.setVisible(list[at - 1].isRecord());
        if (list[at - 1].isRecord())
            icon.findAttachment<Prop_icon_x>()->setIcon(list[at - 1]["id"], list[at - 1]["count"]);
    }
}

void bindRewards(const Node& place, bool inList)
{
    for (int at = 1; at <= rewardsShown; ++at) {
        Prop_icon_x& icon = binding<Prop_icon_x>(child(place, format("obj%d", at)));
        icon.setShowPropInfoBox(true);
        // In a list, a drag that starts on an icon must still reach the list, so the icon does not
        // keep the touch to itself.
        icon.setSwallowEnabled(!inList);
    }
}

} // namespace

// The column `active` holds running totals, so both results are differences. With 100 at this
// level, 300 at the next and 150 points so far, have is 50 and need is 200. Without a row for the
// next level, need is 0 and have is held to at most 0.
GuildProgress guildProgress(const Value& levels, double level, double active)
{
    const Value now = levels[Value(level)], next = levels[Value(level + 1)];
    const double need = next.isRecord() ? next["active"].number() - now["active"].number() : 0;
    return {std::min(active - now["active"].number(), need), need};
}

unionWelfare::unionWelfare(Node* scene) : unionPage("ui_union/unionWelfare", scene)
{
    child<Label>(getChildByName("lev"), "desc")
        .setText(format("公会等级每升1级可多招收%d个成员", static_cast<int>(guild::rule("gildelv_up_renshu"))));
    // Counts from 1 because offers[0] is the empty entry. The same number picks the panel (j1 to
    // j3) and is sent to the server as the type of the donation.
    for (int kind = 1; kind <= 3; ++kind) {
        Node& panel = offerPanel(kind);
        Prop_icon_x& icon = binding<Prop_icon_x>(child(panel, "obj"));
        icon.setIcon(offers[kind].currency);
        icon.setTouchEnabled(false);
        child<Label>(child(child(panel, "obj"), "bg"), "num").setText(Value(guild::rule(offers[kind].price)).toText());
        child<Label>(panel, "num1").setText("+" + Value(guild::rule(offers[kind].dkp)).toText());
        child<Label>(panel, "num2").setText("+" + Value(guild::rule(offers[kind].active)).toText());
        child<Widget>(panel, "donate").onTap([this, kind] { donate(kind); });
    }
    // Must come before the first updateRecord(), because showReward() fills these icons.
    bindRewards(rewardPanel(), false);
    child<Widget>(rewardPanel(), "ask").onTap([this] {
        BUTTON_SOUND();
        owner()->add(make<everyDayReward>(owner()), LOCAL_ZORDER_SCENE_UI_TOP);
    });
    child<Widget>(child(rewardPanel(), "bg"), "get").onTap([this] {
        BUTTON_SOUND();
        claimReward();
    });
}

void unionWelfare::updateRecord()
{
    showLevel();
    showOffers();
    showReward();
}

void unionWelfare::showLevel()
{
    const Value guild = guildScene().unionData;
    Node& box = getChildByName("lev");
    child<Label>(child(box, "top"), "level").setText(guild["Lev"].toText());
    const GuildProgress progress = guildProgress(cfg("gilde_lv"), guild["Lev"].number(1), guild["HuoYueDu"].number());
    // The maximum is tested first, because need is 0 there and cannot be a divisor. Otherwise 50
    // of 200 points give 25 percent.
    child<LoadingBar>(child(box, "barbg"), "bar")
        .setPercent(progress.isMaxLevel() ? 100 : progress.have * 100 / progress.need);
    child<Label>(child(box, "barbg"), "percent")
        .setText(progress.isMaxLevel() ? "已满" : Value(progress.have).toText() + "/" + Value(progress.need).toText());
    child<Label>(child(box, "framebg"), "dkp").setText(Value(ownMember()["DKP"].number()).toText());
    guildScene().updateDkp(ownMember()["DKP"].number());
}

void unionWelfare::showOffers()
{
    const Value donation = ownMember()["JuanZeng"];
    // A member without a donation record gets the day -1 and so does not count as having donated
    // today.
    const bool today = donation["TotalCount"].integer() != 0 && donation["LastDay"].integer(-1) == gTime.getDayNum();
    for (int kind = 1; kind <= 3; ++kind) {
        // After a donation of kind 2, panel 2 shows "yi" in place of its button, while panels 1
        // and 3 keep their buttons, but disabled.
        const bool chosen = today && donation["LastSelect"].integer() == kind;
        child(offerPanel(kind), "donate").setVisible(!chosen);
        child(offerPanel(kind), "yi").setVisible(chosen);
        setButtonEnable(child<Widget>(offerPanel(kind), "donate"), !today);
    }
    Node& page = getChildByName("juan");
    child(page, "cd").setVisible(today);
    Label& left = child<Label>(page, "cd1");
    left.setVisible(today);
    // Runs until the next midnight in server time. The redraw at its end compares LastDay with the
    // new day number, which enables the buttons again.
    if (today)
        countDown(left, TimeUtil::midnight(gTime.getServerTime()) + TimeUtil::day, [this] { updateRecord(); });
}

void unionWelfare::showReward()
{
    const Value level = guildScene().unionData["Lev"];
    showRewards(rewardPanel(), cfg("gilde_lv", level)["daily_re"]);
    // The points grow in step with the level: a rule value of 10 gives 30 at level 3. A missing
    // level counts as 1.
    child<Label>(rewardPanel(), "dkp").setText("DKP +" + Value(guild::rule("daily_dkp") * level.number(1)).toText());
    setButtonEnable(child<Widget>(child(rewardPanel(), "bg"), "get"),
        ownMember()["MeiRiDay"].integer(-1) != gTime.getDayNum());
}

void unionWelfare::donate(int kind)
{
    if (!afford(offers[kind].currency, guild::rule(offers[kind].price)))
        return;
    BUTTON_SOUND();
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_JUANZENG}, {"type", kind}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("捐赠失败!");
        // The reply carries new totals, not increments, so they replace the old values. The level
        // is among them because the added activity points can raise it. All of this has to be
        // stored before updateRecord(), which reads only the record.
        const Value own = ownMember(), guild = guildScene().unionData;
        own.set("JuanZeng", reply["JuanZeng"]);
        own.set("DKP", reply["dkp"]);
        own.set("GongXianDu", reply["active"]);
        guild.set("HuoYueDu", reply["HuoYueDu"]);
        guild.set("Lev", reply["Lev"]);
        updateRecord();
        sceneFun.toast("捐赠成功!");
        gPLAYER.dataEyeKejinStatistics("公会捐赠", reply["KeJin"].number());
        Node& bar = child(getChildByName("lev"), "barbg");
        SP::playOnce(bar, "ui_0302", "1_3", {bar.width() / 2, bar.height() / 2});
    });
}

void unionWelfare::claimReward()
{
    gNet.request(*this, Value::record({{"cmd", CLI_GONGHUI_MEIRI}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return sceneFun.toast("领取每日奖励失败!");
        ownMember().set("DKP", reply["DKP"]);
        // Marks today's reward as taken, so that showReward() disables the button during the
        // redraw below.
        ownMember().set("MeiRiDay", gTime.getDayNum());
        updateRecord();
        guildScene().updateMarks();
        NewGetPropsUI::open(rewardsOf(reply["propsId"]));
    });
}

everyDayReward::everyDayReward(Node* scene) : baseUI("ui_union/everyDayReward", scene)
{
    closedBy(*rootLayout(), {"mask"});
    Node& box = getChildByName("bg");
    listViewEx& list = binding<listViewEx>(child(box, "list"));
    // Binds the icons of the existing rows once. The callback below only refills them, so this has
    // to be done before refresh().
    for (Node* row : list.list().items())
        bindRewards(*row, true);
    list.setMask(&child(box, "up"), &child(box, "down"));
    list.setDataChangeCallback([](Node& row, int level) {
        child<Label>(row, "lv").setText(std::to_string(level));
        showRewards(row, cfg("gilde_lv", level)["daily_re"]);
    });
    // One entry for each guild level in the table; the number that the callback receives is used
    // directly as the level.
    list.setTotalNum(cfg("gilde_lv").size());
    list.refresh();
    showScaleEffect(&box);
}
