// Walking and mending UTF-8 texts.
#pragma once

#include <string>
#include <string_view>

namespace base::utf8 {

constexpr char32_t replacement = 0xFFFD;

bool valid(std::string_view text);
std::string mended(std::string_view text); // what is no UTF-8 becomes U+FFFD

// Whether each character is seen and stands by itself: no blanks, line breaks, zero-width or combining ones.
// Names that others read are made of these.
bool allVisible(std::string_view text);

// Takes the first character off the text; an invalid byte gives U+FFFD. The text must not be empty.
char32_t take(std::string_view& text);
void append(std::string& text, char32_t character);

std::u32string characters(std::string_view text);
std::string text(std::u32string_view characters);
std::size_t length(std::string_view text); // in characters
// `count` characters from the one at `from`, both counted in characters.
std::string_view part(std::string_view text, std::size_t from, std::size_t count = std::string_view::npos);

} // namespace base::utf8
