// Numbers to text and back, the same on every machine and in every language setting.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace base {

// As a person writes it: "17", "0.3", never "17.0".
std::string numberText(double number);
// The shortest text that reads back as exactly this number.
std::string exactNumberText(double number);

// The whole text must be the number; blanks around it are allowed.
std::optional<double> parseNumber(std::string_view text);
std::optional<std::int64_t> parseInteger(std::string_view text);

// Cuts off the fraction; `none` for what is no number or fits no whole one.
std::int64_t wholeNumber(double number, std::int64_t none = 0);

} // namespace base
