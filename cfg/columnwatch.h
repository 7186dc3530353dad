// Finds misspelt column names in code. It reports each column that code reads, but that is not declared for the table.
// Otherwise, nobody would notice the mistake, because reading an unknown column just returns a missing value. Only
// builds for development and tests use this: CMake then defines WATCH_COLUMNS.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace tables {

// The program that reads a table. Client and server can run in the same process, each with its own copy of the rows.
enum class Reader { Client, Server };
// From now on, reports undeclared columns that code reads from these rows. `folder` contains the tables, and its
// subfolder columns/ their declarations.
void watchColumns(Reader reader, const std::string& folder, std::string_view table, const base::Value& rows);

// Called with a description of each unknown column that code reads. By default, it writes this to the log. Tests can
// set another function.
extern void (*onUnknownColumn)(const std::string& message);

} // namespace tables
