// The replies of the simulated server.
#pragma once

#include "enginenames.h"

#include <optional>

// Returns the packets that answer a request during the tutorial of this task, or nothing if the request is not
// simulated. Monsters and rewards depend on the role's class.
std::optional<std::vector<Value>> simNetData(std::int64_t taskId, const Value& request);
