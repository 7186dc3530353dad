/*
 * Builds the layers of a cooldown on top of a button and animates them. The percentage of the
 * shadow is the actual state: start() runs an action that lowers it to 0, and update() calculates
 * the seconds from it and the full length. The action changes just the shadow, so update() has to
 * be called in each time step. When the action ends, shine() plays the highlight and then calls
 * the ready callback.
 */
#include "scene/battle/sdtbattle/cooldownoverlay.h"

namespace {

constexpr int shadeTag = 1, flashTag = 2;
constexpr Vec2 shineStart{-80, 80}, shineDistance{160, -160};

Sprite& addSprite(Node& button, std::string_view picture, double width, int z)
{
    Sprite& sprite = button.add(make<Sprite>(picture), z);
    sprite.setPosition(button.width() / 2, button.height() / 2);
    if (sprite.width() > 0)
        sprite.setScale(width / sprite.width());
    return sprite;
}

} // namespace

CooldownOverlay::CooldownOverlay(Node& button, double width)
{
    shade_ = &button.add(make<ProgressSprite>("images/ui/battle/marklayer.png", ProgressSprite::Kind::RadialBack), 10);
    shade_->setPosition(button.width() / 2, button.height() / 2);
    if (shade_->width() > 0)
        shade_->setScale(width / shade_->width());
    shade_->setOpacity(180);
    shade_->setPercent(0);

    flash_ = &addSprite(button, "images/ui/battle/bt_pressok.png", width, 25);
    flash_->setOpacity(0);
    ClipNode& clip = button.add(make<ClipNode>(make<Sprite>("images/ui/battle/marklayer.png"), 0.04), 26);
    clip.setPosition(button.width() / 2, button.height() / 2);
    if (shade_->width() > 0)
        clip.setScale(width / shade_->width()); // the clip has the same picture as the shade, so it gets the same scale
    shine_ = &clip.add(make<Sprite>("images/ui/battle/bt_cdok.png"));
    shine_->setPosition(shineStart);

    seconds_ = &button.add(make<Label>(), 30);
    seconds_->setFontSize(std::round(width * 0.32));
    seconds_->setOutline(3);
    seconds_->setPosition(button.width() / 2, button.height() / 2);
    seconds_->setVisible(false);
}

void CooldownOverlay::start(double seconds, double from)
{
    shade_->stopActions(shadeTag);
    length_ = seconds;
    shade_->setPercent(seconds > 0 ? from : 0);
    // Without a cooldown the button is ready at once, and this also calls the ready callback.
    if (seconds <= 0)
        return shine();
    shade_->run(sequence({progressTo(*shade_, seconds, from, 0), [this] { shine(); }}), shadeTag);
    update();
}

void CooldownOverlay::cut(double left)
{
    if (!running())
        return;
    const double length = length_;
    start(left, length > 0 ? std::min(100.0, left / length * 100) : 100);
    // start() has set the length to `left`, but the percentage refers to the whole cooldown. With
    // 3 of 10 seconds left the shadow starts at 30 percent, and 30 percent of 10 gives the label 3
    // again.
    length_ = length;
}

void CooldownOverlay::fill()
{
    shade_->stopActions(shadeTag);
    shade_->setPercent(100);
    // A length of 0 makes running() false and hides the seconds, although the shadow is full.
    length_ = 0;
    update();
}

void CooldownOverlay::flash()
{
    flash_->stopActions(flashTag);
    flash_->setOpacity(0);
    flash_->run(together({rotateBy(0.6, 90), sequence({fadeIn(0.3), fadeOut(0.3)})}), flashTag);
}

void CooldownOverlay::shine()
{
    shine_->stopActions();
    shine_->setPosition(shineStart);
    shine_->run(moveBy(0.7, shineDistance));
    // The shadow is at 0 by now, so the label disappears and running() is false before the
    // callback asks for it.
    update();
    if (ready_)
        ready_();
}

void CooldownOverlay::update()
{
    // Rounding up keeps a 1 on the button until the cooldown is over: 45 percent of 8 seconds is
    // 3.6 and shows 4.
    const int left = static_cast<int>(std::ceil(shade_->percent() / 100 * length_));
    if (left == shown_)
        return;
    shown_ = left;
    // Longer cooldowns are not shown. They belong to skills that are locked until a tutorial unlocks them.
    constexpr int maxShown = 999;
    seconds_->setVisible(left > 0 && left <= maxShown);
    if (left > 0)
        seconds_->setText(std::to_string(left));
}
