// Finds misspelt column names in code: reports each column that code reads, but that is not declared for the table.
// Otherwise, nobody would notice the mistake, because such a column is just missing. Works only if WATCH_COLUMNS is
// set, which is not the case in released programs.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace tables {

// Client and server can run in the same process, each with its own copy of the rows. `folder` contains the tables, and
// in columns/ their declarations.
enum class Reader { Client, Server };
void watchColumns(Reader reader, const std::string& folder, std::string_view table, const base::Value& rows);

// Called with a description of each unknown column that code reads. By default, it writes this to the log. Tests can
// set another function.
extern void (*onUnknownColumn)(const std::string& what);

} // namespace tables
