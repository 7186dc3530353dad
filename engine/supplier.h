// Who may supply a file that is not there. The engine asks before it reports one missing.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Called from several threads at once.
class Supplier {
public:
    virtual ~Supplier() = default;

    virtual bool has(std::string_view path) const = 0;
    virtual std::optional<Image> picture(std::string_view path) = 0;
    // Of a picture that is soon there; nothing where it would have to be made first.
    virtual std::optional<Size> size(std::string_view) const { return {}; }
    // Skeletons and particles as JSON texts, sounds as WAV files.
    virtual std::optional<std::string> file(std::string_view path) = 0;
    // A sound that is often heard may have several takes, which are played by turns. From the second on they are files of their own.
    virtual int takes(std::string_view) const { return 1; }
};

inline std::string takeName(std::string_view path, int take) { return std::string(path) + "#" + std::to_string(take); }

} // namespace engine
