#include "core/preload.h"

#include "core/resources.h"

#include "base/file.h"
#include "base/format.h"
#include "engine/files.h"
#include "engine/picture.h"
#include "standin/supplier.h"

#include <algorithm>
#include <filesystem>
#include <set>

namespace {

using Names = std::vector<std::string>;

bool isPicture(std::string_view name) { return name.ends_with(".png") || name.ends_with(".jpg"); }

// Calls `found` with each text between quotes, and with the position after its closing quote.
template <class F> void forEachQuotedText(std::string_view json, F found)
{
    for (std::size_t at = json.find('"'); at != json.npos; at = json.find('"', at + 1)) {
        const std::size_t end = json.find('"', at + 1);
        if (end == json.npos)
            return;
        found(json.substr(at + 1, end - at - 1), end + 1);
        at = end;
    }
}

std::string withoutPrefix(std::string_view name)
{
    for (const std::string_view prefix : {"res/", "images/"})
        if (name.starts_with(prefix))
            name.remove_prefix(prefix.size());
    return std::string(name);
}

// Adds the names of all pictures that a layout shows, and of those in the layouts that it includes. `seen` has the
// layouts that have been added already. A name with "%d" stands for the pictures 1 to 5.
void picturesOf(const std::string& layout, Names& names, std::set<std::string>& seen)
{
    if (!seen.insert(layout).second)
        return;
    const auto json = engine::files::read("layout/" + layout + ".json");
    forEachQuotedText(json.value_or(""), [&](std::string_view text, std::size_t) {
        if (isPicture(text) && text.find('%') == text.npos)
            names.push_back(withoutPrefix(text));
        else if (isPicture(text))
            for (int number = 1; number <= 5; ++number)
                names.push_back(withoutPrefix(base::format(text, number)));
        else if (text.find('/') != text.npos && engine::files::exists("layout/" + std::string(text) + ".json"))
            picturesOf(std::string(text), names, seen);
    });
}

// Adds the file names in one column of a table, also those within lists. `before` and `after` are put around each name:
// the folder and the file extension, which the table leaves out.
void addColumn(const char* table, std::string_view name, std::string_view before, std::string_view after, Names& names)
{
    const std::string json = engine::files::read(std::string("cfg/") + table + ".json").value_or("");
    std::set<std::string_view> seen;
    bool inColumn = false;
    forEachQuotedText(json, [&](std::string_view text, std::size_t next) {
        if (next < json.size() && json[next] == ':')
            inColumn = text == name;
        else if (inColumn && seen.insert(text).second)
            names.push_back(std::string(before) + std::string(text) + std::string(after));
    });
}

Names filesToGenerate()
{
    namespace fs = std::filesystem;
    Names names;
    std::set<std::string> seen;
    picturesOf("theme", names, seen);
    // Layouts that a player sees early come first: the login, then the creation of a role, then the main city.
    Names layouts;
    std::error_code error;
    const fs::path root = shippedFolder() + "res/layout";
    for (const auto& entry : fs::recursive_directory_iterator(root, error))
        if (entry.path().extension() == ".json")
            layouts.push_back(fs::relative(entry.path(), root, error).replace_extension().string());
    const auto sortKey = [](const std::string& name) {
        constexpr std::string_view order[] = {
            "ui_Login", "ui_loadcfg", "ui_createrole", "ui_main", "ui_common", "common"};
        const auto* found = std::find_if(std::begin(order), std::end(order),
            [&](std::string_view start) { return name.starts_with(start); });
        return std::pair(found - std::begin(order), name);
    };
    std::sort(layouts.begin(), layouts.end(),
        [&](const std::string& a, const std::string& b) { return sortKey(a) < sortKey(b); });
    for (const std::string& layout : layouts)
        if (!layout.starts_with("demo/"))
            picturesOf(layout, names, seen);
    addColumn("uieffect", "res", "sound/default/effect/animation/", "", names);
    // These two sounds are long, so generating them takes a while. Shorter ones are generated when they are first
    // played.
    for (const char* longer : {"battle/zhandouhuanhu.ogg", "ui/cheer.ogg"})
        names.push_back(std::string("sound/default/effect/") + longer);
    // Music and the sounds of skills come before heroes' pictures, because a new player needs them in the first battle.
    addColumn("bgmusic", "res", "sound/default/music/", "", names);
    addColumn("skill", "actionSound", "sound/default/effect/battle/", "", names);
    addColumn("skill", "hitSound", "sound/default/effect/battle/", "", names);
    addColumn("rolelist", "head", "head/", "", names);
    addColumn("skill", "icon", "skill/", "", names);
    addColumn("maplayer", "res1", "map/", "", names);
    addColumn("rolelist", "res", "spine/role/", ".json", names);
    addColumn("object", "icon", "", "", names);
    return names;
}

} // namespace

BackgroundGenerator::BackgroundGenerator() { standIns().startGenerating(filesToGenerate); }
BackgroundGenerator::~BackgroundGenerator() { standIns().stopGenerating(); }

void preloadPictures(std::initializer_list<const char*> layouts)
{
    static std::vector<base::Ref<engine::Picture>> preloaded;
    preloaded.clear();
    Names names;
    std::set<std::string> seen;
    for (const char* layout : layouts)
        picturesOf(layout, names, seen);
    for (const std::string& name : names)
        engine::pictures().loadAsync(name,
            [](base::Ref<engine::Picture> picture) { preloaded.push_back(std::move(picture)); });
}
