/*
 * Handles the actions of the trials page: starting a fight, buying stamina, and taking a harvest
 * from its start to its rewards. The state of a harvest lives in trialRecord(), and showHarvest()
 * derives from it which buttons are visible, so the handlers refresh the page instead of switching
 * buttons themselves. A harvest goes from ShouGe() through the box shougeUI to a request, can be
 * shortened by JiaSu(), and is claimed by Lingqu(), whose reply OnShiLianEnd() turns into the
 * settlement box. ShowRoleCallback() then brings the page back.
 */
#include "scene/shilian/shilianmainui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "core/corebasescene.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "progress/harvest.h"
#include "progress/vip.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/timeutil.h"
#include "scene/base/basescene.h"
#include "scene/base/messageboxes.h"
#include "scene/base/press.h"
#include "scene/battle/sdtbattle/settlementvictory.h"
#include "scene/common/countdown.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/buytimes.h"
#include "scene/scenefun.h"
#include "scene/shilian/shilianlingqu.h"
#include "timeupdate/timeupdate.h"
#include "tools/anitools.h"
#include "tools/soundtools.h"

namespace {

// showStamina() reads the same column for its bar, so a change of this limit has to be made in
// both places.
double maxStamina() { return cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number(); }

} // namespace

void shiLianMainUI::bindActions()
{
    // No sound is played here, nor for JiaSu below, because both methods can turn the tap down and
    // play the sound themselves after their checks.
    getChildByName<Widget>("Start").onTap([this] { Start(); });
    child<Widget>(child(getChildByName("top_button"), "show"), "Panel_power").onTap([this] {
        BUTTON_SOUND();
        GouMai();
    });
    onTapWithZoom(getChildByName<Widget>("ShouGe"), [this] { ShouGe(); }, 0.9);
    child<Widget>(getChildByName("LingQu"), "Button").onTap([this] {
        BUTTON_SOUND();
        Lingqu();
    });
    child<Widget>(getChildByName("JiaSu"), "JiaSu").onTap([this] { JiaSu(); });
    // The glow is a child of the claim button's node, so it appears and disappears together with
    // it in showHarvest().
    SP& glow = getChildByName("LingQu").add(SP::create("ui_0200"));
    glow.setPosition(getChildByName("LingQu").width() / 2, getChildByName("LingQu").height() / 2);
    glow.setAnimation(0, "1_12", true);
}

// --- fights and stamina ---

void shiLianMainUI::Start()
{
    const trials::Trial current = trial();
    const int difficulty = chosenDifficulty();
    if (!current.isPlayable(difficulty)) // moves the list of conditions briefly, to show what the player is missing
        return getChildByName("bottom").run(sequence({pressScaleTo(0.08, 1, 1.06), pressScaleTo(0.12, 1.06, 1)}));
    BUTTON_SOUND();
    // Checked before anything about the fight is recorded, so a detour to the purchase leaves
    // lastFight_ and shilian_win as they were.
    if (gPLAYER.getPowerPoint() < trials::fightStamina)
        return GouMai();
    // Forgets an earlier win, which could otherwise make JieSuo() play the unlock animation after
    // a fight that was lost.
    shilian_win = false;
    // Remembers the stars from before the fight. UpdateListView() compares them with the stars
    // afterwards to find out whether this fight has completed the difficulty.
    lastFight_ = {difficulty, stars()};
    screens::push("embattle",
        Value::record({{"missionId", current.row[format("mission%d", difficulty)]}, {"shiLianId", current.row["ID"]}}));
}

// Also called by Start() and ShouGe() when stamina is short. The checks go from the most to the
// least specific answer: stamina is full, a purchase is possible, a higher VIP level would allow
// more purchases, or the player has to wait until tomorrow.
void shiLianMainUI::GouMai()
{
    if (gPLAYER.getPowerPoint() >= maxStamina())
        return sceneFun.toast("体力已达上限，无法继续购买");
    // The count holds the purchases already made, so the comparison is strict: with 3 allowed, the
    // box opens after 2 purchases but not after 3.
    if (gVip.getBuyPowerTimes() > trialRecord()["BuyTiaoZhanCount"].number())
        return buy_power_box();
    if (gVip.isHaveNextVipLevel())
        keZhuanNotEnough::open("体力购买次数已达上限，提升VIP等级可增加购买次数，快去提升吧！");
    else
        sceneFun.toast("体力购买次数已达上限,请明日再来挑战！");
}

void shiLianMainUI::OnShiLianBuy()
{
    showStamina();
    sceneFun.toast("成功购买体力");
    Node& bar = child(child(getChildByName("top_button"), "show"), "Panel_power");
    SP::playOnce(bar, "ui_0129", "1_2", child(bar, "Node_spine_pos").position());
}

// --- harvests ---

