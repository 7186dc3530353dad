// What can still be read of a damaged database.
#pragma once

#include "server/database.h"

#include <functional>
#include <string>

namespace server {

// Of the file, or of the log beside it when that is all that is left. This changes both: give it a copy. `take` says
// whether a row is of any use; of a name's several rows it hears the newer ones, so the last useful one counts.
void salvage(const std::string& file, const std::function<bool(const Database::Row&)>& take);

} // namespace server
