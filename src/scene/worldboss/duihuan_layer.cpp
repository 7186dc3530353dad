/*
 * Shows the materials a player has and needs, and trades them in through the server. The base
 * class sets up the boss figure and runs the exchange, while the two derived pages supply the
 * effect and the display of the reward. Row 1 of the boss's exchange table is the hero and rows 2
 * to 4 are the items. A request passes from the check of materials to the reply, then to the
 * effect and at last to the reward.
 */
#include "scene/worldboss/duihuan_layer.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "engine/label.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "scene/worldboss/scene.h"
#include "tools/commontools.h"
#include "tools/formulatools.h"

namespace {

constexpr int materials = 4;
// Indexed by the boss's number minus 1.
constexpr const char* greeting[] = {"szasdcf", "szjdj"};

Value actionsOf(int boss)
{
    return boss == 1 ? Value::list({"bszz", "hbtx", "szasdcf"}) : Value::list({"hjzn", "sgsw", "szjdj"});
}

void showMaterial(Node& place, const Value& row, int material)
{
    const Value id = row[format("ExchangeProp%d", material)], need = row[format("ExchangePropNum%d", material)];
    // Clears the old icon, because this runs again on each update.
    place.removeChildren();
    NeedIcon& icon = createWidget<NeedIcon>(place);
    icon.setIcon(id, getHavePropNum(id), need, need.number() >= 1000);
    icon.setShowPropInfoBox(true);
    icon.setSwallowEnabled(false);
}

bool hasMaterials(const Value& row)
{
    // A column without an item asks for nothing and is passed over. One material in short supply
    // is enough to refuse.
    for (int at = 1; at <= materials; ++at)
        if (const Value id = row[format("ExchangeProp%d", at)];
            id.id() != 0 && getHavePropNum(id) < row[format("ExchangePropNum%d", at)].number())
            return false;
    return true;
}

} // namespace

duihuan_layer::duihuan_layer(std::string_view layout, Node* scene, int boss) : baseUI(layout, scene), boss_(boss)
{
    const Node& place = getChildByName("boss_node");
    getChildByName<Sprite>("bg").setPicture(boss == 1 ? "images/ui/worldboss/land-1.png"
                                                      : "images/ui/worldboss/weekhot.png");
    figure_ = &addBossFigure(child(place, "figure"), boss);
    figure_->setScale(0.9);
    child<Widget>(place, "Panel_boss").onTap([this] { figure_->reactToTap(actionsOf(boss_), "daiji"); });
    // The order of -1 puts this effect behind the page that addPage puts into the same node.
    SP& air = child(place, "Node").add(SP::create(boss == 1 ? "ui_0493" : "ui_0494"), -1);
    air.setPosition(-230, 0);
    air.setAnimation(0, "1", true);
    closedBy(*rootLayout(), {"close_btn"});
}

Widget& duihuan_layer::addPage(std::string_view layout) const
{
    return child(getChildByName("boss_node"), "Node").add(widgetLayout(layout));
}
Value duihuan_layer::row(int number) const { return cfg(worldBossScene::rowOf(boss_)["ExchangeProp"].view(), number); }

void duihuan_layer::requestExchange(int number, std::function<double()> playEffect, std::function<void()> showReward)
{
    // Checked before the flag is set, so a lack of materials doesn't lock the box.
    if (!hasMaterials(row(number)))
        return sceneFun.toast("材料不足！");
    // Sets the flag and returns its old value in one step: the first tap gets false and goes on, a
    // second one gets true and stops.
    if (std::exchange(isExchanging_, true))
        return;
    const Value request = Value::record({{"cmd", CLI_WORLDBOSS_DUIHUAN}, {"id", boss_}, {"itemId", number}});
    if (boss_ == 1 && number == 1)
        request.set("boss", "wyw");
    gNet.request(*this, request, [this, playEffect, showReward](const Value& reply) {
        // The flag is cleared at once here, as no effect follows that would clear it.
        if (!isSuccess(reply)) {
            isExchanging_ = false;
            return sceneFun.toast("兑换失败，请再试一次");
        }
        // playEffect runs immediately, since its result is the delay. The delayed part may outlive
        // the box, so it holds a weak reference and touches the flag only if the box still exists.
        // For the same reason, showReward must not use the box.
        performWithDelayGlobal([self = Weak<duihuan_layer>(this), showReward] {
            if (self)
                self->isExchanging_ = false;
            showReward();
        }, playEffect());
    });
}