void shiLianMainUI::showHarvest()
{
    // Three cases follow from these two values: no harvest (Start, and ShouGe if the difficulty
    // has a star), a running harvest (JiaSu and the remaining time), and a finished one that waits
    // to be claimed (LingQu).
    const bool harvesting = isHarvesting(), harvestReady = shiLianModule::checkShouGeTime();
    Node& left = getChildByName("ShengYu");
    getChildByName("Start").setVisible(!harvesting);
    getChildByName("ShouGe").setVisible(!harvesting && stars() > 0);
    getChildByName("LingQu").setVisible(harvestReady);
    getChildByName("JiaSu").setVisible(harvesting && !harvestReady);
    left.setVisible(harvesting);
    child(left, "shengli").setVisible(harvestReady);
    for (const char* name : {"Text_4", "Time"})
        child(left, name).setVisible(!harvestReady);
    // Marks the difficulty stored with the harvest. showDifficulties() hides this mark on every
    // panel, so it has to run before this method, as it does in UpdateListView().
    if (harvesting)
        child(difficultyPanel(static_cast<int>(trialRecord()["NanDu"].integer(1))), "shougezhong").setVisible(true);
    Label& time = child<Label>(left, "Time");
    // This method runs many times while the page is open. A countdown from an earlier call has to
    // end even if no new one starts, for example after the harvest was skipped.
    stopCountdown(time);
    if (harvesting && !harvestReady)
        countDown(time, trialRecord()["Time"].number(), [this] {
            showMonsters(); // shows the monsters as defeated
            showHarvest();
        });
}

// Opens the box in which the player chooses the number of runs. The check below guarantees that
// stamina pays for at least one run, which shougeUI relies on for its initial count.
void shiLianMainUI::ShouGe()
{
    const double stamina = gPLAYER.getPowerPoint();
    if (stamina < rule("expedition_cost"))
        return GouMai();
    // The trial and the difficulty are copied now, so the request concerns what was selected when
    // the box was opened.
    const Value id = trial().row["ID"];
    const int difficulty = chosenDifficulty();
    const auto harvest = [this, id, difficulty](int runs) {
        gNet.request(*this,
            Value::record({{"cmd", CLI_SHILIAN_START}, {"id", id}, {"type", runs}, {"nandu", difficulty}}),
            [this](const Value& reply) {
                if (!isSuccess(reply))
                    return;
                SICKLE_SOUND();
                UpdateListView();
            });
    };
    owner()->add(make<shougeUI>(owner(), trial().row, stamina, harvest), 1).setVisible(true);
}

void shiLianMainUI::Lingqu()
{
    gNet.request(*this, Value::record({{"cmd", CLI_SHILIAN_END}, {"win", 1}}), [this](const Value& reply) {
        if (isSuccess(reply))
            OnShiLianEnd(reply);
    });
}

// The price follows from the seconds that are left. It is zero or less once the time is up, and
// then there is nothing to skip.
void shiLianMainUI::JiaSu()
{
    constexpr int forever = -1;
    const double price = prices::skipPrice(trialRecord()["Time"].number() - gTime.getServerTime(), rule("Timekezuan"));
    if (!isHarvesting() || price <= 0)
        return;
    BUTTON_SOUND();
    // Players whose card has the value -1 skip without paying, so they see neither the price check
    // nor the confirmation.
    if (gROLEDATA["DataBuff"]["ZhongShenCard"].integer() == forever)
        return skipHarvest();
    if (afford(OBJID::KEJIN, price))
        owner()->add(make<xiaohaoUI>(owner(), price, [this] { skipHarvest(); }), LOCAL_ZORDER_BASE_UI + 1).setVisible(true);
}

