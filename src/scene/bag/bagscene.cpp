/*
 * Shows the bag as tabs with rows of icons and, beside them, a panel for the selected item and the
 * action that it allows. refreshList() reloads data_, showPropByType() derives the number of rows
 * from it, and the list then has fillRow() fill its rows. selectedItem_ links both halves:
 * showInfoFunc() and hideInfo() change it, while fillRow() and the actions read it. Answers to
 * crafting, using and sharing reach the callback given to gNet.request(); sales, red packets and
 * other item changes arrive as packets that update() passes to receive(). The handlers settle the
 * selection before they reload the list.
 */
#include "scene/bag/bagscene.h"

#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "rules/systems.h"
#include "scene/base/press.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/items/propgetway.h"
#include "scene/common/items/propicon.h"
#include "scene/common/items/sale_prop.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/listviewex.h"
#include "scene/common/shops/afford.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "timeupdate/message_timer_module.h"
#include "tools/formulatools.h"
#include "tools/scenetools.h"

#include "engine/tapguard.h"

namespace {

// A row of the layout has the nodes prop1 to prop5, so perRow must match it. The channel numbers
// are sent to the server as the `type` of a chat request.
constexpr int perRow = 5, worldChannel = 1, guildChannel = 2;
// How far each part of the screen lies from its usual place when it is out of view. The
// constructor and close() share these values, so that a part leaves the way it came.
constexpr double listDistance = 771, infoDistance = 452, barDistance = 150;
constexpr Colour enough{255, 246, 222}, tooFew{254, 90, 89};

// Slides a panel to its usual place. It starts at the distance `offset` from that place, after `delaySeconds`.
void slideFrom(Node& panel, Vec2 offset, double seconds, double delaySeconds = 0)
{
    // A slide that is still running would add its movement to the new one, and the panel would
    // miss its place.
    panel.stopActions();
    // Puts the panel at its base position plus `offset`, wherever it is now. The movement by the
    // negative offset then ends exactly at the base position.
    panel.addOffset(panel.basePosition() - panel.position() + offset);
    panel.run(sequence({delay(delaySeconds), moveBy(seconds, offset * -1).ease(sineOut)}));
}

} // namespace

const screens::Registered<bagScene> registered("bagScene");

