// Finds files by name in an ordered list of folders. This lets files from updates replace the files that were delivered
// with the game. A name cannot lead to a file outside these folders. All functions can be called from any thread.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Supplier;

namespace files {

// Sets the folders that are searched for files. If several folders have a file, the first one is used. Files that are
// already loaded stay as they are.
void setSearchPaths(std::vector<std::string> folders);
std::vector<std::string> searchPaths();
void addSearchPath(std::string folder, bool inFront = false);

// The folder in which the game may write files. The path ends with "/". The folder is created when it is first used.
void setWritableFolder(std::string folder);
std::string writableFolder();

// Sets the code that provides files which are in none of the folders.
void setSupplier(std::shared_ptr<Supplier> supplier);
std::shared_ptr<Supplier> supplier();

std::string find(std::string_view name); // the full path, or "" if there is no such file
bool exists(std::string_view name);      // in a folder or from the supplier
std::optional<std::string> read(std::string_view name);

} // namespace files
} // namespace engine
