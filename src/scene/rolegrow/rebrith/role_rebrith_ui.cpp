/*
 * Lets the player pick an improved hero, previews what its rebirth returns, and carries the
 * rebirth out. The uids are collected when the tab is built, and a successful rebirth erases its
 * hero from them; selected_ is an index into this list or empty. select() leads to refresh(),
 * which shows the card and requests the preview that showProps() stores in props_. After a
 * rebirth, the events of an animation update the page step by step, and the stored preview becomes
 * the content of the box with returned items.
 */
#include "scene/rolegrow/rebrith/role_rebrith_ui.h"

#include "common/copyfields.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/base/press.h"
#include "scene/base/promptbox.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/tujianrole.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/listviewex.h"
#include "scene/rolegrow/rebrith/get_hugely_props_box.h"
#include "scene/rolegrow/rebrith/rebirth_data_process.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/commontools.h"
#include "tools/records.h"

role_rebrith_ui::role_rebrith_ui()
    : RebirthTab("ui_rolegrow/ui_rebrith/n_role_rebrith"), uids_(rebirth::getAllCanRebirthData())
{
    Node &role = part("Panel_role"), &heroes = part("Panel_role_list"), &refund = part("Panel_props_list");
    // The card is attached once here, and showCard() relies on finding it.
    binding<tuJianRole>(childNode(role, "role_card")).item().setTouchable(false);
    child<Widget>(role, "rebirth").onTap([this] {
        BUTTON_SOUND();
        requestRebirth();
    });
    child<Widget>(role, "Button_rule").onTap([] {
        const auto rules = make<baseUI>("ui_rolegrow/ui_rebrith/l_rebirth_rule", sceneFun.getCurScene());
        Widget& box = rules->getChildByName<Widget>("bg");
        rules->closedBy(box, {"mask", "close"});
        sceneFun.getCurScene()->add(rules, LOCAL_ZORDER_SCENE_UI_TOP);
        rules->showScaleEffect(&box);
    });
    heroList_ = &binding<listViewEx>(childNode(heroes, "listview"));
    heroList_->setMask(&childNode(heroes, "up"), &childNode(heroes, "down"));
    heroList_->setDataChangeCallback([this](Node& row, int number) { fillHero(row, number); });
    refundList_ = &binding<listViewEx>(childNode(refund, "listview"));
    refundList_->setMask(&childNode(refund, "up"), &childNode(refund, "down"));
    refundList_->setDataChangeCallback([this](Node& row, int number) { fillProps(row, number); });
    showHeroes();
    showProps(Value::list());
    showCard({});
}

// Looks the record up by uid on each call, so callers get the current data. The place must be
// below the size of uids_, because it is not checked here.
Value role_rebrith_ui::hero(std::size_t place) const { return sMercenaryData.getItemByKey(uids_[place]); }

void role_rebrith_ui::showHeroes()
{
    for (const char* name : {"Panel_role", "Panel_role_list", "Panel_props_list"})
        part(name).setVisible(!uids_.empty());
    part("Image_no").setVisible(uids_.empty());
    heroList_->setTotalNum(uids_.size());
    heroList_->refresh();
}

void role_rebrith_ui::fillHero(Node& row, int number)
{
    const auto place = static_cast<std::size_t>(number) - 1;
    const Value record = hero(place);
    Node& item = childNode(row, "item");
    // The head icon is attached only on the first fill of a row. The tap handler below is set on
    // each fill, because it captures the place that the row shows now.
    if (!childNode(item, "head").findAttachment<roleHeadIcon>()) {
        binding<roleHeadIcon>(childNode(item, "head")).clickEnable(false);
        dynamic_cast<Widget&>(row).setSwallows(false);
    }
    onTapWithZoom(dynamic_cast<Widget&>(row), [this, place] { select(place); }, 0.9);
    roleHeadIcon& head = *childNode(item, "head").findAttachment<roleHeadIcon>();
    head.showHero(record);
    head.setLevel({});
    child<Label>(item, "Text_level").setText("Lv." + record["Lev"].toText());
    child<Label>(item, "Text_name").setText(cfg("rolelist", record["id"])["name"].toText());
    child<Label>(item, "Text_star").setText(Value(record["Star"].integer()).toText());
    child<Label>(item, "Text_small_star").setText(Value(record["StarStage"].integer()).toText());
    childNode(item, "Image_ispve").setVisible(isCurrPveEmbattle(record["uid"]));
    // While no hero is selected, selected_ is empty and equals no place, so no row is marked.
    childNode(item, "Image_select").setVisible(selected_ == place);
}

// Selects a hero and requests the items that a rebirth would return. The list is cleared at once, because it still has
// the previous hero's items.
void role_rebrith_ui::select(std::size_t place)
{
    // A tap on the hero that is already selected sends no new request and leaves the shown items
    // alone.
    if (selected_ == place || place >= uids_.size())
        return;
    selected_ = place;
    // The empty text keeps the message that nothing is returned off the screen until the server
    // has answered.
    showProps(Value::list(), "");
    refresh();
}

void role_rebrith_ui::refresh()
{
    heroList_->refresh();
    // Without a selection only the rows are redrawn, and no preview is requested.
    if (!selected_)
        return;
    showCard(hero(*selected_));
    gNet.request(*this, Value::record({{"cmd", CLI_MERCENARY_CHONGSHENG_COMPUTER}, {"uid", uids_[*selected_]}}),
        [this, uid = uids_[*selected_]](const Value& reply) {
            // The selection may have changed since the request. If the player taps hero A and then
            // hero B, the reply for A finds the uid of B here and is dropped.
            if (isSuccess(reply) && selected_ && uids_[*selected_] == uid)
                showProps(reply["Props"], "花的材料太少，\n重生后什么也不返还");
        });
}

