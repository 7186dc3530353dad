// The font for all texts: "fonts/wqyhei.ttf" if it is delivered with the game, otherwise a font of the operating
// system, if possible one with Chinese characters. Text sizes are in points and do not depend on the window. Glyphs are
// painted in the window's resolution, so that they are sharp.
#pragma once

#include "engine/picture.h"

#include <memory>
#include <string_view>
#include <vector>

namespace engine {

struct Glyph {
    base::Ref<Picture> picture; // null for characters without a picture, such as spaces
    Vec2 offset; // from the character's start on the baseline to the glyph's lower left corner, in points
    Size size;   // in points
};

class Font {
public:
    virtual ~Font() = default;

    virtual double advance(char32_t character, double size) = 0; // the distance to the next character
    virtual double kerning(char32_t left, char32_t right, double size) = 0; // corrects the distance for this pair
    virtual double ascent(double size) const = 0; // from the baseline to the top of the line
    virtual double lineHeight(double size) const = 0;
    // Returns the glyph of a character. If `outline` is above 0, returns a thicker glyph, which forms the text's
    // outline when it is drawn behind the plain glyph. `outline` is the width of the outline on each side, in points.
    virtual const Glyph& glyph(char32_t character, double size, double outline, bool bold) = 0;
    virtual void releaseUnused() = 0; // deletes the glyphs that no text uses
};

Font& font();

struct TextStyle {
    double size = 20;
    double outline = 0;
    double spacing = 0;     // added between characters; may be negative
    double lineSpacing = 0; // added between lines
    bool bold = false;
};

// One line of a text. `from` is the index of its first character, `to` the index after its last character. `width` is
// in points. Spaces at the end of a wrapped line are left out.
struct TextLine {
    std::size_t from, to;
    double width;
};

// Splits a text into lines. If `width` is above 0, lines that are too wide are also broken, between words or between
// Chinese characters, but not before closing or after opening punctuation.
std::vector<TextLine> breakText(std::u32string_view text, const TextStyle& style, double width = 0);
// Returns whether a line may be broken between these two characters.
bool mayBreakBetween(char32_t left, char32_t right);

} // namespace engine
