// Saves generated pictures and sounds on disk, so that they need not be generated again at the next start. The cache
// folder has a subfolder for each version of the code that generates them. Subfolders that have not been used for five
// days are deleted.
#pragma once

#include "engine/geometry.h"
#include "engine/image.h"

#include <optional>
#include <string>
#include <string_view>

namespace standin {

class Cache {
public:
    explicit Cache(const std::string& folder); // "": nothing is saved

    std::optional<engine::Image> picture(std::string_view path) const;
    // Returns the size of a saved picture. This is fast, because the picture is not decompressed.
    std::optional<engine::Size> size(std::string_view path) const;
    void save(std::string_view path, const engine::Image& image) const;
    std::optional<std::string> file(std::string_view path) const;
    void save(std::string_view path, std::string_view content) const;
    bool has(std::string_view path) const;
    bool isEnabled() const { return !folder_.empty(); }

private:
    std::string cacheFileOf(std::string_view path) const;

    std::string folder_;
};

} // namespace standin
