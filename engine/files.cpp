/*
 * Answers file lookups from one shared record of folders and supplier, guarded by one mutex.
 * Searches copy the folder list or the supplier pointer under the mutex and then work without it,
 * so a slow disk or a supplier that calls these functions again does not block on the lock. Folder
 * paths are stored with a final "/", so find() can simply append the name.
 */
#include "engine/files.h"

#include "base/file.h"
#include "base/log.h"
#include "engine/supplier.h"

#include <cstdlib>
#include <filesystem>
#include <mutex>

#include <sys/stat.h>

namespace engine::files {

namespace {

struct Settings {
    std::mutex mutex;
    std::vector<std::string> folders;
    std::string writable;
    std::shared_ptr<Supplier> supplier;
};

Settings& settings()
{
    static Settings* instance = new Settings; // never deleted, because threads may still use it at exit
    return *instance;
}

std::string asFolder(std::string folder)
{
    // An empty path stays empty instead of becoming "/", the root of the file system.
    if (!folder.empty() && folder.back() != '/')
        folder += '/';
    return folder;
}

} // namespace

void setSearchPaths(std::vector<std::string> folders)
{
    for (std::string& folder : folders)
        folder = asFolder(std::move(folder));
    const std::lock_guard lock(settings().mutex);
    settings().folders = std::move(folders);
}

std::vector<std::string> searchPaths()
{
    const std::lock_guard lock(settings().mutex);
    return settings().folders;
}

void addSearchPath(std::string folder, bool inFront)
{
    const std::lock_guard lock(settings().mutex);
    auto& folders = settings().folders;
    folders.insert(inFront ? folders.begin() : folders.end(), asFolder(std::move(folder)));
}

void setWritableFolder(std::string folder)
{
    const std::lock_guard lock(settings().mutex);
    settings().writable = asFolder(std::move(folder));
}

std::string writableFolder()
{
    const std::lock_guard lock(settings().mutex);
    std::string& folder = settings().writable;
    // Empty means that no folder is set yet. The default is stored, so the environment is read
    // once: with HOME=/home/a and no XDG_DATA_HOME, it is /home/a/.local/share/card-battle/.
    if (folder.empty()) {
        const char* data = std::getenv("XDG_DATA_HOME");
        const char* home = std::getenv("HOME");
        folder = (data && *data ? std::string(data) : std::string(home ? home : ".") + "/.local/share") + "/card-battle/";
    }
    // With an error code, a failure does not throw: it is logged, and the path is returned all the
    // same.
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error)
        base::logError("cannot create the folder %s: %s", folder, error.message());
    return folder;
}

void setSupplier(std::shared_ptr<Supplier> supplier)
{
    const std::lock_guard lock(settings().mutex);
    settings().supplier = std::move(supplier);
}

std::shared_ptr<Supplier> supplier()
{
    const std::lock_guard lock(settings().mutex);
    return settings().supplier;
}

std::string find(std::string_view name)
{
    if (!base::isSafeRelativePath(name))
        return {};
    for (const std::string& folder : searchPaths()) {
        std::string path = folder + std::string(name);
        struct stat status {};
        // Only regular files count, so a directory of the same name does not hide a file in a
        // later folder.
        if (::stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode))
            return path;
    }
    return {};
}

bool exists(std::string_view name)
{
    if (!find(name).empty())
        return true;
    // find() also returns "" for a rejected name, so the name is checked again before the supplier
    // sees it.
    const auto provider = supplier();
    return provider && base::isSafeRelativePath(name) && provider->has(name);
}

std::optional<std::string> read(std::string_view name)
{
    if (const std::string path = find(name); !path.empty())
        return base::readFile(path);
    const auto provider = supplier();
    return provider && base::isSafeRelativePath(name) ? provider->file(name) : std::nullopt;
}

} // namespace engine::files
