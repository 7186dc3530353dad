/*
 * Shows the enchanted gear of a role in its slots and sends the requests to equip, upgrade and
 * dismantle pieces. updateUI() compares the worn gear with shownGear_, the gear at the last
 * drawing, so that only slots with a new piece play the effect of a change. Locked slots are
 * covered by two doors, which open with an animation the first time the slot is available. Replies
 * arrive in receive(), which refreshes the growth screen and passes the result to an open popup.
 */
#include "scene/rolegrow/enchant.h"

#include "common/glocal.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/enchanting.h"
#include "scene/base/press.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/rolegrow/enchantdo.h"
#include "scene/rolegrow/enchantequip.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/rolegrow/enchantsuit.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"

using namespace enchanting;

namespace {

constexpr const char* names[] = {"项链", "戒指", "戒指", "主手武器", "副手武器", "饰品", "饰品", "披风"}; // names of the eight slots
constexpr double doorWidth = 96;

} // namespace

// --- a slot ---

void enchantItem::onAttach()
{
    // Clips the picture of two doors, which covers a locked slot, to the shape of the slot.
    Node& door = getChildByName("door");
    // The shape is scaled to the width of the doors; the test below avoids a division by zero if
    // the picture has no width.
    const Ref<Sprite> shape = make<Sprite>("images/ui/battle/marklayer.png");
    const Ref<ClipNode> clip = make<ClipNode>(shape, 0.04);
    clip->setPosition(door.width() / 2, door.height() / 2);
    if (shape->width() > 0)
        shape->setScale(door.width() / shape->width());
    for (const char* half : {"left", "right"})
        childNode(door, half).moveInto(*clip);
    // showMask() and open() find the halves under this name, so it must be set before showMask()
    // is called below.
    clip->setName("halves");
    door.add(clip);
    binding<Prop_icon_x>(getChildByName("icon")).setTouchEnabled(false);
    showMask(false);
}

void enchantItem::showMask(bool closed)
{
    closed_ = closed;
    Node& halves = childNode(getChildByName("door"), "halves");
    // Puts the halves back even when they are hidden, so that they start closed the next time.
    // Positions count from the middle of the doors: a width of 96 gives -24 and 24. Stopping the
    // actions also keeps an unfinished open() from hiding the doors later.
    for (const auto& [half, x] : {std::pair{"left", -doorWidth / 4}, {"right", doorWidth / 4}}) {
        childNode(halves, half).stopActions();
        childNode(halves, half).setPosition(x, 0);
    }
    getChildByName("door").setVisible(closed);
    for (const char* text : {"Text_name", "Text_level"})
        getChildByName(text).setVisible(closed);
}

void enchantItem::open()
{
    constexpr double waitSeconds = 1, openSeconds = 0.4, distance = 60;
    for (const char* text : {"Text_name", "Text_level"})
        getChildByName(text).setVisible(false);
    Node& halves = childNode(getChildByName("door"), "halves");
    childNode(halves, "right").run(sequence({delay(waitSeconds), moveBy(openSeconds, {distance, 0}).ease(sineIn)}));
    // Only the left half ends with the callback, since both halves move for the same time. The
    // doors are gone after 1 + 0.4 = 1.4 seconds.
    childNode(halves, "left")
        .run(sequence({delay(waitSeconds), moveBy(openSeconds, {-distance, 0}).ease(sineIn),
            [this] { showMask(false); }}));
}

void enchantItem::setName(std::string_view name) { getChildByName<Label>("Text_name").setText(name); }
void enchantItem::setLevelLimit(int level) { getChildByName<Label>("Text_level").setText(format("%d级开启", level)); }
void enchantItem::setPlace(int place)
{
    child<Sprite>(getChildByName("bg"), "shape").setPicture(format("growth/gear-%d.png", place));
}
void enchantItem::onTap(std::function<void()> tapped)
{
    onTapWithZoom(getChildByName<Widget>("bg"), std::move(tapped), 1.06);
}

