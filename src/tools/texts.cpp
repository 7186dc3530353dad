/*
 * Cuts texts into pieces, decodes them and checks their characters, without any shared state. The
 * functions that work on characters read whole UTF-8 characters instead of bytes, and formatURL()
 * relies on split() for its pairs.
 */
#include "tools/texts.h"

#include "base/json.h"
#include "base/url.h"
#include "base/utf8.h"

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    // An empty separator would be found at position 0 again and again without shortening the text,
    // so this case must return before the loop.
    if (separator.empty())
        return text.empty() ? pieces : std::vector{std::string(text)};
    // Only one separator is dropped at the start, and empty pieces in the middle are kept:
    // ",a,,b," gives "a", "" and "b".
    if (text.starts_with(separator))
        text.remove_prefix(separator.size());
    for (std::size_t at; (at = text.find(separator)) != std::string_view::npos;
        text.remove_prefix(at + separator.size()))
        pieces.emplace_back(text.substr(0, at));
    if (!text.empty())
        pieces.emplace_back(text);
    return pieces;
}

Value formatURL(std::string_view text)
{
    const Value pairs = Value::record();
    for (const std::string& pair : split(text, "&")) {
        // Only the first "=" divides a pair, so "d=x=y" gives "x=y" for "d". Pairs without a name
        // or without a value are left out. Decoding comes after the splitting, so an encoded "&"
        // or "=" stays part of its text.
        const auto middle = pair.find('=');
        if (middle != std::string::npos && middle > 0 && middle + 1 < pair.size())
            pairs.set(base::urlDecoded(std::string_view(pair).substr(0, middle)),
                base::urlDecoded(std::string_view(pair).substr(middle + 1)));
    }
    return pairs;
}

std::size_t getUtf8Len(std::string_view text) { return utf8::length(text); }

std::vector<std::string> utf8ToUchar(std::string_view text)
{
    std::vector<std::string> characters;
    while (!text.empty())
        utf8::append(characters.emplace_back(), utf8::takeFirst(text));
    return characters;
}

bool checkSpecialChar(std::string_view text)
{
    while (!text.empty()) {
        const char32_t c = utf8::takeFirst(text);
        // Spaces and punctuation count as special too. An empty text does not.
        const bool plain = (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z')
            || (c >= 0x4E00 && c <= 0x9FA5);
        if (!plain)
            return true;
    }
    return false;
}

std::string printTable(const Value& value) { return writeJson(value, true); }
