// Recognises quick taps at the same place, such as a double tap. All taps of a series are meant for the widget that the
// first one has touched. If another widget is now at this place, because a box has opened or closed, it must ignore the
// rest of the series. Otherwise, the player would press a button without having seen it.
#pragma once

#include "engine/widget.h"

#include <string>

namespace engine {

class TapSeries {
public:
    void handleTouch(Vec2 position); // called when a touch begins, before any widget gets it
    void handleRelease(); // called when the finger is lifted, before any widget reacts to it
    bool isMeantFor(const Widget& widget); // returns whether this widget may react to the current touch
    // If a second quick tap on the same widget would do something else than the first, call one of these two functions.
    // Call ignoreRestHere() at once in the handler of the first tap, for example if the tap removes a hero from a list
    // and the next hero moves up. It ignores further taps at this place for 0.3 seconds. Taps elsewhere still act.
    void ignoreRestHere() { isSpent_ = true; }
    // Call ignoreRest() if the change comes later, for example with the server's reply, or if it changes most of the
    // screen. It ignores all touches until the player has not tapped for a moment, but for a second at most.
    void ignoreRest();
    void end(); // lets all widgets react to the current touch and to those after it

private:
    bool isTappedWidget(const Widget& widget) const;

    static constexpr std::int64_t longAgo = -1000;
    Vec2 position_;               // where the current touch began
    std::int64_t step_ = longAgo; // the game step in which the last touch began or ended
    bool isOpen_ = false;         // whether the current touch continues a series
    bool isAccepted_ = false;     // whether a widget has reacted to the current touch
    bool isSpent_ = false;        // whether the next touch is ignored if it follows quickly at the same place
    // Until this game step, touches are ignored. `lastIgnoredStep_` is its limit if the player continues to tap.
    std::int64_t ignoredUntil_ = longAgo, lastIgnoredStep_ = longAgo;

    // These members describe the last touch to which a widget has reacted.
    Weak<Widget> widget_;               // the widget
    Weak<Node> panel_;                  // the child of the scene that contains the widget
    std::string path_;                  // names of the nodes from `panel_` to the widget
    Vec2 tappedPosition_;               // where the touch began
    std::int64_t tappedStep_ = longAgo; // the game step in which the touch began or ended
};

TapSeries& tapSeries(); // the series to which the current touch belongs

} // namespace engine
