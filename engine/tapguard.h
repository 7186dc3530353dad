// Ignores taps on widgets that the player can't have seen yet. For example, the second tap of a double tap must not
// press a button in the box that the first tap has opened.
//
// A widget that appears at the place of the last touch, or close beside it, ignores touches for a third of a second.
// While the player taps quickly, with less than a third of a second from one touch to the next, it ignores them for
// almost 0.6 seconds. Check boxes, sliders and text fields are not guarded.
#pragma once

#include "engine/widget.h"

#include <map>
#include <string>
#include <utility>

namespace engine {

class TapGuard {
public:
    void findNewWidgets(); // called in each game step; notices new widgets at the place of the last touch
    void handleTouch(Vec2 position); // called when a touch begins, before any widget gets it
    bool isMeantFor(const Widget& widget); // returns whether this widget may react to the current touch
    // Lets all widgets at the place of the last touch count as new. Call this if a second quick tap on the same widget
    // would do something else than the first, for example because the server's reply has replaced the goods for sale.
    void ignoreQuickTaps();
    void acceptQuickTaps(); // lets the widgets at the place of the last touch react at once, even if they are new

private:
    // The child of the scene that contains the widget, and the widget's path. Lists often replace their rows after a
    // tap. For the player, a new row in the place of an old one is the same widget, so it has the same id.
    using Id = std::pair<const Node*, std::string>;
    static Id idOf(const Widget& widget);
    void updateSeen(std::int64_t firstSeen);

    static constexpr std::int64_t longAgo = -1000;
    Vec2 place_{-1, -1};               // where the last touch began; outside the screen at first and after scrolling
    std::int64_t touchStep_ = longAgo; // the game step in which the last touch began
    std::int64_t minAge_ = 0;          // number of game steps after which a new widget reacts to the current touch
    std::map<Id, std::int64_t> seen_;  // widgets at or beside `place_`, and the game steps in which they have appeared
};

TapGuard& tapGuard(); // the guard that all widgets share

} // namespace engine
