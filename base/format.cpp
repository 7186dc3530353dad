#include "base/format.h"

#include "base/log.h"
#include "base/number.h"
#include "base/utf8.h"

#include <cinttypes>
#include <cstdio>
#include <optional>

namespace base {

namespace {

// Largest width and precision that a format may have. Otherwise, a typing error in a table, such as "%999999999d",
// could use up the memory.
constexpr int maxWidth = 200;

// A precision of -1 means that the format has none, which differs from 0: "%.0f" prints no
// decimals, "%f" prints six.
struct Conversion {
    std::string flags;
    int width = 0;
    int precision = -1;
    char letter = 0; // 0 if the conversion is invalid; '%' for "%%"
};

int takeNumber(std::string_view& text)
{
    int number = 0;
    // Limiting the number after each digit also prevents an overflow: it is at most 200 before a
    // step, so no step exceeds 2009. Without digits, the result is 0, so "%.f" means "%.0f", as in
    // printf.
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
        number = std::min(number * 10 + text[0] - '0', maxWidth);
    return number;
}

// Reads one conversion of a format, such as "5.2f", and removes it from the start of `text`. `text` must begin after
// the percent sign.
Conversion takeConversion(std::string_view& text)
{
    Conversion conversion;
    // Keeps each flag once, so that a long row of repeated flags can't make the rebuilt format
    // longer.
    for (; !text.empty() && std::string_view("-+ #0").find(text[0]) != std::string_view::npos; text.remove_prefix(1))
        if (conversion.flags.find(text[0]) == std::string::npos)
            conversion.flags += text[0];
    conversion.width = takeNumber(text);
    if (text.starts_with('.')) {
        text.remove_prefix(1);
        conversion.precision = takeNumber(text);
    }
    // Length modifiers have no effect, because convert() chooses the one that fits the type it
    // passes. So "%d" and "%lld" give the same text.
    while (!text.empty() && std::string_view("hlzjt").find(text[0]) != std::string_view::npos)
        text.remove_prefix(1);
    if (!text.empty() && std::string_view("diuxXocfFeEgGs%").find(text[0]) != std::string_view::npos) {
        conversion.letter = text[0];
        text.remove_prefix(1);
    }
    return conversion;
}

bool isFraction(char letter) { return std::string_view("fFeEgG").find(letter) != std::string_view::npos; }

// Passes width and precision as arguments: "%-8.2f" becomes "%-*.*f" with 8 and 2. snprintf treats
// a negative precision as absent, so -1 needs no special case. `letter` must suit T, with "ll" in
// front for a long long, because snprintf can't check the type.
template <class T> std::string print(const Conversion& conversion, const char* letter, T value)
{
    std::string format = "%" + conversion.flags + "*.*" + letter;
    char text[maxWidth * 3 + 400];
    const int length = std::snprintf(text, sizeof text, format.c_str(), conversion.width, conversion.precision, value);
    if (length <= 0)
        return "";
    // snprintf returns the length that the whole text would have, even if it was cut, so the
    // length is limited to what the buffer holds.
    return std::string(text, std::min<std::size_t>(static_cast<std::size_t>(length), sizeof text - 1));
}

std::string padded(const Conversion& conversion, std::string text)
{
    // Counts with utf8::length() because snprintf would count bytes, and columns with non-ASCII
    // text would not line up. For "%-6s", "abc" gets three blanks after it. The flag 0 has no
    // effect here.
    const std::size_t length = utf8::length(text), width = static_cast<std::size_t>(conversion.width);
    if (length >= width)
        return text;
    const std::string blanks(width - length, ' ');
    return conversion.flags.find('-') == std::string::npos ? blanks + text : text + blanks;
}

} // namespace

// Values that are neither numbers nor texts keep Kind::None, which convert() rejects for every
// letter. A text is not copied, so it must stay alive until the formatting is done.
FormatArgument::FormatArgument(const Value& value) : kind_(Kind::None)
{
    if (value.isNumber()) {
        kind_ = Kind::Number;
        number_ = value.number();
    } else if (value.isText()) {
        kind_ = Kind::Text;
        text_ = value.view();
    }
}

class Formatter {
public:
    static std::optional<std::string> run(std::string_view format, std::span<const FormatArgument> arguments)
    {
        std::string result;
        while (!format.empty()) {
            const std::size_t plain = std::min(format.find('%'), format.size());
            result += format.substr(0, plain);
            format.remove_prefix(plain);
            if (format.empty())
                break;
            format.remove_prefix(1);
            const Conversion conversion = takeConversion(format);
            if (conversion.letter == '%') {
                result += '%';
                continue;
            }
            // Each conversion except "%%" uses up one argument. Arguments left over at the end are
            // not an error here, whereas formatTakes() compares the number exactly.
            if (!conversion.letter || arguments.empty())
                return {};
            const auto converted = convert(conversion, arguments.front());
            if (!converted)
                return {};
            result += *converted;
            arguments = arguments.subspan(1);
        }
        return result;
    }

private:
    using Kind = FormatArgument::Kind;

