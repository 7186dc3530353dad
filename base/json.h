// Reads and writes JSON.
#pragma once

#include "base/value.h"

#include <optional>
#include <string>
#include <string_view>

namespace base {

struct JsonLimits {
    std::size_t maxBytes = 64 << 20; // bytes of text
    int maxDepth = 100;
};

struct JsonResult {
    Value value;       // a missing value if the text is not valid JSON
    std::string error; // what is wrong and where; empty on success
    std::optional<std::size_t> errorAt = {}; // index of the byte at which the text is wrong

    explicit operator bool() const { return error.empty(); }
};

// Reads JSON. Invalid UTF-8 is replaced by U+FFFD. Comments and trailing commas are errors, because JSON doesn't allow
// them.
JsonResult readJson(std::string_view text, const JsonLimits& limits = {});
// Reads a text from outside the program. If it is not valid JSON, logs the error together with the name `source`, and
// returns a missing value.
Value readJson(std::string_view text, std::string_view source, const JsonLimits& limits = {});

// Writes the value on a single line. With `pretty`, adds line breaks and indentation, for files that people read.
std::string writeJson(const Value& value, bool pretty = false);

} // namespace base
