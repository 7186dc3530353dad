// Fonts whose characters are parts of a picture. Battles use them for the numbers and words that appear over the
// fighters.
#pragma once

#include <string>
#include <string_view>

namespace standin {

// The font for words that appear in battles, such as "dodged" or "absorbed". Its characters are in the picture
// "fonts/fightFont.png".
constexpr std::string_view wordsFont = "fonts/fightFont.fnt";
std::string wordsFontFile();

} // namespace standin
