// Reads what is left of a damaged database.
#pragma once

#include "server/database.h"

#include <functional>
#include <string>

namespace server {

// Calls `useRow` for each row that can still be read, even if only the log beside the file is left. Changes the file
// and the log, so pass a copy. A damaged database can contain several states of the same record. `useRow` returns
// whether it could use the row. If so, it is only called again for a newer state of this record, which then replaces
// the older one.
void readDamagedDatabase(const std::string& file, const std::function<bool(const Database::Row&)>& useRow);

} // namespace server
