// Reads the records of older server versions, which had no database. Each record has a file "<name>.json". Newer states
// of the record are in "<name>.json.new", one on each line. The files are not changed, so that an older server can
// still use them.
#pragma once

#include "base/value.h"

#include <functional>
#include <string>

namespace server {

// Calls `handleRecord` for each record. `number` is the last number that Store::nextNumber() had returned when the
// record was written.
void readOldFolder(const std::string& folder,
    const std::function<void(const std::string& name, const base::Value& record, std::int64_t number)>& handleRecord);

} // namespace server