bagScene::bagScene() : baseScene("ui_bag/S_BagScene")
{
    // Replaces the name that the base constructor has set. baseScene looks up the screen's music
    // by this name in the table `bgmusic`.
    setName("bagScene");
    Node& top = getChildByName("money_node");
    money_ = &binding<goldAndToken>(childNode(top, "money"));
    child<Widget>(top, "close_btn").onTap([this] {
        BUTTON_SOUND();
        close();
    });

    for (int tab = 1; tab <= BagData::tabs; ++tab)
        child<Widget>(bg(), format("typeBtn_%d", tab)).onTap([this, tab] {
            BUTTON_SOUND();
            showPropByType(tab);
        });
    list_ = &binding<listViewEx>(childNode(bg(), "listView"));
    sliderBar& bar = binding<sliderBar>(childNode(bg(), "SliderBar"));
    bar.keepVisible();
    list_->setMask(&childNode(bg(), "mask_up"), &childNode(bg(), "mask_down"), &bar);
    // The list reports row numbers that start at 1; fillRow() relies on this.
    list_->setDataChangeCallback([this](Node& row, int number) { fillRow(row, number); });
    // The marks depend on more than the bag's contents, for example on the player's level, so they
    // are also checked regularly and not just after a reply.
    every(0.5, [this] { markTabs(); });

    icon_ = &binding<propIcon>(info("prop_icon"));
    getChildByName("propInfo_ui").setVisible(false);
    info<Widget>("get_btn").onTap([this] {
        BUTTON_SOUND();
        showGetPath(true);
    });
    info<Widget>("more_fun_btn").onTap([this] {
        BUTTON_SOUND();
        runItemAction();
    });
    info<Widget>("share_btn").onTap([this] {
        BUTTON_SOUND();
        if (!isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::MESSAGE))
            return sceneFun.toast(getClickTextByType(OPEN_SYSTEM_LEVEL_TYPE::MESSAGE));
        showPrompt(true);
    });

    Node &path = getChildByName("getpath_ui"), &prompt = childNode(getChildByName("prompt_ui"), "prompt_img");
    binding<propGetWay>(childNode(childNode(path, "Panel_main"), "node_get_way"))
        .addBackCallBack([this] { showGetPath(false); });
    child<Widget>(path, "Panel_mask").onTap([this] { showGetPath(false); });
    child<Widget>(prompt, "close_btn").onTap([this] {
        BUTTON_SOUND();
        showPrompt(false);
    });
    // The panel numbers and the channel numbers run in opposite order: Panel_1 is for the guild
    // (channel 2), Panel_2 for the world (channel 1).
    onTapWithZoom(child<Widget>(prompt, "Panel_1"), [this] { share(guildChannel); }, 0.8);
    onTapWithZoom(child<Widget>(prompt, "Panel_2"), [this] { share(worldChannel); }, 0.8);
    child<Label>(childNode(prompt, "Panel_2"), "Text").setText(format("分享到世界 (%s金币)", Value(worldMessagePrice)));

    // The time follows from the list's distance, so the bag moves at UI_MOVE_SPEED on average. The
    // money bar waits for the same time and comes in once the bag has arrived.
    constexpr double slideTime = listDistance / UI_MOVE_SPEED;
    slideFrom(getChildByName("bag_ui"), {listDistance, 0}, slideTime);
    slideFrom(top, {0, barDistance}, slideTime, slideTime);
    // If the selected item has been used up, the panel is hidden first, because handleItemChange()
    // redraws the panel just for an item that is still owned.
    keepUpToDate(*this, [this] {
        if (!selectedItem_.isNull() && getHavePropNum(selectedItem_) <= 0)
            hideInfo(false);
        handleItemChange();
    });
}

void bagScene::close()
{
    constexpr double leaveSeconds = 0.2;
    lock(); // no more taps, so that the screen closes only once
    getChildByName("money_node").run(moveBy(leaveSeconds, {0, barDistance}));
    getChildByName("propInfo_ui").run(moveBy(leaveSeconds, {-504, 0}));
    // All three parts move for the same time, so the money bar and the item panel have also left
    // when the last step removes the screen.
    getChildByName("bag_ui").run(sequence({moveBy(leaveSeconds, {listDistance, 0}), [] { sceneFun.popScene(); }}));
}

void bagScene::update(double dt)
{
    baseScene::update(dt);
    // pdata is a record only in an update in which a packet has arrived.
    if (!gNet.pdata.isRecord())
        return;
    // The money is redrawn for each packet, whatever its command, and not just for those that
    // receive() handles.
    money_->updateInfo();
    receive(gNet.pdata);
}

// --- the list ---

void bagScene::showPropByType(int tab, bool afterReply)
{
    for (int other = 1; other <= BagData::tabs; ++other) {
        Widget& button = child<Widget>(bg(), format("typeBtn_%d", other));
        // The button of the open tab is disabled, so a second tap on it can't reset the list.
        button.setEnabled(other != tab);
        button.setBright(other != tab);
    }
    tab_ = tab;
    child<Sprite>(bg(), "type_img").setPicture(format("images/ui/bag/icon_type_%d.png", tab));
    childNode(bg(), "Text_none").setVisible(data_.tab(tab).empty());
    // Rounds up to whole rows: 11 items give (11 + 4) / 5 = 3 rows, 10 items give 2, and an empty
    // tab gives 0.
    list_->setTotalNum((data_.tab(tab).size() + perRow - 1) / perRow);
    // After a reply the reset is left out, so that the list doesn't lose its place while the
    // player sells or uses items one after the other.
    if (!afterReply)
        list_->reset();
    refreshRedPoint(MOD_BAG);
    markTabs();
    list_->refresh();
}

