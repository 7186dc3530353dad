// The configuration tables, by name. If there is a file src/cfg/<name>.json on the search paths, it replaces the table
// that comes with the game.
#pragma once

#include "enginenames.h"
#include "rules/temporaryrole.h" // cfg(), which loads a table when it is used for the first time

#include <span>

Value reloadCfgTable(std::string_view name); // reloads the table; rows that were returned earlier keep their old values
Value loadCfgTable(std::string_view name); // doesn't keep the table in memory; for tables that are needed only once
void reloadCfgTables(); // reloads all tables that battles use
std::span<const std::string_view> CFG_TABLE_LIST(); // the tables that the loading screen loads, in this order
