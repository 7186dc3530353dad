// Touches by a finger or the mouse, and the listeners that receive them.
#pragma once

#include "engine/geometry.h"

#include <functional>

namespace engine {

// A touch, from press to release. Positions are on the canvas of 1280 x 960.
struct Touch {
    Vec2 start;
    Vec2 previous;
    Vec2 position;
};

enum class TouchPhase { Began, Moved, Ended, Cancelled };

// Receives the touches for a node. Nodes in front get them first. `began` returns whether the listener wants the rest
// of the touch. If it returns true, and `swallow` is true after the call, the listeners of nodes behind this node do
// not receive the touch.
struct TouchListener {
    std::function<bool(const Touch&)> began;
    std::function<void(const Touch&)> moved = {};
    std::function<void(const Touch&)> ended = {};
    std::function<void(const Touch&)> cancelled = {};
    bool swallow = false;
    // If true, the listener also receives touches that a child of its node has swallowed. Lists need this, because a
    // touch on an item can also scroll the list.
    bool watchesChildren = false;
};

} // namespace engine