// Shows the harvest as finished first, and claims it automatically two seconds later, so that the
// player can see the defeated monsters.
void shiLianMainUI::skipHarvest()
{
    constexpr double viewSeconds = 2;
    gNet.request(*this, Value::record({{"cmd", CLI_SHILIAN_JIASU}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return;
        UpdateListView();
        after(viewSeconds, [this] {
            if (isHarvesting()) // the player may have claimed the rewards in the meantime
                Lingqu();
        });
    });
}

// Fades the monsters out, then opens the settlement box with the rewards from the reply. What
// happens after that box depends on the number of items and is decided in its callback.
void shiLianMainUI::OnShiLianEnd(const Value& reply)
{
    constexpr double fadeSeconds = 0.2;
    for (int monster = 1; monster <= 3; ++monster)
        monsterNode(monster).run(fadeOut(fadeSeconds));
    showHarvest();
    // The cast to a reference throws if the page's owner is not a baseScene. Each lock() here is
    // paired with the unlock() in the delayed function.
    auto& scene = dynamic_cast<baseScene&>(*owner());
    scene.lock(); // until the result is shown, so that the player does not leave before
    after(fadeSeconds, [this, reply, &scene] {
        scene.unlock();
        const Value props = Value::list();
        // The settlement box gets the amount as "num", while the server's reply calls it "count".
        for (const Value& item : reply["props"].items())
            props.push(Value::record({{"id", item["id"]}, {"num", item["count"]}}));
        const Value victory = Value::record({{"mercenaryAddExp", Value::list()}, {"awardProps", props},
            {"missionId", reply["missionId"]}, {"StarNum", reply["star"]}, {"mainRoleAddExp", reply["exp"]},
            {"taskId", 0}, {"taskType", 0}, {"shiLianId", 1}, {"nanDu", reply["nandu"]}, {"shouGe", 1}});
        settlementVictoryUI& result
            = owner()->add(make<settlementVictoryUI>(owner(), victory), LOCAL_ZORDER_SCENE_UI_TOP);
        // The reply's own list is kept for this callback, because missionMapRewardUI reads "count"
        // and not "num". Up to five entries go straight back to the page; from six on, the list
        // box comes in between.
        result.setCallbackShiLian([this, received = reply["props"]] {
            constexpr std::size_t maxShown = 5;
            if (received.size() <= maxShown)
                return ShowRoleCallback();
            shilian::missionMapRewardUI& all = owner()->add(make<shilian::missionMapRewardUI>(owner(), received),
                LOCAL_ZORDER_SCENE_UI_TOP);
            all.setVisible(true);
            all.onClosed([this] { ShowRoleCallback(); });
        });
        result.setVisible(true);
        result.showScaleEffect(&result.getChildByName("Panel_Settlement"));
    });
}

// The level check comes first, because refreshing this page would be pointless if it is about to
// be closed.
void shiLianMainUI::ShowRoleCallback()
{
    if (sceneFun.isShilianUpLevel)
        return sceneFun.popToSceneStackLevel(1); // returns to the city, which celebrates the new level
    UpdateListView();
    for (int monster = 1; monster <= 3; ++monster) {
        // UpdateListView() replaces the figures inside the monster nodes, but the nodes themselves
        // are still transparent from the fade in OnShiLianEnd().
        monsterNode(monster).setOpacity(0);
        monsterNode(monster).run(fadeIn(0.5));
    }
}

// --- boxes of this page ---

shougeUI::shougeUI(Node* scene, const Value& trial, double stamina, std::function<void(int runs)> start)
    : baseUI("ui_shilian/l_shilianshougedlg", scene), trial_(trial), stamina_(stamina),
      harvestCount_(static_cast<int>(stamina / rule("expedition_cost")))
{
    // The box opens with the largest number of runs that the stamina pays for, rounded down: 25
    // stamina at a cost of 10 gives 2. This number stays the upper limit, even if stamina
    // regenerates while the box is open.
    const int maxHarvests = harvestCount_;
    const auto press = [this](std::string_view name, std::function<void()> action) {
        onTapWithSound(child<Widget>(dialog(), name), std::move(action));
    };
    press("jia", [this, maxHarvests] {
        if (harvestCount_ == maxHarvests)
            return sceneFun.toast("体力不足，无法增加收割次数");
        ++harvestCount_;
        updateTexts();
    });
    press("jian", [this] {
        // One run is the minimum, so a request for zero runs cannot be made.
        harvestCount_ = std::max(1, harvestCount_ - 1);
        updateTexts();
    });
    press("shouge", [this, start = std::move(start)] {
        start(harvestCount_);
        close();
    });
    closedBy(*rootLayout(), {"mask"});
    updateTexts();
    showScaleEffect(&dialog());
}

void shougeUI::updateTexts()
{
    child<Label>(child(dialog(), "tili"), "num").setText(Value(harvestCount_ * rule("expedition_cost")).toText());
    child<Label>(child(dialog(), "tili"), "max").setText(Value(stamina_).toText());
    child<Label>(child(dialog(), "shuzi"), "num").setText(std::to_string(harvestCount_));
    // The duration grows in proportion to the runs: a saodangCD of 30 and 2 runs give 30 * 60 * 2
    // = 3600 seconds.
    child<Label>(child(dialog(), "shijian"), "time")
        .setText(TimeUtil::durationText(trial_["saodangCD"].number() * 60 * harvestCount_));
}

// Only asks for confirmation. Whether the player can afford the price has been checked by JiaSu()
// before.
xiaohaoUI::xiaohaoUI(Node* scene, double price, std::function<void()> onConfirm)
    : baseUI("ui_shilian/l_shiliangoumaidlg", scene)
{
    // The layout also contains the parts "goumai" and "tiaozhan", which have to be hidden so that
    // just "jiasu" with the price remains.
    Node& dialog = getChildByName("dlg");
    for (const char* other : {"goumai", "tiaozhan"})
        child(dialog, other).setVisible(false);
    child<Label>(child(dialog, "jiasu"), "num").setText(Value(price).toText());
    child<Widget>(dialog, "queding").onTap([this, onConfirm = std::move(onConfirm)] {
        BUTTON_SOUND();
        onConfirm();
        close();
    });
    closedBy(*rootLayout(), {"mask"});
    showScaleEffect(&dialog);
}
