// Pixels on their way to, and on, the graphics side. For pictures, the renderer and text.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <vector>

namespace engine {

class Texture {
public:
    explicit Texture(Image image);
    Texture(int width, int height); // an atlas page, filled by put()
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }
    // Puts an image at a place; it travels with the next drawing. What waited for the same place is dropped.
    void put(Image image, int x, int y);
    // Atlas pages hold a white spot here, so that plain colours need no texture of their own.
    bool hasWhite() const { return isPage_; }

private:
    friend class Renderer;
    struct Part {
        Image image;
        int x, y;
    };
    unsigned name(); // uploads what waits, and lets it go; needs the graphics context
    std::vector<Part> waiting_;
    int width_, height_;
    unsigned name_ = 0;
    bool isPage_;
};

} // namespace engine
