// Loads data by name, such as "cfg/skill" or "data/defaultLocalInfo". Looks first in core/src/, then in the downloaded
// updates, then among the files beside the program. If none of them has this name, uses the program's built-in copy.
#pragma once

#include "enginenames.h"

namespace modules {

// Sets the folders that are searched. They depend on the platform and on whether updates are enabled.
void setSearchFolders();
// Returns a new value at each call. If no data has this name, logs an error and returns a missing value.
Value load(std::string_view name);
Value builtIn(std::string_view name); // returns the program's built-in copy of these data, or a missing value

} // namespace modules
