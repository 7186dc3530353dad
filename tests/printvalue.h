// Shows a Value in the messages of failed tests as JSON. Without this function, GoogleTest would show only its bytes.
#pragma once

#include "base/json.h"

#include <ostream>

namespace base {

inline void PrintTo(const Value& value, std::ostream* out)
{
    *out << (value.missing() ? "a missing value" : writeJson(value));
}

} // namespace base