void enchantItem::setInfo(const Value& item, bool changed, bool inSuit)
{
    constexpr double speed = 2;
    // An id of 0 stands for an empty slot and gives no row, so the icon and the level are hidden.
    const Value row = item.id() != 0 ? cfg("object", item) : Value();
    Node& icon = getChildByName("icon");
    icon.setVisible(row.isRecord());
    getChildByName("level").setVisible(row.isRecord());
    if (item.id() != item_.id() && glow_)
        glow_->remove();
    if (!row.isRecord()) {
        item_ = 0;
        return;
    }
    icon.findAttachment<Prop_icon_x>()->setIcon(item, 1);
    child<Label>(getChildByName("level"), "Text_lv").setText("lv." + row["Enchantlevel"].toText());
    const auto quality = row["quality"].integer();
    // The glow is created only when the piece changes, so a mere redraw does not restart it.
    // Pieces of quality 1 have none, and quality 3 plays "1_2".
    if (item.id() != item_.id() && quality > 1) {
        SP& glow = getChildByName("Node_suit").add(SP::create("ui_0192"));
        glow.setTimeScale(speed);
        glow.setAnimation(0, format("1_%d", quality - 1), true);
        glow_ = &glow;
    }
    item_ = item;
    // During the effect of a change the glow stays hidden; the callback below shows it when the
    // effect is over.
    if (glow_)
        glow_->setVisible(inSuit && !changed);
    if (!changed)
        return;
    SP& flash = SP::playOnce(getChildByName("Node_change"), "ui_0391", "1");
    flash.setTimeScale(speed);
    // Captures the glow of this piece instead of reading the member later, when the slot may
    // already have another piece.
    flash.onComplete([glow = glow_, inSuit] {
        if (glow)
            glow->setVisible(inSuit);
    });
    constexpr double full = 0.96;
    icon.stopActions();
    icon.setScale(0.001);
    icon.run(sequence({delay(0.3), scaleTo(0.2, full).ease(backOut)}));
}

// --- the page ---

