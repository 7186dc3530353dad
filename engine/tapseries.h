// Recognises quick taps at the same place, such as a double tap. All taps of a series are meant for the widget that the
// first one has touched. If this widget has disappeared meanwhile, or another one has appeared in front of it, the rest
// of the series must not act on the widget that is now at this place, because the player has not seen it yet.
#pragma once

#include "engine/widget.h"

#include <string>

namespace engine {

class TapSeries {
public:
    void handleTouch(Vec2 position, std::int64_t step); // called when a touch begins, before any widget gets it
    // Returns whether the current touch is meant for this widget. `previousTouchStep`: the game step of the last touch
    // before the widget became visible.
    bool isMeantFor(const Widget& widget, std::int64_t previousTouchStep);
    void end(); // the current touch, and those after it, do not belong to the series

private:
    bool isTappedWidget(const Widget& widget) const;
    bool isTappedWidgetGone() const;

    static constexpr std::int64_t longAgo = -1000;
    bool isOpen_ = false;         // whether the current touch can belong to a series that an earlier touch has begun
    bool isAccepted_ = false;     // whether a widget has accepted the current touch
    Vec2 position_;               // of the current touch
    std::int64_t step_ = longAgo; // the game step of the current touch

    // The widget that has accepted a touch last, the child of the scene that contains it, and its path from there. The
    // position and the game step are those of this touch.
    Weak<Widget> widget_;
    Weak<Node> panel_;
    std::string path_;
    Vec2 tappedPosition_;
    std::int64_t tappedStep_ = longAgo;
};

TapSeries& tapSeries(); // the series to which the current touch belongs

} // namespace engine
