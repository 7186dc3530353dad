/*
 * Decodes and encodes UTF-8 one character at a time. takeFirst() wraps decodeFirst() and shortens
 * the caller's view, and the conversions, length() and substring() loop over it. Invalid bytes
 * come out as U+FFFD instead of an error, so only valid(), which uses decodeFirst() directly, can
 * tell them from a U+FFFD that was in the text. append() is the opposite direction.
 */
#include "base/utf8.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <utility>

namespace base::utf8 {

namespace {

struct DecodedCharacter {
    char32_t character;
    // At least 1 even for invalid input, so that loops over a text come to an end.
    std::size_t bytes;
    bool isValid;
};

DecodedCharacter decodeFirst(std::string_view text)
{
    const auto byte = [text](std::size_t at) { return static_cast<unsigned char>(text[at]); };
    const unsigned char lead = byte(0);
    if (lead < 0x80)
        return {lead, 1, true};
    const std::size_t size = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
    // 0x80 to 0xBF can't begin a character, 0xC0 and 0xC1 would only begin overlong forms, and
    // above 0xF4 lie characters beyond U+10FFFF.
    if (lead < 0xC2 || lead > 0xF4)
        return {replacement, 1, false};
    // Keeps the payload bits of the first byte: for 3 bytes, the mask is 0x7F >> 3 = 0x0F. E2 82
    // AC gives 2, then 0x82, then 0x20AC.
    char32_t character = lead & (0x7Fu >> size);
    for (std::size_t at = 1; at < size; ++at) {
        // A broken sequence is skipped up to the byte that doesn't fit, which is then read as a
        // new start: E2 82 41 gives one U+FFFD and "A".
        if (at >= text.size() || (byte(at) & 0xC0) != 0x80)
            return {replacement, at, false};
        character = character << 6 | (byte(at) & 0x3Fu);
    }
    // Indexed by the number of bytes. A smaller character would have fitted into fewer bytes.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    if (character < smallest[size] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        return {replacement, 1, false};
    return {character, size, true};
}

} // namespace

bool valid(std::string_view text)
{
    while (!text.empty()) {
        if (text.size() >= 8) {
            std::uint64_t eight;
            std::memcpy(&eight, text.data(), 8);
            // No byte has its top bit set, so all eight are ASCII and need no decoding.
            if (!(eight & 0x8080808080808080u)) {
                text.remove_prefix(8);
                continue;
            }
        }
        const DecodedCharacter first = decodeFirst(text);
        if (!first.isValid)
            return false;
        text.remove_prefix(first.bytes);
    }
    return true;
}

bool allVisible(std::string_view text)
{
    constexpr std::pair<char32_t, char32_t> invisibleRanges[] = {{0, 0x20}, {0x7F, 0xA0}, {0xAD, 0xAD}, {0x300, 0x36F},
        {0x483, 0x489}, {0x591, 0x5BD}, {0x600, 0x605}, {0x610, 0x61C}, {0x64B, 0x65F}, {0x115F, 0x1160},
        {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x1AB0, 0x1AFF}, {0x1DC0, 0x1DFF}, {0x2000, 0x200F},
        {0x2028, 0x202F}, {0x205F, 0x206F}, {0x20D0, 0x20FF}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x302A, 0x302F},
        {0x3164, 0x3164}, {0xD800, 0xF8FF}, {0xFE00, 0xFE0F}, {0xFE20, 0xFE2F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0},
        {0xFFF0, 0xFFFF}, {0x1D173, 0x1D17A}, {0xE0000, 0x10FFFF}};
    const auto isInvisible = [&](char32_t character) {
        return std::ranges::any_of(invisibleRanges,
            [character](const auto& range) { return character >= range.first && character <= range.second; });
    };
    if (!valid(text))
        return false;
    while (!text.empty())
        if (isInvisible(takeFirst(text)))
            return false;
    return true;
}

std::string toValidUtf8(std::string_view text)
{
    std::string result;
    result.reserve(text.size());
    while (!text.empty())
        append(result, takeFirst(text));
    return result;
}

char32_t takeFirst(std::string_view& text)
{
    const DecodedCharacter first = decodeFirst(text);
    text.remove_prefix(first.bytes);
    return first.character;
}

void append(std::string& text, char32_t character)
{
    const auto add = [&text](char32_t byte) { text += static_cast<char>(byte); };
    // Adds a continuation byte with six bits: for U+20AC, follow(6) adds 0x82 and follow(0) adds
    // 0xAC.
    const auto follow = [&](int shift) { add(0x80 | (character >> shift & 0x3F)); };
    if (character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        character = replacement;
    if (character < 0x80) {
        add(character);
    } else if (character < 0x800) {
        add(0xC0 | character >> 6);
        follow(0);
    } else if (character < 0x10000) {
        add(0xE0 | character >> 12);
        follow(6);
        follow(0);
    } else {
        add(0xF0 | character >> 18);
        follow(12);
        follow(6);
        follow(0);
    }
}

std::u32string toUtf32(std::string_view text)
{
    std::u32string all;
    while (!text.empty())
        all += takeFirst(text);
    return all;
}

std::string fromUtf32(std::u32string_view characters)
{
    std::string all;
    for (const char32_t character : characters)
        append(all, character);
    return all;
}

std::size_t length(std::string_view text)
{
    std::size_t count = 0;
    for (; !text.empty(); ++count)
        takeFirst(text);
    return count;
}

std::string_view substring(std::string_view text, std::size_t from, std::size_t count)
{
    for (; from > 0 && !text.empty(); --from)
        takeFirst(text);
    std::string_view rest = text;
    for (; count > 0 && !rest.empty(); --count)
        takeFirst(rest);
    // Cuts off what is left behind the wanted characters. The result points into the memory of
    // `text`.
    return text.substr(0, text.size() - rest.size());
}

} // namespace base::utf8
