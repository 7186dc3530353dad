/*
 * Turns the name of some data into a parsed value. load() reads the first matching JSON file in
 * the search folders and falls back on the copy inside the program. setSearchFolders() builds the
 * list of folders from gConfig, so these settings must be in place before it is called; until
 * then, two default folders are used.
 */
#include "core/modules.h"

#include "core/config.h"

#include "base/json.h"
#include "engine/files.h"
#include "native/device.h"

#include <map>

// A file of cfg/ or src/data/. The build puts a copy of these files into the program.
struct BuiltInFile {
    const char* name;
    const char* begin;
    const char* end;
};
extern const BuiltInFile builtInFiles[];
extern const std::size_t builtInCount;

namespace modules {

namespace {

std::vector<std::string> searchFolders{"core/src/", "src/"};

std::optional<std::string> textOf(std::string_view name)
{
    for (const std::string& folder : searchFolders)
        if (const std::string file = folder + std::string(name) + ".json"; !files::find(file).empty())
            return files::read(file);
    return {};
}

const BuiltInFile* find(std::string_view name)
{
    // Built at the first call. The keys are views of the names in builtInFiles, and if a name
    // occurs twice, the first entry is kept.
    static const std::map<std::string_view, const BuiltInFile*> all = [] {
        std::map<std::string_view, const BuiltInFile*> made;
        for (std::size_t at = 0; at < builtInCount; ++at)
            made.emplace(builtInFiles[at].name, &builtInFiles[at]);
        return made;
    }();
    const auto found = all.find(name);
    return found == all.end() ? nullptr : found->second;
}

} // namespace

void setSearchFolders()
{
    searchFolders = {"core/src/"};
    files::addSearchPath(files::writableFolder(), true); // updates are saved in its subfolder download/src/
    if (gConfig.QEL_ENABLE_CHECK_UPDATE) {
        // The order decides which file wins: a downloaded one hides the one of the same name in
        // src/.
        searchFolders.insert(searchFolders.end(), {"download/src/", "src/"});
        files::addSearchPath(files::writableFolder() + "download/res/", true);
    } else if (native::platform() != "windows") {
        searchFolders.push_back(gConfig.QEL_TEST_CODE_PATH + "src/");
        files::addSearchPath(gConfig.QEL_TEST_CODE_PATH + "res/", true);
    } else {
        searchFolders.push_back("src/");
    }
    logInfo("core", "searching for data in %d folders", searchFolders.size());
}

Value builtIn(std::string_view name)
{
    const BuiltInFile* file = find(name);
    return file ? readJson({file->begin, static_cast<std::size_t>(file->end - file->begin)}, name) : Value();
}

Value load(std::string_view name)
{
    if (const auto text = textOf(name)) {
        Value value = readJson(*text, name);
        // If the file that was found gives no value, the built-in copy is used next; the remaining
        // folders are not tried.
        if (!value.missing())
            return value;
    }
    Value value = builtIn(name);
    if (value.missing())
        logError("cannot find the data \"%s\"", name);
    return value;
}

} // namespace modules
