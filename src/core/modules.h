// Finds data by the names that code gives it: "cfg/skill", "data/defaultLocalInfo". What updates
// have brought goes before what the game ships, and the core's own before both. What no folder
// has is built into the program.
#pragma once

#include "house.h"

namespace modules {

// Sets the folders as the platform and the update switch ask for.
void setUpSearch();
// A fresh value at each call. Missing, and named in the log, where nobody has it.
Value load(std::string_view name);
Value builtIn(std::string_view name); // from the program itself; missing where it has none

} // namespace modules
