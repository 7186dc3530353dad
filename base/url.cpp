/*
 * Decodes a text byte by byte, so the result can hold bytes that are not valid UTF-8.
 */
#include "base/url.h"

namespace base {

namespace {

int hexDigitValue(char c)
{
    // `c | 32` turns an upper-case letter into lower case: 'F' (0x46) becomes 'f' (0x66) and gives
    // 15.
    return c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
}

} // namespace

std::string urlDecoded(std::string_view text)
{
    std::string result;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const int high = at + 2 < text.size() ? hexDigitValue(text[at + 1]) : -1;
        const int low = at + 2 < text.size() ? hexDigitValue(text[at + 2]) : -1;
        if (text[at] == '%' && high >= 0 && low >= 0)
            result += static_cast<char>(high * 16 + low), at += 2;
        else
            result += text[at] == '+' ? ' ' : text[at];
    }
    return result;
}

} // namespace base
