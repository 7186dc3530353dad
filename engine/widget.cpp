#include "engine/widget.h"

#include "engine/controls.h"
#include "engine/director.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

// As wide as the screen, such as the mask of a box: fingers meet it by chance.
bool isWide(const Widget& widget)
{
    constexpr double low = 500;
    return widget.width() >= canvasSize.width && widget.height() >= low;
}

// A swipe that nobody else took is no tap on it.
bool swipedOver(const Widget& widget)
{
    constexpr double swipe = 20;
    const Touch& touch = widget.lastTouch();
    return isWide(widget) && (touch.position - touch.start).length() > swipe;
}

// Nor does it hear of a touch that was meant for what lay there: one that follows at once on the touch before it came,
// since a double click would shut what it has opened, or one that comes before anybody can have seen it, as when a slow
// answer opens it under an impatient finger.
bool hasJustCome(const Widget& widget, const TouchListener& listener)
{
    constexpr std::int64_t doubleClick = 12, glance = 6; // steps
    const auto now = static_cast<std::int64_t>(director().steps());
    return isWide(widget) && (now - listener.cameAfter <= doubleClick || now - listener.made <= glance);
}

} // namespace

void Widget::setTouchable(bool touchable)
{
    touchable_ = touchable;
    if (!touchable || listener_)
        return;
    const auto passOn = [this](TouchPhase phase) {
        return [this, phase](const Touch& touch) {
            const Ref<Node> held = this;
            lastTouch_ = touch;
            if (!heard_)
                return;
            heard_ = phase == TouchPhase::Moved;
            const bool inside = phase != TouchPhase::Ended || (enabled_ && hit(touch.position));
            this->touch(inside ? phase : TouchPhase::Cancelled);
            if (phase != TouchPhase::Moved)
                lastTouch_.start = touch.position; // who taps it by code drags nothing
        };
    };
    listener_ = listen({.began =
                            [this](const Touch& touch) {
                                if (!touchable_ || !hit(touch.position))
                                    return false;
                                heard_ = enabled_ && !hasJustCome(*this, *listener_);
                                lastTouch_ = touch;
                                if (heard_)
                                    this->touch(TouchPhase::Began);
                                return true;
                            },
        .moved = passOn(TouchPhase::Moved),
        .ended = passOn(TouchPhase::Ended),
        .cancelled = passOn(TouchPhase::Cancelled),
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
    if (handler) // copies share what it remembers from one touch to the next
        handler_ = [kept = std::make_shared<Handler>(std::move(handler))](Widget& touched, TouchPhase phase) { (*kept)(touched, phase); };
    else
        handler_ = nullptr;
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
    const Ref<Node> held = this;
    touched(phase);
    if (const Handler handler = handler_) // it may set another one, or remove the widget
        handler(*this, phase);
}

bool Widget::hit(Vec2 screenPoint) const
{
    // A button that shrinks under the finger can be hit where it was.
    const Vec2 middle{width() / 2, height() / 2}, point = middle + (fromScreen(screenPoint) - middle) * squeeze();
    // A thumb's tip is broader than small ones: they hear a little around them, too.
    const Transform all = screenTransform();
    const auto around = [this](double size, double scale) {
        constexpr double thumb = 48, least = 16; // what is smaller is not for pressing, or still grows
        const bool pressed = dynamic_cast<const Button*>(this) || dynamic_cast<const CheckBox*>(this);
        return pressed && size * scale >= least ? std::max(0.0, thumb / scale - size) / 2 : 0;
    };
    const double x = around(width(), std::hypot(all.a, all.b) / squeeze()), y = around(height(), std::hypot(all.c, all.d) / squeeze());
    return Rect{-x, -y, width() + 2 * x, height() + 2 * y}.contains(point) && reachable(screenPoint);
}

void Widget::copyLook(const Node& from)
{
    Node::copyLook(from);
    if (const auto* other = dynamic_cast<const Widget*>(&from)) {
        setSwallows(other->swallows_);
        setEnabled(other->enabled_);
        setTouchable(other->touchable_);
    }
}

} // namespace engine
