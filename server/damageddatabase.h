// Reads what is left of a damaged database.
#pragma once

#include "server/database.h"

#include <functional>
#include <string>

namespace server {

// Calls `useRow` for each row that can still be read, even if only the log beside the file is left. Changes the file
// and the log, so pass a copy. `useRow` returns whether the row was good enough. A damaged database can have several
// rows with the same name. Once `useRow` has accepted one of them, it is only called for newer ones, which replace that
// row.
void readDamagedDatabase(const std::string& file, const std::function<bool(const Database::Row&)>& useRow);

} // namespace server