void bagScene::markTabs()
{
    childNode(childNode(bg(), "typeBtn_2"), "Image_red").setVisible(BagData::hasOpenableGift());
    childNode(childNode(bg(), "typeBtn_3"), "Image_red").setVisible(RefreshNodeTab(MOD_BAG_EQUIP).result());
}

void bagScene::fillRow(Node& row, int number)
{
    const auto& entries = data_.tab(tab_);
    for (int at = 0; at < perRow; ++at) {
        Node& place = childNode(row, format("prop%d", at + 1));
        // Rows count from 1, places within a row from 0. Place 2 of row 3 shows entry (3 - 1) * 5
        // + 2 = 12. In the last row the index can pass the end; such places are hidden.
        const std::size_t index = static_cast<std::size_t>((number - 1) * perRow + at);
        place.setVisible(index < entries.size());
        if (index >= entries.size())
            continue;
        const BagData::Entry& entry = entries[index];
        // A row node is filled again and again with different items. The icon, the red dot and the
        // frame are made together on the first filling, so the lookups of "red" and "chosen" below
        // find them whenever the icon exists. The tap handler receives the id from the icon and
        // therefore stays right after the place gets another item.
        propIcon* icon = place.findAttachment<propIcon>();
        if (!icon) {
            icon = &binding<propIcon>(place);
            icon->clickScaleEnable(true, false);
            icon->setMoveClickEnable(false);
            icon->onTap([this](const Value& id) { showInfoFunc(id); });
            Sprite& dot = place.create<Sprite>("images/ui/common/icon_hongseitishidian.png");
            dot.setName("red");
            dot.setPosition(place.width() - 8, place.height() - 8);
            dot.setZ(10);
            Sprite& frame = place.create<Sprite>("theme/chosen.png");
            frame.setName("chosen");
            frame.setSize(122, 122);
            frame.setPosition(place.width() / 2, place.height() / 2);
        }
        // A single item is shown without a number.
        icon->setPropInfo(entry.id, entry.count > 1 ? Value(entry.count) : Value());
        // An openable gift has the dot on every tab, but an item that can be crafted into
        // something has it on the equipment tab only.
        childNode(place, "red")
            .setVisible((tab_ == BagData::equipment && entry.canCompose) || BagData::isOpenableGift(entry.id));
        // hideInfo() clears the selection at once, so the frame doesn't wait for the panel to
        // finish sliding out.
        childNode(place, "chosen")
            .setVisible(selectedItem_.id() == entry.id && getChildByName("propInfo_ui").visible());
    }
}

void bagScene::refreshList()
{
    // The entries must be loaded first, because showPropByType() counts them and fillRow() reads
    // them.
    data_.load();
    showPropByType(tab_, true);
}

void bagScene::handleItemChange()
{
    if (getHavePropNum(selectedItem_) > 0)
        showInfoFunc(selectedItem_);
    refreshList();
}

// --- the selected item ---

