// Pixels on their way to, and on, the graphics side. For pictures, the renderer and text.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

// Pixels that are there, or are unpacked beside the game. Whoever needs them before somebody has begun does it himself.
class Pixels {
public:
    explicit Pixels(std::function<Image()> unpack) : unpack_(std::move(unpack)) {} // which must not throw
    explicit Pixels(Image ready) : image_(std::move(ready)), begun_(true), done_(true) {}
    void work(); // unless somebody else does or did
    Image take(); // once; waits for who is at it

private:
    std::function<Image()> unpack_;
    Image image_;
    std::atomic<bool> begun_ = false, done_ = false;
};

class Texture {
public:
    Texture(int width, int height, std::shared_ptr<Pixels> pixels); // of just this size
    Texture(int width, int height); // an atlas page, filled by put()
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }
    // Puts pixels of this size at a place; they travel with the next drawing. What waited for the same place is dropped.
    void put(std::shared_ptr<Pixels> pixels, int x, int y, int width, int height);
    // Atlas pages hold a white spot here, so that plain colours need no texture of their own.
    bool hasWhite() const { return isPage_; }

private:
    friend class Renderer;
    struct Part {
        std::shared_ptr<Pixels> pixels;
        int x, y, width, height;
    };
    unsigned name(); // uploads what waits, and lets it go; needs the graphics context
    std::vector<Part> waiting_;
    int width_, height_;
    unsigned name_ = 0;
    bool isPage_;
};

} // namespace engine
