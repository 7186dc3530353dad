// Keeps on disk what has been made, so that the next start finds it. Each set of painters has a folder
// of its own there, and folders that nobody has used for some days go.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <optional>
#include <string>
#include <string_view>

namespace standin {

class Cache {
public:
    explicit Cache(const std::string& folder); // "" keeps nothing

    std::optional<engine::Image> picture(std::string_view path) const;
    std::optional<engine::Size> size(std::string_view path) const; // of a picture, without unpacking it
    void keep(std::string_view path, const engine::Image& image) const;
    std::optional<std::string> file(std::string_view path) const;
    void keep(std::string_view path, std::string_view content) const;
    bool has(std::string_view path) const;
    bool keeps() const { return !folder_.empty(); }

private:
    std::string placeOf(std::string_view path) const;

    std::string folder_;
};

} // namespace standin
