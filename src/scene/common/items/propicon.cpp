/*
 * Draws item icons in several variants and turns raw touches into taps and long touches. In
 * propIcon, the setters look up the item's row and then set frame, background, picture, glow and
 * count, where later calls override what earlier ones have reset. Touches enter through touched(),
 * while myUpdate() measures how long the finger has been down; both share touchSeconds_ and
 * isLongTouch_, which endLongTouch() clears. propIconName wraps a propIcon and adds the name, and
 * propClone is a separate icon with its own touch handling.
 */
#include "scene/common/items/propicon.h"

#include "rules/gameconfigdata.h"
#include "scene/common/items/itemlook.h"
#include "tools/soundtools.h"

namespace {

constexpr double longTouchSeconds = 0.5, pressedScale = 0.9, pressTime = 0.1;

// Shows the one frame that matches and hides the others. A quality outside 1 to
// objectQuality_NUMBER hides them all.
void showFrameOf(const Node& base, int quality)
{
    for (int frame = 1; frame <= gCon.objectQuality_NUMBER; ++frame)
        child(base, format("Frame_%d", frame)).setVisible(frame == quality);
}

void greyFrames(const Node& base, bool grey)
{
    for (int frame = 1; frame <= gCon.objectQuality_NUMBER; ++frame)
        child(base, format("Frame_%d", frame)).setGrey(grey);
}

} // namespace

void propIcon::onAttach()
{
    base_ = &getChildByName<Widget>("Base");
    background_ = &child<Sprite>(*base_, "SpriteBg");
    picture_ = &child<Sprite>(*base_, "Sprite_Icon");
    count_ = &child<Label>(*base_, "Text_Count");
    base_->onTouch([this](Widget&, TouchPhase phase) { touched(phase); });
}

void propIcon::setPropInfo(const Value& id, const Value& count)
{
    // This call must come first, because it removes the glow and hides the count. It also loads
    // row_, from which the quality is read.
    setPropInfoTTF(id);
    itemlook::showGlow(*base_, glow_, itemlook::quality(row_));
    setCount(count);
}

void propIcon::setPropInfoTTF(const Value& id, const Value& text)
{
    id_ = id;
    row_ = itemlook::rowOf(id);
    showFrame(itemlook::quality(row_));
    itemlook::showGlow(*base_, glow_, 0);
    child(*base_, "Sprite_mask").setVisible(itemlook::isShard(row_));
    showPicture(row_["icon"].view());
    setCount({});
    Label& free = child<Label>(*base_, "text");
    free.setText(text.toText());
    free.setVisible(!text.isNull());
}

void propIcon::showFrame(int quality)
{
    showFrameOf(*base_, quality);
    itemlook::showBackground(*background_, quality);
    background_->setGrey(false);
}

void propIcon::showPicture(std::string_view icon)
{
    picture_->setPicture(icon.empty() ? "" : "images/" + std::string(icon));
    picture_->setGrey(false);
    // The scale is reset before a size is set, so that a scale left from an earlier picture does
    // not remain. "prop" is tested before "head", so a path with both words gets 100 x 100. Other
    // pictures get no size here.
    picture_->setScale(1);
    if (icon.find("prop") != icon.npos)
        picture_->setSize(100, 100);
    else if (icon.find("head") != icon.npos)
        picture_->setSize(86, 86);
}

void propIcon::setPropGray(const Value& id)
{
    row_ = itemlook::rowOf(id);
    itemlook::showGlow(*base_, glow_, 0);
    // Uses the lowest frame whatever the item's quality is. The grey must be set after
    // showPicture(), which turns it off for the picture.
    showFrameOf(*base_, 1);
    showPicture(row_["icon"].view());
    background_->setGrey(true);
    picture_->setGrey(true);
    setCountVisible(false);
}

void propIcon::setGrayEnable(bool grey)
{
    greyFrames(*base_, grey);
    background_->setGrey(grey);
    picture_->setGrey(grey);
    // The glow is held weakly and may not exist, for example after setPropInfoTTF().
    if (glow_)
        glow_->setVisible(!grey);
    setCountVisible(!grey);
}

// Takes the path as it is, without adding "images/", and gives the icon the picture's own size.
// The item's id and row stay as they were.
void propIcon::reSetPropIcon(std::string_view picture, int quality)
{
    showFrameOf(*base_, quality);
    picture_->setPicture(picture);
    picture_->setScale(1);
    picture_->setSize(picture_->picture()->size);
}

void propIcon::setCount(const Value& count)
{
    itemlook::showCount(*count_, count);
    setCountVisible(!count.isNull());
}

void propIcon::setCountVisible(bool visible) { count_->setVisible(visible); }
void propIcon::setItemCanEnable(bool enabled) { base_->setTouchable(enabled); }

void propIcon::clickScaleEnable(bool enabled, std::optional<bool> swallows)
{
    base_->setTouchable(enabled);
    // Without a second argument, an enabled icon lets touches through and a disabled one swallows
    // them.
    base_->setSwallows(swallows.value_or(!enabled));
}

