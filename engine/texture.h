// Pixels on their way to, and on, the graphics side. For pictures, the renderer and text.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

namespace engine {

class Texture {
public:
    explicit Texture(Image image, bool keepsPixels = false);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }
    // Atlas pages: puts an image at a place; the change travels with the next drawing.
    void put(const Image& image, int x, int y);
    // Atlas pages hold a white spot here, so that plain colours need no texture of their own.
    bool hasWhite() const { return keepsPixels_; }

private:
    friend class Renderer;
    unsigned name();            // uploads what has changed; needs the graphics context
    Image pixels_;              // let go after the upload, but for atlas pages
    int width_, height_;
    int dirtyFrom_ = 0, dirtyTo_ = 0; // rows
    unsigned name_ = 0;
    bool keepsPixels_;
};

} // namespace engine
