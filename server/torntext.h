// JSON texts of which something was damaged on the disk.
#pragma once

#include "base/value.h"

#include <string>

namespace server {

// All but the members that are damaged; missing when that is nothing.
base::Value readTornJson(std::string text);

} // namespace server
