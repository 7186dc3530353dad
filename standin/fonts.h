// Digits and words that are pictures, for what floats over a battle.
#pragma once

#include <string>
#include <string_view>

namespace standin {

// What can happen to a blow besides its number; its glyphs lie in "fonts/fightFont.png".
constexpr std::string_view wordsFont = "fonts/fightFont.fnt";
std::string wordsFontFile();

} // namespace standin