void bagScene::showInfoFunc(const Value& itemId)
{
    // Numbers of the action button's pictures, in the order of BagAction. 0: the button is hidden.
    constexpr int pictures[] = {0, 7, 2, 3, 3};
    Node& panel = getChildByName("propInfo_ui");
    const bool isHidden = !panel.visible() || selectedItem_.isNull(); // hidden, or just sliding out
    selectedItem_ = itemId;
    // If the panel is already in place, a tap on another item just changes its contents, without a
    // new slide.
    if (isHidden) {
        childNode(getChildByName("waiting"), "hint").setVisible(false); // the hint would show through the panel
        panel.setVisible(true);
        slideFrom(panel, {-infoDistance, 0}, 0.3);
    }
    const Value row = itemlook::rowOf(itemId);
    // The enum value is the index, so a new BagAction needs an entry at the same position in
    // `pictures`. Compose has the value 2 and gets picture 2; Sell has the value 1 and gets
    // picture 7.
    const int picture = pictures[static_cast<int>(bagAction(row))];
    Button& action = info<Button>("more_fun_btn");
    action.setVisible(picture != 0);
    if (picture)
        action.setPictures(format("images/ui/bag/button_type_%d_n.png", picture),
            format("images/ui/bag/button_type_%d_s.png", picture));
    // Only crafting has a price. For the other actions the cost stays 0, which hides the price.
    const double cost = bagAction(row) == BagAction::Compose ? recipeFrom(itemId)["cost"].number() : 0;
    info("price").setVisible(cost > 0);
    child<Label>(info("price"), "Text").setText(Value(cost).toText());
    // Gold that exactly equals the cost is enough, as in compose(), which refuses only when there
    // is less.
    child<Label>(info("price"), "Text").setColour(cost <= gPLAYER.getGold() ? enough : tooFew);
    icon_->setPropInfo(itemId);
    info<Sprite>("stand").setPicture(format("bag/stand-%d.png", itemlook::quality(row)));
    itemlook::showName(info<Label>("name_txt"), row);
    Node& have = info("txt_node");
    Label& count = child<Label>(have, "have_txt");
    count.setText(Value(getHavePropNum(itemId)).toText());
    Node& unit = childNode(have, "txt_2");
    unit.setX(count.x() + count.width() + 3);
    // The number of owned items ends at this x position. The margin to its right is then as wide as the margin to the
    // left of the item's name.
    constexpr double textRight = 416;
    // If the number ends so that the unit starts at 83 and the unit is 40 wide, the node is placed
    // at 416 - 83 - 40 = 293, and the text ends at 293 + 123 = 416.
    have.setX(textRight - unit.x() - unit.width());

    constexpr Size line{350, 32};
    constexpr double textMargin = 40;
    Node& param = info("param");
    Label& first = child<Label>(param, "add_desc");
    // The top edge is read before the box gets its new size. It stays fixed while the box grows or
    // shrinks downwards. A text height of 96 gives a box of 96 + 40 = 136, with the first line at
    // 136 - 20 = 116.
    const double height = itemlook::writeAttributes(first, row, line), top = param.y() + param.height();
    param.setVisible(height > 0);
    param.setSize(param.width(), height + textMargin);
    param.setY(top - param.height());
    first.setY(param.height() - textMargin / 2);
    itemlook::writeAttributes(first, row, line); // places all lines again, because the first line has moved
    Label& descriptionLabel = info<Label>("desc");
    std::string description = row["desc"].toText();
    constexpr int gear = 14, use = OPEN_SYSTEM_LEVEL_TYPE::ROEL_EVOLVE;
    // The extra line states the condition for using the system and disappears from the text once
    // the system is open.
    if (row["type"].integer() == gear && !isCanClickSystemByType(use))
        description += "\n进化时用，" + getClickTextByType(use);
    descriptionLabel.setText(description);
    // Without attributes the box is hidden, and the description moves up to the box's top edge so
    // that no gap remains.
    descriptionLabel.setY((height > 0 ? param.y() : top) - 14);
    // Redraws the rows, so that the frame moves from the previously selected item to this one.
    list_->refresh();
}

void bagScene::hideInfo(bool slides)
{
    Node& panel = getChildByName("propInfo_ui");
    childNode(getChildByName("waiting"), "hint").setVisible(true);
    // Cleared before the slide begins. showInfoFunc() recognises a panel that is still sliding out
    // by the missing selection and brings it in again from the side.
    selectedItem_ = {};
    if (!slides)
        return panel.setVisible(false);
    panel.stopActions();
    panel.run(sequence({moveBy(0.3, {-infoDistance, 0}).ease(sineIn), [&panel] {
                            // The panel is hidden before it is moved back by the distance of the
                            // slide; in the other order it could be seen at its old place again.
                            panel.setVisible(false);
                            panel.addOffset({infoDistance, 0});
                        }}));
}

