#include "standin/supplier.h"

#include "standin/effects/effects.h"
#include "standin/fonts.h"
#include "standin/pictures.h"
#include "standin/rig.h"
#include "standin/synthesiser.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

#include <cstring>
#include <unordered_map>

namespace standin {

namespace {

constexpr std::uint32_t painterVersion = 38; // raised whenever pictures in caches are out of date
constexpr int worthKeeping = 400 * 400;     // smaller ones are painted faster than they are read

struct CacheHeader {
    std::uint32_t version, width, height;
};

std::string cacheName(std::string_view path)
{
    std::string name;
    for (const char letter : path)
        name += (letter >= '0' && letter <= '9') || (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ? letter : '_';
    return name + "-" + std::to_string(trait(0, path, 1000000)) + "-" + std::to_string(painterVersion);
}

std::optional<engine::Image> readCached(const std::string& file)
{
    const auto content = base::readFile(file);
    CacheHeader header{};
    if (!content || content->size() < sizeof header)
        return {};
    std::memcpy(&header, content->data(), sizeof header);
    if (header.version != painterVersion || header.width > 4096 || header.height > 4096
        || content->size() != sizeof header + std::size_t{header.width} * header.height * 4)
        return {};
    engine::Image image(static_cast<int>(header.width), static_cast<int>(header.height));
    std::memcpy(image.pixels.data(), content->data() + sizeof header, image.pixels.size());
    return image;
}

void writeCached(const std::string& file, const engine::Image& image)
{
    const CacheHeader header{painterVersion, static_cast<std::uint32_t>(image.width), static_cast<std::uint32_t>(image.height)};
    std::string content(reinterpret_cast<const char*>(&header), sizeof header);
    content.append(reinterpret_cast<const char*>(image.pixels.data()), image.pixels.size());
    base::writeFile(file, content);
}

} // namespace

struct StandIns::Tables {
    bool read = false;
    std::unordered_map<int, RoleFacts> roles;
};

StandIns::StandIns(std::string cacheFolder) : cache_(std::move(cacheFolder)), tables_(std::make_unique<Tables>()) {}
StandIns::~StandIns() = default;

RoleFacts StandIns::role(int id)
{
    const std::lock_guard lock(mutex_);
    if (!tables_->read) {
        tables_->read = true;
        // Only numbers and names are kept: the rows themselves belong to one thread.
        const auto text = engine::files::read("cfg/rolelist.json");
        const base::Value rows = text ? base::readJson(*text, "cfg/rolelist.json") : base::Value();
        for (const auto& [key, row] : rows.fields()) {
            const auto number = [&row = row](const char* column) { return static_cast<int>(row[column].integer()); };
            tables_->roles[static_cast<int>(key.id())] = {static_cast<int>(key.id()), number("job"), number("race"), number("camp"),
                number("sex"), number("species"), number("livingType"), row["scale"].number(1) >= 1.3, row["name"].text(), number("rarity"), row["role_desc"].text()};
        }
    }
    const auto found = tables_->roles.find(id);
    return found != tables_->roles.end() ? found->second : RoleFacts{.id = id};
}

namespace {

// The role in "spine/role/role_31001.json", "spine/role/31001.json" or "figure/31001/head.png"; -1 where there is none.
int roleIn(std::string_view path, std::string_view folder)
{
    if (!path.starts_with(folder))
        return -1;
    path.remove_prefix(folder.size());
    if (path.starts_with("role_"))
        path.remove_prefix(5);
    int id = 0;
    std::size_t at = 0;
    for (; at < path.size() && path[at] >= '0' && path[at] <= '9' && at < 9; ++at)
        id = id * 10 + path[at] - '0';
    return at > 0 ? id : -1;
}

} // namespace

bool StandIns::has(std::string_view path) const
{
    return path.ends_with(".png") || path.ends_with(".jpg") || roleIn(path, "spine/role/") >= 0 || path.starts_with("spine/effect") || path.starts_with("sound/") || path == wordsFont;
}

std::optional<engine::Image> StandIns::picture(std::string_view path)
{
    if (const int id = roleIn(path, "figure/"); id >= 0) {
        const std::string_view part = path.substr(path.rfind('/') + 1);
        return partPicture(figureOf(role(id)), part.substr(0, part.rfind('.')));
    }
    const std::string kept = cache_.empty() ? "" : cache_ + "/" + cacheName(path);
    if (!kept.empty())
        if (auto image = readCached(kept))
            return image;
    auto image = paint(path, [this](int id) { return role(id); });
    if (image && !kept.empty() && image->width * image->height >= worthKeeping)
        writeCached(kept, *image);
    return image;
}

std::optional<std::string> StandIns::file(std::string_view path)
{
    if (const int id = roleIn(path, "spine/role/"); id >= 0)
        return figureRig(figureOf(role(id)), id);
    if (path.starts_with("spine/effect") && path.ends_with(".json")) {
        const std::string_view name = path.substr(path.rfind('/') + 1);
        return effectRig(name.substr(0, name.size() - 5));
    }
    if (path == wordsFont)
        return wordsFontFile();
    if (path.starts_with("sound/")) {
        const std::string kept = cache_.empty() || path.find("music/") == path.npos ? "" : cache_ + "/" + cacheName(path);
        if (auto known = kept.empty() ? std::nullopt : base::readFile(kept); known && known->starts_with("RIFF"))
            return known;
        std::string made = soundFor(path, [this](int id) { return role(id); });
        if (!kept.empty())
            base::writeFile(kept, made);
        return made;
    }
    return {};
}

} // namespace standin