// --- exchange for the boss as a hero ---

duihuan_layer_first::duihuan_layer_first(Node* scene, int boss)
    : duihuan_layer("ui_worldboss/duihuan_Layer1", scene, boss),
      page_(addPage(boss == 1 ? "ui_worldboss/n_duihuan1_1" : "ui_worldboss/n_duihuan1_2"))
{
    getChildByName<Label>("tips_des").setText(worldBossScene::rowOf(boss)["BossName"].text() + "只可兑换一次，兑换完成后可兑换材料");
    // The greeting plays once, and the idle animation follows it in a loop.
    figure_->setAnimation(0, greeting[boss - 1]);
    figure_->addAnimation(0, "daiji", true);
    const Node& panel = child(page_, "duihuan_Panel");
    roleHeadIcon& head = createWidget<roleHeadIcon>(child(child(panel, "duihuan_bg"), "wupin_node"));
    head.setInfo(worldBossScene::heroId(boss));
    head.showRoleInfo();
    onTapWithZoom(child<Widget>(panel, "duihuan_btn"), [this, boss] {
        requestExchange(1, [this, boss] {
            updateUI();
            SP::playOnce(child(child(child(page_, "duihuan_Panel"), "duihuan_bg"), "Node_Effect"), "ui_0512",
                boss == 1 ? "2" : "1");
            return boss == 1 ? 1.5 : 1.0;
        }, [boss] { screens::show("tujianZhaohuanUI", Value::record({{"card", worldBossScene::heroId(boss)}})); });
    }, 1.03);
    keepUpToDate(*this, [this] { updateUI(); });
}

void duihuan_layer_first::updateUI()
{
    const Node& panel = child(page_, "duihuan_Panel");
    for (int at = 1; at <= materials; ++at)
        showMaterial(child(child(panel, "duihuan_bg"), format("cailiao_node%d", at)), row(1), at);
    // The button is disabled as soon as the player owns the hero, which keeps the exchange to a
    // single time.
    setButtonEnable(child<Widget>(panel, "duihuan_btn"),
        !sMercenaryData.getItemByMember("id", worldBossScene::heroId(boss_)).isRecord());
}

// --- exchange for items ---

duihuan_layer_second::duihuan_layer_second(Node* scene, int boss)
    : duihuan_layer("ui_worldboss/duihuan_Layer2", scene, boss)
{
    const Node& page = child(addPage(boss == 1 ? "ui_worldboss/n_duihuan2_1" : "ui_worldboss/n_duihuan2_2"),
        "duihuan_Panel");
    // Offer 1 is row 2 of the table, because row 1 is the hero.
    for (int at = 1; at <= offerCount; ++at) {
        Node& place = child(page, format("Node_%d", at));
        const Node& line = child(place.add(widgetLayout("ui_worldboss/item")), "Panel");
        materialNodes_[at - 1] = &child(line, "cailiao_node");
        Prop_icon_x& output = createWidget<Prop_icon_x>(child(line, "wupin_node"));
        output.setIcon(row(at + 1)["ExchangeOutput"], row(at + 1)["ExchangeOutputNum"]);
        output.setShowPropInfoBox(true);
        onTapWithZoom(child<Widget>(line, "duihuan_btn"), [this, at, &place] {
            // Copied into the function that shows the reward, so that it can work after the box
            // has gone.
            const Value offer = row(at + 1);
            requestExchange(at + 1, [this, &place] {
                constexpr double shineSeconds = 1.5;
                updateData();
                SP& shine = SP::loopInMiddle(place, "ui_0512", "3", 5);
                // The light is removed after the same 1.5 seconds that are returned as the delay,
                // so the reward opens as it ends.
                shine.after(shineSeconds, [&shine] { shine.remove(); });
                return shineSeconds;
            }, [offer] {
                NewGetPropsUI::open(Value::list({Value::record(
                    {{"id", offer["ExchangeOutput"]}, {"count", offer["ExchangeOutputNum"]}})}));
            });
        });
    }
    keepUpToDate(*this, [this] { updateData(); });
}

void duihuan_layer_second::updateData()
{
    // An offer has one place for a material, so only the first column is shown.
    for (int at = 1; at <= offerCount; ++at)
        showMaterial(*materialNodes_[at - 1], row(at + 1), 1);
}
