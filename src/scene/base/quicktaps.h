// Lets a box that has opened after a tap ignore the rest of a series of quick taps. Otherwise, players who tap several
// times would close the box unread, and their next tap would already act on the screen behind it.
//
//   quickTaps_.ignore();                                               // when the box opens
//   button.onTap([this] { if (!quickTaps_.isIgnored()) close(); });
#pragma once

#include "common/ploteventfunc.h"

#include "engine/director.h"

#include <algorithm>

namespace engine {
class Widget;
}

// Covers the place of a button for a moment. `box` is the panel with the button. Call this when the button closes its
// box, before the box is removed, or when it replaces another button. Otherwise, the second tap of a double tap would
// act on the screen behind the box, or on the new button.
void coverPlaceOf(const engine::Widget& button, const engine::Node& box);

class QuickTaps {
public:
    // From now on, taps are ignored until the player has not tapped for a moment, but for a second at most. During a
    // tutorial, no taps are ignored, because the tutorial continues after the first tap on the button at which it points.
    void ignore()
    {
        end_ = plotEventFunc.isNewBie() ? 0 : engine::director().steps() + maxSteps;
        extend();
    }
    // Returns whether the tap that is being handled must be ignored.
    bool isIgnored()
    {
        if (engine::director().steps() >= ignoredUntil_)
            return false;
        extend();
        return true;
    }

private:
    void extend() { ignoredUntil_ = std::min(engine::director().steps() + pauseSteps, end_); }

    static constexpr std::uint64_t pauseSteps = 9, maxSteps = 30; // in game steps of 1/30 s
    std::uint64_t ignoredUntil_ = 0, end_ = 0; // in game steps since the start of the game
};
