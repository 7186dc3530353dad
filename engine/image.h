// An image in memory: read from a file, painted by code or captured from the screen.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// An allocator that leaves new elements uninitialized unless a value is given, so that a large vector can be created
// without clearing its memory first.
template <class T> struct UninitializedAllocator : std::allocator<T> {
    template <class U> struct rebind {
        using other = UninitializedAllocator<U>;
    };
    template <class U> void construct(U* at) { ::new (static_cast<void*>(at)) U; }
    template <class U, class... Args> void construct(U* at, Args&&... args)
    {
        ::new (static_cast<void*>(at)) U(std::forward<Args>(args)...);
    }
};

struct Image {
    int width = 0;
    int height = 0;
    // RGBA, one byte for each value, top row first. Colours are premultiplied with alpha.
    std::vector<std::uint8_t, UninitializedAllocator<std::uint8_t>> pixels;

    Image() = default;
    Image(int w, int h) : width(w), height(h), pixels(bytes(w, h), 0) {} // transparent
    // Creates an image with uninitialized pixels. The caller must set all of them. This is for large images, because
    // clearing the memory first would take longer than reading the image from a file.
    static Image uninitialized(int w, int h)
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
