// Names the columns that code asks a table for and no such table has: a misspelt name would read as "none" for ever.
// Only where WATCH_COLUMNS is set, which released programs are built without.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace tables {

// Client and server may run side by side, each with rows of its own; `folder` has the tables, and what they declare in columns/.
enum class Reader { Client, Server };
void watchColumns(Reader reader, const std::string& folder, std::string_view table, const base::Value& rows);

// Who is told: the log, unless somebody else wants to know.
extern void (*onUnknownColumn)(const std::string& what);

} // namespace tables
