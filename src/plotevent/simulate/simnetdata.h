// The replies of the simulated server.
#pragma once

#include "house.h"

#include <optional>

// None where nothing is known about this request of a task's guide. They fit the role's class.
std::optional<std::vector<Value>> simNetData(std::int64_t taskId, const Value& request);