void bagScene::runItemAction()
{
    // The action is determined again at the tap, since the materials or the gold may have changed
    // since the button was drawn.
    switch (bagAction(cfg("object", selectedItem_))) {
    case BagAction::Sell: return sell();
    case BagAction::Compose: return compose();
    case BagAction::Use: return use();
    case BagAction::RedPacket: screens::show("hongbaoInfo", selectedItem_); return;
    case BagAction::None: return;
    }
}

void bagScene::sell()
{
    // The box belongs to the screen, and sale_ is only a weak reference to it. The result of a
    // sale arrives later in handleSale(), which must check whether the box still exists.
    sale_ = &add(make<Sale_prop>(this), LOCAL_ZORDER_SCENE_UI_TOP);
    sale_->setUIInfo(selectedItem_);
    sale_->showScaleEffect(&sale_->Panel_main());
}

void bagScene::compose()
{
    const Value recipe = recipeFrom(selectedItem_);
    if (!recipe.isRecord())
        return sceneFun.toast("已经是最高级了");
    // The amount and the gold are checked before anything is sent, and the first condition that
    // fails decides the message.
    if (getHavePropNum(selectedItem_) < recipe["material_num1"].number())
        return sceneFun.toast("合成所需数量不足!");
    if (gPLAYER.getGold() < recipe["cost"].number())
        return SHOW_GOLDEN_NOT_ENOUGH();
    // The callback keeps its own copy of the material's id, because the player may select another
    // item before the reply arrives.
    gNet.request(*this, Value::record({{"cmd", CLI_COMPOSITION_ITEM}, {"id", recipe["propid"]}}),
        [this, material = selectedItem_](const Value& reply) {
            if (!isSuccess(reply))
                return sceneFun.toast("合成失败，请再试一次");
            NewGetPropsUI::open(Value::list({Value::record({{"id", reply["id"]}, {"count", 1}})}));
            // Selects the material again and shows the new amount. If nothing is left, the panel
            // then slides out.
            showInfoFunc(material);
            if (getHavePropNum(material) <= 0)
                hideInfo(true);
            refreshList();
        });
}

void bagScene::use()
{
    // For a gift, `quantity` is the key of its row in `libao`, whose `level` is the lowest level
    // that may open it. handleUse() shows the same field as a number of points if the reply
    // contains no list of items.
    if (cfg("libao", cfg("object", selectedItem_)["quantity"])["level"].integer() > gPLAYER.getRoleLevel())
        return sceneFun.toast("使用等级不足！");
    // The server expects the uid of the owned item, while the selection holds the id from the
    // table `object`.
    const Value uid = sProps.getItemByMember("id", selectedItem_)["uid"];
    gNet.request(*this, Value::record({{"cmd", CLI_USE_ITEM}, {"uid", uid}}), [this](const Value& reply) {
        isSuccess(reply) ? handleUse(reply) : sceneFun.toast("没能打开，请再试一次");
    });
}

void bagScene::showGetPath(bool shown)
{
    constexpr double growSeconds = 0.25;
    Node &layer = getChildByName("getpath_ui"), &panel = childNode(layer, "Panel_main");
    // Also drops a closing animation that is still running; its last step would hide the layer
    // that has just been opened again.
    panel.stopActions();
    if (shown) {
        layer.setVisible(true);
        childNode(panel, "node_get_way").findAttachment<propGetWay>()->showEffect(selectedItem_);
        panel.setScale(0);
        panel.run(scaleTo(growSeconds, 1).ease(backOut));
    } else
        panel.run(sequence({scaleTo(growSeconds, 0).ease(sineIn), [&layer] { layer.setVisible(false); }}));
}

// Works like showGetPath(): the layer appears at once, but is hidden only after the picture has
// shrunk to nothing.
void bagScene::showPrompt(bool shown)
{
    Node &layer = getChildByName("prompt_ui"), &panel = childNode(layer, "prompt_img");
    panel.stopActions();
    if (shown) {
        layer.setVisible(true);
        panel.setScale(0);
        panel.run(scaleTo(0.3, 1).ease(backOut));
    } else
        panel.run(sequence({scaleTo(0.15, 0), [&layer] { layer.setVisible(false); }}));
}

