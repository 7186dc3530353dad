// Converts numbers to text and back. The result is the same on every machine and in every language setting.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace base {

// Formats a number as people write it: "17" or "0.3", never "17.0". Fractions are rounded to 14 significant digits.
std::string numberText(double number);
// Returns the shortest text from which exactly this number can be read back.
std::string exactNumberText(double number);

// parseNumber() and parseInteger() return nothing unless the whole text is a number. Spaces before and after it are
// allowed.
std::optional<double> parseNumber(std::string_view text);
std::optional<std::int64_t> parseInteger(std::string_view text);

// Removes the fraction. Returns `fallback` for NaN and for numbers that are too large.
std::int64_t truncated(double number, std::int64_t fallback = 0);

} // namespace base
