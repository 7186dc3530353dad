// Reads JSON texts that were damaged on the disk.
#pragma once

#include "base/value.h"

#include <string>

namespace server {

// Returns the value of a damaged JSON text without the members that can't be read, or a missing value if nothing can be
// read.
base::Value readDamagedJson(std::string text);

} // namespace server
