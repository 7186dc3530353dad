/*
 * Sets up where the engine looks for files and which object supplies those that it cannot find.
 */
#include "core/resources.h"

#include "base/file.h"
#include "engine/files.h"
#include "standin/supplier.h"

#include <cstdlib>
#include <stdexcept>

std::string shippedFolder()
{
    // The search runs once and its result is kept. If it throws, nothing is stored, and the next
    // call searches again.
    static const std::string folder = [] {
        if (const auto found = base::findFolderWith("res/layout/theme.json"))
            return *found;
        throw std::runtime_error("cannot find the folder res/ beside this program or in the folders above it");
    }();
    return folder;
}

namespace {

std::shared_ptr<standin::StandInSupplier> generator;

} // namespace

standin::StandInSupplier& standIns() { return *generator; }

void useShippedResources(bool cached)
{
    engine::files::setSearchPaths({shippedFolder() + "res/", shippedFolder()});
    const char* cache = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    // An empty XDG_CACHE_HOME counts as unset. With HOME as "/home/a", the result is
    // "/home/a/.cache"; without either variable, caching is off.
    const std::string cacheFolder = cache && *cache ? cache : home ? std::string(home) + "/.cache" : "";
    const bool usesCache = cached && !cacheFolder.empty();
    generator = std::make_shared<standin::StandInSupplier>(usesCache ? cacheFolder + "/card-battle" : "");
    engine::files::setSupplier(generator);
}
