/*
 * Draws an item, outfit, achievement or buff as an icon and turns touches on it into taps,
 * tooltips and hero screens. The set functions store the id and the row, which the touch handling
 * reads later to decide what to open. NeedIcon wraps such an icon and writes the owned and needed
 * amounts of a material below it. Both classes look up their nodes in onAttach(), so that must
 * come before any other call.
 */
#include "scene/common/items/prop_icon_x.h"

#include "common/gfun.h"
#include "common/gotosw.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/items/itemlook.h"
#include "scene/common/items/prop_tips_ui.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

namespace {

// The picture shrinks to this scale while a finger is on it.
constexpr double pressedScale = 0.9;
// A touch is a drag and not a tap if the finger has moved more than `maxTapMove` points, or if the list that contains
// the icon has moved more than `maxListMove` points.
constexpr double maxTapMove = 20, maxListMove = 50;
constexpr std::int64_t heroCard = 16; // the type of items that recruit a hero
constexpr Colour darkColour{100, 100, 100}, enough{143, 195, 33}, tooFew{254, 90, 89};

} // namespace

void Prop_icon_x::onAttach()
{
    panel_ = &getChildByName<Widget>("Panel_main");
    picture_ = &child<Sprite>(*panel_, "Image_icon");
    part("Text_count").setZ(2);
    setGouIsVisible(false);
    panel_->onTouch([this](Widget&, TouchPhase phase) { touched(phase); });
}

void Prop_icon_x::setIcon(const Value& id, const Value& count, Kind kind)
{
    // An earlier call may have hidden the count, and showCount() never shows it again by itself.
    setCountIsVisible(true);
    if (kind == Item)
        return showItem(id, count);
    id_ = id;
    const bool outfit = kind == Outfit;
    // Every kind that is neither Item nor Outfit is looked up in `achievement`.
    row_ = cfg(outfit ? "huanhua" : "achievement", id);
    const std::string icon = row_[outfit ? "icon" : "icon_name"].text();
    showPicture((outfit ? "images/clothes/" : "images/") + icon, outfit ? 100 : itemlook::iconSize(icon));
    setQuality(static_cast<int>(row_[outfit ? "raritylv" : "icon_rarity"].integer(1)));
    showCount(count);
}

void Prop_icon_x::setIconAsync(const Value& id, const Value& count, Kind kind)
{
    if (kind != Buff)
        return showItem(id, count);
    // A buff gets just a picture, the rim of quality 1 and a count, without the background or glow
    // of an item.
    picture_->setPicture("images/skill/" + cfg("buff", id)["icon"].text());
    setQuality(1);
    showCount(count);
}

void Prop_icon_x::showItem(const Value& id, const Value& count)
{
    id_ = id;
    count_ = count;
    // The row must be set first, because the calls below read it. isHero() also needs it at the
    // next tap.
    row_ = itemlook::rowOf(id);
    const std::string icon = row_["icon"].text();
    part("Image_mask").setVisible(itemlook::isShard(row_));
    showPicture("images/" + icon, itemlook::iconSize(icon));
    setQuality(itemlook::quality(row_));
    itemlook::showBackground(child<Sprite>(*panel_, "Image_bg"), itemlook::quality(row_));
    itemlook::showGlow(*panel_, glow_, itemlook::quality(row_));
    showCount(count);
}

void Prop_icon_x::showPicture(const std::string& file, double size)
{
    // The size is set at once, because it doesn't depend on the picture, which may arrive later.
    picture_->setSize(size, size);
    picture_->setPictureAsync(file);
}

void Prop_icon_x::showCount(const Value& count)
{
    itemlook::showCount(child<Label>(*panel_, "Text_count"), count);
    // A single item needs no number. A count of 0 stays visible.
    if (count.number() == 1)
        setCountIsVisible(false);
}

void Prop_icon_x::setQuality(int quality)
{
    child<Sprite>(*panel_, "Image_rim").setPicture(format("ui/common/frame_prop_%d.png", quality));
}

// --- touches ---

void Prop_icon_x::touched(TouchPhase phase)
{
    if (phase == TouchPhase::Began) {
        picture_->setPressScale(pressedScale);
        // wasDragged() compares this with the position at the end, to notice that a list has
        // scrolled under the finger.
        positionAtTouch_ = panel_->toScreen({});
    } else if (phase != TouchPhase::Moved) {
        // The end of a touch and a cancelled touch both restore the size.
        picture_->setPressScale(1);
    }
    if (phase == TouchPhase::Ended) {
        BUTTON_SOUND();
        // The callback isn't told about the end of a drag. onTap() relies on this, because it
        // takes each Ended as a tap.
        if (wasDragged())
            return;
        if (opensTips_)
            isHero() ? onClickProp() : showPropInfoUI(id_);
    }
    // The copy keeps the function alive if it sets another callback while it runs.
    if (const Touched touched = touched_)
        touched(*this, phase);
}

void Prop_icon_x::onTap(std::function<void(const Value& id)> tapped)
{
    setCallBackFun([tapped = std::move(tapped)](Prop_icon_x& icon, TouchPhase phase) {
        // Passes a copy of the id, so the handler can give the icon another item and still use the
        // old id.
        if (phase == TouchPhase::Ended)
            tapped(Value(icon.id()));
    });
}

bool Prop_icon_x::wasDragged() const
{
    // The finger's path is measured in a straight line, but the list's along each axis. A finger
    // that moves by (15, 15) has gone about 21 points, which is a drag, while a list that moves by
    // (40, 40) still allows a tap.
    const Vec2 finger = panel_->lastTouch().position - panel_->lastTouch().start;
    const Vec2 list = panel_->toScreen({}) - positionAtTouch_;
    return std::hypot(finger.x, finger.y) > maxTapMove || std::abs(list.x) > maxListMove
        || std::abs(list.y) > maxListMove;
}

