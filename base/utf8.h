// Reads and repairs UTF-8 texts.
#pragma once

#include <string>
#include <string_view>

namespace base::utf8 {

constexpr char32_t replacement = 0xFFFD;

bool valid(std::string_view text);
std::string toValidUtf8(std::string_view text); // replaces invalid bytes by U+FFFD

// Returns whether every character is visible by itself. Spaces, line breaks, zero-width and combining characters are
// not visible by themselves. Names that other players see may only contain visible characters.
bool allVisible(std::string_view text);

// Removes the first character from the text and returns it, or U+FFFD for an invalid byte. The text must not be
// empty.
char32_t takeFirst(std::string_view& text);
void append(std::string& text, char32_t character);

std::u32string toUtf32(std::string_view text);
std::string fromUtf32(std::u32string_view characters);
std::size_t length(std::string_view text); // in characters
// Returns up to `count` characters, beginning with character number `from`.
std::string_view substring(std::string_view text, std::size_t from, std::size_t count = std::string_view::npos);

} // namespace base::utf8
