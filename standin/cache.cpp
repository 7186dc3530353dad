#include "standin/cache.h"

#include "base/file.h"

#include <chrono>
#include <cstring>
#include <filesystem>

#include <zlib.h>

// A hash of everything that influences the generated pictures and sounds: the source files, the scores of the music,
// and the tables that this library reads. The build generates it.
extern const char* const generatorVersion;

namespace standin {

namespace {

namespace fs = std::filesystem;

struct Header {
    std::uint32_t width, height;
    bool isValid() const { return width > 0 && height > 0 && width <= 4096 && height <= 4096; }
    std::size_t bytes() const { return std::size_t{width} * height * 4; }
};

// Deletes the subfolders that belong to other versions of the generating code if they have not been used for five days.
// They are not deleted earlier, because another installed version of the program may still use them.
void deleteOldVersions(const fs::path& cacheFolder, const std::string& ownVersion)
{
    std::error_code error;
    const auto old = fs::file_time_type::clock::now() - std::chrono::hours(5 * 24);
    for (const auto& entry : fs::directory_iterator(cacheFolder, error))
        if (entry.path().filename() != ownVersion && fs::last_write_time(entry.path(), error) < old && !error)
            fs::remove_all(entry.path(), error);
}

} // namespace

Cache::Cache(const std::string& folder)
{
    if (folder.empty())
        return;
    folder_ = folder + "/" + generatorVersion + "/";
    std::error_code error;
    fs::create_directories(folder_, error);
    // Marks the folder as used now, so that deleteOldVersions() keeps it.
    fs::last_write_time(folder_, fs::file_time_type::clock::now(), error);
    deleteOldVersions(folder, generatorVersion);
}

std::string Cache::cacheFileOf(std::string_view path) const
{
    std::string name;
    for (const char letter : path) {
        const bool isDigit = letter >= '0' && letter <= '9';
        const bool isAlphabetic = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
        name += isDigit || isAlphabetic || letter == '-' ? letter : '_';
    }
    std::uint64_t hash = 0xcbf29ce484222325u; // hash of the path, because two paths can give the same `name`
    for (const char letter : path)
        hash = (hash ^ static_cast<unsigned char>(letter)) * 0x100000001b3u;
    return folder_ + name.substr(0, 120) + "-" + std::to_string(hash);
}

bool Cache::has(std::string_view path) const
{
    std::error_code error;
    return !folder_.empty() && fs::exists(cacheFileOf(path), error);
}

std::optional<engine::Image> Cache::picture(std::string_view path) const
{
    const auto content = file(path);
    Header header{};
    if (!content || content->size() < sizeof header)
        return {};
    std::memcpy(&header, content->data(), sizeof header);
    if (!header.isValid())
        return {};
    engine::Image image = engine::Image::uninitialized(static_cast<int>(header.width), static_cast<int>(header.height));
    uLongf size = header.bytes();
    const auto* packed = reinterpret_cast<const Bytef*>(content->data() + sizeof header);
    if (uncompress(image.pixels.data(), &size, packed, content->size() - sizeof header) != Z_OK
        || size != header.bytes())
        return {};
    return image;
}

std::optional<engine::Size> Cache::size(std::string_view path) const
{
    Header header{};
    const std::string start = folder_.empty() ? "" : base::readStart(cacheFileOf(path), sizeof header);
    if (start.size() < sizeof header)
        return {};
    std::memcpy(&header, start.data(), sizeof header);
    return header.isValid() ? std::optional(engine::Size{double(header.width), double(header.height)}) : std::nullopt;
}

void Cache::save(std::string_view path, const engine::Image& image) const
{
    const Header header{static_cast<std::uint32_t>(image.width), static_cast<std::uint32_t>(image.height)};
    if (folder_.empty() || !header.isValid())
        return;
    uLongf size = compressBound(header.bytes());
    std::string content(sizeof header + size, '\0');
    std::memcpy(content.data(), &header, sizeof header);
    auto* const packed = reinterpret_cast<Bytef*>(content.data() + sizeof header);
    if (compress2(packed, &size, image.pixels.data(), header.bytes(), 1) != Z_OK)
        return;
    content.resize(sizeof header + size);
    save(path, content);
}

std::optional<std::string> Cache::file(std::string_view path) const
{
    return folder_.empty() ? std::nullopt : base::readFile(cacheFileOf(path));
}

void Cache::save(std::string_view path, std::string_view content) const
{
    if (!folder_.empty())
        base::writeFile(cacheFileOf(path), content);
}

} // namespace standin