void bagScene::share(int channel)
{
    if (channel == guildChannel && gROLEDATA["DataBuff"]["GongHui"]["id"].id() == 0)
        return sceneFun.toast("您还未加入公会哦！");
    // Only the world channel costs gold. The price is the one written on its button.
    if (channel == worldChannel && !afford(OBJID::GOLD, worldMessagePrice))
        return;
    const std::string message = chatText(ChatPartKind::Item, selectedItem_.toText());
    const Value request = Value::record({{"cmd", CLI_CHAT_PUBLIC}, {"type", channel}, {"mess", message}});
    gNet.request(*this, request, [channel](const Value& reply) {
        tapGuard().ignoreQuickTaps(); // a double tap must not share the item twice
        if (channel == worldChannel)
            gMessageTimer.handleReply(reply);
        const auto rest = static_cast<int>(reply["rest"].integer());
        if (isSuccess(reply))
            sceneFun.toast("分享成功");
        else
            sceneFun.toast(rest > 0 ? format("世界频道还要歇%d秒。", rest) : "分享失败，请再试一次");
    });
}

// --- replies ---

void bagScene::receive(const Value& reply)
{
    // Just the packets that concern the bag are handled here; the replies to the requests sent in
    // this file go to their own callbacks.
    switch (reply["cmd"].integer()) {
    case CLI_CHANGE_ITEMS: return handleItemChange();
    case CLI_SALE_PROPS: return handleSale(reply);
    case CLI_HONG_BAO_CREATE: return handleRedPacket(reply);
    default: return;
    }
}

void bagScene::handleSale(const Value& reply)
{
    // A reply without a number in `Gold` leaves the player's gold unchanged.
    if (reply["Gold"].isNumber())
        gPLAYER.setGold(reply["Gold"]);
    money_->updateInfo();
    // Looks for what remains after the sale, so sProps must already be up to date. After selling 3
    // of 10, the record is still found, and the box and the panel show the rest. After selling
    // all, it is missing and both close. A failed sale keeps the selected item.
    const Value left = isSuccess(reply) ? sProps.getItemByKey(reply["uid"])
                                        : sProps.getItemByMember("id", selectedItem_);
    if (left.isRecord()) {
        if (sale_)
            sale_->updataUI(left["id"]);
        showInfoFunc(left["id"]);
    } else {
        hideInfo(false);
        if (sale_)
            sale_->remove();
    }
    refreshList();
}

void bagScene::handleUse(const Value& reply)
{
    if (reply["props"].isList()) {
        const Value items = Value::list();
        // Entries that aren't records are left out of the reward box.
        for (const Value& item : reply["props"].items())
            if (item.isRecord())
                items.push(item);
        NewGetPropsUI::open(items);
    } else
        sceneFun.toast(format("成功增加%d考古点", cfg("object", selectedItem_)["quantity"].integer()));
    // This must follow the message above, which reads selectedItem_; hideInfo() clears it.
    if (const Value left = sProps.getItemByKey(reply["uid"]); left.isRecord())
        showInfoFunc(left["id"]);
    else
        hideInfo(false);
    refreshList();
}

void bagScene::handleRedPacket(const Value& reply)
{
    // The panel is brought up to date even if the red packet could not be sent.
    if (getHavePropNum(reply["id"]) > 0)
        showInfoFunc(reply["id"]);
    else
        hideInfo(false);
    if (!isSuccess(reply))
        return sceneFun.toast("红包发放失败");
    refreshList();
    const Value kind = cfg("red", reply["id"]);
    // The id of the item is also its key in the table `red`, which names the sender's reward. The
    // message of success waits until the reward box is closed.
    NewGetPropsUI::open(Value::list({Value::record({{"id", kind["RedType"]}, {"count", kind["RedExtrasend"]}})}))
        .setCloseCallBack([](bool) { sceneFun.toast("红包发放成功"); });
}
