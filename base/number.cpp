/*
 * Formats doubles with std::to_chars() and reads numbers with std::from_chars(), which ignore the
 * locale. Whole numbers of moderate size are written through an integer, so they get neither an
 * exponent nor a fraction. Both parsers share parse(), which accepts a number only if it uses up
 * the whole trimmed text.
 */
#include "base/number.h"

#include <charconv>
#include <cmath>

namespace base {

namespace {

std::string_view trimmed(std::string_view text)
{
    constexpr std::string_view blanks = " \t\r\n";
    const auto from = text.find_first_not_of(blanks);
    return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(blanks) - from + 1);
}

template <class T> std::optional<T> parse(std::string_view text)
{
    text = trimmed(text);
    // std::from_chars() takes no plus sign, so one is removed. "+-5" keeps its plus and is
    // therefore refused.
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || text.empty())
        return {};
    return number;
}

bool isWhole(double number) { return std::abs(number) < 9007199254740993.0 && number == std::trunc(number); }

std::string wholeText(double number) { return std::to_string(static_cast<long long>(number)); }

} // namespace

std::string numberText(double number)
{
    if (isWhole(number))
        return wholeText(number);
    if (!std::isfinite(number))
        return std::isnan(number) ? "nan" : number < 0 ? "-inf" : "inf";
    char text[40];
    const auto end = std::to_chars(text, text + sizeof text, number, std::chars_format::general, 14).ptr;
    return {text, end};
}

std::string exactNumberText(double number)
{
    if (isWhole(number))
        return wholeText(number);
    char text[40];
    return {text, std::to_chars(text, text + sizeof text, number).ptr};
}

std::optional<double> parseNumber(std::string_view text)
{
    const auto number = parse<double>(text);
    // std::from_chars() also reads "inf" and "nan", which are refused here.
    return number && std::isfinite(*number) ? number : std::nullopt;
}

std::optional<std::int64_t> parseInteger(std::string_view text) { return parse<std::int64_t>(text); }

std::int64_t truncated(double number, std::int64_t fallback)
{
    // The limit lies just below 2^63, about 9.22e18, because converting a number outside the range
    // of std::int64_t is undefined.
    return std::abs(number) < 9.2e18 ? static_cast<std::int64_t>(number) : fallback; // false for NaN, too
}

} // namespace base
