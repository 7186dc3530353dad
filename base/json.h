// JSON texts to values and back.
#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

namespace base {

struct JsonLimits {
    std::size_t size = 64 << 20; // bytes of text
    int depth = 100;
};

struct JsonResult {
    Value value;       // missing when the text is no JSON
    std::string error; // what is wrong and at which byte; empty when all is well

    explicit operator bool() const { return error.empty(); }
};

// Invalid UTF-8 becomes U+FFFD. Comments and trailing commas are errors, like everything
// else that JSON does not know.
JsonResult readJson(std::string_view text, const JsonLimits& limits = {});
// For texts from outside: logs what is wrong, names `source`, and gives missing.
Value readJson(std::string_view text, std::string_view source, const JsonLimits& limits = {});

// On one line; or with line breaks, for files that people read.
std::string writeJson(const Value& value, bool pretty = false);

} // namespace base
