// Reads JSON texts that were damaged on the disk.
#pragma once

#include "base/value.h"

#include <string>

namespace server {

// Parses a damaged JSON text, and leaves out the members that can't be read. Returns a missing value if nothing can be
// read.
base::Value readDamagedJson(std::string text);

} // namespace server