    static std::optional<std::string> convert(const Conversion& conversion, const FormatArgument& argument)
    {
        if (argument.kind_ == Kind::None)
            return {};
        if (conversion.letter == 's') {
            std::string text = toText(argument);
            // Cuts the text here, because a precision in snprintf counts bytes and could split a
            // character.
            if (conversion.precision >= 0)
                text = utf8::substring(text, 0, static_cast<std::size_t>(conversion.precision));
            return padded(conversion, std::move(text));
        }
        if (isFraction(conversion.letter)) {
            const auto number = asNumber(argument);
            const char letter[] = {conversion.letter, 0};
            return number ? std::optional(print(conversion, letter, *number)) : std::nullopt;
        }
        // Whole numbers don't go through double, which can't hold all of them above 2^53:
        // 9007199254740993 would become 9007199254740992.
        std::int64_t whole = argument.whole_;
        if (argument.kind_ != Kind::Whole) {
            const auto number = asNumber(argument);
            // A text is accepted for a number conversion if parseNumber() can read it; otherwise
            // the whole format fails.
            if (!number)
                return {};
            whole = truncated(*number);
        }
        if (conversion.letter == 'c') {
            std::string character;
            utf8::append(character, static_cast<char32_t>(whole));
            return padded(conversion, std::move(character));
        }
        // Since "u" is printed as "d", -1 stays "-1" instead of becoming a huge unsigned number.
        const char letter = conversion.letter == 'u' || conversion.letter == 'i' ? 'd' : conversion.letter;
        const char longLetter[] = {'l', 'l', letter, 0};
        return print(conversion, longLetter, static_cast<long long>(whole));
    }

    static std::string toText(const FormatArgument& argument)
    {
        switch (argument.kind_) {
        case Kind::Whole: return std::to_string(argument.whole_);
        case Kind::Number: return numberText(argument.number_);
        default: return std::string(argument.text_);
        }
    }

    static std::optional<double> asNumber(const FormatArgument& argument)
    {
        switch (argument.kind_) {
        case Kind::Whole: return static_cast<double>(argument.whole_);
        case Kind::Number: return argument.number_;
        default: return parseNumber(argument.text_);
        }
    }
};

std::string formatList(std::string_view format, std::span<const FormatArgument> arguments)
{
    if (auto result = Formatter::run(format, arguments))
        return *std::move(result);
    // Doesn't use format() for this message, because this code runs when format() has failed.
    logLine(LogLevel::Error, {},
        "the format \"" + std::string(format) + "\" does not fit its " + std::to_string(arguments.size())
            + " arguments");
    return std::string(format);
}

bool formatTakes(std::string_view format, std::string_view kinds)
{
    std::string found;
    for (std::size_t at; (at = format.find('%')) != format.npos;) {
        format.remove_prefix(at + 1);
        const char letter = takeConversion(format).letter;
        if (!letter)
            return false;
        // "%s: %.1f of %d%%" gives "sfd". The letters c, x, X and o count as d, because convert()
        // makes a whole number for them too.
        if (letter != '%')
            found += letter == 's' ? 's' : isFraction(letter) ? 'f' : 'd';
    }
    return found == kinds;
}

} // namespace base