void role_rebrith_ui::showCard(const Value& hero)
{
    Node& role = part("Panel_role");
    // An empty value stands for no hero: the hints replace the card, and the rebirth button is
    // disabled.
    const bool chosen = hero.isRecord();
    childNode(role, "Text_ask").setVisible(!chosen);
    childNode(role, "Text_hint").setVisible(!chosen);
    childNode(role, "role_card").setVisible(chosen);
    baseUI::setButtonEnable(child<Widget>(role, "rebirth"), chosen);
    if (!chosen)
        return;
    tuJianRole& card = *childNode(role, "role_card").findAttachment<tuJianRole>();
    card.showBaseData(Value::record({{"jsonData", cfg("rolelist", hero["id"])}, {"data", hero}}));
    card.setNewFlag(false);
}

// --- returned items ---

void role_rebrith_ui::showProps(const Value& props, std::string_view textIfEmpty)
{
    constexpr std::size_t perRow = 2;
    // Must be set before the list is refreshed, because fillProps() reads the items from here.
    // With 5 items the list gets (5 + 1) / 2 = 3 rows.
    props_ = props;
    refundList_->reset();
    refundList_->setTotalNum((props.size() + perRow - 1) / perRow);
    refundList_->refresh();
    Label& none = child<Label>(part("Panel_props_list"), "Text_none");
    none.setVisible(props.empty());
    none.setText(textIfEmpty);
}

void role_rebrith_ui::fillProps(Node& row, int number)
{
    // Row numbers start at 1, so row 3 begins with index 4. The 2 must match perRow in
    // showProps().
    fillRefund(row, props_, static_cast<std::size_t>(number - 1) * 2, 2);
}

// --- rebirth ---

void role_rebrith_ui::requestRebirth()
{
    if (!selected_)
        return;
    // The uid is copied now, so that the request names this hero even if the selection changes
    // while the question is open.
    const Value uid = uids_[*selected_];
    const auto request = [this, uid] {
        gNet.request(*this, Value::record({{"cmd", CLI_MERCENARY_CHONGSHENG_ENTER}, {"uid", uid}}),
            [this](const Value& reply) {
                isSuccess(reply) ? onReceiveChongSheng(reply) : sceneFun.toast("重生失败，请再试一次");
            });
    };
    // Only a hero in the current lineup needs the question, because the rebirth takes it out of
    // there.
    if (!isCurrPveEmbattle(uid))
        return request();
    const auto box = promptBoxS1("该英雄正处在你的阵容中，重生后该英雄会从你的阵容中下阵。是否确定？");
    // The callback holds a plain pointer, because a Ref stored in the box's own callback would
    // keep the box alive through itself.
    box->setSureCallback([box = box.get(), request] {
        // Removing the box could otherwise destroy it, and this callback with it, while the
        // callback is still running.
        const Ref<Node> keepAlive(box);
        request();
        box->remove();
    });
    // An empty callback, because only a box with a callback closes after a touch outside.
    box->setBlankPressCallback([] {});
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_SCENE_UI_TOP).setVisible(true);
}

void role_rebrith_ui::onReceiveChongSheng(const Value& reply)
{
    const Value uid = reply["uid"];
    if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord())
        updateInPlace(hero, reply["Data"]);
    // A hero outside the lineup gives a negative index, and then the lineup is neither changed nor
    // announced as changed.
    if (const int place = sPVEEmbattle.indexOf(uid); place >= 0) {
        sPVEEmbattle.removeAt(static_cast<std::size_t>(place));
        gTime.registerEvent("updatePveEmbattle", "mainScene");
        gPLAYER.setPVEEmbattle(sPVEEmbattle.clone());
    }
    std::erase(uids_, uid);
    // The index would now name another hero: when B is erased from A, B, C, index 1 is C.
    selected_.reset();
    heroList_->setTotalNum(uids_.size());
    heroList_->refresh();

    // If the player selects another hero during the effect, the page is not changed, because it already shows that
    // hero.
    SP& light = childNode(part("Panel_role"), "Node_effect").add(SP::create("ui_0520"), 10);
    // The box with the returned items opens when this node is removed, also if the player closes the page before.
    const Weak<Node> returning(&light.add(make<Node>()));
    // The items are copied here, because props_ is replaced when another hero is selected or the
    // effect reaches its last event.
    afterRemoval(*returning, [refund = props_] { get_hugely_prop_box::open(refund); });
    // The first event hides the card, the second shows the shortened hero list and an empty card,
    // and the third opens the box and clears the preview. The page changes need an empty
    // selection, but the box opens in either case.
    light.registerSpineEventHandler(
        [this, returning](const Skeleton::EventInfo& event) {
            if (event.name == "xiaoshi" && !selected_)
                childNode(part("Panel_role"), "role_card").setVisible(false);
            if (event.name == "chuxian1" && !selected_) {
                showHeroes();
                showCard({});
            }
            if (event.name != "chuxian2")
                return;
            // The weak pointer is tested, because the node may already be gone.
            if (returning)
                returning->remove();
            if (!selected_)
                showProps(Value::list());
        },
        SP::Event::Custom);
    // Removing the effect also takes its child node away, so the box opens now at the latest, even
    // if the third event did not come.
    light.onComplete([&light] { light.remove(); });
    light.setAnimation(0, "1");
}
