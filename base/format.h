// Formats text like printf, e.g. format("ImageStar%d", i), but checks the format against the arguments. Formats come
// from code and from tables. A format that doesn't fit its arguments is logged and returned unchanged.
#pragma once

#include "base/value.h"

#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace base {

class FormatArgument {
public:
    template <class T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>, int> = 0>
    FormatArgument(T n) : kind_(Kind::Whole), whole_(static_cast<std::int64_t>(n))
    {
    }
    FormatArgument(bool b) : FormatArgument(b ? "true" : "false") {}
    FormatArgument(double n) : kind_(Kind::Number), number_(n) {}
    FormatArgument(const char* text) : kind_(Kind::Text), text_(text ? text : "") {}
    FormatArgument(std::string_view text) : kind_(Kind::Text), text_(text) {}
    FormatArgument(const std::string& text) : FormatArgument(std::string_view(text)) {}
    FormatArgument(const Value& value);

private:
    friend class Formatter;
    enum class Kind { Whole, Number, Text, None };
    Kind kind_;
    std::int64_t whole_ = 0;
    double number_ = 0;
    std::string_view text_;
};

std::string formatList(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Args> std::string format(std::string_view format, const Args&... args)
{
    if constexpr (sizeof...(Args) == 0) {
        return formatList(format, {});
    } else {
        const FormatArgument list[] = {FormatArgument(args)...};
        return formatList(format, list);
    }
}

// Returns whether the format takes exactly these arguments. `kinds` has one letter for each argument: d for whole
// numbers, f for fractions, s for texts. Used to check the formats in tables.
bool formatTakes(std::string_view format, std::string_view kinds);

} // namespace base
