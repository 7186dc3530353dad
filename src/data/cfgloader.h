// The configuration tables, by name. A file src/cfg/<name>.json on the search paths goes before
// the table that is built into the program.
#pragma once

#include "house.h"
#include "rules/lenttables.h" // cfg(), which loads a table when it is first asked for

#include <span>

Value cfgAnew(std::string_view name);              // read again, with rows of its own
Value loadCfgTable(std::string_view name);         // built in, and not kept: for lists that are needed once
void reloadCfgTables();                            // those that battles read, anew
std::span<const std::string_view> CFG_TABLE_LIST(); // what the loading screen loads, in its order
