#include "engine/widget.h"

#include "engine/controls.h"
#include "engine/director.h"
#include "engine/tapguard.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// Returns whether the last touch was a swipe over a widget that covers most of the screen, like the dark area around a
// dialog. Such a swipe does not count as a tap, because players often touch such a widget by accident.
bool swipedOver(const Widget& widget)
{
    constexpr double minHeight = 500, minSwipe = 20;
    const Touch& touch = widget.lastTouch();
    return widget.width() >= canvasSize.width && widget.height() >= minHeight
        && (touch.position - touch.start).length() > minSwipe;
}

} // namespace

void Widget::setTouchable(bool touchable)
{
    touchable_ = touchable;
    if (!touchable || listener_)
        return;
    const auto forward = [this](TouchPhase phase) {
        return [this, phase](const Touch& touch) {
            const Ref<Node> keepAlive = this;
            lastTouch_ = touch;
            if (!reactsToTouch_)
                return;
            reactsToTouch_ = phase == TouchPhase::Moved;
            const bool inside = phase != TouchPhase::Ended || (enabled_ && hitTest(touch.position));
            this->touch(inside ? phase : TouchPhase::Cancelled);
            if (phase != TouchPhase::Moved)
                lastTouch_.start = touch.position; // otherwise, a later tap() by code could look like a swipe
        };
    };
    listener_ = listen({.began =
                            [this](const Touch& touch) {
                                if (!touchable_ || !hitTest(touch.position))
                                    return false;
                                reactsToTouch_ = enabled_ && tapGuard().isMeantFor(*this);
                                lastTouch_ = touch;
                                if (reactsToTouch_)
                                    this->touch(TouchPhase::Began);
                                return true;
                            },
        .moved = forward(TouchPhase::Moved),
        .ended = forward(TouchPhase::Ended),
        .cancelled = forward(TouchPhase::Cancelled),
        .swallow = swallows_});
}

void Widget::setSwallows(bool swallows)
{
    swallows_ = swallows;
    if (listener_)
        listener_->swallow = swallows;
}

void Widget::onTouch(Handler handler)
{
    // touch() calls a copy of handler_. If the handler has variables of its own, they must keep their values until the
    // next touch. So all copies share the same handler.
    if (handler) {
        const auto shared = std::make_shared<Handler>(std::move(handler));
        handler_ = [shared](Widget& touched, TouchPhase phase) { (*shared)(touched, phase); };
    } else {
        handler_ = nullptr;
    }
    setTouchable(handler_ != nullptr || touchable_);
}

void Widget::onTap(std::function<void()> handler)
{
    onTouch([handler = std::move(handler)](Widget& sender, TouchPhase phase) {
        if (phase == TouchPhase::Ended && !swipedOver(sender))
            handler();
    });
}

void Widget::touch(TouchPhase phase)
{
    const Ref<Node> keepAlive = this;
    handleTouch(phase);
    if (const Handler handler = handler_) // a copy, because the handler may replace itself or remove the widget
        handler(*this, phase);
}

bool Widget::hitTest(Vec2 screenPoint) const
{
    // A pressed button is drawn smaller, but still reacts in its normal size.
    const Vec2 middle{width() / 2, height() / 2}, point = middle + (fromScreen(screenPoint) - middle) * pressScale();
    // Small buttons and check boxes also react to touches just outside their edges, because a thumb is wider than they
    // are.
    const Transform transform = screenTransform();
    const auto margin = [this](double size, double scale) {
        // The area that reacts to touches is at least `thumb` points wide and high. But a widget that is smaller than
        // `minSize` points gets no additional area, because it is still being enlarged by an animation, or is not meant
        // to be tapped.
        constexpr double thumb = 48, minSize = 16;
        const bool isSmallControl = dynamic_cast<const Button*>(this) || dynamic_cast<const CheckBox*>(this);
        return isSmallControl && size * scale >= minSize ? std::max(0.0, thumb / scale - size) / 2 : 0;
    };
    const double x = margin(width(), std::hypot(transform.a, transform.b) / pressScale());
    const double y = margin(height(), std::hypot(transform.c, transform.d) / pressScale());
    return Rect{-x, -y, width() + 2 * x, height() + 2 * y}.contains(point) && isVisibleAt(screenPoint);
}

void Widget::copyProperties(const Node& from)
{
    Node::copyProperties(from);
    if (const auto* other = dynamic_cast<const Widget*>(&from)) {
        setSwallows(other->swallows_);
        setEnabled(other->enabled_);
        setTouchable(other->touchable_);
    }
}

} // namespace engine
