// Pixels in memory, as they come from a file, from a painter or from the screen.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// Memory that a vector takes as it is, unless it is told what to put there.
template <class T> struct Unwritten : std::allocator<T> {
    template <class U> struct rebind {
        using other = Unwritten<U>;
    };
    template <class U> void construct(U* at) { ::new (static_cast<void*>(at)) U; }
    template <class U, class... With> void construct(U* at, With&&... with) { ::new (static_cast<void*>(at)) U(std::forward<With>(with)...); }
};

struct Image {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t, Unwritten<std::uint8_t>> pixels; // red, green, blue, alpha; top row first; colours already multiplied by alpha

    Image() = default;
    Image(int w, int h) : width(w), height(h), pixels(bytes(w, h), 0) {} // all clear
    // For whoever writes each pixel: a landscape takes longer to clear than to read.
    static Image toFill(int w, int h)
    {
        Image image;
        image.width = w;
        image.height = h;
        image.pixels.resize(bytes(w, h));
        return image;
    }
    bool empty() const { return pixels.empty(); }

private:
    static std::size_t bytes(int w, int h) { return static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4; }
};

} // namespace engine
