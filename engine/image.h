// Pixels in memory, as they come from a file, from a painter or from the screen.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels; // red, green, blue, alpha; top row first; colours already multiplied by alpha

    Image() = default;
    Image(int w, int h) : width(w), height(h), pixels(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4) {}
    bool empty() const { return pixels.empty(); }
};

} // namespace engine
