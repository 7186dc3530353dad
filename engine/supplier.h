// Interface for code that provides files which are missing on disk. The engine calls it before it reports a file as
// missing.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// All functions can be called by several threads at the same time.
class Supplier {
public:
    virtual ~Supplier() = default;

    virtual bool has(std::string_view path) const = 0;
    virtual std::optional<Image> picture(std::string_view path) = 0;
    // Returns the size of a picture, or nothing if the size is only known after the picture has been painted.
    virtual std::optional<Size> size(std::string_view) const { return {}; }
    // Returns the content of a file: a JSON text for skeletons and particles, a WAV file for sounds.
    virtual std::optional<std::string> file(std::string_view path) = 0;
    // Returns how many takes (slightly different versions) of a sound there are. They are played in turn, so that a
    // frequent sound is less monotonous. The first take has the file's own name, the others have names from takeName().
    virtual int takeCount(std::string_view) const { return 1; }
};

inline std::string takeName(std::string_view path, int take) { return std::string(path) + "#" + std::to_string(take); }

} // namespace engine