enchant::enchant(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_enchant", screen)
{
    for (int slot = 1; slot <= slotCount; ++slot) {
        enchantItem& item = binding<enchantItem>(part(std::to_string(slot)));
        item.setPlace(ENCHANT_POS_TYPE[slot - 1]);
        item.setName(names[slot - 1]);
        item.setLevelLimit(slotLevel(slot));
        item.onTap([this, slot] { handleTap(slot); });
    }
    part<Widget>("suit").onTap([this] {
        BUTTON_SOUND();
        sceneFun.getCurScene()->add(make<enchantSuit>(sceneFun.getCurScene(), role()), LOCAL_ZORDER_SCENE_UI_TOP);
    });
    part<Widget>("auto").onTap([this] {
        BUTTON_SOUND();
        equipBest();
    });
    part<Widget>("info").onTap([] {
        sceneFun.getCurScene()->add(make<enchantRule>(sceneFun.getCurScene()), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

void enchant::updateUI()
{
    const Value worn = wornGear(role());
    // For another role the gear is taken over as already shown. Otherwise each slot that differs
    // from the previous role's would play the effect of a change.
    if (std::exchange(shownRole_, role().uid() + role().roleId().toText()) != role().uid() + role().roleId().toText()) {
        shownGear_ = worn.clone();
        for (int slot = 1; slot <= slotCount; ++slot)
            // Stops the animation of the doors, which may still run for the previous role.
            slotItem(slot).showMask(false);
    }
    const std::set<std::int64_t> kinds = suitKinds(role());
    for (int slot = 1; slot <= slotCount; ++slot)
        drawSlot(slot, kinds.contains(cfg("object", cell(worn, slot))["equip_type"].id()));
    // Must follow the drawing, which needs the old state for its comparison. The clone keeps this
    // state even if the role's record is changed in place.
    shownGear_ = worn.clone();
}

void enchant::drawSlot(int slot, bool inSuit)
{
    enchantItem& item = slotItem(slot);
    const Value worn = cell(wornGear(role()), slot);
    const bool filled = cfg("object", worn).isRecord(), hasBetter = hasBetterPiece(role(), slot);
    // If the slot showed piece 0 and now has 305, the ids differ and the effect is played.
    item.setInfo(filled ? worn : Value(0), worn.id() != cell(shownGear_, slot).id(), inSuit);
    part<Sprite>(format("beam_%d", slot)).setPicture(filled ? "growth/beam-on.png" : "growth/beam.png");
    // A filled slot gets the red mark if a better piece exists. An empty one gets the add mark
    // instead, but only if it is open.
    item.showRed(filled && hasBetter);
    item.showAdd(!filled && hasBetter && isSlotOpen(slot));
    // A filled slot is shown without doors, whatever the role's level.
    if (filled)
        return item.showMask(false);
    if (isSlotOpen(slot) && wasOpenedBefore(slot))
        return; // the two doors in front of the slot are open, or their animation is still running
    item.showMask(true);
    if (!isSlotOpen(slot))
        return;
    // The whole record is written back, so the entries of other slots and roles are copied first.
    // The key is the role's uid followed by the slot: uid "77" and slot 3 give "773". With this
    // entry the doors open only once.
    Value doors = gLocal.getRoleParam({"fumoDoor"});
    doors = doors.isRecord() ? doors.clone() : Value::record();
    doors.set(role().uid() + std::to_string(slot), 1);
    gLocal.setRoleParam(doors, {"fumoDoor"});
    item.open();
}

bool enchant::wasOpenedBefore(int slot)
{
    return gLocal.getRoleParam({"fumoDoor"})[role().uid() + std::to_string(slot)].integer() == 1;
}

void enchant::handleTap(int slot)
{
    // Tested before the lock, so that a worn piece can be reached in any case.
    if (cfg("object", cell(wornGear(role()), slot)).isRecord()) {
        const auto popup = make<enchantDo>(sceneFun.getCurScene(), *this, slot);
        popup_ = popup.get();
        sceneFun.getCurScene()->add(popup, LOCAL_ZORDER_SCENE_UI_TOP);
    } else if (!isSlotOpen(slot))
        sceneFun.toast(format("%d级开启", slotLevel(slot)));
    else
        choosePiece(slot);
}

void enchant::choosePiece(int slot)
{
    const auto picker = make<enchantEquip>(sceneFun.getCurScene(), *this, slot);
    picker_ = picker.get();
    sceneFun.getCurScene()->add(picker, LOCAL_ZORDER_SCENE_UI_TOP);
}

void enchant::equipBest()
{
    const Value pieces = bestPieces(role(), isSlotOpen);
    // Sends nothing if the best pieces are already worn.
    if (pieces == wornGear(role()))
        return sceneFun.toast("当前无可装备的首饰、武器");
    install(pieces);
}

void enchant::install(const Value& pieces) const
{
    sendRequest(CLI_FUMO_INSTALL, "uid", {{"pos", pieces}, {"tempData", role().data}});
}
void enchant::upgrade(int slot) const
{
    sendRequest(CLI_FUMO_FUNCITON, "uid", {{"pos", slot}, {"tempData", role().data}});
}
void enchant::dismantle(const Value& item) const
{
    sendRequest(CLI_FUMO_CHONGSHENG, "uid", {{"itemid", item}, {"tempData", role().data}});
}

void enchant::receive(const Value& reply)
{
    switch (reply["cmd"].integer()) {
    case CLI_FUMO_INSTALL:
        if (!isSuccess(reply))
            return sceneFun.toast("装配装备失败!");
        // The screen is updated before the picker and the popup are told, so they find the new
        // state. After a refusal the picker stays open for another choice.
        screen().showChangesLater(screen().updateAfterGrowthQuietly());
        if (picker_)
            picker_->close();
        if (popup_)
            popup_->handleGearChange();
        return;
    case CLI_FUMO_FUNCITON:
        if (!isSuccess(reply))
            sceneFun.toast("附魔失败");
        else
            screen().showChangesLater(screen().updateAfterGrowthQuietly());
        // The popup is told about a failure too, as it is after dismantling.
        if (popup_)
            popup_->fumoBack(isSuccess(reply));
        return;
    case CLI_FUMO_CHONGSHENG:
        if (!isSuccess(reply))
            sceneFun.toast(format("重生失败. result =%s", reply["result"].toText()));
        if (popup_)
            popup_->handleDismantled(isSuccess(reply));
        return;
    case CLI_CHANGE_ITEMS:
    case CLI_CHANGE_GOLD:
    case CLI_CHANGE_SUIPIAN:
        // Belongings have changed, so the marks for better pieces are worked out again.
        updateUI();
        if (popup_)
            popup_->updateInfo();
    }
}

enchantRule::enchantRule(Node* scene) : baseUI("ui_rolegrow/l_enchant_rule", scene)
{
    Widget& box = getChildByName<Widget>("PanelBase");
    closedBy(box, {"PanelMask", "Button_close"});
    showScaleEffect(&box);
}
