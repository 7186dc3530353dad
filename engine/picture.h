// A picture is an area of a texture. Small pictures share a texture, large ones have their own. Pictures come from
// files. If there is no file, the supplier can paint the picture (see supplier.h). If both fail, callers never get
// null, but a placeholder whose `missing` is true, and this is logged once.
#pragma once

#include "base/handle.h"
#include "engine/geometry.h"
#include "engine/image.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Texture; // pixels in the graphics card's memory; only the renderer uses them

struct Picture : base::RefCounted {
    Picture() = default;
    Picture(const Picture& other)
        : RefCounted(), name(other.name), texture(other.texture), reservedArea(other.reservedArea),
          region(other.region), size(other.size), missing(other.missing)
    {
    }
    std::string name;
    std::shared_ptr<Texture> texture;
    std::shared_ptr<void> reservedArea; // reserves the picture's area in a texture that it shares with other pictures
    Rect region; // the picture's area in the texture, in pixels from the upper left corner
    Size size;   // in points, at scale 1
    bool missing = false;
};

class Pictures {
public:
    virtual ~Pictures() = default;

    // Returns a picture. "images/ui/a.png", "ui/a.png" and "res/ui/a.png" all mean the same picture. Its size is known
    // immediately. Its pixels are decoded in the background, or when it is first drawn.
    virtual base::Ref<Picture> get(std::string_view name) = 0;
    virtual bool isDecoding() const = 0; // whether some pictures are still being decoded, so that drawing could be slow
    // Loads a picture in the background and passes it to `done` in a later game step. Requests are answered in their
    // order, also if a picture is missing.
    virtual void loadAsync(std::string_view name, std::function<void(base::Ref<Picture>)> done) = 0;
    // Returns the pixels of a picture, or an empty image if it is missing. Waits until the picture is loaded.
    virtual Image read(std::string_view name) const = 0;
    // Returns whether the picture exists as a file, or can be painted by the supplier (see supplier.h).
    virtual bool has(std::string_view name) const = 0;
    // Creates a picture from an image in memory. get() does not find this picture by its name.
    virtual base::Ref<Picture> make(const Image& image, std::string_view name = {}) = 0;
    // Reads an atlas, which is a JSON file that names parts of one picture:
    // {"picture": "a.png", "frames": {"b.png": [x, y, width, height]}}
    // From then on, get() returns these parts by their names, also after releaseUnused().
    virtual void addAtlas(std::string_view name) = 0;
    virtual void releaseUnused() = 0;     // deletes the pictures that are no longer used
    virtual void clearCache() = 0;        // makes get() read changed files again; pictures in use don't change
    virtual void logPictures() const = 0; // logs all pictures in memory
};

Pictures& pictures();

} // namespace engine
