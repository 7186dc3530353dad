// Names the columns that code asks a table for and no such table has: a misspelt name would read as "none" for ever.
// Not in released programs.
#pragma once

#include "house.h"

void watchColumns(std::string_view table, const Value& rows);
