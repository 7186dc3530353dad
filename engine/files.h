// Finds files by name in an ordered list of folders, so that what updates bring goes before
// what the game ships. Names from outside cannot leave these folders. May be used from any thread.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Supplier;

namespace files {

// The first folder that has a file wins. Changing them forgets nothing that was loaded.
void setSearchPaths(std::vector<std::string> folders);
std::vector<std::string> searchPaths();
void addSearchPath(std::string folder, bool inFront = false);

// Where the game may write; ends with "/". Made on first use.
void setWritableFolder(std::string folder);
std::string writableFolder();

// Asked for whatever no folder has.
void setSupplier(std::shared_ptr<Supplier> supplier);
std::shared_ptr<Supplier> supplier();

std::string find(std::string_view name); // the full path, "" where there is none
bool exists(std::string_view name);      // in a folder, or supplied
std::optional<std::string> read(std::string_view name);

} // namespace files
} // namespace engine
