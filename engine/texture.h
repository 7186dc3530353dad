// Textures in the graphics card's memory, and the pixels that are uploaded to them. This header is only for pictures,
// the renderer and text.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

// The pixels of a picture, which are usually decoded on another thread. If no other thread has started to decode them
// when they are needed, take() decodes them.
class Pixels {
public:
    explicit Pixels(std::function<Image()> decode) : decode_(std::move(decode)) {} // `decode` must not throw
    explicit Pixels(Image image) : image_(std::move(image)), begun_(true), done_(true) {}
    void decode(); // decodes the pixels, unless another thread has started to do so
    Image take();  // returns the pixels, and waits for them if necessary; can be called only once

private:
    std::function<Image()> decode_;
    Image image_;
    std::atomic<bool> begun_ = false, done_ = false;
};

class Texture {
public:
    Texture(int width, int height, std::shared_ptr<Pixels> pixels); // the pixels must have exactly this size
    Texture(int width, int height); // an empty texture for many small pictures, which put() adds
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int width() const { return width_; }
    int height() const { return height_; }
    // Puts pixels of this size at a position. They are uploaded before the texture is next drawn. This replaces older
    // pixels for the same area that are not uploaded yet.
    void put(std::shared_ptr<Pixels> pixels, int x, int y, int width, int height);
    // Returns whether the texture has a white square in its upper left corner, as all textures for small pictures do.
    // Plain colours are drawn with this square, because the shaders always need a texture.
    bool hasWhite() const { return isShared_; }

private:
    friend class Renderer;
    struct Upload {
        std::shared_ptr<Pixels> pixels;
        int x, y, width, height;
    };
    // Uploads all waiting pixels, and returns the texture's OpenGL name. Needs an OpenGL context.
    unsigned uploadedName();
    std::vector<Upload> uploads_;
    int width_, height_;
    unsigned glName_ = 0;
    bool isShared_; // true: a texture for many small pictures
};

} // namespace engine
