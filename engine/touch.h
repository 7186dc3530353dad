// What a finger, or the mouse, does to nodes.
#pragma once

#include "engine/geometry.h"

#include <cstdint>
#include <functional>

namespace engine {

// One finger from its coming to its going. Places are on the canvas of 1280 x 960.
struct Touch {
    Vec2 start;
    Vec2 previous;
    Vec2 position;
};

enum class TouchPhase { Began, Moved, Ended, Cancelled };

// Front-most listeners hear of a touch first. `began` says whether this one wants the rest of
// it; if it does and `swallow` is true once `began` has returned, nobody behind hears of it.
struct TouchListener {
    std::function<bool(const Touch&)> began;
    std::function<void(const Touch&)> moved = {};
    std::function<void(const Touch&)> ended = {};
    std::function<void(const Touch&)> cancelled = {};
    bool swallow = false;
    // Hears of touches that its own children swallowed, too: lists, whose cells are tapped and dragged.
    bool watchesChildren = false;

    // Kept by the engine: the step in which it was made, the last touch that it was there for, and the step of the one
    // before it came.
    std::int64_t made = 0;
    int touch = -1;
    std::int64_t cameAfter = 0;
};

} // namespace engine