void propIcon::onTap(std::function<void(const Value& id)> tapped)
{
    // Shares its slot with addClickCallFun(), so the later of the two calls wins. The id is copied
    // so that the function may give the icon another item while it runs.
    addClickCallFun([tapped = std::move(tapped)](propIcon& icon, TouchPhase phase) {
        if (phase == TouchPhase::Ended)
            tapped(Value(icon.PropId()));
    });
}

void propIcon::touched(TouchPhase phase)
{
    if (phase == TouchPhase::Moved)
        return;
    if (phase == TouchPhase::Began) {
        // The position on the screen is kept because a dragged list moves the icon with it, which
        // reveals the drag at the end.
        positionAtTouch_ = base_->toScreen({});
        picture_->setPressScale(pressedScale);
        // The clock starts only if someone waits for long touches; otherwise touchSeconds_ stays
        // empty and myUpdate() does nothing.
        if (longTouched_)
            touchSeconds_ = 0;
    } else {
        picture_->setPressScale(1);
        const bool wasHeld = endLongTouch();
        if (wasHeld || phase == TouchPhase::Ended)
            BUTTON_SOUND();
        // A long touch ends here without a click, even if it was cancelled. If clicks after a move
        // are off, a vertical move of more than 5 drops the tap too: from 300 to 308 is 8, so
        // clicked_ is not called.
        if (wasHeld
            || (phase == TouchPhase::Ended && !clicksWhenMoved_
                && std::abs(base_->toScreen({}).y - positionAtTouch_.y) > 5))
            return;
    }
    // Calls a copy, so that the function can replace clicked_ without destroying itself while it
    // runs.
    if (const Touched clicked = clicked_)
        clicked(*this, phase);
}

void propIcon::myUpdate(double dt)
{
    if (!touchSeconds_ || isLongTouch_)
        return;
    *touchSeconds_ += dt;
    // With steps of 0.2 s the sum passes 0.5 at the third step, and Began is sent then. The flag
    // stops further calls, so it is sent once for each touch.
    isLongTouch_ = *touchSeconds_ > longTouchSeconds;
    if (const Touched longTouched = longTouched_; longTouched && isLongTouch_)
        longTouched(*this, TouchPhase::Began);
}

bool propIcon::endLongTouch()
{
    touchSeconds_.reset();
    // The state is cleared before the callback runs, and a second call returns false. Ended is
    // thus sent only after a Began.
    if (!std::exchange(isLongTouch_, false))
        return false;
    if (const Touched longTouched = longTouched_)
        longTouched(*this, TouchPhase::Ended);
    return true;
}

void newpropIcon::setPropInfo(const Value& id, const Value& count)
{
    // Same as in propIcon but without showGlow(), so the glow stays off. The method is not
    // virtual: a call through a propIcon reference uses the version with glow.
    setPropInfoTTF(id);
    setCount(count);
}

// --- icons with a name ---

void propIconName::onAttach() { icon_ = &binding<propIcon>(getChildByName("PropIcon")); }

void propIconName::setPropInfo(const Value& id, const Value& count)
{
    // Must run before Info() is read, because it loads the row that holds the name.
    icon_->setPropInfo(id, count);
    itemlook::showName(getChildByName<Label>("TextName"), icon_->Info());
}

// --- goods ---

void propClone::onAttach()
{
    base_ = &getChildByName<Widget>("Base");
    base_->setSwallows(false);
    Widget& picture = child<Widget>(*base_, "img");
    base_->onTouch([this, &picture](Widget&, TouchPhase phase) {
        // Unlike propIcon, this handler passes every phase on to touched_, including Moved, so the
        // receiver has to filter.
        if (phase != TouchPhase::Moved)
            picture.run(scaleTo(pressTime, phase == TouchPhase::Began ? pressedScale : 1));
        if (phase == TouchPhase::Ended || phase == TouchPhase::Cancelled)
            BUTTON_SOUND();
        if (const Touched touched = touched_)
            touched(*this, phase);
    });
}

void propClone::setInfo(const Value& id, const Value& count)
{
    id_ = id;
    const Value row = itemlook::rowOf(id);
    const int quality = itemlook::quality(row);
    Sprite& picture = child<Sprite>(*base_, "img");
    picture.setSize(itemlook::iconSize(row["icon"].view()), itemlook::iconSize(row["icon"].view()));
    picture.setPictureAsync("images/" + row["icon"].text());
    itemlook::showBackground(child<Sprite>(*base_, "bg"), quality);
    child(*base_, "Sprite_mask").setVisible(itemlook::isShard(row));
    showFrameOf(*base_, quality);
    itemlook::showGlow(*base_, glow_, quality);
    if (count.isNull())
        return;
    Label& amount = child<Label>(*base_, "txt");
    itemlook::showCount(amount, count);
    // Only exactly 1 is hidden; a count of 0 is still shown.
    amount.setVisible(count.number() != 1);
}

void propClone::gray(bool grey)
{
    greyFrames(*base_, grey);
    for (const char* part : {"bg", "img"})
        child(*base_, part).setGrey(grey);
    if (glow_)
        glow_->setVisible(!grey);
}

void propClone::showdui(bool ticked) { getChildByName("dui").setVisible(ticked); }

void propClone::setLevel(const Value& level)
{
    Label& label = getChildByName<Label>("num");
    label.setText(level.toText());
    label.setVisible(true);
}
