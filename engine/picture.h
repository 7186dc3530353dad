// A picture is a piece of a texture: a whole file, or one of the many that share an atlas.
// Pictures come from files, or from whoever supplies missing ones. One that cannot be had is
// named in the log, once, and replaced by a plain one, so callers never hold null.
#pragma once

#include "base/handle.h"
#include "engine/geometry.h"
#include "engine/image.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

class Texture; // pixels on the graphics side; only the canvas looks inside

struct Picture : base::Counted {
    Picture() = default;
    Picture(const Picture& other)
        : Counted(), name(other.name), texture(other.texture), room(other.room), region(other.region), size(other.size),
          missing(other.missing)
    {
    }
    std::string name;
    std::shared_ptr<Texture> texture;
    std::shared_ptr<void> room; // keeps its place in a texture that it shares
    Rect region; // in the texture, in pixels, from its upper left corner
    Size size;   // in design points, as shown at scale 1
    bool missing = false;
};

class Pictures {
public:
    virtual ~Pictures() = default;

    // "images/ui/a.png", "ui/a.png" and "res/ui/a.png" are the same picture. Its size is known at
    // once, and it is unpacked in the background until it is drawn.
    virtual base::Ref<Picture> get(std::string_view name) = 0;
    virtual bool arriving() const = 0; // some are still being unpacked: drawing would wait for them
    // In the background; `done` is called in a later step, in the order asked, also for a missing one.
    virtual void later(std::string_view name, std::function<void(base::Ref<Picture>)> done) = 0;
    virtual bool has(std::string_view name) const = 0; // a file, or somebody who supplies it
    virtual base::Ref<Picture> make(const Image& image, std::string_view name = {}) = 0;
    // A JSON file that names parts of one picture: {"picture": "a.png", "frames": {"b.png": [x, y, width, height]}}.
    // They are found from then on, also after they were let go.
    virtual void addAtlas(std::string_view name) = 0;
    virtual void releaseUnused() = 0; // lets go of pictures that nobody holds
    virtual void forget() = 0; // files may have changed: they are read again, and whoever holds an old picture keeps it
    virtual void report() const = 0;  // into the log: what is held
};

Pictures& pictures();

} // namespace engine
