// Fonts whose characters are pictures. Battles use them for numbers and words that float over the fighters.
#pragma once

#include <string>
#include <string_view>

namespace standin {

// The font for words that appear in battles, such as "dodged" or "absorbed". Its characters are in the picture
// "fonts/fightFont.png".
constexpr std::string_view wordsFont = "fonts/fightFont.fnt";
std::string wordsFontFile();

} // namespace standin
