/*
 * Turns the scroll position of a view into the size and place of a block on a bar, and fades the
 * bar out when the view has been still for a while. Each update reads the view, computes the exact
 * block as fractions in blockOf, and has place turn them into coordinates. The view is held
 * weakly, so an update without a view does nothing.
 */
#include "scene/common/sliderbar.h"

#include "engine/sprite.h"

void sliderBar::onAttach()
{
    // The scale must go into the size before it is reset to 1, because place computes the block
    // from width and height alone.
    node().setSize(node().width() * node().scaleX(), node().height() * node().scaleY());
    node().setScale(1);
    Node& bar = getChildByName("ImageBar");
    bar.setSize(node().size());
    bar.setAnchor(0.5, 0.5);
    bar.setPosition(node().width() / 2, node().height() / 2);
    getChildByName("ImageBlock").setAnchor(0.5, 0.5);
    node().setOpacity(0);
}

void sliderBar::setInfo(ScrollView& view)
{
    view_ = Weak<ScrollView>(&view);
    hideDownTime_ = 0;
}

sliderBar::Block sliderBar::blockOf(double view, double content, double scrolled)
{
    if (content <= view || view <= 0)
        return {1, 0};
    // With a view of 200, contents of 1000 and 400 scrolled, the block has length 0.2 and begins
    // at 0.5 * 0.8 = 0.4. Dragged 200 beyond the end, it shrinks to 200 / 1200 and still touches
    // the bar's end.
    const double maxScrolled = content - view;
    const double beyond = scrolled < 0 ? -scrolled : std::max(0.0, scrolled - maxScrolled);
    const double length = view / (content + beyond);
    return {length, std::clamp(scrolled / maxScrolled, 0.0, 1.0) * (1 - length)};
}

void sliderBar::place(const Block& exact)
{
    // The minimum length of the scroll bar's moving block, as a fraction of the bar's length, so that the block is
    // visible even in a long list.
    constexpr double minLength = 0.05;
    // Keeps the scrolled fraction, begin / (1 - length), while lengthening the block. The divisor
    // can't be 0 here, since length is below 0.05.
    const Block block = exact.length >= minLength
        ? exact
        : Block{minLength, exact.begin / (1 - exact.length) * (1 - minLength)};
    Node& part = getChildByName("ImageBlock");
    const double width = node().width(), height = node().height();
    if (width > height) {
        part.setSize(width * block.length, height);
        part.setPosition(width * (block.begin + block.length / 2), height / 2);
    } else {
        part.setSize(width, height * block.length);
        part.setPosition(width / 2, height * (1 - block.begin - block.length / 2));
    }
}

void sliderBar::myUpdate(double dt)
{
    if (!view_)
        return;
    const Node& inner = view_->inner();
    const bool isHorizontal = node().width() > node().height();
    // Both calls pass a distance that is 0 at the start of the contents and grows while scrolling;
    // y counts upwards, hence the longer vertical expression.
    const Block block = isHorizontal
        ? blockOf(view_->width(), inner.width(), -inner.x())
        : blockOf(view_->height(), inner.height(), inner.y() - (view_->height() - inner.height()));
    place(block);
    if (view_->moving())
        sliderBarScrolling();
    hideDownTime_ = std::max(0.0, hideDownTime_ - dt);
    if (hideDownTime_ > 0 || alwaysVisible_) {
        if (std::exchange(hiding_, false))
            node().stopActions();
        // A bar that is kept visible still disappears when everything fits, which blockOf reports
        // as length 1.
        node().setOpacity(alwaysVisible_ && block.length >= 1 ? 0 : 255);
    } else if (!std::exchange(hiding_, true)) {
        node().run(fadeOut(0.5));
    }
}

sliderBarUI::sliderBarUI(std::string_view track, std::string_view thumb, Size size)
{
    constexpr double thumbWidth = 0.8;
    setSize(size);
    Node& bar = add(make<Node>());
    bar.setSize(size);
    for (const auto& [name, picture] : {std::pair{"ImageBar", track}, {"ImageBlock", thumb}}) {
        const Ref<Sprite> part = make<Sprite>(picture);
        part->setName(name);
        part->setStretch(Rect{part->width() / 3, part->height() / 3, part->width() / 3, part->height() / 3});
        bar.add(part);
    }
    child(bar, "ImageBlock").setScale(thumbWidth, 1);
    bar_ = &binding<sliderBar>(bar);
    bar_->keepVisible();
}

void sliderBarUI::upDateSliderBar(ListView& list)
{
    list.jumpToTop();
    bar_->setInfo(list);
}
