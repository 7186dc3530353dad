// Who may supply a file that is not there. The engine asks before it reports one missing.
#pragma once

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
    // Skeletons and particles as JSON texts, sounds as WAV files.
    virtual std::optional<std::string> file(std::string_view path) = 0;
};

} // namespace engine