void Prop_icon_x::showPropInfoUI(const Value& id) { tips_ = &Prop_tips_UI::open(id); }

void Prop_icon_x::HidePropInfoUI()
{
    // The tooltip may have been closed already, and lock() then returns null.
    if (const Ref<Prop_tips_UI> tips = tips_.lock())
        tips->close();
    tips_ = nullptr;
}

bool Prop_icon_x::isHero() const { return row_["type"].integer() == heroCard && row_["call_type"].integer() == 1; }

void Prop_icon_x::onClickProp()
{
    if (row_["type"].integer() != heroCard)
        return showPropInfoUI(id_);
    if (!isHero())
        return; // for a creature, the screen that contains the icon shows the details
    // If the player's data has a hero with this id, the tap opens that hero's own screen.
    // Otherwise, it shows the card of the role.
    const Value hero = sMercenaryData.getItemByMember("id", row_["role_id"]);
    if (hero.isRecord())
        gotoRoleGrowByUidAndType(hero["uid"]);
    else
        showRoleCard(row_["role_id"], panel_);
}

// --- looks ---

void Prop_icon_x::setGouIsVisible(bool ticked) { part("Image_gou").setVisible(ticked); }
void Prop_icon_x::showSelectFrame(bool selected) { part("select").setVisible(selected); }
void Prop_icon_x::setCountIsVisible(bool visible) { part("Text_count").setVisible(visible); }
void Prop_icon_x::setTouchEnabled(bool enabled) { panel_->setTouchable(enabled); }
void Prop_icon_x::setSwallowEnabled(bool swallows) { panel_->setSwallows(swallows); }
void Prop_icon_x::setlayoutOpacity(double opacity) { panel_->setOpacity(opacity); }
void Prop_icon_x::FadeIn(double seconds) { panel_->run(fadeIn(seconds)); }

void Prop_icon_x::setGray(bool grey)
{
    for (const char* name : {"Image_bg", "Image_icon", "Image_rim", "Image_mask"})
        part(name).setGrey(grey);
    // The glow isn't among the grey parts, so it is hidden instead. Below quality 5 there is none.
    if (glow_)
        glow_->setVisible(!grey);
}

void Prop_icon_x::setDark(bool dark)
{
    for (const char* name : {"Image_bg", "Image_icon", "Image_rim", "Image_mask"})
        part(name).setTint(dark ? darkColour : Colour{});
}

// --- materials ---

Prop_icon_x& showItemInCell(Node& cell, const Value& id, const Value& count)
{
    // A cell that is filled again keeps its icon, and just the contents change.
    Prop_icon_x* icon = cell.findAttachment<Prop_icon_x>();
    if (!icon) {
        icon = &binding<Prop_icon_x>(cell);
        icon->setShowPropInfoBox(true);
        icon->setSwallowEnabled(false);
    }
    icon->setIcon(id, count);
    return *icon;
}

void NeedIcon::onAttach()
{
    const Node& panel = getChildByName("Panel_main");
    prop_ = &binding<Prop_icon_x>(child(panel, "icon"));
    prop_->setSwallowEnabled(false);
    // The mark stays hidden until refreshCanCom() is called.
    child(panel, "Image_can_com").setVisible(false);
}

void NeedIcon::setIcon(const Value& id, const Value& have, const Value& need, bool small)
{
    id_ = id;
    // A count of 1 hides the icon's own number, because the amounts stand in the panel.
    prop_->setIcon(id, 1);
    const Node& panel = child(getChildByName("Panel_main"), "Panel_text");
    Label &owned = child<Label>(panel, "Text_have"), &needed = child<Label>(panel, "Text_need");
    owned.setText(have.toText());
    needed.setText("/" + need.toText());
    // Having exactly the needed amount is enough.
    owned.setColour(need.number() <= have.number() ? enough : tooFew);
    for (Label* label : {&owned, &needed})
        label->setFontSize(small ? 16 : 18);
    constexpr std::size_t maxDigits = 7; // how many digits the two numbers can have together in one line
    // The slash isn't counted. 12345 of 300 has 8 digits and takes two lines, while 1234 of 300
    // has 7 and fits in one. Small icons always use one line.
    const bool twoLines = !small && have.toText().size() + need.toText().size() > maxDigits;
    child(panel, "Image_bg").setSize(84, twoLines ? 40 : 25);
    owned.setAnchor(0, 0.5);
    // In two lines, the needed amount ends at the right edge. The anchor is set in both cases,
    // because an earlier call may have chosen the other one.
    needed.setAnchor(twoLines ? 1 : 0, 0.5);
    if (twoLines) {
        owned.setPosition(0, 30);
        needed.setPosition(100, 13);
    } else {
        // Centres both labels as one text, so their texts and font size must be set before the
        // widths are read. With a panel of 100 and labels of 30 and 40, 30 points are free, and
        // the labels start at 15 and 45.
        const double free = panel.width() - owned.width() - needed.width();
        owned.setPosition(free / 2, 13);
        needed.setPosition(free / 2 + owned.width(), 13);
    }
}

void NeedIcon::setPanelTextPos(double y)
{
    Node& panel = child(getChildByName("Panel_main"), "Panel_text");
    panel.setY(y);
    // setIcon() changes the size of this background but doesn't show it again.
    child(panel, "Image_bg").setVisible(false);
}

// Uses the id from the last setIcon(), which doesn't update the mark itself. Call this after it,
// and again when the player's items change.
void NeedIcon::refreshCanCom()
{
    const auto state = GetPropState(id_).state;
    child(getChildByName("Panel_main"), "Image_can_com")
        .setVisible(state == PropState::Craftable || state == PropState::HeldAndCraftable);
}
